#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/block_arena.h"
#include "fbxkit/fileio/fbx/fields/text.h"

namespace fbxkit {

/// One value as the file holds it.
struct FbxFieldValue {
    static constexpr char kText = 0;  // a token of a text file

    char typeCode = 'S';
    bool isBigEndian = false;
    bool isQuoted = false;
    std::string_view bytes;  // a text value's length comes first

    /// Whether this announces an array of a text file: "*3" stands before a block with three elements.
    bool IsTextArray() const { return typeCode == kText && !isQuoted && bytes.starts_with('*'); }
    /// An integer or floating value as an integer; anything else is 0.
    std::int64_t AsInteger() const;
    /// An integer or floating value as a floating one; anything else is 0.
    double AsReal() const;
    char AsCharacter() const;
    /// The text, with a zero byte behind its end; "" for anything else. The name of an object comes as
    /// "Class::Name", however the file has it.
    std::string_view AsString(FbxBlockArena& arena) const;
    /// Raw bytes, which text files hold as base64; none for anything else.
    std::string_view AsBlob(FbxBlockArena& arena) const;
};

/// The number in the first bytes of a value, in the file's byte order.
template <class T>
T FbxLoadNumber(const char* bytes, bool isBigEndian);

/// Whether a binary value list has this many values: each must begin inside the list, with a known type code.
bool FbxIsValueList(std::string_view list, std::uint32_t count, bool isBigEndian);

/// Takes the values of one field in order.
class FbxFieldValues {
public:
    FbxFieldValues() = default;
    /// The values of a field in a binary file.
    FbxFieldValues(std::string_view list, std::uint32_t count, bool isBigEndian)
        : binary(list), count(count), isBigEndian(isBigEndian) {}
    /// The values of a field in a text file. The scanner stands behind the name of the field.
    FbxFieldValues(FbxTextScanner text, std::uint32_t count) : text(text), count(count), isText(true) {}

    std::uint32_t GetCount() const { return count; }
    std::uint32_t GetRemaining() const { return count - index; }
    FbxFieldValue Next();
    FbxFieldValue Peek() const;
    /// Takes all values that are left. The first ones become the elements of an array of this type code;
    /// elements without a value are zero.
    void TakeAll(char typeCode, void* elements, std::size_t elementCount);

private:
    template <class T>
    std::size_t TakePlainNumbers(T* numbers, std::size_t limit);

    std::string_view binary;  // what is left of the list
    FbxTextScanner text;
    std::uint32_t count = 0;
    std::uint32_t index = 0;
    bool isBigEndian = false;
    bool isText = false;
};

}  // namespace fbxkit
