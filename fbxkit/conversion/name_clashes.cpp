#include "fbxkit/conversion/name_clashes.h"

#include <algorithm>

#include "fbxkit/geometry/geometry.h"
#include "fbxkit/scene/generic_node.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_walk.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_material.h"
#include "fbxkit/shading/texture.h"
#include "fbxkit/shading/video.h"

namespace fbxkit {
namespace {

/// The names of all objects of one kind that were met so far.
template <class T>
class Names {
public:
    Names(std::vector<T*>& clashes, const FbxScene* reference) : clashes(clashes) {
        if (!reference) return;
        for (const T* object : reference->GetSrcObjects<T>()) {
            if (static_cast<const FbxObject*>(object) != reference->GetRootNode())
                names.insert(object->GetName());
        }
    }

    /// Adds an object. False for one that was added before: objects can be used many times.
    bool Add(T* object) {
        if (!objects.insert(object).second) return false;
        if (!names.insert(object->GetName()).second) clashes.push_back(object);
        return true;
    }

private:
    std::vector<T*>& clashes;
    HashSet<const T*> objects;
    HashSet<std::string_view> names;
};

class ClashSearch {
public:
    ClashSearch(FbxNameClashes& clashes, const FbxScene* reference)
        : nodes(clashes.nodes, reference),
          materials(clashes.materials, reference),
          textures(clashes.textures, reference),
          videos(clashes.videos, reference) {}

    void AddNode(FbxNode& node);

private:
    void AddMaterial(FbxSurfaceMaterial& material);
    void AddTexturesOf(const FbxGeometry& geometry);
    void AddTexture(FbxTexture& texture);

    Names<FbxNode> nodes;
    Names<FbxSurfaceMaterial> materials;
    Names<FbxTexture> textures;
    Names<FbxVideo> videos;
    HashSet<const FbxGeometry*> geometries;
};

void ClashSearch::AddNode(FbxNode& node) {
    nodes.Add(&node);
    const FbxGeometry* geometry = node.GetGeometry();
    if (!geometry) return;
    for (FbxSurfaceMaterial* material : node.GetSrcObjects<FbxSurfaceMaterial>()) AddMaterial(*material);
    if (geometries.insert(geometry).second) AddTexturesOf(*geometry);
}

void ClashSearch::AddMaterial(FbxSurfaceMaterial& material) {
    if (!materials.Add(&material)) return;
    const FbxPropertyRef root = material.RootProperty();
    for (FbxPropertyRef p = root; p.IsValid(); p = root.GetNextDescendent(p)) {
        for (FbxTexture* texture : p.GetSrcObjects<FbxTexture>()) AddTexture(*texture);
    }
}

/// Adds the textures that the layers of a geometry have in scenes of older files.
void ClashSearch::AddTexturesOf(const FbxGeometry& geometry) {
    for (int i = 0; const FbxElementLayer* layer = geometry.GetLayer(i); ++i) {
        for (int channel = FbxLayerElement::kFirstChannel; channel <= FbxLayerElement::kLastChannel;
             ++channel) {
            const FbxLayerElementTexture* element = layer->GetChannelTextures(channel);
            if (!element || !element->directArray) continue;
            for (FbxObject* object : element->RequireDirectArray()) {
                if (FbxTexture* texture = object ? object->As<FbxTexture>() : nullptr) AddTexture(*texture);
            }
        }
    }
}

void ClashSearch::AddTexture(FbxTexture& texture) {
    if (!textures.Add(&texture)) return;
    if (FbxVideo* video = texture.GetSrcObject<FbxVideo>()) videos.Add(video);
}

}  // namespace

FbxNameClashes FbxFindNameClashes(FbxNode& start, const FbxScene* reference) {
    FbxNameClashes clashes;
    ClashSearch search(clashes, reference);
    search.AddNode(start);
    for (FbxNodeWalk walk(start); FbxNode* node = walk.Next();) search.AddNode(*node);
    return clashes;
}

FbxObject* FbxFindByName(std::string_view name, std::span<FbxObject* const> candidates,
                         const FbxScene* reference) {
    if (reference)
        if (FbxGenericNode* const node = reference->FindGenericNodeByName(name)) return node;
    const auto found = std::ranges::find(candidates, name, &FbxObject::GetName);
    return found == candidates.end() ? nullptr : *found;
}

}  // namespace fbxkit
