#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <utility>

#include "fbxkit/foundation/value_kind.h"

namespace fbxkit {

/// Values of one plain kind in one block: normals, texture coordinates, indices... The kind is known by its
/// type code; FbxLayerArray, below, is the same array for code that knows the kind.
///
/// Operations on single values take a type code and refuse another one than the array's; None isn't checked.
/// Bulk work goes through View and Edit.
class FbxLayerDataArray {
public:
    explicit FbxLayerDataArray(FbxTypeCode typeCode)
        : valueSize(static_cast<std::uint32_t>(FbxValueTypeByteSize(typeCode))), typeCode(typeCode) {}
    FbxLayerDataArray(const FbxLayerDataArray& other);
    FbxLayerDataArray(FbxLayerDataArray&& other) noexcept;
    /// Takes the values of an array of the same type; another one is refused.
    FbxLayerDataArray& operator=(const FbxLayerDataArray& other);
    FbxLayerDataArray& operator=(FbxLayerDataArray&& other) noexcept;
    ~FbxLayerDataArray();

    FbxTypeCode GetTypeCode() const { return typeCode; }
    int GetCount() const { return count; }
    bool IsEmpty() const { return count == 0; }

    /// How the last operation went.
    enum class Status : std::uint8_t { kSuccess, kTypeMismatch, kLockedForReading, kIndexOutOfRange };
    Status GetStatus() const { return status; }

    // All values. Empty for another type than the array's.

    template <class T>
    std::span<const T> View() const {
        return Accept(FbxTypeCodeOf<T>()) ? std::span(static_cast<const T*>(block), count)
                                          : std::span<const T>();
    }
    /// Also empty while the array is locked for reading.
    template <class T>
    std::span<T> Edit() {
        return AcceptChange(FbxTypeCodeOf<T>()) ? std::span(static_cast<T*>(block), count) : std::span<T>();
    }
    /// Value i becomes the former value positions[i], or zero where there was none.
    bool Gather(std::span<const std::int32_t> positions);

    // The number of values. New ones are zero.

    /// Keeps room for growing, and the memory when it shrinks.
    bool SetCount(std::int64_t newCount);
    /// Memory for exactly this many.
    bool Resize(std::int64_t newCount) { return ChangeCount(newCount, newCount); }
    /// Also gives the memory back.
    bool Clear() { return Resize(0); }

    // Single values.

    /// Beyond the array it fills `value` with zeros and answers false.
    bool GetAt(int index, void* value, FbxTypeCode type = FbxTypeCode::None) const;
    bool SetAt(int index, const void* value, FbxTypeCode type = FbxTypeCode::None);
    bool GetLast(void* value, FbxTypeCode type = FbxTypeCode::None) const {
        return GetAt(count - 1, value, type);
    }
    bool SetLast(const void* value, FbxTypeCode type = FbxTypeCode::None) {
        return SetAt(count - 1, value, type);
    }
    /// These answer the index of the (first) new value, or -1.
    int Add(const void* value, FbxTypeCode type = FbxTypeCode::None) { return InsertAt(count, value, type); }
    int AddZeros(int addedCount);
    int InsertAt(int index, const void* value, FbxTypeCode type = FbxTypeCode::None);
    /// Hands the value out.
    bool RemoveAt(int index, void* value, FbxTypeCode type = FbxTypeCode::None);
    /// The first with the same bytes, or -1.
    int Find(const void* value, FbxTypeCode type = FbxTypeCode::None) const;
    /// Null where nothing can be written.
    void* GetWritePointer(int index, FbxTypeCode type = FbxTypeCode::None);

    // Raw access. While somebody reads, everything that changes the array is refused. The locks catch misuse
    // on one thread; they don't make the array safe to share between threads.

    const void* LockRead() const {
        ++readLocks;
        return block;
    }
    void UnlockRead() const { readLocks = std::max(readLocks - 1, 0); }
    /// Null when the array is locked for reading or empty. Whoever changes the count asks for the pointer
    /// again.
    void* LockWrite() { return AcceptChange(FbxTypeCode::None) && count != 0 ? block : nullptr; }
    void UnlockWrite() {}
    /// As LockWrite, with all values zero.
    void* LockAndZero();
    void UnlockAfterZero() {}

protected:
    std::byte* At(std::int64_t index) const { return static_cast<std::byte*>(block) + index * valueSize; }
    bool IsInside(int index) const { return index >= 0 && index < count; }

private:
    bool Report(Status newStatus) const {
        status = newStatus;
        return newStatus == Status::kSuccess;
    }
    bool Accept(FbxTypeCode type) const {
        const bool fits = type == typeCode || type == FbxTypeCode::None;
        return Report(fits ? Status::kSuccess : Status::kTypeMismatch);
    }
    bool AcceptChange(FbxTypeCode type) const {
        return Accept(type) && Report(readLocks == 0 ? Status::kSuccess : Status::kLockedForReading);
    }
    bool AcceptIndex(int index) const {
        return Report(IsInside(index) ? Status::kSuccess : Status::kIndexOutOfRange);
    }
    bool ChangeCount(std::int64_t newCount, std::int64_t newCapacity);

    void* block = nullptr;
    std::int32_t count = 0;
    std::int32_t capacity = 0;
    std::uint32_t valueSize;
    FbxTypeCode typeCode;
    mutable std::int32_t readLocks = 0;
    mutable Status status = Status::kSuccess;
};

/// A layer data array whose type the code knows. It fits where a container or a std::span<T> is asked for, so
/// file arrays are read straight into it.
template <class T>
class FbxLayerArray : public FbxLayerDataArray {
public:
    static_assert(FbxGetValueTraits(FbxTypeCodeOf<T>()).isTrivial && FbxTypeCodeOf<T>() != FbxTypeCode::None);

    using value_type = T;
    using iterator = T*;
    using const_iterator = const T*;

    FbxLayerArray() : FbxLayerDataArray(FbxTypeCodeOf<T>()) {}

    // Indices are trusted here.

    T* data() { return reinterpret_cast<T*>(At(0)); }
    const T* data() const { return reinterpret_cast<const T*>(At(0)); }
    std::size_t size() const { return static_cast<std::size_t>(GetCount()); }
    T* begin() { return data(); }
    T* end() { return data() + size(); }
    const T* begin() const { return data(); }
    const T* end() const { return data() + size(); }
    T& operator[](std::size_t index) { return data()[index]; }
    const T& operator[](std::size_t index) const { return data()[index]; }

    /// Zero beyond the array.
    T Get(int index) const { return IsInside(index) ? data()[index] : T(); }
    int Append(const T& value) { return Add(&value); }
    /// Copies them, in place of what the array held.
    bool Assign(std::span<const T> values);
};

template <class T>
bool FbxLayerArray<T>::Assign(std::span<const T> values) {
    FbxLayerArray copy;  // they may be the array's own
    copy.Resize(static_cast<std::int64_t>(values.size()));
    std::copy(values.begin(), values.end(), copy.data());
    *this = std::move(copy);
    return GetStatus() == Status::kSuccess;
}

}  // namespace fbxkit
