#include "fbxkit/fileio/fbx/post_read.h"

#include "fbxkit/attributes/light.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/layered_texture.h"

namespace fbxkit {

void MoveTextureAlphas(FbxScene& scene) {
    for (FbxLayeredTexture* layered : scene.GetSrcObjects<FbxLayeredTexture>()) {
        int index = 0;
        for (const FbxTexture* texture : layered->GetSrcObjects<FbxTexture>()) {
            layered->SetTextureAlpha(index++, texture->FindProperty("Texture alpha").Get<double>());
        }
    }
}

void RenameLightAngles(FbxScene& scene, bool isNewer) {
    for (FbxLight* light : scene.GetSrcObjects<FbxLight>()) {
        const std::pair<const char*, FbxPropertyRef> angles[] = {{"HotSpot", light->InnerAngle()},
                                                                 {"Cone angle", light->OuterAngle()}};
        for (auto [oldName, angle] : angles) {
            const FbxPropertyRef old = light->FindProperty(oldName);
            if (old.IsValid() && (isNewer || !angle.HasOwnValue())) angle.CopyValue(old);
        }
    }
}

void StripDocumentPrefixes(FbxDocument& readDocument) {
    Vector<FbxDocument*> documents = {&readDocument};
    // A document is a member of one other at most, so this ends.
    for (std::size_t i = 0; i < documents.size(); ++i) {
        FbxDocument& document = *documents[i];
        for (FbxDocument* nested : document.GetSrcObjects<FbxDocument>()) documents.push_back(nested);
        if (!document.FindDocument()) continue;
        const FbxUtf8String prefix = document.GetNameWithoutNameSpace() + "::";
        for (FbxObject* object : document.GetSrcObjects()) {
            const FbxUtf8String name = object->GetNameWithoutNameSpace();
            if (!name.View().starts_with(prefix)) continue;
            object->SetInitialName(name.Tail(name.GetLength() - prefix.GetLength()));
        }
    }
}

}  // namespace fbxkit
