#include "fbxkit/geometry/layer_data_array.h"

#include <array>
#include <limits>
#include <new>
#include <type_traits>
#include <utility>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {
namespace {

constexpr std::size_t kLargestValue = FbxValueTypeByteSize(FbxTypeCode::kMatrix);

/// The size is a compile-time constant for the kinds that elements have, so that a value is copied in a few
/// moves.
template <class Size>
void GatherValues(std::byte* target, const std::byte* source, std::uint32_t sourceCount,
                  std::span<const std::int32_t> positions, Size size) {
    for (const std::int32_t position : positions) {
        const auto index = static_cast<std::uint32_t>(position);
        if (index < sourceCount) std::memcpy(target, source + index * std::size_t{size}, size);
        target += size;
    }
}

template <std::size_t Size>
using Constant = std::integral_constant<std::size_t, Size>;

}  // namespace

FbxLayerDataArray::FbxLayerDataArray(const FbxLayerDataArray& other) : FbxLayerDataArray(other.typeCode) {
    *this = other;
}

FbxLayerDataArray::FbxLayerDataArray(FbxLayerDataArray&& other) noexcept : FbxLayerDataArray(other.typeCode) {
    *this = std::move(other);
}

FbxLayerDataArray& FbxLayerDataArray::operator=(const FbxLayerDataArray& other) {
    if (this == &other || !AcceptChange(other.typeCode)) return *this;
    const std::size_t size = FbxCheckedArraySize(other.count, valueSize);
    void* const copy = size == 0 ? nullptr : FbxAllocate(size);
    if (copy) std::memcpy(copy, other.block, size);
    FbxRelease(std::exchange(block, copy));
    count = capacity = other.count;
    return *this;
}

FbxLayerDataArray& FbxLayerDataArray::operator=(FbxLayerDataArray&& other) noexcept {
    if (this == &other || !AcceptChange(other.typeCode)) return *this;
    std::swap(block, other.block);
    std::swap(count, other.count);
    std::swap(capacity, other.capacity);
    return *this;
}

FbxLayerDataArray::~FbxLayerDataArray() {
    FbxRelease(block);
}

bool FbxLayerDataArray::Gather(std::span<const std::int32_t> positions) {
    if (!AcceptChange(FbxTypeCode::kNone)) return false;
    FbxLayerDataArray gathered(typeCode);
    gathered.Resize(static_cast<std::int64_t>(positions.size()));
    const auto gather = [&](auto size) {
        GatherValues(gathered.At(0), At(0), static_cast<std::uint32_t>(count), positions, size);
    };
    switch (valueSize) {
        case 4:
            gather(Constant<4>());
            break;
        case 8:
            gather(Constant<8>());
            break;
        case 16:
            gather(Constant<16>());
            break;
        case 32:
            gather(Constant<32>());
            break;
        default:
            gather(std::size_t{valueSize});
    }
    *this = std::move(gathered);
    return true;
}

// The number of values

bool FbxLayerDataArray::SetCount(std::int64_t newCount) {
    const std::int64_t roomy =
        std::min<std::int64_t>(std::int64_t{capacity} * 2, std::numeric_limits<std::int32_t>::max());
    return ChangeCount(newCount, newCount <= capacity ? capacity : std::max(newCount, roomy));
}

bool FbxLayerDataArray::ChangeCount(std::int64_t newCount, std::int64_t newCapacity) {
    if (newCount < 0 || !AcceptChange(FbxTypeCode::kNone)) return false;
    if (newCapacity > std::numeric_limits<std::int32_t>::max()) throw std::bad_alloc();
    if (newCapacity == 0) {
        FbxFreeAndNull(block);
    } else if (!block) {
        // The system hands out large blocks as zeros, so that they needn't be written twice.
        block = FbxAllocateZeroed(newCapacity, valueSize);
        count = static_cast<std::int32_t>(newCount);
    } else if (newCapacity != capacity) {
        block = FbxReallocate(block, FbxCheckedArraySize(newCapacity, valueSize));
    }
    if (newCount > count) std::memset(At(count), 0, static_cast<std::size_t>(newCount - count) * valueSize);
    count = static_cast<std::int32_t>(newCount);
    capacity = static_cast<std::int32_t>(newCapacity);
    return true;
}

// Single values

bool FbxLayerDataArray::GetAt(int index, void* value, FbxTypeCode type) const {
    if (!Accept(type)) return false;
    if (!AcceptIndex(index)) {
        std::memset(value, 0, valueSize);
        return false;
    }
    std::memcpy(value, At(index), valueSize);
    return true;
}

bool FbxLayerDataArray::SetAt(int index, const void* value, FbxTypeCode type) {
    void* const place = GetWritePointer(index, type);
    if (place) std::memmove(place, value, valueSize);
    return place != nullptr;
}

int FbxLayerDataArray::AddZeros(int addedCount) {
    const int first = count;
    return addedCount >= 0 && SetCount(std::int64_t{count} + addedCount) ? first : -1;
}

int FbxLayerDataArray::InsertAt(int index, const void* value, FbxTypeCode type) {
    if (!AcceptChange(type)) return -1;
    if (index != count && !AcceptIndex(index)) return -1;
    std::array<std::byte, kLargestValue> copy;  // the value may be in the array, which is about to move
    std::memcpy(copy.data(), value, valueSize);
    const std::size_t sizeBehind = static_cast<std::size_t>(count - index) * valueSize;
    SetCount(std::int64_t{count} + 1);
    if (sizeBehind != 0) std::memmove(At(index + 1), At(index), sizeBehind);
    std::memcpy(At(index), copy.data(), valueSize);
    return index;
}

bool FbxLayerDataArray::RemoveAt(int index, void* value, FbxTypeCode type) {
    if (!value || !AcceptChange(type) || !AcceptIndex(index)) return false;
    std::memcpy(value, At(index), valueSize);
    std::memmove(At(index), At(index + 1), static_cast<std::size_t>(count - index - 1) * valueSize);
    --count;
    return true;
}

int FbxLayerDataArray::Find(const void* value, FbxTypeCode type) const {
    if (!Accept(type)) return -1;
    for (int i = 0; i < count; ++i) {
        if (std::memcmp(At(i), value, valueSize) == 0) return i;
    }
    return -1;
}

void* FbxLayerDataArray::GetWritePointer(int index, FbxTypeCode type) {
    return AcceptChange(type) && AcceptIndex(index) ? At(index) : nullptr;
}

void* FbxLayerDataArray::LockAndZero() {
    void* const values = LockWrite();
    if (values) std::memset(values, 0, static_cast<std::size_t>(count) * valueSize);
    return values;
}

}  // namespace fbxkit
