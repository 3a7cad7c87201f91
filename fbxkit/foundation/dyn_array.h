#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <limits>
#include <span>
#include <utility>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// An array of up to 2^31 - 1 elements in one block, with 32-bit counts and indices as files have them.
///
/// A full array doubles its capacity. Indices are trusted where nothing else is said. Works with range-for,
/// standard algorithms and std::span<T>(array).
template <class T>
class FbxDynArray {
public:
    static_assert(!std::is_same_v<T, bool>, "use std::uint8_t: elements need addresses");

    using value_type = T;
    using iterator = T*;
    using const_iterator = const T*;

    FbxDynArray() = default;
    FbxDynArray(std::initializer_list<T> values) : items(values) {}
    explicit FbxDynArray(std::span<const T> values) : items(values.begin(), values.end()) {}

    std::int32_t ItemCount() const { return static_cast<std::int32_t>(items.size()); }
    std::int32_t Capacity() const { return static_cast<std::int32_t>(items.capacity()); }
    bool IsEmpty() const { return items.empty(); }

    T& operator[](std::size_t index) { return items[index]; }
    const T& operator[](std::size_t index) const { return items[index]; }
    T& Last() { return items.back(); }
    const T& Last() const { return items.back(); }

    /// Adds an element at the end and answers its index.
    std::int32_t Append(T value) {
        if (items.size() == items.capacity()) DoubleCapacity();
        items.push_back(std::move(value));
        return ItemCount() - 1;
    }
    void Append(std::span<const T> values) {
        CheckCapacity(items.size() + values.size());
        if (Owns(values.data())) {
            const Vector<T> copy(values.begin(), values.end());
            items.insert(items.end(), copy.begin(), copy.end());
        } else {
            items.insert(items.end(), values.begin(), values.end());
        }
    }
    /// Inserts an element and answers its index. An index beyond the end appends; a negative one inserts
    /// nothing and answers -1. With `growByOne` a full array gets room for just this element.
    std::int32_t InsertAt(std::int64_t index, T value, bool growByOne = false) {
        if (index < 0) return -1;
        if (growByOne) Reserve(std::int64_t{ItemCount()} + 1);
        if (items.size() == items.capacity()) DoubleCapacity();
        const auto position = std::min(index, std::int64_t{ItemCount()});
        items.insert(items.begin() + position, std::move(value));
        return static_cast<std::int32_t>(position);
    }
    void RemoveAt(std::size_t index) { items.erase(items.begin() + index); }

    /// The index of the first element that equals the value, or -1.
    std::int32_t Find(const T& value) const {
        const auto found = std::find(items.begin(), items.end(), value);
        return found == items.end() ? -1 : static_cast<std::int32_t>(found - items.begin());
    }

    void Reserve(std::int64_t capacity) {
        if (capacity > Capacity()) Grow(capacity);
    }
    /// Makes count and capacity exactly `count`; new elements are zero. False for a negative count.
    bool Resize(std::int64_t count) {
        if (count < 0) return false;
        CheckCapacity(count);
        if (static_cast<std::size_t>(count) > items.capacity()) items.reserve(count);
        items.resize(count);
        items.shrink_to_fit();
        return true;
    }
    /// Empties the array and gives its memory back.
    void Clear() { Vector<T>().swap(items); }

    T* data() { return items.data(); }
    const T* data() const { return items.data(); }
    std::size_t size() const { return items.size(); }
    T* begin() { return items.data(); }
    T* end() { return items.data() + items.size(); }
    const T* begin() const { return items.data(); }
    const T* end() const { return items.data() + items.size(); }

    friend bool operator==(const FbxDynArray& a, const FbxDynArray& b) { return a.items == b.items; }

private:
    static constexpr std::uint64_t kMostElements = std::numeric_limits<std::int32_t>::max();

    bool Owns(const T* element) const {
        const std::less<const T*> less;
        return !less(element, begin()) && less(element, end());
    }
    static void CheckCapacity(std::uint64_t capacity) {
        if (capacity > kMostElements) throw std::bad_alloc();
    }
    void Grow(std::uint64_t capacity) {
        CheckCapacity(capacity);
        items.reserve(capacity);
    }
    /// Makes room for at least one more element.
    void DoubleCapacity() {
        CheckCapacity(items.size() + 1);
        Grow(std::clamp<std::uint64_t>(items.capacity() * 2, 1, kMostElements));
    }

    Vector<T> items;
};

}  // namespace fbxkit
