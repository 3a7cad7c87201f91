#include "fbxkit/geometry/polygon_array.h"

#include <algorithm>
#include <utility>

namespace fbxkit {

std::span<const std::int32_t> FbxPolygonArray::GetStarts() const {
    static constexpr std::int32_t kNoPolygons[] = {0};
    return starts.empty() ? std::span<const std::int32_t>(kNoPolygons) : starts;
}

void FbxPolygonArray::SetGroup(int polygon, int group) {
    if (groups.empty() && group == -1) return;
    if (groups.empty()) groups.assign(GetCount(), -1);
    groups[polygon] = group;
}

void FbxPolygonArray::AssignFileOrder(Vector<std::int32_t>&& corners) {
    Clear();
    if (corners.empty()) return;
    const auto endCount = static_cast<std::size_t>(
        std::ranges::count_if(corners, [](std::int32_t corner) { return corner < 0; }));
    // The start after the current polygon is written at every corner and stays where a polygon ends. A file
    // may leave the last polygon open.
    const bool isLastOpen = corners.back() >= 0;
    starts.resize(endCount + 2);
    std::size_t polygon = 1;
    std::int32_t next = 0;
    for (std::int32_t& corner : corners) {
        starts[polygon] = ++next;
        polygon += corner < 0;
        corner ^= corner >> 31;
    }
    if (!isLastOpen) starts.pop_back();
    vertices = std::move(corners);
}

void FbxPolygonArray::AssignUniform(Vector<std::int32_t>&& corners, int polygonSize) {
    Clear();
    if (polygonSize <= 0) return;
    const std::size_t size = polygonSize;
    const std::size_t count = corners.size() / size;
    if (count == 0) return;
    corners.resize(count * size);
    starts.resize(count + 1);
    for (std::size_t i = 0; i <= count; ++i) starts[i] = static_cast<std::int32_t>(i * size);
    vertices = std::move(corners);
}

bool FbxPolygonArray::Assign(Vector<std::int32_t>&& corners, Vector<std::int32_t>&& polygonStarts) {
    Clear();
    const bool fits = polygonStarts.empty()
                          ? corners.empty()
                          : polygonStarts.front() == 0 && std::ranges::is_sorted(polygonStarts) &&
                                static_cast<std::size_t>(polygonStarts.back()) == corners.size();
    if (!fits) return false;
    vertices = std::move(corners);
    starts = std::move(polygonStarts);
    return true;
}

void FbxPolygonArray::Begin(int group) {
    if (starts.empty()) starts.push_back(0);
    starts.push_back(starts.back());
    if (!groups.empty()) groups.push_back(-1);
    SetGroup(GetCount() - 1, group);
}

}  // namespace fbxkit
