#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/block_arena.h"
#include "fbxkit/fileio/fbx/fields/text.h"

namespace fbxkit {

/// One value as the file holds it.
struct FbxFieldValue {
    static constexpr char kText = 0;  // a token of an ASCII file

    char typeCode = 'S';
    bool isBigEndian = false;
    bool isQuoted = false;
    std::string_view bytes;  // a text value's length comes first

    /// "*3" and the like, which announces the elements in the field's block.
    bool IsTextArray() const { return typeCode == kText && !isQuoted && bytes.starts_with('*'); }
    /// Integer and floating values convert into each other; anything else is 0.
    std::int64_t AsInteger() const;
    double AsReal() const;
    char AsCharacter() const;
    /// Ends in a zero byte. An object's name comes as "Class::Name", however the file has it.
    std::string_view AsString(FbxBlockArena& arena) const;
    /// Raw bytes; ASCII files hold them as base64.
    std::string_view AsBlob(FbxBlockArena& arena) const;
};

/// The number in the first bytes of a value, in the file's byte order.
template <class T>
T FbxLoadNumber(const char* bytes, bool isBigEndian);

/// Checks a binary value list: each value has to begin inside it, with a known type code.
bool FbxIsValueList(std::string_view list, std::uint32_t count, bool isBigEndian);

/// Takes the values of one field in order.
class FbxFieldValues {
public:
    FbxFieldValues() = default;
    /// Of a binary file.
    FbxFieldValues(std::string_view list, std::uint32_t count, bool isBigEndian)
        : binary(list), count(count), isBigEndian(isBigEndian) {}
    /// Of an ASCII file: the scanner stands behind the field's name.
    FbxFieldValues(FbxTextScanner text, std::uint32_t count) : text(text), count(count), isText(true) {}

    std::uint32_t GetCount() const { return count; }
    std::uint32_t GetRemaining() const { return count - index; }
    FbxFieldValue Next();
    FbxFieldValue Peek() const;
    /// Takes all that are left. The first ones become elements of an array of this type code; those that
    /// aren't there are zero.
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
