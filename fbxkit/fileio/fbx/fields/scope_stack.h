#pragma once

#include "fbxkit/fileio/fbx/fields/block_arena.h"
#include "fbxkit/fileio/fbx/fields/scope.h"
#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// The blocks around the place that is read, from the top level of a section inwards. What was read in a
/// block is released when the block is left.
class FbxScopeStack {
public:
    explicit FbxScopeStack(FbxFieldSource& source) : source(source) {}

    /// The block that is read. Outside of any block this is one without fields.
    FbxFieldScope& GetInnermost() const { return *innermost; }
    /// 0 on the top level, -1 outside of any block.
    int GetDepth() const { return depth; }

    /// False for a damaged block, which isn't entered.
    bool Enter(FbxFieldRange range);
    void Leave();
    /// Leaves all blocks. The parsed fields of the top level stay for ReturnToTopLevel.
    void LeaveAll();
    void ReturnToTopLevel() { MoveTo(0); }
    void Clear();

private:
    struct Level {
        Owned<FbxFieldScope> scope;
        FbxBlockArena::Mark before;
        FbxBlockArena::Mark after;  // behind what the parse took
    };
    void MoveTo(int newDepth);

    FbxFieldSource& source;
    Vector<Level> levels;  // those behind `depth` wait to be used again
    int depth = -1;
    FbxFieldScope noBlock;
    FbxFieldScope* innermost = &noBlock;
};

}  // namespace fbxkit
