#include "fbxkit/fileio/fbx/fields/values.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "fbxkit/fileio/fbx/fields/array_element.h"
#include "fbxkit/fileio/fbx/fields/base64.h"
#include "fbxkit/foundation/numbers.h"

namespace fbxkit {

namespace {

constexpr std::size_t kArrayHeadSize = 12;

// What a value of this type code takes behind the code, without the bytes that its
// length announces; 0 for an unknown code.
constexpr std::size_t HeadSize(char typeCode) {
    switch (typeCode) {
        case 'C':
        case 'Z':
            return 1;
        case 'Y':
            return 2;
        case 'I':
        case 'F':
        case 'S':
        case 'R':
            return 4;
        case 'L':
        case 'D':
            return 8;
        case 'b':
        case 'c':
        case 'h':
        case 'i':
        case 'l':
        case 'f':
        case 'd':
            return kArrayHeadSize;
        default:
            return 0;
    }
}

// The payload of the value at the start of the list, as far as the list has it.
std::string_view PayloadOf(std::string_view list, bool isBigEndian) {
    const char typeCode = list.front();
    list.remove_prefix(1);
    const std::size_t head = HeadSize(typeCode);
    std::size_t size = head;
    if (list.size() >= head) {
        if (typeCode == 'S' || typeCode == 'R')
            size += FbxLoadNumber<std::uint32_t>(list.data(), isBigEndian);
        if (head == kArrayHeadSize) size += FbxLoadNumber<std::uint32_t>(list.data() + 8, isBigEndian);
    }
    return list.substr(0, size);
}

std::string_view CopyToArena(std::string_view text, FbxBlockArena& arena) {
    char* const copy = static_cast<char*>(arena.Allocate(text.size() + 1));
    std::memcpy(copy, text.data(), text.size());
    copy[text.size()] = '\0';
    return {copy, text.size()};
}

// Binary files write "Class::Name" as the name, the bytes 0 and 1, and the class.
std::string_view JoinObjectName(std::string_view name, std::string_view className, FbxBlockArena& arena) {
    constexpr std::string_view kSeparator = "::";
    const std::size_t size = className.size() + kSeparator.size() + name.size();
    char* const joined = static_cast<char*>(arena.Allocate(size + 1));
    char* out = joined;
    for (const std::string_view part : {className, kSeparator, name})
        out = std::copy(part.begin(), part.end(), out);
    *out = '\0';
    return {joined, size};
}

}  // namespace

template <class T>
T FbxLoadNumber(const char* bytes, bool isBigEndian) {
    using Bits = std::conditional_t<sizeof(T) == 8, std::uint64_t,
                                    std::conditional_t<sizeof(T) == 4, std::uint32_t, std::uint16_t>>;
    Bits bits;
    std::memcpy(&bits, bytes, sizeof bits);
    if (isBigEndian) {
        if constexpr (sizeof(T) == 8) bits = __builtin_bswap64(bits);
        if constexpr (sizeof(T) == 4) bits = __builtin_bswap32(bits);
        if constexpr (sizeof(T) == 2) bits = __builtin_bswap16(bits);
    }
    return std::bit_cast<T>(bits);
}

template std::uint16_t FbxLoadNumber(const char*, bool);
template std::uint32_t FbxLoadNumber(const char*, bool);
template std::uint64_t FbxLoadNumber(const char*, bool);

bool FbxIsValueList(std::string_view list, std::uint32_t count, bool isBigEndian) {
    for (; count != 0; --count) {
        if (list.empty() || HeadSize(list.front()) == 0) return false;
        list.remove_prefix(1 + PayloadOf(list, isBigEndian).size());
    }
    return true;
}

// --- One value -------------------------------------------------------------------

std::int64_t FbxFieldValue::AsInteger() const {
    if (typeCode == kText) return FbxNumberFromText<std::int64_t>(bytes);
    if (bytes.size() < HeadSize(typeCode)) return 0;
    switch (typeCode) {
        case 'C':
        case 'Z':
            return static_cast<unsigned char>(bytes.front());
        case 'Y':
            return FbxLoadNumber<std::int16_t>(bytes.data(), isBigEndian);
        case 'I':
            return FbxLoadNumber<std::int32_t>(bytes.data(), isBigEndian);
        case 'L':
            return FbxLoadNumber<std::int64_t>(bytes.data(), isBigEndian);
        case 'F':
        case 'D':
            return FbxCastNumber<std::int64_t>(AsReal());
        default:
            return 0;
    }
}

double FbxFieldValue::AsReal() const {
    if (typeCode == kText) return FbxNumberFromText<double>(bytes);
    if (bytes.size() < HeadSize(typeCode)) return 0;
    if (typeCode == 'D') return FbxLoadNumber<double>(bytes.data(), isBigEndian);
    if (typeCode == 'F') return FbxLoadNumber<float>(bytes.data(), isBigEndian);
    return static_cast<double>(AsInteger());
}

char FbxFieldValue::AsCharacter() const {
    return (typeCode == 'C' || typeCode == kText) && !bytes.empty() ? bytes.front() : '\0';
}

std::string_view FbxFieldValue::AsString(FbxBlockArena& arena) const {
    if (typeCode == kText) {
        char* const text = static_cast<char*>(arena.Allocate(bytes.size() + 1));
        const std::size_t length = FbxUnescapeText(bytes, text);
        text[length] = '\0';
        return {text, length};
    }
    if (typeCode != 'S' || bytes.size() <= 4) return "";
    const std::string_view text = bytes.substr(4);
    const std::size_t end = std::min(text.find('\0'), text.size());
    const std::string_view name = text.substr(0, end);
    if (end + 1 >= text.size() || text[end + 1] != '\1') return CopyToArena(name, arena);
    const std::string_view className = text.substr(end + 2);
    return JoinObjectName(name, className.substr(0, className.find('\0')), arena);
}

std::string_view FbxFieldValue::AsBlob(FbxBlockArena& arena) const {
    if (typeCode == kText) {
        const std::size_t capacity = FbxBase64DecodedSize(bytes.size());
        std::byte* const decoded = static_cast<std::byte*>(arena.Allocate(capacity));
        const std::int64_t size = FbxBase64Decode(bytes, {decoded, capacity});
        return {reinterpret_cast<const char*>(decoded),
                static_cast<std::size_t>(std::max<std::int64_t>(size, 0))};
    }
    if ((typeCode != 'R' && typeCode != 'S') || bytes.size() <= 4) return {};
    return bytes.substr(4);
}

// --- The values of a field -------------------------------------------------------

FbxFieldValue FbxFieldValues::Peek() const {
    if (isText) return FbxFieldValues(*this).Next();
    if (index == count || binary.empty()) return {};
    return {binary.front(), isBigEndian, false, PayloadOf(binary, isBigEndian)};
}

FbxFieldValue FbxFieldValues::Next() {
    if (index == count) return {};
    if (!isText) {
        const FbxFieldValue value = Peek();
        binary.remove_prefix(binary.empty() ? 0 : 1 + value.bytes.size());
        ++index;
        return value;
    }
    ++index;
    FbxTextToken token;
    do {
        token = text.Next();
    } while (token.kind == FbxTextToken::Block);
    return {FbxFieldValue::kText, false, token.isQuoted, token.text};
}

template <class T>
std::size_t FbxFieldValues::TakePlainNumbers(T* numbers, std::size_t limit) {
    limit = std::min<std::size_t>(limit, GetRemaining());
    const std::size_t taken = isText ? text.TakeNumbers(numbers, limit) : 0;
    index += static_cast<std::uint32_t>(taken);
    return taken;
}

void FbxFieldValues::TakeAll(char typeCode, void* elements, std::size_t elementCount) {
    FbxVisitElements(typeCode, elements, [&]<class T>(T* element) {
        T* const end = element + elementCount;
        while ((element += TakePlainNumbers(element, static_cast<std::size_t>(end - element))) != end) {
            const FbxFieldValue value = Next();
            if constexpr (std::is_floating_point_v<T>) {
                *element++ = FbxFlushTinyNumber(static_cast<T>(value.AsReal()));
            } else {
                *element++ = static_cast<T>(value.AsInteger());
            }
        }
        return true;
    });
    index = count;
}

}  // namespace fbxkit
