#pragma once

#include <cstddef>

namespace fbxkit::platform {

/// The size of a large page, in bytes.
constexpr std::size_t kLargePage = std::size_t{1} << 21;

/// Asks the system to back a block of memory with large pages, before anything is written there. Memory that
/// is new costs a fault for each page, and filling many megabytes can cost more in faults than in all else.
/// Does nothing for blocks that are smaller than a large page, and where the system has no such request.
void PreferLargePages(void* block, std::size_t size);

}  // namespace fbxkit::platform
