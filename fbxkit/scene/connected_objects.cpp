#include "fbxkit/scene/connected_objects.h"

#include "fbxkit/object/object_filter.h"

namespace fbxkit {

/// Level by level, so that an object is met on its shortest way.
int FbxCollectConnectedObjects(FbxObjectSet& found, const FbxObject* object, const FbxObjectFilter* filter,
                               int depth) {
    if (!object || depth < 1 || depth > kDeepestConnection) return 0;
    const std::size_t formerCount = found.size();
    Vector<const FbxObject*> level{object}, nextLevel;
    for (; depth > 0 && !level.empty(); --depth) {
        for (const FbxObject* user : level) {
            user->RootProperty().GetTable()->ForEachLinkPoint([&](const FbxLinkPoint& links) {
                for (int i = 0; i < links.GetSources().GetCount(); ++i) {
                    FbxObject* source = links.GetSources().GetAt(i)->GetTable().GetOwner();
                    if (!source || (filter && !filter->Match(source->RootProperty()))) continue;
                    if (found.insert(source).second) nextLevel.push_back(source);
                }
            });
        }
        level.swap(nextLevel);
        nextLevel.clear();
    }
    return static_cast<int>(found.size() - formerCount);
}

}  // namespace fbxkit
