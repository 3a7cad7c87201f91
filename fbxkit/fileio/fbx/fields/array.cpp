#include "fbxkit/fileio/fbx/fields/array.h"

#include <libdeflate.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <limits>
#include <new>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/numbers.h"

namespace fbxkit {

namespace {

constexpr std::size_t kHeadSize = 12;  // element count, encoding, stored size
constexpr std::size_t kLargestArray = std::numeric_limits<std::int32_t>::max();
// Deflate can't pack more than this many bytes into one.
constexpr std::size_t kBestCompression = 1032;

template <class T>
void SwapElements(void* elements, std::size_t count) {
    char* at = static_cast<char*>(elements);
    for (; count != 0; --count, at += sizeof(T)) {
        const T element = FbxLoadNumber<T>(at, true);
        std::memcpy(at, &element, sizeof element);
    }
}

void SwapBytes(void* elements, std::size_t count, std::size_t elementSize) {
    if (elementSize == 2) SwapElements<std::uint16_t>(elements, count);
    if (elementSize == 4) SwapElements<std::uint32_t>(elements, count);
    if (elementSize == 8) SwapElements<std::uint64_t>(elements, count);
}

}  // namespace

// --- Inflating -------------------------------------------------------------------

void FbxInflater::Release::operator()(libdeflate_decompressor* state) const noexcept {
    libdeflate_free_decompressor(state);
}

bool FbxInflater::Inflate(std::string_view packed, void* bytes, std::size_t size) {
    if (!state) state.reset(libdeflate_alloc_decompressor());
    if (!state) throw std::bad_alloc();
    std::size_t taken = 0;
    // Without a place for the actual size a shorter result is an error, too.
    const libdeflate_result result = libdeflate_zlib_decompress_ex(state.get(), packed.data(), packed.size(),
                                                                   bytes, size, &taken, nullptr);
    return result == LIBDEFLATE_SUCCESS && taken == packed.size();
}

// --- Arrays ----------------------------------------------------------------------

std::size_t FbxGetElementSize(char typeCode) {
    switch (typeCode) {
        case 'h':
            return 2;
        case 'i':
        case 'f':
            return 4;
        case 'l':
        case 'd':
            return 8;
        default:
            return 1;
    }
}

void FbxSpreadPoints(FbxVec4* points, std::size_t count) {
    // Point i is written behind coordinate 3 * i at the latest, never before it is read.
    const double* next = points ? points->AsDoubles() + count : nullptr;
    for (std::size_t i = 0; i < count; ++i, next += 3) points[i] = {next[0], next[1], next[2], 0};
}

FbxFieldArray::FbxFieldArray(const FbxFieldValue& value, char typeCode, FbxTextPieces block)
    : isText(value.typeCode == FbxFieldValue::kText), isBigEndian(value.isBigEndian), text(block) {
    const bool isArray = isText ? value.IsTextArray() : value.typeCode == typeCode;
    if (!isArray) return;
    this->typeCode = typeCode;
    if (isText) {
        OpenText(value.bytes);
    } else {
        OpenBinary(value);
    }
}

std::int64_t FbxFieldArray::GetUnpackedSize() const {
    return isDeflated ? static_cast<std::int64_t>(count * FbxGetElementSize(typeCode)) : 0;
}

void FbxFieldArray::OpenBinary(const FbxFieldValue& value) {
    if (value.bytes.size() < kHeadSize) return;
    const char* const head = value.bytes.data();
    const std::size_t announced = FbxLoadNumber<std::uint32_t>(head, isBigEndian);
    const std::uint32_t encoding = FbxLoadNumber<std::uint32_t>(head + 4, isBigEndian);
    const std::size_t storedSize = FbxLoadNumber<std::uint32_t>(head + 8, isBigEndian);
    isEmpty = announced == 0;
    stored = value.bytes.substr(kHeadSize);
    isDeflated = encoding == 1;

    const std::size_t size = announced * FbxGetElementSize(typeCode);
    if (encoding > 1 || size > kLargestArray || stored.size() != storedSize) return;
    const bool fits = isDeflated ? size / kBestCompression <= storedSize : size == storedSize;
    if (fits) count = announced;
}

void FbxFieldArray::OpenText(std::string_view token) {
    const std::int64_t announced = FbxNumberFromText<std::int64_t>(token.substr(1));
    isEmpty = announced == 0;
    // An element takes a digit and a separator.
    const std::size_t most = std::min(text.GetRest() / 2 + 1, kLargestArray / FbxGetElementSize(typeCode));
    if (announced > 0 && static_cast<std::size_t>(announced) <= most)
        count = static_cast<std::size_t>(announced);
}

bool FbxFieldArray::Read(FbxInflater& inflater, void* elements, std::size_t wanted) const {
    if (wanted == count) return ReadAll(inflater, elements);
    const std::size_t elementSize = FbxGetElementSize(typeCode);
    Vector<std::byte> all(count * elementSize);
    if (wanted > count || !ReadAll(inflater, all.data())) return false;
    std::copy_n(all.data(), wanted * elementSize, static_cast<std::byte*>(elements));
    return true;
}

bool FbxFieldArray::ReadPoints(FbxInflater& inflater, FbxVec4* points, std::size_t count) const {
    if (count == 0 || !Read(inflater, points->AsDoubles() + count, 3 * count)) return false;
    FbxSpreadPoints(points, count);
    return true;
}

bool FbxFieldArray::ReadAll(FbxInflater& inflater, void* elements) const {
    if (count == 0) return false;
    if (isText) return FbxReadTextArray(text, typeCode, elements, count);

    const std::size_t elementSize = FbxGetElementSize(typeCode);
    if (!isDeflated) {
        std::memcpy(elements, stored.data(), stored.size());
    } else if (!inflater.Inflate(stored, elements, count * elementSize)) {
        return false;
    }
    if (isBigEndian) SwapBytes(elements, count, elementSize);
    if (typeCode == 'b') {  // a bool is 0 or 1, whatever the file has
        std::uint8_t* const flags = static_cast<std::uint8_t*>(elements);
        std::transform(flags, flags + count, flags, [](std::uint8_t flag) { return flag != 0; });
    }
    return true;
}

}  // namespace fbxkit
