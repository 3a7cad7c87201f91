#include "fbxkit/shading/material_converter.h"

#include <algorithm>
#include <map>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/material_elements.h"
#include "fbxkit/shading/surface_material.h"
#include "fbxkit/shading/texture.h"

namespace fbxkit {
namespace {

/// A texture element of a geometry that has textures for its materials.
struct TextureSource {
    int channel;
    FbxPolygonPositions positions;
    std::span<const FbxObjectHandle> textures;
};
/// The number of texture elements that are looked at. Real files have a few; each one is looked up for each
/// polygon.
constexpr std::size_t kMaxSources = 64;

/// Whether an object is a texture that shows something. Objects of exactly the class FbxTexture stand for "no
/// texture".
bool IsRealTexture(const FbxObject* object) {
    return object && object->Is<FbxTexture>() && object->GetRuntimeClassId() != FbxTexture::ClassId();
}

std::vector<TextureSource> GetTextureSources(const FbxGeometry& geometry) {
    std::vector<TextureSource> sources;
    for (int channel = FbxLayerElement::kFirstChannel; channel <= FbxLayerElement::kLastChannel; ++channel) {
        for (int i = 0; const FbxElementLayer* layer = geometry.GetLayer(i); ++i) {
            const FbxLayerElementTexture* element = layer->GetChannelTextures(channel);
            if (!element || !element->directArray || sources.size() == kMaxSources) continue;
            const std::span<const FbxObjectHandle> textures = element->RequireDirectArray();
            if (std::ranges::none_of(textures, IsRealTexture)) continue;
            sources.push_back({channel, FbxPolygonPositions(*element), textures});
        }
    }
    return sources;
}

/// The textures of a material, each with its channel, in the order in which they are connected.
using TextureSet = std::vector<std::pair<int, FbxTexture*>>;

/// The textures of a polygon, given its position in each source.
TextureSet GetTextures(std::span<const TextureSource> sources, std::span<const std::int32_t> positions) {
    TextureSet set;
    for (std::size_t i = 0; i < sources.size(); ++i) {
        if (positions[i] < 0) continue;
        FbxObject* texture = sources[i].textures[positions[i]];
        if (IsRealTexture(texture)) set.emplace_back(sources[i].channel, static_cast<FbxTexture*>(texture));
    }
    return set;
}

void Connect(const TextureSet& set, FbxSurfaceMaterial& material) {
    for (const auto& [channel, texture] : set)
        material.FindChannelProperty(channel).ConnectSrcObject(texture);
}

/// A material and its clones, each of which has another set of textures.
class MaterialFamily {
public:
    explicit MaterialFamily(FbxSurfaceMaterial& original) : original(original) {
        for (int channel = FbxLayerElement::kFirstChannel; channel <= FbxLayerElement::kLastChannel;
             ++channel) {
            const FbxPropertyRef property = original.FindChannelProperty(channel);
            const std::vector<FbxTexture*> textures = property.GetSrcObjects<FbxTexture>();
            if (property.IsValid() && textures.empty()) openChannels |= 1u << channel;
            for (FbxTexture* texture : textures) ownTextures.emplace_back(channel, texture);
        }
    }

    /// The material or clone that has a set of textures. The first set goes to the material itself, further
    /// ones to new clones. Null when a clone is needed but there is no scene for it, or the load can't afford
    /// it.
    FbxSurfaceMaterial* GetCarrier(const TextureSet& textures, FbxScene* sceneOfClones) {
        TextureSet set;
        for (const auto& texture : textures) {
            const bool isOpen = openChannels >> texture.first & 1;
            if (isOpen && std::ranges::find(set, texture) == set.end()) set.push_back(texture);
        }
        if (const auto found = carriers.find(set); found != carriers.end()) return found->second;
        FbxSurfaceMaterial* carrier = &original;
        if (!carriers.empty()) {
            constexpr std::size_t kSizeInConnections = 20;
            if (!sceneOfClones || !FbxSpendSharedMaterials(*sceneOfClones, kSizeInConnections))
                return nullptr;
            carrier = static_cast<FbxSurfaceMaterial*>(original.Clone(FbxObject::kDeepClone, sceneOfClones));
            Connect(ownTextures, *carrier);
        }
        Connect(set, *carrier);
        return carriers[std::move(set)] = carrier;
    }

private:
    FbxSurfaceMaterial& original;
    std::uint32_t openChannels = 0;  // a bit for each property that had no textures
    TextureSet ownTextures;
    std::map<TextureSet, FbxSurfaceMaterial*> carriers;
};

/// A node that uses the geometry, and its materials.
struct User {
    FbxNode* node;
    std::vector<FbxSurfaceMaterial*> materials;
};

class Conversion {
public:
    Conversion(FbxScene& scene, FbxSurfaceMaterial* defaultMaterial)
        : scene(scene), defaultMaterial(defaultMaterial) {}
    void ConnectTextures(FbxGeometry& geometry, std::span<const TextureSource> sources);
    /// Whether a geometry with textures has a material of this one's nodes, too.
    bool SharesMaterials(const FbxGeometry& geometry) const;

private:
    std::int32_t FindMaterial(std::span<User> users, std::int32_t index, const TextureSet& textures);
    std::int32_t FindDefaultMaterial(std::span<User> users);
    FbxSurfaceMaterial* GetCarrier(FbxSurfaceMaterial& material, const TextureSet& textures, bool mayClone);
    std::int32_t AddMaterials(std::span<User> users, std::span<FbxSurfaceMaterial* const> materials);

    FbxScene& scene;
    FbxSurfaceMaterial* defaultMaterial;
    HashMap<const FbxSurfaceMaterial*, std::shared_ptr<MaterialFamily>> families;
};

bool Conversion::SharesMaterials(const FbxGeometry& geometry) const {
    for (int i = 0; const FbxNode* node = geometry.GetNode(i); ++i) {
        for (const FbxSurfaceMaterial* material : node->GetSrcObjects<FbxSurfaceMaterial>())
            if (families.contains(material)) return true;
    }
    return false;
}

void Conversion::ConnectTextures(FbxGeometry& geometry, std::span<const TextureSource> sources) {
    if (!geometry.GetNode()) return;
    // Without an element all polygons have the first material of their node.
    FbxSurfaceMaterial* const material = geometry.GetNode()->GetSrcObject<FbxSurfaceMaterial>();
    if ((material || defaultMaterial) && geometry.GetMaterialElementCount() == 0) {
        FbxLayerElementMaterial& element = *geometry.CreateMaterialElement();
        auto& materials = element.RequireDirectArray();
        if (material) materials.Append(material);
        if (material) element.indexArray.Append(0);
    }
    const std::vector<FbxLayerElementMaterial*> elements = FbxGetMaterialElements(geometry);
    if (elements.empty()) return;
    std::vector<User> users;
    for (int i = 0; FbxNode* node = geometry.GetNode(i); ++i) {
        users.push_back({node, node->GetSrcObjects<FbxSurfaceMaterial>()});
    }

    const FbxPolygonPositions materials(*elements.front());
    const bool isByPolygon = materials.IsByPolygon() || std::ranges::any_of(sources, [](const auto& source) {
                                 return source.positions.IsByPolygon();
                             });
    const FbxMesh* mesh = geometry.As<FbxMesh>();
    Vector<std::int32_t> indices(isByPolygon && mesh ? mesh->CountPolygons() : 1);

    // Neighbours mostly have the same positions, and few different ones come up in a geometry.
    std::map<std::vector<std::int32_t>, std::int32_t> known;
    std::vector<std::int32_t> previous, positions(sources.size() + 1);
    std::int32_t index = -1;
    bool hasChanged = false;
    for (std::size_t polygon = 0; polygon < indices.size(); ++polygon) {
        positions[0] = materials.At(polygon);
        for (std::size_t i = 0; i < sources.size(); ++i) positions[i + 1] = sources[i].positions.At(polygon);
        if (positions != previous) {
            const auto [entry, isNew] = known.try_emplace(positions);
            if (isNew) {
                entry->second =
                    FindMaterial(users, positions[0], GetTextures(sources, std::span(positions).subspan(1)));
            }
            index = entry->second;
            hasChanged |= index != positions[0];
            previous = positions;
        }
        indices[polygon] = index;
    }
    if (!hasChanged) return;
    elements.front()->indexArray.Assign(indices);
    if (isByPolygon) elements.front()->mappingMode = FbxMappingMode::kByPolygon;
    const auto& list = users.front().materials;
    for (FbxLayerElementMaterial* element : elements) {
        element->RequireDirectArray().Assign(list);
    }
}

/// Whether the nodes can get new materials. They must have equally many, or the new one would have another
/// index on each.
bool CanAddMaterial(std::span<const User> users) {
    return std::ranges::all_of(users, [count = users.front().materials.size()](const User& user) {
        return user.materials.size() == count;
    });
}

/// Finds or makes, on each node, a copy of the material at `index` that has these textures, and answers the
/// index of the copies. Answers `index` when there can't be any, and -1 when the load can't afford them.
std::int32_t Conversion::FindMaterial(std::span<User> users, std::int32_t index, const TextureSet& textures) {
    if (index < 0) index = FindDefaultMaterial(users);
    if (index < 0) return index;
    const bool mayAdd = CanAddMaterial(users);
    std::vector<FbxSurfaceMaterial*> carriers;
    bool areInPlace = true;
    for (const User& user : users) {
        const std::size_t position = index;
        FbxSurfaceMaterial* material = position < user.materials.size() ? user.materials[position] : nullptr;
        carriers.push_back(material ? GetCarrier(*material, textures, mayAdd) : nullptr);
        areInPlace &= carriers.back() == material;
    }
    return areInPlace || !mayAdd ? index : AddMaterials(users, carriers);
}

std::int32_t Conversion::FindDefaultMaterial(std::span<User> users) {
    if (!defaultMaterial) return -1;
    const auto& materials = users.front().materials;
    const auto found = std::ranges::find(materials, defaultMaterial);
    if (found != materials.end()) return static_cast<std::int32_t>(found - materials.begin());
    if (!CanAddMaterial(users)) return -1;
    return AddMaterials(users, std::vector(users.size(), defaultMaterial));
}

FbxSurfaceMaterial* Conversion::GetCarrier(FbxSurfaceMaterial& material, const TextureSet& textures,
                                           bool mayClone) {
    std::shared_ptr<MaterialFamily>& family = families[&material];
    if (!family) family = std::make_shared<MaterialFamily>(material);
    FbxSurfaceMaterial* carrier = family->GetCarrier(textures, mayClone ? &scene : nullptr);
    if (carrier) families.try_emplace(carrier, family);
    return carrier;
}

/// Answers the index of the materials on their nodes; -1 when the load can't afford them. It couldn't when
/// one is null either.
std::int32_t Conversion::AddMaterials(std::span<User> users, std::span<FbxSurfaceMaterial* const> materials) {
    const bool areThere = std::find(materials.begin(), materials.end(), nullptr) == materials.end();
    if (!areThere || !FbxSpendSharedMaterials(scene, users.size())) return -1;
    for (std::size_t i = 0; i < users.size(); ++i) {
        users[i].node->AddMaterial(materials[i]);
        users[i].materials.push_back(materials[i]);
    }
    return static_cast<std::int32_t>(users.front().materials.size()) - 1;
}

}  // namespace

void FbxMaterialConverter::ConnectTexturesToMaterials(FbxScene& scene) {
    FbxAlignMaterialsWithNodes(scene);
    FbxReplaceAssetReferences(scene);
    Conversion conversion(scene, defaultMaterial);
    std::vector<FbxGeometry*> plain;
    for (FbxGeometry* geometry : scene.GetSrcObjects<FbxGeometry>()) {
        const std::vector<TextureSource> sources = GetTextureSources(*geometry);
        if (sources.empty()) {
            plain.push_back(geometry);
        } else {
            conversion.ConnectTextures(*geometry, sources);
        }
    }
    // Their materials may have textures now that are only for others.
    for (FbxGeometry* geometry : plain) {
        if (conversion.SharesMaterials(*geometry)) conversion.ConnectTextures(*geometry, {});
    }
    // A node can have materials now that came with another of its geometries.
    FbxAlignMaterialsWithNodes(scene);
}

}  // namespace fbxkit
