#pragma once

#include <vector>

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/object/collection.h"

namespace fbxkit {

class FbxAnimCurve;
struct FbxTakeRecord;

/// One animation of a scene, also called a take. Its members are layers
/// (anim_layer.h), the first one at the bottom.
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
    /// Takes over description and time spans.
    void ResetFromTakeRecord(const FbxTakeRecord& take);

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

// Every curve once, layer by layer.

std::vector<FbxAnimCurve*> FbxAnimCollectStackCurves(const FbxAnimStack& stack);
/// Only curves that drive the object.
std::vector<FbxAnimCurve*> FbxAnimCollectObjectCurves(const FbxObject& object, const FbxAnimStack& stack);

}  // namespace fbxkit
