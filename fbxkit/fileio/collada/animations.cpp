#include "fbxkit/fileio/collada/animations.h"

#include <libxml/tree.h>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/takes.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

// --- What the document has --------------------------------------------------

/// What is inside an animation belongs to its clip.
void FbxColladaAnimations::IndexDocument() {
    clips.push_back({"Take 001"});
    GetLayer(0);
    if (context.onlyStill) return;
    const ClipIndices clipOfId = IndexClips();
    HashMap<const _xmlNode*, std::size_t> clipOfElement;
    for (_xmlNode* library : FbxColladaChildren(context.root, "library_animations")) {
        FbxXmlWalk(library, [&](const _xmlNode* element) {
            if (element == library) return true;
            if (!FbxXmlNameIs(element, "animation")) return false;
            const auto named = clipOfId.find(FbxXmlGetAttributeText(element, "id"));
            const std::size_t clip = named != clipOfId.end() ? named->second : clipOfElement[element->parent];
            clipOfElement[element] = clip;
            IndexChannels(element, clip);
            return true;
        });
    }
}

/// An animation belongs to the first clip that names it.
FbxColladaAnimations::ClipIndices FbxColladaAnimations::IndexClips() {
    ClipIndices clipOfId;
    for (const _xmlNode* library : FbxColladaChildren(context.root, "library_animation_clips")) {
        for (const _xmlNode* clip : FbxColladaChildren(library, "animation_clip")) {
            for (const _xmlNode* instance : FbxColladaChildren(clip, "instance_animation"))
                clipOfId.try_emplace(FbxColladaGetUrl(instance).id, clips.size());
            clips.push_back({FbxXmlGetAttributeText(clip, "id")});
        }
    }
    return clipOfId;
}

void FbxColladaAnimations::IndexChannels(const _xmlNode* animation, std::size_t clip) {
    HashMap<FbxUtf8String, FbxColladaSampler> samplers;
    for (const _xmlNode* sampler : FbxColladaChildren(animation, "sampler"))
        samplers.try_emplace(FbxXmlGetAttributeText(sampler, "id"), FindSources(sampler));
    const double lengthFactor = GetLengthFactor(animation);
    for (const _xmlNode* channel : FbxColladaChildren(animation, "channel")) {
        targets[FbxColladaGetTargetId(channel)].push_back(
            {samplers[FbxColladaGetSourceId(channel)], clip, lengthFactor});
    }
}

FbxColladaSampler FbxColladaAnimations::FindSources(const _xmlNode* sampler) const {
    const auto find = [&](const char* semantic) { return context.FindInputSource(sampler, semantic); };
    return {.input = find("INPUT"),
            .output = find("OUTPUT"),
            .interpolation = find("INTERPOLATION"),
            .inTangent = find("IN_TANGENT"),
            .outTangent = find("OUT_TANGENT")};
}

double FbxColladaAnimations::GetLengthFactor(const _xmlNode* animation) const {
    const _xmlNode* const unit = FbxXmlFindChild(FbxXmlFindChild(animation, "asset"), "unit");
    return unit ? FbxColladaReadUnit(unit).GetConversionFactorTo(context.unit) : 1;
}

FbxAnimLayer& FbxColladaAnimations::GetLayer(std::size_t index) {
    Clip& clip = clips[index];
    if (!clip.layer) clip.layer = FbxCreateTake(context.scene, clip.name).layer;
    return *clip.layer;
}

// --- What properties get ----------------------------------------------------

bool FbxColladaAnimations::AnimateProperty(FbxPropertyRef property, std::string_view targetPath,
                                           FbxTextView channelName, double scale) {
    const auto target = targets.find(targetPath);
    if (target == targets.end()) return false;
    bool isAnimated = false;
    for (const Channel& channel : target->second) {
        FbxColladaAnimChannelReader reader;
        if (!reader.ReadSampler(channel.sampler, sources)) return false;
        const bool isLength = property.GetValueType() == kLclTranslationType;
        const double factor = isLength ? scale * channel.lengthFactor : scale;
        const auto writeKeys = [&](FbxTextView name, std::int32_t component) {
            FbxAnimCurve* const curve =
                FbxGetCurve(property, &GetLayer(channel.clip), property.GetName(), name, true);
            if (!curve) return;
            reader.WriteKeys(*curve, component, factor);
            isAnimated = true;
        };
        if (reader.GetOutputStride() == 1) {
            writeKeys(channelName, 0);
        } else if (reader.GetOutputStride() == 3) {
            constexpr const char* kAxes[] = {"X", "Y", "Z"};
            for (std::int32_t axis = 0; axis < 3; ++axis) writeKeys(kAxes[axis], axis);
        }
    }
    return isAnimated;
}

bool FbxColladaAnimations::AnimateNodeMatrix(FbxNode& node, std::string_view targetPath,
                                             const FbxTransformMatrix& outer,
                                             const FbxTransformMatrix& inner) {
    const auto target = targets.find(targetPath);
    if (target == targets.end()) return true;
    for (const Channel& channel : target->second) {
        FbxColladaAnimChannelReader reader;
        if (!reader.ReadSampler(channel.sampler, sources) ||
            !reader.WriteMatrixKeys(node, GetLayer(channel.clip), channel.lengthFactor, outer, inner))
            return false;
    }
    return true;
}

}  // namespace fbxkit
