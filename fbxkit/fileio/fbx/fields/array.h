#pragma once

#include <cstddef>
#include <memory>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/stored_text.h"
#include "fbxkit/fileio/fbx/fields/values.h"
#include "fbxkit/mathematics/vectors.h"

struct libdeflate_decompressor;

namespace fbxkit {

/// Unpacks zlib streams. One thread at a time can use an inflater.
class FbxInflater {
public:
    /// False unless the packed bytes are one whole stream of exactly this size.
    bool Inflate(std::string_view packed, void* bytes, std::size_t size);

private:
    struct Release {
        void operator()(libdeflate_decompressor* state) const noexcept;
    };
    std::unique_ptr<libdeflate_decompressor, Release> state;  // made on first use
};

/// An array value whose elements are still as the file holds them. In binary files its type code gives the
/// element type. Arrays of text files ("*3" and a block with the three elements) have no type and read as
/// any.
///
/// An array of a binary file is on its own: as long as the block stays open in which its bytes were loaded,
/// any thread can read the elements with an inflater of its own.
class FbxFieldArray {
public:
    /// The value counts as an array when it is one of this type code. `block` is the block of the field that
    /// has the value; binary files need none.
    FbxFieldArray(const FbxFieldValue& value, char typeCode, FbxTextPieces block);

    bool IsArray() const { return typeCode != 0; }
    /// The number of elements. Never more than what is stored can make; 0 for a damaged array.
    std::size_t GetCount() const { return count; }
    /// Whether the file itself says that there are no elements.
    bool IsEmpty() const { return isEmpty; }
    /// How many bytes reading the array unpacks; 0 for one that isn't packed.
    std::int64_t GetUnpackedSize() const;
    /// Reads the first `wanted` elements. False for a damaged array, and for one with fewer elements.
    bool Read(FbxInflater& inflater, void* elements, std::size_t wanted) const;
    /// Reads points of three elements each; their w is 0. False for an array that Read refuses.
    bool ReadPoints(FbxInflater& inflater, FbxVec4* points, std::size_t count) const;

private:
    bool ReadAll(FbxInflater& inflater, void* elements) const;
    void OpenBinary(const FbxFieldValue& value);
    void OpenText(std::string_view token);

    char typeCode = 0;
    bool isText = false;
    bool isBigEndian = false;
    bool isDeflated = false;
    bool isEmpty = false;
    std::size_t count = 0;
    std::string_view stored;
    FbxTextPieces text;
};

/// The size of an array element of this type code.
std::size_t FbxGetElementSize(char typeCode);

/// Makes points of their coordinates, which fill the last three quarters of the points' own memory.
void FbxSpreadPoints(FbxVec4* points, std::size_t count);

}  // namespace fbxkit
