#pragma once

#include <cstddef>

namespace fbxkit::platform {

/// Asks the system to back a block of memory with large pages, before anything is written there. Memory that
/// is new costs a fault for each page, and filling many megabytes can cost more in faults than in all else.
/// Does nothing for blocks of less than 8 MB, which would hardly gain, and where the system has no such
/// request.
void PreferLargePages(void* block, std::size_t size);

}  // namespace fbxkit::platform
