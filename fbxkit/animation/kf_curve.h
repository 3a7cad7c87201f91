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
    kConstant = 1,
    kRepeat = 2,
    kMirror = 3,  // every other repetition runs backwards
    kKeepSlope = 4,
    kRepeatRelative = 5,  // each repetition begins at the value where the last one ended
};

struct FbxExtrapolation {
    FbxExtrapolationMode mode = FbxExtrapolationMode::kConstant;
    std::int32_t count = 0;  // of repetitions; endless unless positive

    /// The extrapolation that an FBX 7 file gives by a letter and a number.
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

/// The interpolation and the tangents of a key, for KFCurve::KeySetAll. Slopes are in value units per second.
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
///     KFCurve curve;
///     curve.AppendKey(FbxTimeValue::FromSeconds(0), 0);
///     curve.AppendKey(FbxTimeValue::FromSeconds(1), 10);
///     float halfway = curve.Evaluate(FbxTimeValue::FromSeconds(0.5));
///
/// The interpolation of a key rules the way to the next one. Keys stand in the order of their times. Reading
/// a key that isn't there answers 0, changing it does nothing, and KeySet... beyond the last key makes the
/// keys in between.
///
/// Queries with a hint store in it the place where they found the time: a walk through the times then
/// searches nothing. Any value is a valid hint. Threads may read one curve at the same time.
class KFCurve {
public:
    // The value at a time. These calls change nothing: threads may share a curve.

    /// The value of the curve at a time; its default value without keys.
    float Evaluate(FbxTimeValue time, int* hint = nullptr) const;
    /// The slope of the curve at a time, in value units per second. At a key, each side has its own.
    double EvaluateLeftDerivative(FbxTimeValue time, int* hint = nullptr) const;
    double EvaluateRightDerivative(FbxTimeValue time, int* hint = nullptr) const;

    /// The value of a curve without keys.
    float GetDefaultValue() const { return defaultValue; }
    void SetDefaultValue(float value) { defaultValue = value; }
    /// Red, green and blue in which an editor shows the curve.
    const std::array<float, 3>& GetColor() const { return color; }
    void SetColor(const std::array<float, 3>& newColor) { color = newColor; }
    const FbxExtrapolation& GetPreExtrapolation() const { return before; }
    void SetPreExtrapolation(const FbxExtrapolation& extrapolation) { before = extrapolation; }
    const FbxExtrapolation& GetPostExtrapolation() const { return after; }
    void SetPostExtrapolation(const FbxExtrapolation& extrapolation) { after = extrapolation; }

    // All keys at once: the way to read, copy and convert curves.

    /// Replaces all keys. False, and no keys, when the arrays don't fit together.
    bool SetKeys(const FbxKeyArrays& arrays);
    /// Takes over the default value, the colour and the extrapolation of another curve, and with `withKeys`
    /// its keys.
    void CopyFrom(const KFCurve& source, bool withKeys = true);
    /// Multiplies the curve by a number, which may be negative.
    void ScaleValues(float factor);
    std::span<const std::int64_t> GetKeyTimes() const { return times; }  // in ticks
    std::span<const float> GetKeyValues() const { return values; }

    // One key.

    int KeyGetCount() const { return static_cast<int>(times.size()); }
    FbxTimeValue KeyGetTime(int index) const { return FbxTimeValue(HasKey(index) ? times[index] : 0); }
    float KeyGetValue(int index) const { return HasKey(index) ? values[index] : 0.0f; }
    std::uint32_t KeyGetInterpolation(int index) const { return FlagsOf(index) & kKeyInterpolationMask; }
    std::uint32_t KeyGetTangentMode(int index, bool includeOverrides = false) const {
        return FlagsOf(index) & (includeOverrides ? kKeyTangentFullModeMask : kKeyTangentModeMask);
    }
    std::uint32_t KeyGetConstantMode(int index) const { return FlagsOf(index) & kKeyConstantNext; }
    /// A copy of a key with all that belongs to it, to be changed and given to KeySet.
    FbxAnimCurveKeyRecord KeyGet(int index) const;

    /// The place of a time among the keys: 2 at key 2, 2.5 halfway to key 3, -0.5 before the first key, half
    /// above the last index after the last one. -1 without keys.
    double KeyFind(FbxTimeValue time, int* hint = nullptr) const;
    /// The place among the keys from which an extrapolated time has its value: for a repeated curve the one
    /// that is repeated there, otherwise the nearest key.
    double KeyFindExtrapolated(FbxTimeValue time, int* hint = nullptr) const;

    /// Moves a key in time. Between KeyModifyBegin and KeyModifyEnd, keys that leave their order find their
    /// new places at the end. Elsewhere they stay where they are.
    void KeySetTime(int index, FbxTimeValue time);
    void KeySetValue(int index, float value) {
        if (HasKey(index)) values[index] = value;
    }
    void KeyIncValue(int index, float difference) { KeySetValue(index, KeyGetValue(index) + difference); }
    void ScaleKeyValue(int index, float factor) { KeySetValue(index, KeyGetValue(index) * factor); }
    /// Multiplies the tangents that a key sets itself. Those that depend on the neighbours follow their
    /// values.
    void ScaleKeyTangents(int index, float factor);
    /// Sets kKeyConstant, kKeyLinear or kKeyCubic for the way to the next key.
    void KeySetInterpolation(int index, std::uint32_t interpolation);
    void KeyWriteConstantMode(int index, std::uint32_t mode);
    /// Sets a number of the key's tangents, by FbxKeyData.
    void KeySetDataFloat(int index, int data, float number);

    void KeySet(int index, const FbxAnimCurveKeyRecord& key);
    /// Sets a key as another curve has it. False, and no change, when its time isn't between those of the
    /// keys beside it.
    bool KeySetFromCurve(int index, const KFCurve& source, int sourceIndex);
    void KeySetAll(int index, FbxTimeValue time, float value, const FbxKeyTangents& tangents = {});
    void KeySetTCB(int index, FbxTimeValue time, float value, float tension = 0, float continuity = 0,
                   float bias = 0);

    // Adding and removing keys. Where a key at that time exists, adding answers its index.

    /// Adds a key with the value 0 and automatic tangents, and answers its index. A key that is there at this
    /// time stays as it is.
    int KeyAdd(FbxTimeValue time, int* hint = nullptr);
    /// Adds a key, in the place of one at the same time, and answers its index.
    int KeyAdd(const FbxAnimCurveKeyRecord& key, int* hint = nullptr);
    /// Adds a key with automatic tangents behind the last one and answers its index. -1, and no key, when its
    /// time is before that of the last one.
    int AppendKey(FbxTimeValue time, float value);
    /// Adds a key on the curve, whose form stays, and answers the index. A key that is there at this time
    /// stays as it is.
    int KeyInsert(FbxTimeValue time, int* hint = nullptr);
    /// Adds keys on the curve, whose form stays, at many times, which must be in order. Also adds them where
    /// there are keys already.
    void KeyInsertAll(std::span<const std::int64_t> newTimes);

    void KeyRemoveRange(int first, int last);
    /// Removes all keys but these, whose indices must be in order.
    void KeepKeys(std::span<const int> indices);
    void KeyClear();
    /// Sets the number of keys. New ones have time 0, value 0 and automatic tangents.
    void KeyResize(int count);
    void ReserveKeys(int count);

    /// Begins a change of key times, which ends with as many calls of KeyModifyEnd.
    void KeyModifyBegin() { ++openEdits; }
    void KeyModifyEnd();
    void SortKeys();

    /// Replaces the keys in a range of time by the source's keys there, moved by the offset. Infinite ends
    /// stand for the source's first and last key. Without `wholeRange`, keys before the first and after the
    /// last of the new ones stay.
    void ReplaceKeyRange(const KFCurve& source, const FbxTimeRange& range, bool wholeRange = false,
                         FbxTimeValue offset = {});
    /// How an angle has to be written so that it goes on from another way to write the same rotation.
    struct EulerTurn {
        float offset = 0;
        bool flip = false;  // the value is taken from the offset
    };
    /// Replaces keys as ReplaceKeyRange does, and rewrites the angles of the new keys and of the keys after
    /// them, each by its own turn.
    void ReplaceEulerKeyRange(const KFCurve& source, const FbxTimeRange& range, const EulerTurn& turn,
                              const EulerTurn& turnAfter, bool wholeRange = false, FbxTimeValue offset = {});

    // Tangents at a key, as its mode and its neighbours make them.

    /// The slopes on both sides of a key, in value units per second, as its mode and its neighbours make
    /// them.
    double KeyGetLeftDerivative(int index) const;
    double KeyGetRightDerivative(int index) const;
    /// The numbers that automatic tangents with the slopes of this key would have (key_tangent_math.h). Those
    /// that automatic tangents keep are answered as they are, unless `recompute` asks for what a clamp makes
    /// of them.
    double GetLeftAuto(int index, bool recompute = false) const;
    double GetRightAuto(int index, bool recompute = false) const;
    /// The value of the Bezier control point on the left or the right side of a key.
    double GetLeftHandleValue(int index) const;
    double GetRightHandleValue(int index) const;
    /// Whether a key is cubic with automatic tangents that are level on both sides.
    bool KeyIsFlat(int index) const;

private:
    /// All that a key has besides time and value: the flags and data words of FbxAnimCurveKeyRecord.
    struct Attribute {
        std::uint32_t flags = kKeyCubic | kKeyTangentDefaultAuto;
        std::array<std::uint32_t, 4> data = {0, 0, FbxAnimCurveKeyRecord::kDefaultWeights, 0};
        bool operator==(const Attribute&) const = default;
    };
    enum class TangentKind { Auto, TCB, User };
    struct PlaceInKeys;
    struct KeyRange;
    struct KeyOrigin;

    bool HasKey(int index) const { return index >= 0 && index < KeyGetCount(); }

    // Attributes.

    const Attribute& AttributeOf(int index) const {
        return attributes[attributes.size() == 1 ? 0 : attributeOf.empty() ? index : attributeOf[index]];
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
    std::array<float, 3> color = {};
    FbxExtrapolation before;
    FbxExtrapolation after;
    std::int32_t openEdits = 0;
    bool isOutOfOrder = false;  // maybe: a key was moved past another
};

}  // namespace fbxkit
