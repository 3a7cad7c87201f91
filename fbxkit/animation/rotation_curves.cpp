#include "fbxkit/animation/rotation_curves.h"

#include <algorithm>

#include "fbxkit/mathematics/rotation_order.h"

namespace fbxkit {

FbxVec4 FbxCombineRotationLayers(std::int32_t rotationOrder, const FbxVec4& below, const FbxVec4& above) {
    const FbxRotationOrderValue order(rotationOrder);
    return order.MatrixToAngles(order.AnglesToMatrix(below).Product(order.AnglesToMatrix(above)));
}

std::array<KFCurve::EulerTurn, 3> FbxMatchEulerTurns(std::int32_t rotationOrder, const FbxVec4& angles,
                                                     const FbxVec4& target) {
    FbxRotationOrderValue order(rotationOrder);
    FbxVec4 unrolled = angles;
    const bool isFlipped = order.UnrollToPrevious(unrolled, target);
    order.SetEulerOrder(rotationOrder);
    const int middleAxis = FbxEulerOrderAxes[order.GetOrder()][1];

    std::array<KFCurve::EulerTurn, 3> turns;
    for (int axis = 0; axis < 3; ++axis) {
        KFCurve::EulerTurn& turn = turns[axis];
        turn.flip = isFlipped && axis == middleAxis;
        const double halfTurn = isFlipped ? 180 : 0;
        const double angle = halfTurn + (turn.flip ? -angles[axis] : angles[axis]);
        const double wholeTurns = FbxClosestEquivalentAngle(angle, target[axis]) - angle;
        turn.offset = static_cast<float>(halfTurn + wholeTurns);
    }
    return turns;
}

// Replacing keys

namespace {

FbxVec4 AnglesAt(const FbxRotationKeys& curves, FbxTimeValue time) {
    return {curves[0]->Evaluate(time), curves[1]->Evaluate(time), curves[2]->Evaluate(time), 0};
}

FbxVec4 ValuesOfKey(const FbxRotationKeys& curves, int key) {
    return {curves[0]->KeyGetValue(key), curves[1]->KeyGetValue(key), curves[2]->KeyGetValue(key), 0};
}

}  // namespace

void FbxReplaceRotationKeys(const FbxRotationKeys& curves, const FbxRotationKeys& source,
                            std::int32_t rotationOrder, const FbxTimeRange& range, bool wholeRange,
                            FbxTimeValue offset) {
    const FbxTimeValue start = range.start + offset, stop = range.stop + offset;
    const bool goesOn =
        std::ranges::any_of(curves, [&](const KFCurve* curve) { return curve->KeyFind(start) > 0; });
    std::array<KFCurve::EulerTurn, 3> turns = {};
    if (goesOn) {
        turns = FbxMatchEulerTurns(rotationOrder, AnglesAt(source, range.start), AnglesAt(curves, start));
    }
    FbxVec4 last = AnglesAt(source, range.stop);
    for (int axis = 0; axis < 3; ++axis) {
        const KFCurve::EulerTurn& turn = turns[axis];
        last[axis] = turn.offset + (turn.flip ? -last[axis] : last[axis]);
    }
    const auto turnsAfter = FbxMatchEulerTurns(rotationOrder, AnglesAt(curves, stop), last);
    for (std::size_t axis = 0; axis < 3; ++axis) {
        curves[axis]->ReplaceEulerKeyRange(*source[axis], range, turns[axis], turnsAfter[axis], wholeRange,
                                           offset);
    }
}

// Gimbal lock

namespace {

/// Goes from key to key of a rotation and writes the keys of its new curves on the way.
class GimbalPath {
public:
    GimbalPath(std::int32_t rotationOrder, FbxTimeValue start, const FbxVec4& angles) : order(rotationOrder) {
        Write(start, angles);
    }

    void GoTo(FbxTimeValue end, FbxVec4 target) {
        // Very close to the lock each step gets only a little further.
        constexpr int kMostSteps = 1000;
        const FbxTransformMatrix rotation = order.AnglesToMatrix(target);
        order.UnrollToPrevious(target, angles);
        for (int step = 0; step < kMostSteps && IsJump(target) && end - time >= kShortestStep; ++step) {
            TakeStep(end, rotation);
            order.UnrollToPrevious(target, angles);
        }
        Write(end, target);
    }

    std::array<KFCurve, 3> keys;

private:
    static constexpr FbxTimeValue kShortestStep{kTicksPerSecond / 1200};

    bool IsJump(const FbxVec4& next) const {
        constexpr double kLargestDifference = 75;  // squared, in degrees
        return next.Difference(angles).SquaredLength3() >= kLargestDifference;
    }

    /// Goes half of the way to the target, a quarter, and so on, until the angles follow without a jump.
    void TakeStep(FbxTimeValue end, const FbxTransformMatrix& target) {
        const FbxTransformMatrix start = order.AnglesToMatrix(angles);
        const FbxQuat way = start.Inverted().Product(target).RotationPartToQuat();
        for (double part = 0.5;; part /= 2) {
            FbxTransformMatrix turn;
            turn.SetRotationPartQuat(FbxQuat().Slerp(way, part));
            FbxVec4 next = order.MatrixToAngles(start.Product(turn));
            order.UnrollToPrevious(next, angles);
            const FbxTimeValue passed = FbxTimeValue::FromSeconds((end - time).GetSeconds() * part);
            if (IsJump(next) && passed >= kShortestStep) continue;
            Write(time + passed, next);
            return;
        }
    }

    void Write(FbxTimeValue newTime, const FbxVec4& newAngles) {
        time = newTime;
        angles = newAngles;
        for (int axis = 0; axis < 3; ++axis) keys[axis].AppendKey(time, static_cast<float>(angles[axis]));
    }

    const FbxRotationOrderValue order;
    FbxTimeValue time;
    FbxVec4 angles;
};

}  // namespace

void FbxRemoveGimbalJumps(const FbxRotationKeys& curves, std::int32_t rotationOrder,
                          const FbxTimeRange& range) {
    const int count = curves[0]->KeyGetCount();
    const int first = std::max(static_cast<int>(curves[0]->KeyFind(range.start)), 0);
    if (first >= count) return;
    GimbalPath path(rotationOrder, curves[0]->KeyGetTime(first), ValuesOfKey(curves, first));
    for (int key = first + 1; key < count && curves[0]->KeyGetTime(key) <= range.stop; ++key)
        path.GoTo(curves[0]->KeyGetTime(key), ValuesOfKey(curves, key));
    FbxReplaceRotationKeys(curves, {&path.keys[0], &path.keys[1], &path.keys[2]}, rotationOrder, range);
}

}  // namespace fbxkit
