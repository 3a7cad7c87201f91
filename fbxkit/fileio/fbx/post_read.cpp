#include "fbxkit/fileio/fbx/post_read.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_filters.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/object/take_record.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/layered_texture.h"
#include "fbxkit/shading/video.h"

namespace fbxkit {
namespace {

/// The numbers that the cameras named by the switcher have in the scene, from 1 on; -1 for a camera that
/// isn't in the scene.
Vector<std::int32_t> FindSwitchedCameras(const FbxScene& scene, const FbxCameraSwitcher& switcher) {
    HashMap<FbxUtf8String, std::int32_t> numbers;
    std::int32_t number = 0;
    for (const FbxCamera* camera : scene.GetSrcObjects<FbxCamera>()) {
        const FbxNode* node = camera->GetNode();
        const bool hasOwnName = !camera->GetNameAsString().IsEmpty() || !node;
        numbers.emplace(hasOwnName ? camera->GetName() : node->GetName(), ++number);
    }
    Vector<std::int32_t> found;
    for (int i = 0; i < switcher.GetCameraNameCount(); ++i) {
        const auto camera = numbers.find(std::string_view(switcher.GetCameraName(i)));
        found.push_back(camera == numbers.end() ? -1 : camera->second);
    }
    return found;
}

}  // namespace

void TakeOverViewers(FbxReadEngine& engine) {
    // Only version 6 has them in the tree; later ones leave models of such names there alone.
    const bool canBeInTree = engine.file.GetVersionNumber() < 7000;
    FbxGlobalCameraSettings& settings = engine.scene->GetCameraSettings();
    std::vector<FbxNode*> switcherNodes;
    for (FbxNode* node : engine.scene->GetSrcObjects<FbxNode>()) {
        if (node == engine.scene->GetRootNode() || (node->GetParentNode() && !canBeInTree)) continue;
        if (node->GetCameraSwitcher()) {
            switcherNodes.push_back(node);
        } else if (settings.CopyProducerCamera(node->GetName(), node->GetCamera(),
                                               engine.options.keepProducerCameraSources)) {
            node->Destroy();
        }
    }
    if (switcherNodes.empty()) return;
    FbxCameraSwitcher* const switcher = switcherNodes.back()->GetCameraSwitcher();
    for (FbxNode* node : switcherNodes) {
        if (node->GetCameraSwitcher() != switcher) node->Destroy();
    }
    settings.SetCameraSwitcher(switcher);
}

void RenumberSwitchedCameras(FbxScene& scene) {
    const FbxCameraSwitcher* switcher = scene.GetCameraSettings().GetCameraSwitcher();
    if (!switcher) return;
    const Vector<std::int32_t> cameras = FindSwitchedCameras(scene, *switcher);
    // A number without a name stays as it is.
    const auto renumber = [&](float value) {
        const bool isNamed = value >= 1 && value < static_cast<float>(cameras.size()) + 1;
        const std::int32_t camera = isNamed ? cameras[static_cast<std::size_t>(value) - 1] : -1;
        return camera == -1 ? value : static_cast<float>(camera);
    };
    for (const FbxAnimStack* stack : scene.GetSrcObjects<FbxAnimStack>()) {
        for (const FbxAnimLayer* layer : stack->GetSrcObjects<FbxAnimLayer>()) {
            const FbxAnimCurveNode* curveNode = FbxFindCurveNode(switcher->CameraIndex(), *layer);
            if (!curveNode) continue;
            FbxPropertyRef channel = curveNode->GetChannelProperty(0);
            channel.Set(renumber(channel.Get<float>()));
            FbxAnimCurve* curve = curveNode->GetCurve(0);
            for (int key = 0; curve && key < curve->KeyGetCount(); ++key) {
                curve->KeySetValue(key, renumber(curve->KeyGetValue(key)));
            }
        }
    }
}

void MoveTake(FbxAnimStack& stack, const FbxTakeRecord& take) {
    FbxTimeValue offset = take.importOffset;
    const bool isRelative = take.importOffsetMode == FbxTakeRecord::OffsetMode::kRelative;
    if (offset == FbxTimeValue() && !isRelative) return;
    const std::vector<FbxAnimCurve*> curves = FbxAnimCollectStackCurves(stack);
    if (isRelative) {
        FbxTimeValue start = FbxTimeInfinite;
        for (const FbxAnimCurve* curve : curves)
            if (curve->KeyGetCount() > 0) start = std::min(start, curve->KeyGetTime(0));
        if (start != FbxTimeInfinite) offset -= start;
    }
    FbxTimeShiftAndScaleFilter filter;
    filter.SetShift(offset);
    filter.ApplyToStack(&stack);
    const FbxTimeRange span = stack.GetLocalTimeSpan();
    stack.SetLocalTimeSpan({span.start + offset, span.stop + offset});
}

void MoveTextureAlphas(FbxScene& scene) {
    for (FbxLayeredTexture* layered : scene.GetSrcObjects<FbxLayeredTexture>()) {
        int index = 0;
        for (const FbxTexture* texture : layered->GetSrcObjects<FbxTexture>()) {
            layered->SetTextureAlpha(index++, texture->FindProperty("Texture alpha").Get<double>());
        }
    }
}

void RenameLightAngles(FbxScene& scene) {
    for (FbxLight* light : scene.GetSrcObjects<FbxLight>()) {
        const std::pair<const char*, FbxPropertyRef> angles[] = {{"HotSpot", light->InnerAngle()},
                                                                 {"Cone angle", light->OuterAngle()}};
        for (auto [oldName, angle] : angles) {
            const FbxPropertyRef old = light->FindProperty(oldName);
            if (old.IsValid() && !angle.HasOwnValue()) angle.CopyValue(old);
        }
    }
}

namespace {

/// Relative paths that lead to a file have become absolute by now. Others would begin at the host's folder.
bool IsFileThere(const FbxUtf8String& path) {
    return !FbxPathIsRelative(path) && FbxFileExists(path);
}

/// Videos by the paths that the scene file has for them, and by the file names there and on disk. All are
/// there in lower case too, unless another video has the same name as it stands.
HashMap<FbxUtf8String, const FbxVideo*> GetVideosByName(std::span<FbxVideo* const> videos) {
    HashMap<FbxUtf8String, const FbxVideo*> byName;
    for (const bool isLower : {false, true}) {
        for (const FbxVideo* video : videos) {
            for (const FbxUtf8String& name :
                 {video->GetOriginalFilename(), FbxPathGetFileName(video->GetOriginalFilename()),
                  FbxPathGetFileName(video->GetPath())}) {
                byName.emplace(isLower ? name.ToLower() : name, video);
            }
        }
    }
    byName.erase(std::string_view());
    return byName;
}

}  // namespace

void FindFilesOfTextures(FbxDocument& document) {
    // Looked for once for each video: thousands of textures can have the same one, with a path of a megabyte.
    std::vector<FbxVideo*> videos = document.GetSrcObjects<FbxVideo>();
    std::erase_if(videos, [](const FbxVideo* video) { return !IsFileThere(video->GetPath()); });
    const HashSet<const FbxVideo*> areThere(videos.begin(), videos.end());
    const HashMap<FbxUtf8String, const FbxVideo*> byName = GetVideosByName(videos);
    const auto findVideo = [&](const FbxFileTexture& texture, bool onlyByPath) -> const FbxVideo* {
        const FbxUtf8String& path = texture.GetFileName();
        for (const FbxUtf8String& name :
             {path, FbxPathGetFileName(path), FbxPathGetFileName(texture.GetRelativeFileName())}) {
            auto found = byName.find(name);
            if (found == byName.end()) found = byName.find(name.ToLower());
            if (found != byName.end() && !IsFileThere(path)) return found->second;
            if (onlyByPath) break;
        }
        return nullptr;
    };
    for (FbxFileTexture* texture : document.GetSrcObjects<FbxFileTexture>()) {
        const FbxVideo* video = texture->GetSrcObject<FbxVideo>();
        // Another video can have the picture of this one.
        if (!areThere.contains(video)) video = findVideo(*texture, video != nullptr);
        if (!video || video->GetPath() == texture->GetFileName()) continue;
        const bool haveSameName =
            FbxEqualNoCase(FbxPathGetFileName(video->GetPath()), FbxPathGetFileName(texture->GetFileName()));
        if (!haveSameName && IsFileThere(texture->GetFileName())) continue;
        texture->SetFileName(video->GetPath());
        texture->SetRelativeFileName(video->GetRelativePath());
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
