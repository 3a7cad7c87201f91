#pragma once

#include <span>

#include "fbxkit/foundation/time_value.h"

namespace fbxkit {

class FbxAnimCurveNode;
class FbxAnimStack;
class FbxLegacyCurveNode;
class FbxObject;
class FbxResultStatus;
class KFCurve;

/// Rewrites the keys of curves in place:
///
///     FbxConstantKeyReducerFilter reducer;
///     reducer.SetTimeSpan({start, stop});           // otherwise all keys
///     FbxResultStatus status;
///     if (!reducer.ApplyToStack(stack, &status)) Show(status.GetMessage());
///
/// An operation that refuses its curves answers false, leaves them as they are and gives the reason in the
/// status, which may be null. Filters keep nothing from one application to the next.
class FbxCurveFilter {
public:
    /// The curves to filter. FbxAnimCurve is a KFCurve too.
    using Curves = std::span<KFCurve* const>;

    virtual ~FbxCurveFilter() = default;
    /// The name that a user sees.
    virtual const char* GetName() const = 0;

    /// The time whose keys the filter may change, with the nearest key on each side: all time, unless another
    /// span is set. Filters that don't look at it say so.
    const FbxTimeRange& GetTimeSpan() const { return timeSpan; }
    void SetTimeSpan(const FbxTimeRange& span) { timeSpan = span; }
    /// Restores all settings.
    virtual void Reset() { timeSpan = FbxTimeRange::Infinite(); }

    virtual bool ApplyToCurve(KFCurve& curve, FbxResultStatus* status = nullptr) = 0;
    /// Filters several curves: one after the other, which always succeeds, or together where the filter
    /// treats them as one.
    virtual bool ApplyToCurves(Curves curves, FbxResultStatus* status = nullptr);
    /// Filters all curves of a curve node; false when none has keys.
    virtual bool ApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status = nullptr);
    /// Filters all curves of the stack that drive the object.
    bool ApplyToObject(const FbxObject* object, const FbxAnimStack* stack, FbxResultStatus* status = nullptr);
    bool ApplyToStack(const FbxAnimStack* stack, FbxResultStatus* status = nullptr);
    /// Filters all curves of a legacy curve node; false when none has keys.
    virtual bool ApplyToNode(const FbxLegacyCurveNode& node, FbxResultStatus* status = nullptr);

    /// Whether applying the filter could change anything, as far as the filter can tell beforehand.
    virtual bool NeedApplyToCurve(const KFCurve& curve, FbxResultStatus* status = nullptr) const;
    virtual bool NeedApplyToCurves(Curves curves, FbxResultStatus* status = nullptr) const;
    virtual bool NeedApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status = nullptr) const;
    bool NeedApplyToObject(const FbxObject* object, const FbxAnimStack* stack,
                           FbxResultStatus* status = nullptr) const;
    bool NeedApplyToStack(const FbxAnimStack* stack, FbxResultStatus* status = nullptr) const;
    bool NeedApplyToNode(const FbxLegacyCurveNode& node, FbxResultStatus* status = nullptr) const;

protected:
    /// The first key to look at: the last one at or before the start of the span. -1 without keys.
    int GetStartKeyIndex(const KFCurve& curve) const;
    /// The last key to look at: the first one at or behind the stop of the span. -1 without keys.
    int GetStopKeyIndex(const KFCurve& curve) const;

    /// Stores the reason in the status, if there is one, and answers false.
    static bool Refuse(FbxResultStatus* status, const char* reason);

private:
    FbxTimeRange timeSpan = FbxTimeRange::Infinite();
};

}  // namespace fbxkit
