#pragma once

#include <cstdint>
#include <span>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

class FbxObject;

/// The position that each object of a list has in another list; -1 for those that aren't there. An object
/// can be in both several times: its second place in the one belongs to its second place in the other, and
/// those that are left over to its last.
Vector<std::int32_t> FbxFindObjectPositions(std::span<FbxObject* const> objects,
                                            std::span<FbxObject* const> in);

}  // namespace fbxkit
