// The keys of FBX 5 and 6. A curve has one list of them, in which numbers and letters alternate:
//
//     Key: 0,1.5,U,s,0.1,0.2,a,0.333,0.333, 46186158000,2,L, 92372316000,3,C,n
//
// A key is a time, a value, a capital letter for the interpolation and what belongs to that: small letters
// and numbers. Versions of the format differ in how much that is. So the next key is found by its capital
// letter, which the time and the value stand before.
#include "fbxkit/fileio/fbx/legacy/curve_keys.h"

#include <array>
#include <bit>

#include "fbxkit/animation/kf_curve.h"
#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/fields/values.h"
#include "fbxkit/fileio/fbx/objects/extrapolation.h"

namespace fbxkit {
namespace {

bool IsCapital(char c) {
    return c >= 'A' && c <= 'Z';
}

/// The letter that a value is; 0 for a number.
char LetterOf(const FbxFieldValue& value) {
    const char letter = value.bytes.size() == 1 ? value.AsCharacter() : '\0';
    return IsCapital(FbxToUpper(letter)) ? letter : '\0';
}

/// The mode of tangents for the letter behind "U".
std::uint32_t TangentModeOf(char letter) {
    switch (letter) {
        case 'a':
            return kKeyTangentDefaultAuto;
        case 'p':
            return kKeyTangentDefaultAuto | kKeyTangentClampProgressive;
        case 'b':
            return kKeyTangentUser | kKeyTangentBreak;
        default:
            return kKeyTangentUser;
    }
}

class KeyList {
public:
    explicit KeyList(const FbxFieldFile& file) : file(file) {}

    void Read(FbxFieldValues values) {
        while (values.GetRemaining() > 0) {
            const FbxFieldValue value = values.Next();
            const char letter = LetterOf(value);
            if (!IsCapital(letter)) {
                Hold(value);
            } else if (heldCount >= 2) {
                FinishKey(heldCount - 2);
                times.push_back(file.ToTime(held[heldCount - 2]).GetTicks());
                keyValues.push_back(static_cast<float>(held[heldCount - 1].AsReal()));
                interpolation = letter;
                heldCount = 0;
            }
        }
        FinishKey(heldCount);
    }

    void MoveTo(KFCurve& curve) const {
        curve.SetKeys({.times = times,
                       .values = keyValues,
                       .attributeFlags = flags,
                       .attributeData = data,
                       .attributeRuns = runs,
                       .timesAreFileTicks = false});
    }

private:
    /// Keeps a value until the next capital letter. Once there are too many for a key, only the last two
    /// count: they may be the time and the value of the next one.
    void Hold(const FbxFieldValue& value) {
        if (heldCount == held.size()) {
            held[heldCount - 2] = held[heldCount - 1];
            --heldCount;
        }
        held[heldCount++] = value;
    }

    void FinishKey(std::size_t detailCount) {
        if (times.empty()) return;
        const FbxAnimCurveKeyRecord key = MakeKey({held.data(), detailCount});
        const auto keyFlags = static_cast<std::int32_t>(key.GetFlags());
        if (!flags.empty() && flags.back() == keyFlags && lastWords == key.GetDataWords()) {
            ++runs.back();
            return;
        }
        runs.push_back(1);
        flags.push_back(keyFlags);
        lastWords = key.GetDataWords();
        for (const std::uint32_t word : lastWords) data.push_back(std::bit_cast<float>(word));
    }

    FbxAnimCurveKeyRecord MakeKey(std::span<const FbxFieldValue> details) const;

    const FbxFieldFile& file;
    std::array<FbxFieldValue, 16> held;  // since the last capital letter
    std::size_t heldCount = 0;
    char interpolation = 0;  // of the last key

    Vector<std::int64_t> times;
    Vector<float> keyValues;
    Vector<std::int32_t> flags;
    Vector<float> data;
    Vector<std::int32_t> runs;
    std::array<std::uint32_t, 4> lastWords = {};
};

/// Makes the attributes of a key. The details come in up to three groups: tangents, weights, velocities. Each
/// begins with a letter.
FbxAnimCurveKeyRecord KeyList::MakeKey(std::span<const FbxFieldValue> details) const {
    const char firstLetter = details.empty() ? '\0' : LetterOf(details[0]);
    FbxAnimCurveKeyRecord key;
    switch (interpolation) {
        case 'C':
            key.SetInterpolation(kKeyConstant);
            key.SetTangentMode(firstLetter == 'n' ? std::uint32_t{kKeyConstantNext} : 0);
            return key;
        case 'L':
            key.SetInterpolation(kKeyLinear);
            key.SetTangentMode(0);
            return key;
        case 'T':
            key.SetTCB(key.GetTime(), key.GetValue(), 0, 0, 0);
            break;
        case 'U':
            key.SetTangentMode(TangentModeOf(firstLetter));
            break;
        case 'B':
            key.SetTangentMode(TangentModeOf('b'));
            break;
        default:
            break;  // automatic tangents
    }
    int group = 0, index = 0;
    char letter = '\0';
    for (const FbxFieldValue& detail : details) {
        if (const char next = LetterOf(detail); next != '\0') {
            group += index > 0 || letter != '\0';
            index = 0;
            letter = next;
            continue;
        }
        const auto number = static_cast<float>(detail.AsReal());
        const int side = letter == 'l' ? 1 : index;
        if (group == 0) {
            key.SetDataFloat(index, number);
        } else if (side < 2 && group == 1) {
            key.SetDataFloat(kKeyRightWeight + side, number);
            key.SetTangentWeightMode(~0u, std::uint32_t{kKeyWeightedRight} << side);
        } else if (side < 2 && group == 2) {
            key.SetDataFloat(kKeyRightVelocity + side, number);
            key.SetTangentVelocityMode(~0u, std::uint32_t{kKeyVelocityRight} << side);
        }
        ++index;
    }
    return key;
}

}  // namespace

bool ReadLegacyCurve(FbxFieldFile& file, KFCurve& curve, bool withKeys) {
    if (!file.OpenField("Default")) return false;
    curve.KeyClear();
    curve.SetDefaultValue(file.NextFloat());
    file.CloseField();
    if (!withKeys) return true;
    if (file.OpenField("Key")) {
        KeyList keys(file);
        keys.Read(file.GetRemainingValues());
        keys.MoveTo(curve);
        file.CloseField();
    }
    ReadExtrapolation(file, curve);
    return true;
}

}  // namespace fbxkit
