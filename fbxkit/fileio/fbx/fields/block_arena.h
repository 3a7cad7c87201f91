#pragma once

#include <cstddef>
#include <memory>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// Memory for what is read inside nested blocks: taken in order, given back as a whole when a block is left.
/// Nothing is cleared, and the memory stays with the arena, so that the next block finds it mapped and warm.
class FbxBlockArena {
public:
    /// A place in the order of the allocations.
    struct Mark {
        std::size_t chunk = 0;
        std::size_t used = 0;
    };

    /// Memory that is aligned for any element type, until a release to an earlier mark.
    void* Allocate(std::size_t size);

    Mark GetMark() const { return top; }
    /// Takes back all memory that was allocated since the mark.
    void ReleaseTo(Mark mark) { top = mark; }
    /// Gives all memory back to the system.
    void Clear();

private:
    struct Chunk {
        struct Release {
            void operator()(std::byte* bytes) const noexcept { FbxRelease(bytes); }
        };
        std::unique_ptr<std::byte[], Release> bytes;
        std::size_t size = 0;
    };

    Vector<Chunk> chunks;
    Mark top;  // chunks behind it are free
};

}  // namespace fbxkit
