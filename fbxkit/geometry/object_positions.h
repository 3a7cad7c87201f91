#pragma once

#include <cstdint>
#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/object_handle.h"

namespace fbxkit {

/// The position that each object of a list has in another list; -1 for those that aren't there. An object
/// can be in both several times: its second place in the one belongs to its second place in the other, and
/// those that are left over to its last.
Vector<std::int32_t> FbxFindObjectPositions(std::span<const FbxObjectHandle> objects,
                                            std::span<const FbxObjectHandle> in);

}  // namespace fbxkit
