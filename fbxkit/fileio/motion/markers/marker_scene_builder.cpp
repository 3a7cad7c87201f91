#include "fbxkit/fileio/motion/markers/marker_scene_builder.h"

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/attributes/optical_reference.h"
#include "fbxkit/fileio/sampled_curves.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// Gives a marker its curves. In frames that say nothing of the marker, it counts as occluded.
void Animate(const FbxNode& marker, std::size_t index, const FbxMarkerFrames& frames, double scale,
             std::span<const std::int64_t> times, FbxAnimLayer& layer) {
    Vector<float> values(times.size());
    const auto store = [&](const FbxAnimCurveNode& curveNode, int channel, std::uint32_t flags,
                           double FbxMarkerSample::*field, double factor, float missing) {
        for (std::size_t i = 0; i < values.size(); ++i) {
            const std::span<const FbxMarkerSample> frame = frames.GetFrame(i);
            values[i] = index < frame.size() ? static_cast<float>(frame[index].*field * factor) : missing;
        }
        FbxSetCurveKeys(*curveNode.GetCurve(channel), times, values, flags);
    };
    // Those who don't look at the animation find the markers where they were first.
    if (frames.GetCount() > 0 && index < frames.GetFrame(0).size()) {
        const FbxMarkerSample& first = frames.GetFrame(0)[index];
        marker.LclTranslation().Set({first.x * scale, first.y * scale, first.z * scale});
    }
    const FbxAnimCurveNode& translation = *FbxAnimateProperty(marker.LclTranslation(), layer);
    constexpr double FbxMarkerSample::*kAxes[] = {&FbxMarkerSample::x, &FbxMarkerSample::y,
                                                  &FbxMarkerSample::z};
    for (int axis = 0; axis < 3; ++axis) {
        store(translation, axis, kKeyCubic | kKeyTangentAuto, kAxes[axis], scale, 0);
    }
    const FbxPropertyRef property = marker.GetNodeAttribute()->As<FbxMarker>()->FindOcclusionProperty();
    store(*FbxAnimateProperty(property, layer), 0, kKeyConstant, &FbxMarkerSample::occlusion, 1, 1);
}

}  // namespace

FbxNode& FbxMarkerSceneBuilder::BuildNodes(std::string_view referenceName,
                                           std::span<const FbxUtf8String> names) {
    reference = FbxNode::CreateInContainer(&scene, referenceName);
    reference->SetNodeAttribute(FbxOpticalReference::CreateInContainer(&scene, ""));
    for (const FbxUtf8String& name : names) {
        FbxNode* const node = FbxNode::CreateInContainer(&scene, name);
        FbxMarker* const marker = FbxMarker::CreateInContainer(&scene, "");
        marker->SetType(FbxMarkerType::kOptical);
        node->SetNodeAttribute(marker);
        reference->AddChildNode(node);
    }
    return *reference;
}

void FbxMarkerSceneBuilder::AnimateNodes(const FbxMarkerFrames& frames, double scale,
                                         std::span<const std::int64_t> times, FbxAnimLayer& layer) const {
    for (int i = 0; i < reference->GetChildNodeCount(); ++i)
        Animate(*reference->GetChildNodeAt(i), i, frames, scale, times, layer);
}

}  // namespace fbxkit
