#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/curve_key_record.h"
#include "fbxkit/foundation/time_value.h"

namespace fbxkit {

struct FbxCubicSegment;
struct FbxKeyDerivatives;
struct FbxNeighbourSlopes;

/// How a curve goes on before its first or after its last key. An unknown mode means Constant.
enum class FbxExtrapolationMode : std::int32_t {
    Constant = 1,
    Repeat = 2,
    Mirror = 3,  // every other repetition runs backwards
    KeepSlope = 4,
    RepeatRelative = 5,  // each repetition begins at the value where the last one ended
};

struct FbxExtrapolation {
    FbxExtrapolationMode mode = FbxExtrapolationMode::Constant;
    std::int32_t count = 0;  // of repetitions; endless unless positive

    /// From the letter and the number that FBX 7 files give.
    static FbxExtrapolation FromFile(char letter, std::int32_t repetitions);
    bool operator==(const FbxExtrapolation&) const = default;
};

/// All keys of a curve in the arrays of an FBX 7 file.
struct FbxKeyArrays {
    std::span<const std::int64_t> times;
    std::span<const float> values;
    std::span<const std::int32_t> attributeFlags;
    std::span<const float> attributeData;         // four words an attribute, not all of them numbers
    std::span<const std::int32_t> attributeRuns;  // how many keys in a row share each attribute
    bool timesAreFileTicks = true;                // FbxFieldFile::NeedsLegacyTimeConversion
};

/// How to write a key with all that belongs to it.
struct FbxKeyTangents {
    std::uint32_t interpolation = kKeyCubic;
    std::uint32_t mode = kKeyTangentAuto;
    float rightSlope = 0;
    float nextLeftSlope = 0;
    std::uint32_t weighted = 0;  // bits of kKeyWeightedMask
    float rightWeight = 1.0f / 3;
    float nextLeftWeight = 1.0f / 3;
    float rightVelocity = 0;
    float nextLeftVelocity = 0;
};

/// A function of time, given by keys: the engine of animation curves.
///
/// The interpolation of a key rules the way to the next one. Keys stand in the
/// order of their times. Reading a key that isn't there answers 0, changing it
/// does nothing, and KeySet... beyond the last key makes the keys in between.
///
/// Queries that take a hint keep the last place there: a walk through the times
/// then searches nothing. Any value is a valid hint.
class KFCurve {
public:
    // The value at a time. These calls change nothing: threads may share a curve.

    float Evaluate(FbxTimeValue time, int* hint = nullptr) const;
    /// Per second. At a key, that of the key's own side.
    double EvaluateLeftDerivative(FbxTimeValue time, int* hint = nullptr) const;
    double EvaluateRightDerivative(FbxTimeValue time, int* hint = nullptr) const;

    /// What the curve is without keys.
    float GetDefaultValue() const { return defaultValue; }
    void SetDefaultValue(float value) { defaultValue = value; }
    const FbxExtrapolation& GetPreExtrapolation() const { return before; }
    void SetPreExtrapolation(const FbxExtrapolation& extrapolation) { before = extrapolation; }
    const FbxExtrapolation& GetPostExtrapolation() const { return after; }
    void SetPostExtrapolation(const FbxExtrapolation& extrapolation) { after = extrapolation; }

    // All keys at once: the way to read, copy and convert curves.

    /// Replaces all keys. False, without keys, when the arrays don't fit together.
    bool SetKeys(const FbxKeyArrays& arrays);
    /// Takes over default value and extrapolation, and the keys if asked to.
    void CopyFrom(const KFCurve& source, bool withKeys = true);
    /// Multiplies the curve by a number, which may be negative.
    void ScaleValues(float factor);
    std::span<const std::int64_t> GetKeyTimes() const { return times; }  // in ticks
    std::span<const float> GetKeyValues() const { return values; }

    // One key.

    int KeyGetCount() const { return static_cast<int>(times.size()); }
    FbxTimeValue KeyGetTime(int index) const { return FbxTimeValue(HasKey(index) ? times[At(index)] : 0); }
    float KeyGetValue(int index) const { return HasKey(index) ? values[At(index)] : 0.0f; }
    std::uint32_t KeyGetInterpolation(int index) const { return FlagsOf(index) & kKeyInterpolationMask; }
    std::uint32_t KeyGetTangentMode(int index, bool includeOverrides = false) const {
        return FlagsOf(index) & (includeOverrides ? kKeyTangentFullModeMask : kKeyTangentModeMask);
    }
    std::uint32_t KeyGetConstantMode(int index) const { return FlagsOf(index) & kKeyConstantNext; }
    /// The whole key, to be looked at or edited and set back.
    FbxAnimCurveKeyRecord KeyGet(int index) const;

    /// The place of a time among the keys: 2 at key 2, 2.5 halfway to key 3, -0.5 before the first key, half
    /// above the last index after the last one. -1 without keys.
    double KeyFind(FbxTimeValue time, int* hint = nullptr) const;
    /// The same for the time that a repeated curve repeats there. Beyond the keys, the nearest one.
    double KeyFindExtrapolated(FbxTimeValue time, int* hint = nullptr) const;

    /// Between KeyModifyBegin and KeyModifyEnd, keys that leave their order find their new places at the end.
    /// Elsewhere they stay where they are.
    void KeySetTime(int index, FbxTimeValue time);
    void KeySetValue(int index, float value) {
        if (HasKey(index)) values[At(index)] = value;
    }
    void KeyIncValue(int index, float difference) { KeySetValue(index, KeyGetValue(index) + difference); }
    void ScaleKeyValue(int index, float factor) { KeySetValue(index, KeyGetValue(index) * factor); }
    /// Tangents that depend on the neighbours follow their values by themselves.
    void ScaleKeyTangents(int index, float factor);
    void KeySetInterpolation(int index, std::uint32_t interpolation);
    void KeyWriteConstantMode(int index, std::uint32_t mode);
    /// One of FbxKeyData.
    void KeySetDataFloat(int index, int data, float number);

    void KeySet(int index, const FbxAnimCurveKeyRecord& key);
    void KeySetAll(int index, FbxTimeValue time, float value, const FbxKeyTangents& tangents = {});
    void KeySetTCB(int index, FbxTimeValue time, float value, float tension = 0, float continuity = 0,
                   float bias = 0);

    // Adding and removing keys. Where a key at that time exists, adding answers its index.

    /// A key with the value 0 and automatic tangents.
    int KeyAdd(FbxTimeValue time, int* hint = nullptr);
    /// Replaces the key at that time.
    int KeyAdd(const FbxAnimCurveKeyRecord& key, int* hint = nullptr);
    /// Behind the last key. -1 when the time is before it.
    int AppendKey(FbxTimeValue time, float value);
    /// A key on the curve: the curve stays as it is.
    int KeyInsert(FbxTimeValue time, int* hint = nullptr);
    /// The same for many times, which must be in order. Makes keys also where there are some.
    void KeyInsertAll(std::span<const std::int64_t> newTimes);

    void KeyRemoveRange(int first, int last);
    /// Removes all but these, which must be in order.
    void KeepKeys(std::span<const int> indices);
    void KeyClear();
    /// New keys have time 0, value 0 and automatic tangents.
    void KeyResize(int count);
    void ReserveKeys(int count);

    /// Calls may be nested.
    void KeyModifyBegin() { ++openEdits; }
    void KeyModifyEnd();
    void SortKeys();

    /// Replaces the keys in a range of time by the source's keys in it, moved by the offset. Infinite ends
    /// stand for the source's first and last key. Without `wholeRange`, keys before the first and after the
    /// last of the new ones stay.
    void ReplaceKeyRange(const KFCurve& source, const FbxTimeRange& range, bool wholeRange = false,
                         FbxTimeValue offset = {});
    /// What makes an angle go on from another way to write the same rotation.
    struct EulerTurn {
        float offset = 0;
        bool flip = false;  // the value is taken from the offset
    };
    /// Turns the new keys by the first and the keys after them by the second.
    void ReplaceEulerKeyRange(const KFCurve& source, const FbxTimeRange& range, const EulerTurn& turn,
                              const EulerTurn& turnAfter, bool wholeRange = false, FbxTimeValue offset = {});

    // Tangents at a key, as its mode and its neighbours make them.

    double KeyGetLeftDerivative(int index) const;
    double KeyGetRightDerivative(int index) const;
    /// The numbers of an automatic tangent (key_tangent_math.h); others are converted.
    double GetLeftAuto(int index) const;
    double GetRightAuto(int index) const;
    /// The value of the Bezier control point on that side.
    double GetLeftHandleValue(int index) const;
    double GetRightHandleValue(int index) const;
    /// Cubic with automatic tangents that are level on both sides.
    bool KeyIsFlat(int index) const;

private:
    /// What a key has besides time and value: FbxAnimCurveKeyRecord's flags and data words.
    struct Attribute {
        std::uint32_t flags = kKeyCubic | kKeyTangentDefaultAuto;
        std::array<std::uint32_t, 4> data = {0, 0, FbxAnimCurveKeyRecord::kDefaultWeights, 0};
        bool operator==(const Attribute&) const = default;
    };
    enum class TangentKind { Auto, TCB, User };
    struct PlaceInKeys;
    struct KeyRange;
    struct KeyOrigin;

    static std::size_t At(int index) { return static_cast<std::size_t>(index); }
    bool HasKey(int index) const { return index >= 0 && At(index) < times.size(); }

    // Attributes.

    const Attribute& AttributeOf(int index) const {
        return attributes[attributes.size() == 1 ? 0
                          : attributeOf.empty()  ? At(index)
                                                 : attributeOf[At(index)]];
    }
    std::uint32_t FlagsOf(int index) const { return HasKey(index) ? AttributeOf(index).flags : 0; }
    float DataOf(int index, int data) const;
    bool SetAttributes(const FbxKeyArrays& arrays);
    void SetAttribute(int index, const Attribute& attribute);
    void UnshareAttributes();
    template <class Edit>
    void EditKey(int index, Edit edit);
    static void ScaleSlopes(Attribute& attribute, float factor);

    // Keys.

    void InsertKey(int index, std::int64_t time, float value, const Attribute& attribute);
    int FindKey(std::int64_t time, int* hint) const;
    int FindExactKey(std::int64_t time, int* hint) const;
    KeyRange ReplaceKeys(const KFCurve& source, const FbxTimeRange& range, bool wholeRange,
                         FbxTimeValue offset);
    void TurnKeys(const KeyRange& keys, const EulerTurn& turn);

    // Evaluation.

    double EvaluateBetweenKeys(int index, std::int64_t time) const;
    double EvaluateDerivative(std::int64_t time, int* hint, bool toTheRight) const;
    double DerivativeBetweenKeys(int index, std::int64_t time) const;
    double PartOfSegment(int index, std::int64_t time) const;
    FbxCubicSegment GetCubicSegment(int index) const;
    PlaceInKeys MapIntoKeys(std::int64_t time) const;
    PlaceInKeys Repeat(std::int64_t time, const FbxExtrapolation& extrapolation) const;
    double GetSlopeOutside(bool isAfter) const;

    // Tangents.

    static TangentKind KindOf(std::uint32_t flags);
    TangentKind GetTangentKind(int index) const { return KindOf(AttributeOf(index).flags); }
    bool IsCubic(int index) const { return (FlagsOf(index) & kKeyCubic) != 0; }
    static bool HasUserTangents(std::uint32_t flags) {
        return (flags & kKeyCubic) && KindOf(flags) == TangentKind::User;
    }
    bool HasWeights(int index) const;
    FbxNeighbourSlopes GetSlopes(int index) const;
    FbxKeyDerivatives GetTCBDerivatives(int index) const;
    double GetAutoDerivative(int index, double number, bool toTheRight) const;
    FbxKeyDerivatives GetDerivativesAlongCurve(int index) const;
    void FitTangents(int index, const FbxKeyDerivatives& wanted);
    void FitWeights(int index, const KFCurve& old, int oldIndex);
    void FitToOldCurve(const KFCurve& old, std::span<const KeyOrigin> origins);

    // One attribute serves all keys, or each key has its own, or `attributeOf` tells which one a key has.
    // Keys that are read stay in the smallest of these forms until an attribute changes.
    Vector<std::int64_t> times;
    Vector<float> values;
    Vector<Attribute> attributes;
    Vector<std::uint32_t> attributeOf;
    float defaultValue = 0;
    FbxExtrapolation before;
    FbxExtrapolation after;
    std::int32_t openEdits = 0;
    bool isOutOfOrder = false;  // maybe: a key was moved past another
};

}  // namespace fbxkit
