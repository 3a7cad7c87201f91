#pragma once

#include <vector>

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/object/collection.h"

namespace fbxkit {

class FbxAnimCurve;
struct FbxTakeRecord;

/// One animation of a scene, also called a take:
///
///     auto* stack = FbxAnimStack::CreateInContainer(scene, "Walk");
///     auto* layer = FbxAnimLayer::CreateInContainer(scene, "Base");
///     stack->ConnectSourceMember(layer);
///     FbxAnimCurve* height = FbxGetCurve(node->LclTranslation(), layer, "T", "Y", true);
///     height->AppendKey(FbxTimeValue::FromSeconds(0), 0);
///     height->AppendKey(FbxTimeValue::FromSeconds(1), 10);
///
/// Its members are layers (anim_layer.h), the first one at the bottom. A layer has curve nodes
/// (curve_node.h), one for each animated property, and these have the curves (curve.h).
/// property_animation.h leads from a property to its curves.
class FbxAnimStack : public FbxCollection {
    FBX_OBJECT_CLASS(FbxAnimStack, FbxCollection)
public:
    enum PropertyId {
        kDescription = FbxCollection::kPropertyEnd,
        kLocalStart,
        kLocalStop,
        kReferenceStart,
        kReferenceStop,
        kPropertyEnd
    };
    FbxPropertyT<FbxUtf8String> Description() const { return Property<FbxUtf8String>(kDescription); }
    FbxPropertyT<FbxTimeValue> LocalStart() const { return Property<FbxTimeValue>(kLocalStart); }
    FbxPropertyT<FbxTimeValue> LocalStop() const { return Property<FbxTimeValue>(kLocalStop); }
    FbxPropertyT<FbxTimeValue> ReferenceStart() const { return Property<FbxTimeValue>(kReferenceStart); }
    FbxPropertyT<FbxTimeValue> ReferenceStop() const { return Property<FbxTimeValue>(kReferenceStop); }

    /// The part of time that the animation is meant for. Files may give a stop before the start.
    FbxTimeRange GetLocalTimeSpan() const { return {LocalStart().Get(), LocalStop().Get()}; }
    void SetLocalTimeSpan(const FbxTimeRange& span);
    FbxTimeRange GetReferenceTimeSpan() const { return {ReferenceStart().Get(), ReferenceStop().Get()}; }
    void SetReferenceTimeSpan(const FbxTimeRange& span);
    /// Takes over the description and the time spans that a file gives for the take.
    void ResetFromTakeRecord(const FbxTakeRecord& take);

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

// Curves.

/// All curves of the stack, each one once, layer by layer.
std::vector<FbxAnimCurve*> FbxAnimCollectStackCurves(const FbxAnimStack& stack);
/// The curves of the stack that drive a property of the object, each one once.
std::vector<FbxAnimCurve*> FbxAnimCollectObjectCurves(const FbxObject& object, const FbxAnimStack& stack);

}  // namespace fbxkit
