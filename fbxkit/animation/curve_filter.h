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

/// Rewrites the keys of curves in place. Set a filter up, apply it, and forget
/// it; filters keep nothing from one application to the next.
///
/// An operation that refuses its curves answers false, leaves them as they are
/// and gives the reason in the status. The status may be null.
class FbxCurveFilter {
public:
    /// Animation curves are such curves too.
    using Curves = std::span<KFCurve* const>;

    virtual ~FbxCurveFilter() = default;
    /// As users see it.
    virtual const char* GetName() const = 0;

    /// Keys outside of the span stay, except with filters that say otherwise.
    const FbxTimeRange& GetTimeSpan() const { return timeSpan; }
    void SetTimeSpan(const FbxTimeRange& span) { timeSpan = span; }
    /// Restores all settings.
    virtual void Reset() { timeSpan = FbxTimeRange::Infinite(); }

    virtual bool ApplyToCurve(KFCurve& curve, FbxResultStatus* status = nullptr) = 0;
    /// One after the other, unless the filter treats curves as one. True then, whatever came of each.
    virtual bool ApplyToCurves(Curves curves, FbxResultStatus* status = nullptr);
    /// All curves of the channels; false when none has keys.
    virtual bool ApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status = nullptr);
    /// All curves that drive the object.
    bool ApplyToObject(const FbxObject* object, const FbxAnimStack* stack, FbxResultStatus* status = nullptr);
    bool ApplyToStack(const FbxAnimStack* stack, FbxResultStatus* status = nullptr);
    /// All curves of the channels; false when none has keys.
    virtual bool ApplyToNode(const FbxLegacyCurveNode& node, FbxResultStatus* status = nullptr);

    /// Whether applying the filter could change anything, as far as it can tell beforehand.
    virtual bool NeedApplyToCurve(const KFCurve& curve, FbxResultStatus* status = nullptr) const;
    virtual bool NeedApplyToCurves(Curves curves, FbxResultStatus* status = nullptr) const;
    virtual bool NeedApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status = nullptr) const;
    bool NeedApplyToObject(const FbxObject* object, const FbxAnimStack* stack,
                           FbxResultStatus* status = nullptr) const;
    bool NeedApplyToStack(const FbxAnimStack* stack, FbxResultStatus* status = nullptr) const;

protected:
    /// The keys around the span: also the ones before its start and behind its stop. -1 without keys.
    int GetStartKeyIndex(const KFCurve& curve) const;
    int GetStopKeyIndex(const KFCurve& curve) const;

    /// Answers false.
    static bool Refuse(FbxResultStatus* status, const char* reason);

private:
    FbxTimeRange timeSpan = FbxTimeRange::Infinite();
};

}  // namespace fbxkit
