#include "fbxkit/geometry/object_positions.h"

namespace fbxkit {

Vector<std::int32_t> FbxFindObjectPositions(std::span<const FbxObjectHandle> objects,
                                            std::span<const FbxObjectHandle> in) {
    HashMap<const FbxObject*, std::int32_t> next;  // where each object comes next
    Vector<std::int32_t> following(in.size());     // where the object of each place comes again, if it does
    for (auto i = static_cast<std::int32_t>(in.size()) - 1; i >= 0; --i) {
        const auto [found, isLast] = next.try_emplace(in[i], i);
        following[i] = found->second;
        found->second = i;
    }
    Vector<std::int32_t> positions(objects.size(), -1);
    for (std::size_t i = 0; i < objects.size(); ++i) {
        const auto found = next.find(objects[i]);
        if (found == next.end()) continue;
        positions[i] = found->second;
        found->second = following[found->second];
    }
    return positions;
}

}  // namespace fbxkit
