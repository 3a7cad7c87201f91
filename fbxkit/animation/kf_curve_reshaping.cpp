// Changes to many keys that keep the shape of the curve, or follow it.
#include <algorithm>
#include <bit>
#include <cmath>

#include "fbxkit/animation/cubic_segment.h"
#include "fbxkit/animation/key_tangent_math.h"
#include "fbxkit/animation/kf_curve.h"

namespace fbxkit {

// Tangents

/// Gives a key the derivatives that it had before its neighbours changed, stored as the kind of its tangent
/// asks for. A clamped tangent, which stores none, loses its clamp if it would come out differently. An
/// automatic key behind a TCB key has no place for its left side.
void KFCurve::FitTangents(int index, const FbxKeyDerivatives& wanted) {
    const auto isClose = [](double a, double b) {
        return std::fabs(a - b) <= 1e-7 * std::max(std::fabs(a), std::fabs(b));
    };
    const bool usesRight = IsCubic(index) && HasKey(index + 1);
    const bool usesLeft = IsCubic(index - 1);
    if ((!usesRight || isClose(KeyGetRightDerivative(index), wanted.right)) &&
        (!usesLeft || isClose(KeyGetLeftDerivative(index), wanted.left))) {
        return;
    }

    UnshareAttributes();
    const auto store = [&](int key, int data, double number) {
        attributes[key].data[data] = std::bit_cast<std::uint32_t>(static_cast<float>(number));
    };
    const FbxNeighbourSlopes slopes = GetSlopes(index);
    const TangentKind kind = GetTangentKind(index);
    if (IsCubic(index) && kind == TangentKind::TCB) {
        const FbxKeyTCB tcb = FbxKeyTangentMath::TCBFromDerivatives(slopes, wanted);
        store(index, kKeyTension, tcb.tension);
        store(index, kKeyContinuity, tcb.continuity);
        store(index, kKeyBias, tcb.bias);
        return;
    }
    constexpr std::uint32_t kClamps =
        (kKeyTangentClamp | kKeyTangentClampProgressive) & ~std::uint32_t{kKeyTangentTimeIndependent};
    attributes[index].flags &= ~kClamps;
    if (usesRight && kind == TangentKind::User) {
        // A key behind one without user tangents has a single slope for both sides.
        const bool hasOneSlope = usesLeft && GetTangentKind(index - 1) != TangentKind::User;
        store(index, kKeyRightSlope, hasOneSlope ? wanted.left : wanted.right);
    } else if (usesRight) {
        store(index, kKeyRightSlope, FbxKeyTangentMath::AutoFromRightDerivative(slopes, wanted.right));
    }
    if (!usesLeft) return;
    if (GetTangentKind(index - 1) == TangentKind::User) {
        store(index - 1, kKeyNextLeftSlope, wanted.left);
    } else if (GetTangentKind(index - 1) == TangentKind::Auto) {
        store(index - 1, kKeyNextLeftSlope, FbxKeyTangentMath::AutoFromLeftDerivative(slopes, wanted.left));
    }
}

/// Cuts the weights of an old segment down to the part of it that now begins at a key.
void KFCurve::FitWeights(int index, const KFCurve& old, int oldIndex) {
    if (!old.HasWeights(oldIndex) || !old.HasKey(oldIndex + 1) || !HasKey(index + 1)) return;
    if (times[index] == times[index + 1]) return;
    const FbxCubicSegment segment = old.GetCubicSegment(oldIndex);
    const double start = old.PartOfSegment(oldIndex, times[index]);
    const double stop = old.PartOfSegment(oldIndex, times[index + 1]);
    const double from = segment.Solve(start), to = segment.Solve(stop);
    const double scale = (to - from) / (stop - start) / 3;
    FbxAnimCurveKeyRecord key = KeyGet(index);
    const auto setWeight = [&](int side, double weight) {
        constexpr double kRounding = 0.5 / FbxAnimCurveKeyRecord::kWeightScale;
        key.SetDataFloat(side, static_cast<float>(weight + kRounding));
    };
    key.SetTangentWeightMode(kKeyWeightedMask);
    setWeight(kKeyRightWeight, segment.TimeDerivative(from) * scale);
    setWeight(kKeyNextLeftWeight, segment.TimeDerivative(to) * scale);
    KeySet(index, key);
}

/// The slopes of the curve on both sides of a key. At the ends, the outer side is that of the extrapolation.
FbxKeyDerivatives KFCurve::GetDerivativesAlongCurve(int index) const {
    return {HasKey(index - 1) ? KeyGetLeftDerivative(index) : GetSlopeOutside(false),
            HasKey(index + 1) ? KeyGetRightDerivative(index) : GetSlopeOutside(true)};
}

void KFCurve::ScaleValues(float factor) {
    // Steep automatic tangents are so by an absolute amount, which has to be scaled as well.
    const auto isSteep = [](const Attribute& attribute) {
        return KindOf(attribute.flags) == TangentKind::Auto &&
               std::any_of(attribute.data.begin(), attribute.data.begin() + 2,
                           [](std::uint32_t word) { return std::fabs(std::bit_cast<float>(word)) > 500; });
    };
    Vector<FbxKeyDerivatives> scaled;
    if (std::any_of(attributes.begin(), attributes.end(), isSteep)) {
        for (int i = 0; i < KeyGetCount(); ++i) {
            const FbxKeyDerivatives derivatives = GetDerivativesAlongCurve(i);
            scaled.push_back({derivatives.left * factor, derivatives.right * factor});
        }
    }
    defaultValue *= factor;
    for (float& value : values) value *= factor;
    for (Attribute& attribute : attributes) ScaleSlopes(attribute, factor);
    for (std::size_t i = 0; i < scaled.size(); ++i) FitTangents(static_cast<int>(i), scaled[i]);
}

// Inserting

int KFCurve::KeyInsert(FbxTimeValue time, int* hint) {
    const std::int64_t ticks = time.GetTicks();
    const int existing = FindExactKey(ticks, hint);
    if (existing >= 0) return existing;
    KeyInsertAll({&ticks, 1});
    return FindKey(ticks, hint);
}

/// Where a key stands on the curve as it was before keys were inserted.
struct KFCurve::KeyOrigin {
    int oldIndex;  // of the last old key up to here, -1 before the first
    bool isInserted;
    FbxKeyDerivatives derivatives;
};

void KFCurve::KeyInsertAll(std::span<const std::int64_t> newTimes) {
    if (newTimes.empty()) return;
    const KFCurve old = *this;
    KeyClear();
    ReserveKeys(static_cast<int>(old.times.size() + newTimes.size()));

    Vector<KeyOrigin> origins;
    int next = 0, hint = 0;
    const auto takeOldKeysUntil = [&](std::int64_t time) {
        for (; old.HasKey(next) && old.times[next] <= time; ++next) {
            InsertKey(KeyGetCount(), old.times[next], old.values[next], old.AttributeOf(next));
            origins.push_back({next, false, old.GetDerivativesAlongCurve(next)});
        }
    };
    for (const std::int64_t ticks : newTimes) {
        takeOldKeysUntil(ticks);
        const FbxTimeValue time(ticks);
        const Attribute attribute = old.times.empty() ? Attribute() : old.AttributeOf(std::max(next - 1, 0));
        const double left = old.EvaluateLeftDerivative(time, &hint);
        const double right = old.EvaluateRightDerivative(time, &hint);
        InsertKey(KeyGetCount(), ticks, old.Evaluate(time, &hint), attribute);
        origins.push_back({next - 1, true, {left, right}});
    }
    takeOldKeysUntil(INT64_MAX);
    FitToOldCurve(old, origins);
}

/// Lets the curve run through and around its new keys as it did before.
void KFCurve::FitToOldCurve(const KFCurve& old, std::span<const KeyOrigin> origins) {
    const auto isInserted = [&](int key) { return HasKey(key) && origins[key].isInserted; };
    for (int key = 0; key < KeyGetCount(); ++key) {
        if (isInserted(key) || isInserted(key + 1)) FitWeights(key, old, origins[key].oldIndex);
        if (isInserted(key - 1) || isInserted(key) || isInserted(key + 1)) {
            FitTangents(key, origins[key].derivatives);
        }
    }
}

// Replacing

struct KFCurve::KeyRange {
    int begin = 0;
    int end = 0;
};

void KFCurve::ReplaceKeyRange(const KFCurve& source, const FbxTimeRange& range, bool wholeRange,
                              FbxTimeValue offset) {
    ReplaceKeys(source, range, wholeRange, offset);
}

void KFCurve::ReplaceEulerKeyRange(const KFCurve& source, const FbxTimeRange& range, const EulerTurn& turn,
                                   const EulerTurn& turnAfter, bool wholeRange, FbxTimeValue offset) {
    const KeyRange replaced = ReplaceKeys(source, range, wholeRange, offset);
    if (replaced.begin == replaced.end) return;
    TurnKeys(replaced, turn);
    TurnKeys({replaced.end, KeyGetCount()}, turnAfter);
}

void KFCurve::TurnKeys(const KeyRange& keys, const EulerTurn& turn) {
    if (std::fabs(turn.offset) <= 1e-6f && !turn.flip) return;
    for (int i = keys.begin; i < keys.end; ++i) {
        float& value = values[i];
        value = turn.offset + (turn.flip ? -value : value);
        if (turn.flip) ScaleKeyTangents(i, -1);
    }
}

/// Replaces the keys in a range and answers where the new ones are.
KFCurve::KeyRange KFCurve::ReplaceKeys(const KFCurve& source, const FbxTimeRange& range, bool wholeRange,
                                       FbxTimeValue offset) {
    if (source.times.empty()) return {};
    const auto findRange = [](const KFCurve& curve, std::int64_t start, std::int64_t stop) {
        const int begin = start == INT64_MIN ? 0 : curve.FindKey(start - 1, nullptr) + 1;
        return KeyRange{begin, std::max(begin, curve.FindKey(stop, nullptr) + 1)};
    };
    FbxTimeValue start = range.start <= FbxTimeMinusInfinite ? source.KeyGetTime(0) : range.start;
    FbxTimeValue stop =
        range.stop == FbxTimeInfinite ? source.KeyGetTime(source.KeyGetCount() - 1) : range.stop;
    const KeyRange taken = findRange(source, start.GetTicks(), stop.GetTicks());
    if (!wholeRange) {
        if (taken.begin == taken.end) return {};
        start = source.KeyGetTime(taken.begin);
        stop = source.KeyGetTime(taken.end - 1);
    }
    const KeyRange dropped = findRange(*this, (start + offset).GetTicks(), (stop + offset).GetTicks());

    KFCurve result;
    result.CopyFrom(*this, false);
    result.openEdits = openEdits;
    result.ReserveKeys(KeyGetCount() + source.KeyGetCount());
    const auto append = [&](const KFCurve& from, const KeyRange& keys, FbxTimeValue moved) {
        for (int i = keys.begin; i < keys.end; ++i) {
            const FbxTimeValue time = from.KeyGetTime(i) + moved;
            result.InsertKey(result.KeyGetCount(), time.GetTicks(), from.values[i], from.AttributeOf(i));
        }
    };
    append(*this, {0, dropped.begin}, {});
    append(source, taken, offset);
    append(*this, {dropped.end, KeyGetCount()}, {});
    *this = std::move(result);
    return {dropped.begin, dropped.begin + taken.end - taken.begin};
}

}  // namespace fbxkit
