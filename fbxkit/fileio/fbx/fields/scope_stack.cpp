#include "fbxkit/fileio/fbx/fields/scope_stack.h"

namespace fbxkit {

void FbxScopeStack::MoveTo(int newDepth) {
    depth = newDepth;
    innermost = depth < 0 ? &noBlock : levels[depth].scope.get();
}

bool FbxScopeStack::Enter(FbxFieldRange range) {
    const std::size_t next = depth + 1;
    if (next == levels.size()) levels.push_back({MakeOwned<FbxFieldScope>(), {}, {}});
    Level& level = levels[next];
    level.before = source.arena.GetMark();
    if (!level.scope->Parse(source, range, *innermost)) {
        source.arena.ReleaseTo(level.before);
        return false;
    }
    level.after = source.arena.GetMark();
    MoveTo(depth + 1);
    return true;
}

void FbxScopeStack::Leave() {
    source.arena.ReleaseTo(levels[depth].before);
    MoveTo(depth - 1);
}

void FbxScopeStack::LeaveAll() {
    if (depth < 0) return;
    levels.front().scope->Rewind();
    source.arena.ReleaseTo(levels.front().after);
    MoveTo(-1);
}

void FbxScopeStack::Clear() {
    MoveTo(-1);
    levels = Vector<Level>();
    source.arena.Clear();
}

}  // namespace fbxkit
