#include "fbxkit/animation/rotation_interpolation.h"

#include <cmath>

#include "fbxkit/animation/key_tangent_math.h"
#include "fbxkit/animation/kf_curve.h"
#include "fbxkit/mathematics/rotation_order.h"

namespace fbxkit {
namespace {

// Quaternions

/// The quaternion or its negation, which stand for the same rotation: the one closer to the reference.
FbxQuat OnSideOf(const FbxQuat& reference, const FbxQuat& q) {
    return reference.Dot(q) < 0 ? q.Negated() : q;
}

FbxQuat Slerp(const FbxQuat& from, const FbxQuat& to, double part) {
    return from.Slerp(OnSideOf(from, to), part);
}

FbxQuat Mix(const FbxQuat& from, const FbxQuat& to, double part) {
    return from.Scaled(1 - part).Sum(to.Scaled(part));
}

FbxQuat Difference(const FbxQuat& from, const FbxQuat& to, double seconds) {
    return to.Sum(from.Negated()).Scaled(seconds > 0 ? 1 / seconds : 1);
}

FbxQuat Reflect(const FbxQuat& q, const FbxQuat& mirror) {
    return mirror.Scaled(2 * q.Dot(mirror)).Sum(q.Negated());
}

/// The control point beside the middle key of a smooth curve through three keys, on the side of the last or
/// of the first one.
FbxQuat ControlPoint(const FbxQuat& first, const FbxQuat& middle, const FbxQuat& last, bool towardsLast) {
    FbxQuat target = Reflect(first, middle).Sum(last);
    target.Normalize();
    return Slerp(middle, towardsLast ? target : Reflect(target, middle), 1.0 / 3);
}

/// De Casteljau's way to a point of a cubic Bezier curve, with any way to go between two points.
template <class Between>
FbxQuat Bezier(const std::array<FbxQuat, 4>& p, double part, Between between) {
    const FbxQuat a = between(p[0], p[1], part), b = between(p[1], p[2], part), c = between(p[2], p[3], part);
    return between(between(a, b, part), between(b, c, part), part);
}

/// The part of an animated rotation between two keys, all relative to the rotation at the first of them.
class Interval {
public:
    Interval(const FbxRotationCurves& curves, std::int32_t rotationOrder, FbxTimeValue time,
             const FbxVec4& angles)
        : curves(curves), order(rotationOrder), fixedAngles(angles) {
        const double place = curves[0] ? curves[0]->KeyFindExtrapolated(time) : -1;
        key = static_cast<int>(std::floor(place));
        part = place - key;
        if (!IsBetweenKeys()) return;
        for (int i = 0; i < 3; ++i) {
            keys[i] = curves[i] ? static_cast<int>(std::floor(curves[i]->KeyFindExtrapolated(time))) : -1;
        }
        start = curves[0]->KeyGetTime(key);
        end = curves[0]->KeyGetTime(key + 1);
        hasPrevious = key > 0;
        hasNext = key + 2 < curves[0]->KeyGetCount();
        previous = hasPrevious ? curves[0]->KeyGetTime(key - 1) : start - (end - start);
        next = hasNext ? curves[0]->KeyGetTime(key + 2) : end + (end - start);
        startRotation = order.AnglesToMatrix(AnglesAt(start));
        fromStart = startRotation.Inverted();
    }

    bool IsBetweenKeys() const { return key >= 0 && part > 0 && key + 1 < curves[0]->KeyGetCount(); }
    std::uint32_t GetKeyInterpolation() const { return curves[0]->KeyGetInterpolation(key); }
    FbxVec4 ToAngles(const FbxQuat& relative) const {
        FbxTransformMatrix matrix;
        matrix.SetRotationPartQuat(relative);
        return order.MatrixToAngles(startRotation.Product(matrix));
    }

    FbxQuat ShortestArc() const { return Slerp({}, RelativeAt(end), part); }
    FbxQuat Smooth() const {
        const auto [before, first, last, after] =
            Aligned({RelativeAt(previous), {}, RelativeAt(end), RelativeAt(next)});
        return Bezier(
            {first, ControlPoint(before, first, last, true), ControlPoint(first, last, after, false), last},
            part, Slerp);
    }
    FbxQuat Constant() const {
        return curves[0]->KeyGetConstantMode(key) == kKeyConstantNext ? RelativeAt(end) : FbxQuat();
    }
    FbxQuat Straight() const { return Mix({}, OnSideOf({}, RelativeAt(end)), part); }
    FbxQuat AlongTangents() const;

private:
    struct Slopes {
        FbxQuat in, out;
    };

    FbxVec4 AnglesAt(FbxTimeValue time) const {
        FbxVec4 angles;
        for (int i = 0; i < 3; ++i) angles[i] = AngleAt(i, time);
        return angles;
    }
    double AngleAt(int axis, FbxTimeValue time) const {
        const KFCurve* curve = curves[axis];
        return curve && curve->KeyGetCount() > 0 ? curve->Evaluate(time) : fixedAngles[axis];
    }
    FbxQuat ToRelative(const FbxVec4& angles) const {
        return fromStart.Product(order.AnglesToMatrix(angles)).RotationPartToQuat();
    }
    FbxQuat RelativeAt(FbxTimeValue time) const { return ToRelative(AnglesAt(time)); }
    static std::array<FbxQuat, 4> Aligned(std::array<FbxQuat, 4> q) {
        for (std::size_t i = 1; i < q.size(); ++i) q[i] = OnSideOf(q[i - 1], q[i]);
        return q;
    }

    /// The key of a curve at the start or the end of the interval; -1 when it has none there.
    int GetKeyAt(int axis, bool isEnd) const {
        const KFCurve* curve = curves[axis];
        const int index = keys[axis] + isEnd;
        const bool isThere = curve && index >= 0 && index < curve->KeyGetCount() &&
                             curve->KeyGetTime(index) == (isEnd ? end : start);
        return isThere ? index : -1;
    }
    FbxQuat GetControlPoint(bool isEnd, const FbxQuat& rotation, const Slopes& slopes) const;
    FbxQuat GetTangent(bool isEnd, const FbxAnimCurveKeyRecord& record, const Slopes& slopes) const;
    FbxVec4 GetAutoNumbers(bool isEnd) const;
    FbxVec4 GetHandleAngles(bool isEnd) const;

    const FbxRotationCurves& curves;
    const FbxRotationOrderValue order;
    const FbxVec4 fixedAngles;
    int key;
    double part;
    std::array<int, 3> keys = {};  // the last of each curve before the time
    FbxTimeValue previous, start, end, next;
    bool hasPrevious = false, hasNext = false;
    FbxTransformMatrix startRotation, fromStart;
};

double Seconds(FbxTimeValue from, FbxTimeValue to) {
    return FbxKeyTangentMath::SecondsBetween(from.GetTicks(), to.GetTicks());
}

// Following the tangents of the curves

FbxQuat Interval::AlongTangents() const {
    const FbxQuat relativeEnd = RelativeAt(end);
    FbxQuat inverse = relativeEnd;
    inverse.ConjugateInPlace();
    const auto [before, first, last, after] =
        Aligned({hasPrevious ? RelativeAt(previous) : inverse,
                 {},
                 relativeEnd,
                 hasNext ? RelativeAt(next) : relativeEnd.Product(relativeEnd)});
    const FbxQuat slope = Difference(first, last, Seconds(start, end));
    const Slopes startSlopes = {Difference(before, first, Seconds(previous, start)), slope};
    const Slopes endSlopes = {slope, Difference(last, after, Seconds(end, next))};
    return Bezier(Aligned({first, GetControlPoint(false, first, startSlopes),
                           GetControlPoint(true, last, endSlopes), last}),
                  part, Mix);
}

FbxQuat Interval::GetControlPoint(bool isEnd, const FbxQuat& rotation, const Slopes& slopes) const {
    const FbxAnimCurveKeyRecord record = curves[0]->KeyGet(key + isEnd);
    const bool isComputed = record.GetInterpolation() == kKeyCubic &&
                            record.GetTangentMode() & (kKeyTangentTCB | kKeyTangentAuto);
    if (!isComputed) return ToRelative(GetHandleAngles(isEnd));
    const double third = Seconds(start, end) / 3;
    return rotation.Sum(GetTangent(isEnd, record, slopes).Scaled(isEnd ? -third : third));
}

/// The tangent at one end of the interval, computed for each number of the quaternion as for a curve.
FbxQuat Interval::GetTangent(bool isEnd, const FbxAnimCurveKeyRecord& record, const Slopes& slopes) const {
    const bool isTCB = record.GetTangentMode() & kKeyTangentTCB;
    const FbxKeyTCB tcb = {record.GetDataFloat(kKeyTension), record.GetDataFloat(kKeyContinuity),
                           record.GetDataFloat(kKeyBias)};
    const FbxVec4 numbers = isTCB ? FbxVec4() : GetAutoNumbers(isEnd);
    FbxQuat tangent;
    for (int i = 0; i < 4; ++i) {
        const FbxNeighbourSlopes pair = {.in = *slopes.in.ComponentPointer(i),
                                         .out = *slopes.out.ComponentPointer(i),
                                         .hasPrevious = previous < start,
                                         .hasNext = end < next};
        double& component = *tangent.ComponentPointer(i);
        if (isTCB) {
            const FbxKeyDerivatives derivatives = FbxKeyTangentMath::DerivativesFromTCB(pair, tcb);
            component = isEnd ? derivatives.left : derivatives.right;
        } else {
            component = isEnd ? FbxKeyTangentMath::LeftDerivativeFromAuto(pair, numbers[i])
                              : FbxKeyTangentMath::RightDerivativeFromAuto(pair, numbers[i]);
        }
    }
    return tangent;
}

/// The numbers of the automatic tangents of the three curves at a key, and their mean.
FbxVec4 Interval::GetAutoNumbers(bool isEnd) const {
    FbxVec4 numbers;
    numbers.x = isEnd ? curves[0]->GetLeftAuto(key + 1) : curves[0]->GetRightAuto(key);
    for (int axis = 1; axis < 3; ++axis) {
        const KFCurve* curve = curves[axis];
        const int index = GetKeyAt(axis, isEnd);
        if (isEnd) {
            const bool isInner = index >= 0 && index + 1 < curve->KeyGetCount();
            numbers[axis] = isInner ? curve->GetLeftAuto(index) : numbers.x;
        } else {
            numbers[axis] = index >= 1 ? curve->GetRightAuto(index) : 0;
        }
    }
    numbers.w = (numbers.x + numbers.y + numbers.z) / 3;
    return numbers;
}

/// The angles to which the tangents of the curves lead in a third of the interval.
FbxVec4 Interval::GetHandleAngles(bool isEnd) const {
    const FbxTimeValue third((end - start).GetTicks() / 3);
    FbxVec4 angles;
    for (int axis = 0; axis < 3; ++axis) {
        const int index = axis == 0 ? key + isEnd : GetKeyAt(axis, isEnd);
        if (index < 0) {
            angles[axis] = AngleAt(axis, isEnd ? end - third : start + third);
        } else {
            angles[axis] =
                isEnd ? curves[axis]->GetLeftHandleValue(index) : curves[axis]->GetRightHandleValue(index);
        }
    }
    return angles;
}

}  // namespace

void FbxInterpolateRotation(const FbxRotationCurves& curves, std::int32_t rotationOrder,
                            FbxRotationInterpolation interpolation, FbxTimeValue time, FbxVec4& angles) {
    const Interval interval(curves, rotationOrder, time, angles);
    if (!interval.IsBetweenKeys()) return;
    const std::uint32_t keyInterpolation = interval.GetKeyInterpolation();
    switch (interpolation) {
        case FbxRotationInterpolation::kEachAngle:
            break;
        case FbxRotationInterpolation::kAlongTangents:
            if (keyInterpolation == kKeyCubic) angles = interval.ToAngles(interval.AlongTangents());
            if (keyInterpolation == kKeyLinear) angles = interval.ToAngles(interval.Straight());
            break;
        case FbxRotationInterpolation::kShortestArc:
            angles = interval.ToAngles(interval.ShortestArc());
            break;
        case FbxRotationInterpolation::kSmoothOrConstant:
            if (keyInterpolation == kKeyConstant) {
                angles = interval.ToAngles(interval.Constant());
                break;
            }
            [[fallthrough]];
        case FbxRotationInterpolation::kSmooth:
            angles = interval.ToAngles(interval.Smooth());
            break;
    }
}

}  // namespace fbxkit
