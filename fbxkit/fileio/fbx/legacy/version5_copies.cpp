#include "fbxkit/fileio/fbx/legacy/version5_copies.h"

#include <algorithm>

#include "fbxkit/animation/curve_node.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

// Equal objects have equal keys.

const FbxUtf8String& KeyOf(const FbxFileTexture& texture) {
    return texture.GetMediaName();
}
/// All values of the material. Its name doesn't count.
FbxUtf8String KeyOf(const FbxSurfacePhong& material) {
    FbxUtf8String key;
    for (int id = FbxObject::kPropertyEnd; id < FbxSurfacePhong::kPropertyEnd; ++id)
        key.Append(FbxPropertyRef(material.RootProperty().GetTable(), id).Get<FbxUtf8String>()).Append('\n');
    return key;
}

bool AreEqual(const FbxFileTexture& a, const FbxFileTexture& b) {
    return a.IsEqualTo(b);
}

bool AreEqual(const FbxSurfacePhong&, const FbxSurfacePhong&) {
    return true;  // or they had other keys
}

bool IsAnimated(const FbxObject& object) {
    const FbxPropertyRef root = object.RootProperty();
    for (FbxPropertyRef each = root.GetFirstDescendent(); each.IsValid();
         each = root.GetNextDescendent(each)) {
        for (const FbxAnimCurveNode* curveNode : each.GetSrcObjects<FbxAnimCurveNode>())
            if (curveNode->IsAnimated()) return true;
    }
    return false;
}

/// Finds all but the first of equal objects. Answers the first one for each.
template <class T>
HashMap<FbxObject*, FbxObject*> FindCopies(const FbxScene& scene, bool onlyOfOneName) {
    constexpr std::size_t kMostVariants = 16;  // of one key; they all have to be compared
    HashMap<FbxUtf8String, Vector<T*>> variants;
    HashMap<FbxObject*, FbxObject*> originals;
    for (T* object : scene.GetSrcObjects<T>()) {
        if (IsAnimated(*object)) continue;
        FbxUtf8String key = KeyOf(*object);
        if (onlyOfOneName) key += object->GetNameAsString();
        Vector<T*>& known = variants[key];
        const auto same =
            std::ranges::find_if(known, [&](const T* other) { return AreEqual(*object, *other); });
        if (same != known.end()) {
            originals.emplace(object, *same);
        } else if (known.size() < kMostVariants) {
            known.push_back(object);
        }
    }
    return originals;
}

template <class Element>
void Replace(const Element* element, const HashMap<FbxObject*, FbxObject*>& originals) {
    if (!element) return;
    for (FbxObjectHandle& object : element->RequireDirectArray()) {
        if (const auto found = originals.find(object); found != originals.end()) object = found->second;
    }
}

}  // namespace

void MergeFbx5Copies(FbxScene& scene, bool onlyOfOneName) {
    const auto textures = FindCopies<FbxFileTexture>(scene, onlyOfOneName);
    const auto materials = FindCopies<FbxSurfacePhong>(scene, onlyOfOneName);
    for (const FbxGeometry* geometry : scene.GetSrcObjects<FbxGeometry>()) {
        for (int i = 0; i < geometry->GetLayerCount(); ++i) {
            const FbxElementLayer& layer = *geometry->GetLayer(i);
            Replace(layer.GetChannelTextures(FbxLayerElement::kDiffuse), textures);
            Replace(layer.GetMaterials(), materials);
        }
    }
    for (const FbxCamera* camera : scene.GetSrcObjects<FbxCamera>()) {
        const auto found = textures.find(camera->BackgroundTexture().GetReferredObject());
        if (found != textures.end()) camera->BackgroundTexture().SetReferredObject(found->second);
    }
    for (const auto& copies : {textures, materials}) {
        for (const auto& [copy, original] : copies) copy->Destroy();
    }
}

}  // namespace fbxkit
