// The filters that readers and conversions run.
#pragma once

#include <cstdint>

#include "fbxkit/animation/curve_filter.h"
#include "fbxkit/animation/key_algorithms.h"

namespace fbxkit {

enum class FbxAnimatedTransform : std::int32_t;

/// Moves all keys in time, then scales their times when the scale is positive. The time span has no
/// influence.
class FbxTimeShiftAndScaleFilter final : public FbxCurveFilter {
public:
    const char* GetName() const override { return "TimeShiftAndScaleFilter"; }
    void SetShift(FbxTimeValue newShift) { shift = newShift; }
    void SetScale(double newScale) { scale = newScale; }
    /// Resets shift and scale, but not the time span.
    void Reset() override;

    bool ApplyToCurve(KFCurve& curve, FbxResultStatus* status = nullptr) override;
    bool ApplyToCurves(Curves curves, FbxResultStatus* status = nullptr) override;

private:
    bool ScalesTime() const { return scale > 0 && scale != 1; }
    FbxTimeValue Move(FbxTimeValue time) const;

    FbxTimeValue shift;
    double scale = 1;
};

/// Gives all curves keys at the same times and leaves their shapes.
class FbxKeySyncFilter final : public FbxCurveFilter {
public:
    const char* GetName() const override { return "FCurve Key Synchronizer"; }

    bool ApplyToCurve(KFCurve&, FbxResultStatus* = nullptr) override { return true; }
    bool ApplyToCurves(Curves curves, FbxResultStatus* status = nullptr) override;
    bool NeedApplyToCurve(const KFCurve&, FbxResultStatus* = nullptr) const override { return false; }
    /// Whether the curves have keys at different times, in or outside the time span. The status tells how
    /// they differ.
    bool NeedApplyToCurves(Curves curves, FbxResultStatus* status = nullptr) const override;
};

/// Rewrites the angles of a rotation so that they go on from key to key without jumps, also from the time
/// span to the keys after it. Takes the three curves of the rotation together.
class FbxUnrollFilter final : public FbxCurveFilter {
public:
    const char* GetName() const override { return "Unroll Filter"; }
    void SetRotationOrder(std::int32_t order) { options.rotationOrder = order; }
    void SetPathTest(bool on) { options.testPath = on; }
    void SetTolerance(double pathThreshold) { options.pathThreshold = pathThreshold; }
    void Reset() override;

    bool ApplyToCurve(KFCurve& curve, FbxResultStatus* status = nullptr) override;
    bool ApplyToCurves(Curves curves, FbxResultStatus* status = nullptr) override;
    /// Takes the first curve of each channel.
    bool ApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status = nullptr) override;
    /// Filters the three curves of a rotation in the rotation order of the node.
    bool ApplyToNode(const FbxLegacyCurveNode& node, FbxResultStatus* status = nullptr) override;

private:
    FbxUnrollOptions options;
};

/// Removes the keys that stand among others of the same value.
class FbxConstantKeyReducerFilter final : public FbxCurveFilter {
public:
    struct Settings {
        FbxConstantKeyOptions keys;
        // Take the place of keys.tolerance for the curve nodes of such properties.
        double translationTolerance = 0.00009;
        double rotationTolerance = 0.009;
        double scalingTolerance = 0.004;
        double otherTolerance = 0.009;
    };

    const char* GetName() const override { return "Constant Key Reducer"; }
    void SetSettings(const Settings& newSettings) { settings = newSettings; }
    void Reset() override;

    bool ApplyToCurve(KFCurve& curve, FbxResultStatus* status = nullptr) override;
    /// Filters all curves of a curve node. Refuses one that has only steps.
    bool ApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status = nullptr) override;
    /// Filters a node and all below it, each channel with the tolerance for its kind. Leaves out those that
    /// have only steps.
    bool ApplyToNode(const FbxLegacyCurveNode& node, FbxResultStatus* status = nullptr) override;

private:
    bool ApplyToChannels(const FbxLegacyCurveNode& node) const;
    bool ApplyToTransform(FbxAnimatedTransform transform, Curves curves, FbxResultStatus* status) const;

    Settings settings;
};

/// Adds keys to a rotation where its angles jump although it doesn't itself, as they do near gimbal lock.
class FbxGimbleKillerFilter final : public FbxCurveFilter {
public:
    const char* GetName() const override { return "Gimble Killer"; }
    void SetRotationOrder(std::int32_t order) { rotationOrder = order; }
    /// Chooses whether the curves first get keys at the same times. Otherwise curves that have keys at
    /// different times are refused.
    void SetKeySync(bool on) { synchronizesKeys = on; }
    void Reset() override;

    bool ApplyToCurve(KFCurve& curve, FbxResultStatus* status = nullptr) override;
    /// Takes the three curves of a rotation.
    bool ApplyToCurves(Curves curves, FbxResultStatus* status = nullptr) override;
    bool ApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status = nullptr) override;
    /// Filters the three curves of a rotation in the rotation order of the node.
    bool ApplyToNode(const FbxLegacyCurveNode& node, FbxResultStatus* status = nullptr) override;
    bool NeedApplyToCurve(const KFCurve&, FbxResultStatus* = nullptr) const override { return false; }
    bool NeedApplyToCurves(Curves curves, FbxResultStatus* = nullptr) const override {
        return curves.size() == 3;
    }
    bool NeedApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status = nullptr) const override;

private:
    std::int32_t rotationOrder = 0;
    bool synchronizesKeys = true;
};

/// Removes the keys that a cubic curve can do without, as long as it stays as close to its old form as the
/// precision says.
class FbxBezierKeyReducerFilter final : public FbxCurveFilter {
public:
    const char* GetName() const override { return "Bezier Fit/Key Reducer"; }
    /// Sets how far a curve may leave its old form, in value units.
    void SetPrecision(double newPrecision) { precision = newPrecision; }
    /// Chooses whether curves that are reduced together have keys at the same times afterwards.
    void SetKeySync(bool on) { synchronizesKeys = on; }
    void Reset() override;

    bool ApplyToCurve(KFCurve& curve, FbxResultStatus* status = nullptr) override;
    bool ApplyToCurves(Curves curves, FbxResultStatus* status = nullptr) override;

private:
    double precision = 1;
    bool synchronizesKeys = false;
};

}  // namespace fbxkit
