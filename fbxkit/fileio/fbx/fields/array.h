#pragma once

#include <cstddef>
#include <memory>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/stored_text.h"
#include "fbxkit/fileio/fbx/fields/values.h"

struct libdeflate_decompressor;

namespace fbxkit {

/// Unpacks zlib streams.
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

/// An array value whose elements are still in the file.
///
/// The element type is given by its type code in binary files. Arrays of ASCII files
/// have no type and read as any: "*3" and a block with the three elements.
class FbxFieldArray {
public:
    /// Not an array.
    FbxFieldArray() = default;
    FbxFieldArray(const FbxFieldValue& value, char typeCode, FbxTextPieces block);

    bool IsArray() const { return typeCode != 0; }
    /// Never more than what is stored can make. 0 for a damaged array.
    std::size_t GetCount() const { return count; }
    /// Reads all elements. False for a damaged array.
    bool Read(FbxInflater& inflater, void* elements) const;

private:
    void OpenBinary(const FbxFieldValue& value);
    void OpenText(std::string_view token);

    char typeCode = 0;
    bool isText = false;
    bool isBigEndian = false;
    bool isDeflated = false;
    std::size_t count = 0;
    std::string_view stored;
    FbxTextPieces text;
};

/// The size of an array element of this type code.
std::size_t FbxGetElementSize(char typeCode);

}  // namespace fbxkit
