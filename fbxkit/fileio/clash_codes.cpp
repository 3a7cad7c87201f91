#include "fbxkit/fileio/clash_codes.h"

#include <algorithm>
#include <atomic>
#include <charconv>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>

#include "fbxkit/deformation/deformer.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/sub_deformer.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/object/object_name.h"
#include "fbxkit/rigging/constraint.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_material.h"
#include "fbxkit/shading/texture.h"
#include "fbxkit/shading/video.h"

namespace fbxkit {
namespace {

constexpr std::string_view kClashMark = "_ncl1_";
constexpr std::string_view kCaseMark = "_ncl2_";
constexpr std::size_t kCaseLetters = 64;  // those that a case code reaches
constexpr std::string_view kByteMark = "FBXASC";
constexpr std::string_view kCharacterMark = "FBXCHR";

/// Where the number begins that tells the name from others: "_ncl1_2" or "(2)".
std::size_t FindClashNumber(std::string_view name) {
    const std::size_t mark = name.find(kClashMark);
    if (mark != std::string_view::npos || !name.ends_with(')')) return std::min(mark, name.size());
    const std::size_t digits = name.find_last_not_of("0123456789", name.size() - 2);
    const bool hasName = digits != std::string_view::npos && digits > 0;  // "(2)" is a name itself
    const bool isNumber = hasName && name[digits] == '(' && digits + 2 < name.size();
    return isNumber ? digits : name.size();
}

/// "_ncl2_ul5" means that the first and the third letter were small, "lu" that they were capitals.
void RestoreCase(FbxUtf8String& name, std::string_view code) {
    const auto change = [&](std::string_view mark, char (*convert)(char)) {
        const std::size_t found = code.find(mark);
        if (found == std::string_view::npos) return;
        const auto positions = FbxNumberFromText<std::uint64_t>(code.substr(found + mark.size()));
        for (std::size_t i = 0; i < std::min(name.GetLength(), kCaseLetters); ++i) {
            if (positions >> i & 1) name.GetText()[i] = convert(name.GetText()[i]);
        }
    };
    change("ul", [](char c) { return FbxToLower(c); });
    change("lu", [](char c) { return FbxToUpper(c); });
}

bool IsLetter(char32_t c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

/// The bytes or the UTF-16 units of a text.
std::u32string GetUnits(std::string_view text, bool areBytes) {
    if (areBytes)
        return {reinterpret_cast<const unsigned char*>(text.data()),
                reinterpret_cast<const unsigned char*>(text.data() + text.size())};
    char16_t* wide = nullptr;
    FbxUtf8ToWide(FbxUtf8String(text).GetText(), wide);
    const std::unique_ptr<char16_t, decltype(&FbxRelease)> block(wide, &FbxRelease);
    return {wide, wide + std::char_traits<char16_t>::length(wide)};
}

/// Takes the code that a name starts with off the name; 0, and no change, when there is none.
char32_t TakeCharacterCode(std::string_view& name, bool isByte) {
    const std::string_view mark = isByte ? kByteMark : kCharacterMark;
    if (!name.starts_with(mark)) return 0;
    const std::ptrdiff_t digitCount = isByte ? 3 : 5;
    const std::string_view digits = name.substr(mark.size(), digitCount);
    std::uint32_t code = 0;
    const auto [next, error] =
        std::from_chars(digits.data(), digits.data() + digits.size(), code, isByte ? 10 : 16);
    if (error != std::errc() || next - digits.data() != digitCount || code == 0) return 0;
    name.remove_prefix(mark.size() + digits.size());
    return code;
}

void AppendCharacterCode(std::u32string& text, char32_t unit, bool isByte) {
    char code[16];
    const int length = isByte ? std::snprintf(code, sizeof code, "FBXASC%03u", static_cast<unsigned>(unit))
                              : std::snprintf(code, sizeof code, "FBXCHR%05X", static_cast<unsigned>(unit));
    text.append(code, code + length);
}

/// The name, which reads "Scene", with a number that the process gives only once.
FbxUtf8String EncodeReservedName(std::string_view name) {
    static std::atomic<std::int64_t> next = 1;
    return FbxEncodeDuplicateName(name, next++);
}

}  // namespace

FbxUtf8String FbxStripClashCodes(std::string_view name) {
    const std::size_t caseCode = std::min(name.find(kCaseMark), name.size());
    const std::string_view numbered = name.substr(0, caseCode);
    FbxUtf8String result = numbered.substr(0, FindClashNumber(numbered));
    RestoreCase(result, name.substr(caseCode));
    return result;
}

bool FbxHasClashCodes(std::string_view name) {
    return name.find(kCaseMark) != std::string_view::npos || FindClashNumber(name) != name.size();
}

FbxUtf8String FbxEncodeDuplicateName(std::string_view name, std::int64_t number) {
    return FbxUtf8StringConcat(name, kClashMark, number);
}

bool FbxEncodeCaseDifference(FbxUtf8String& name, std::string_view other) {
    if (name == other || !FbxEqualNoCase(name, other)) return false;
    std::uint64_t smallLetters = 0, capitals = 0;
    for (std::size_t i = 0; i < other.size(); ++i) {
        const char letter = name.GetText()[i];
        if (letter == other[i]) continue;
        if (i >= kCaseLetters) return false;
        (letter == FbxToLower(letter) ? smallLetters : capitals) |= std::uint64_t{1} << i;
    }
    name = FbxUtf8StringConcat(other, kCaseMark);
    if (smallLetters) name += FbxUtf8StringConcat("ul", smallLetters);
    if (capitals) name += FbxUtf8StringConcat("lu", capitals);
    return true;
}

// Characters

FbxUtf8String FbxEncodeNameCharacters(std::string_view name, const FbxNameCharacters& characters) {
    const bool areBytes = characters.codesBytes;
    const std::u32string permitted = GetUnits(characters.permitted, areBytes);
    std::u32string result;
    bool mustBeLetter = characters.startsWithLetter;
    for (const char32_t unit : GetUnits(name, areBytes)) {
        const bool isDigit = unit >= '0' && unit <= '9';
        const bool isLostAtStart = areBytes && mustBeLetter && unit >= 0x80;
        const bool isTaken = IsLetter(unit) || (isDigit && !mustBeLetter) ||
                             (permitted.find(unit) != permitted.npos && !isLostAtStart);
        if (isTaken) {
            result += unit;
        } else {
            AppendCharacterCode(result, unit, areBytes);
        }
        mustBeLetter = false;
    }
    return areBytes ? FbxUtf8String(std::string(result.begin(), result.end()))
                    : FbxWideToUtf8(result.c_str());
}

FbxUtf8String FbxDecodeNameCharacters(std::string_view name) {
    const bool areBytes = name.find(kByteMark) != name.npos;
    const std::string_view mark = areBytes ? kByteMark : kCharacterMark;
    FbxUtf8String result;
    while (!name.empty()) {
        std::u32string decoded;  // of codes in a row: two may stand for one character
        while (const char32_t code = TakeCharacterCode(name, areBytes)) decoded += code;
        if (areBytes) {
            for (const char32_t code : decoded) result += static_cast<char>(code);
        } else {
            result += FbxWideToUtf8(decoded.c_str());
        }
        const std::size_t next = std::min(name.find(mark, decoded.empty() ? 1 : 0), name.size());
        result += name.substr(0, next);
        name.remove_prefix(next);
    }
    return result;
}

// Whole scenes

bool FbxNameEncoder::EncodeName(FbxObjectName& name, bool keepsScene) {
    const bool isReserved = !keepsScene && FbxEqualNoCase(name.GetNameAsString(), "SCENE");
    if (isReserved) name.SetName(EncodeReservedName(name.GetNameAsString()));
    const auto [known, isNew] = counts.try_emplace(name.GetNameAsString(), 0);
    if (!isNew) {
        auto& [wanted, count] = *known;
        FbxUtf8String unique;
        do {  // other objects may be called like that already
            unique = FbxEncodeDuplicateName(wanted, ++count);
        } while (!counts.try_emplace(unique, 0).second);
        name.SetName(unique);
    }
    const FbxUtf8String& newName = name.GetNameAsString();
    const std::int32_t nameSpaceEnd = newName.FindLastChar(separator);
    if (nameSpaceEnd >= 0) name.SetNameSpace(newName.Head(nameSpaceEnd));
    return isReserved || !isNew;
}

template <class T>
bool FbxNameEncoder::EncodeObjects(const FbxScene& scene) {
    bool isChanged = false;
    for (T* object : scene.GetSrcObjects<T>()) {
        if (object->template Is<FbxShape>()) continue;  // files name shapes within their geometry
        FbxObjectName name(object->GetNameAsString());
        if (EncodeName(name)) {
            object->SetName(name.GetName());
            isChanged = true;
        }
        object->SetNameSpace(name.GetNameSpace());
    }
    return isChanged;
}

bool FbxNameEncoder::EncodeScene(const FbxScene& scene) {
    const bool changes[] = {
        EncodeObjects<FbxNode>(scene),
        EncodeObjects<FbxNodeAttribute>(scene),
        EncodeObjects<FbxPose>(scene),
        EncodeObjects<FbxGlobalSettings>(scene),
        EncodeObjects<FbxSurfaceMaterial>(scene),
        EncodeObjects<FbxTexture>(scene),
        EncodeObjects<FbxVideo>(scene),
        EncodeObjects<FbxDeformer>(scene),
        EncodeObjects<FbxSubDeformer>(scene),
        EncodeObjects<FbxConstraint>(scene),
    };
    return std::ranges::find(changes, true) != std::end(changes);
}

}  // namespace fbxkit
