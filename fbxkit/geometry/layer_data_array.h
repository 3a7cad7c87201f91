#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <utility>

#include "fbxkit/foundation/value_kind.h"

namespace fbxkit {

/// The values of an element in one block: normals, texture coordinates, indices... This class knows their
/// type only as a type code. Code that knows the type uses FbxLayerArray, below, or View and Edit.
///
/// Operations on single values take the type code of `value` and refuse any but the array's. With
/// FbxTypeCode::kNone, nothing is checked: `value` must then hold a value of the array's type.
class FbxLayerDataArray {
public:
    explicit FbxLayerDataArray(FbxTypeCode typeCode)
        : valueSize(static_cast<std::uint32_t>(FbxValueTypeByteSize(typeCode))), typeCode(typeCode) {}
    FbxLayerDataArray(const FbxLayerDataArray& other);
    FbxLayerDataArray(FbxLayerDataArray&& other) noexcept;
    /// Copies the values of an array of the same type. An array of another type is refused.
    FbxLayerDataArray& operator=(const FbxLayerDataArray& other);
    FbxLayerDataArray& operator=(FbxLayerDataArray&& other) noexcept;
    ~FbxLayerDataArray();

    FbxTypeCode GetTypeCode() const { return typeCode; }
    int GetCount() const { return count; }
    bool IsEmpty() const { return count == 0; }

    /// What became of the last operation.
    enum class Status : std::uint8_t { kSuccess, kTypeMismatch, kLockedForReading, kIndexOutOfRange };
    Status GetStatus() const { return status; }

    // All values.

    /// All values to read. Empty when T isn't the type of the array.
    template <class T>
    std::span<const T> View() const {
        return Accept(FbxTypeCodeOf<T>()) ? std::span(static_cast<const T*>(block), count)
                                          : std::span<const T>();
    }
    /// All values to write. Empty when T isn't the type of the array, and while the array is locked for
    /// reading.
    template <class T>
    std::span<T> Edit() {
        return AcceptChange(FbxTypeCodeOf<T>()) ? std::span(static_cast<T*>(block), count) : std::span<T>();
    }
    /// Rebuilds the array from its own values: value i becomes the former value at positions[i], or zero
    /// where there was none. False while the array is locked for reading.
    bool Gather(std::span<const std::int32_t> positions);

    // The number of values. New ones are zero.

    /// Changes the number of values. Takes some memory in advance when it grows, and gives none back when it
    /// shrinks.
    bool SetCount(std::int64_t newCount);
    /// Changes the number of values and holds memory for exactly as many.
    bool Resize(std::int64_t newCount) { return ChangeCount(newCount, newCount); }
    /// Removes all values and gives their memory back.
    bool Clear() { return Resize(0); }

    // Single values.

    /// Copies a value out. False, with zeros in `value`, when there is none of that index.
    bool GetAt(int index, void* value, FbxTypeCode type = FbxTypeCode::kNone) const;
    bool SetAt(int index, const void* value, FbxTypeCode type = FbxTypeCode::kNone);
    bool GetLast(void* value, FbxTypeCode type = FbxTypeCode::kNone) const {
        return GetAt(count - 1, value, type);
    }
    bool SetLast(const void* value, FbxTypeCode type = FbxTypeCode::kNone) {
        return SetAt(count - 1, value, type);
    }
    /// Adds a value behind the last one and answers its index; -1 when it was refused.
    int Add(const void* value, FbxTypeCode type = FbxTypeCode::kNone) { return InsertAt(count, value, type); }
    /// Adds zeros behind the last value and answers the index of the first; -1 when they were refused.
    int AddZeros(int addedCount);
    /// Inserts a value before the one at `index` and answers the index; -1 when it was refused.
    int InsertAt(int index, const void* value, FbxTypeCode type = FbxTypeCode::kNone);
    /// Removes a value after copying it to `value`.
    bool RemoveAt(int index, void* value, FbxTypeCode type = FbxTypeCode::kNone);
    /// The index of the first value with the same bytes; -1 when there is none.
    int Find(const void* value, FbxTypeCode type = FbxTypeCode::kNone) const;
    /// The address of a value to write; null when there is none of that index or the array is locked.
    void* GetWritePointer(int index, FbxTypeCode type = FbxTypeCode::kNone);

    // Raw access. While somebody reads, everything that changes the array is refused. The locks catch misuse
    // on one thread; they don't make the array safe to share between threads.

    const void* LockRead() const {
        ++readLocks;
        return block;
    }
    void UnlockRead() const { readLocks = std::max(readLocks - 1, 0); }
    /// The first value, to write; null when the array is locked for reading or empty. The pointer holds until
    /// the number of values changes.
    void* LockWrite() { return AcceptChange(FbxTypeCode::kNone) && count != 0 ? block : nullptr; }
    void UnlockWrite() {}
    /// Sets all values to zero and answers what LockWrite does.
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
        const bool fits = type == typeCode || type == FbxTypeCode::kNone;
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
    static_assert(FbxGetValueTraits(FbxTypeCodeOf<T>()).isTrivial &&
                  FbxTypeCodeOf<T>() != FbxTypeCode::kNone);

    using value_type = T;
    using iterator = T*;
    using const_iterator = const T*;

    FbxLayerArray() : FbxLayerDataArray(FbxTypeCodeOf<T>()) {}

    // As a container. Indices aren't checked.

    T* data() { return reinterpret_cast<T*>(At(0)); }
    const T* data() const { return reinterpret_cast<const T*>(At(0)); }
    std::size_t size() const { return GetCount(); }
    T* begin() { return data(); }
    T* end() { return data() + size(); }
    const T* begin() const { return data(); }
    const T* end() const { return data() + size(); }
    T& operator[](std::size_t index) { return data()[index]; }
    const T& operator[](std::size_t index) const { return data()[index]; }

    /// Zero when there is no value of that index.
    T Get(int index) const { return IsInside(index) ? data()[index] : T(); }
    /// Adds a value behind the last one and answers its index; -1 while the array is locked for reading.
    int Append(const T& value) { return Add(&value); }
    /// Replaces all values by copies of these. False while the array is locked for reading.
    template <class Range = std::span<const T>>
    bool Assign(const Range& values);
};

template <class T>
template <class Range>
bool FbxLayerArray<T>::Assign(const Range& values) {
    FbxLayerArray copy;  // they may be the array's own
    copy.Resize(static_cast<std::int64_t>(std::size(values)));
    std::copy(std::begin(values), std::end(values), copy.data());
    *this = std::move(copy);
    return GetStatus() == Status::kSuccess;
}

}  // namespace fbxkit
