#include "fbxkit/documents/connected_objects.h"

#include "fbxkit/object/object_filter.h"

namespace fbxkit {
namespace {

template <class Function>
void ForEachProperty(const FbxObject& object, Function function) {
    const FbxPropertyRef root = object.RootProperty();
    for (FbxPropertyRef p = root; p.IsValid(); p = root.GetNextDescendent(p)) function(p);
}

int CountUses(const FbxObject& object) {
    int count = 0;
    ForEachProperty(object, [&](const FbxPropertyRef& property) { count += property.GetDstCount(); });
    return count;
}

Vector<FbxObject*> CollectSources(const FbxObject& object) {
    Vector<FbxObject*> sources;
    ForEachProperty(object, [&](const FbxPropertyRef& property) {
        for (int i = 0; i < property.GetSrcCount(); ++i) sources.push_back(property.GetSrc(i).GetOwner());
    });
    return sources;
}

}  // namespace

/// Searches level by level, so that each object is met over the smallest number of connections.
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

void FbxVisitInConnectionOrder(FbxObject* object, HashMap<const FbxObject*, int>& pendingUses,
                               HashSet<const FbxObject*>& visited, std::vector<FbxObject*>& list) {
    struct Visit {
        Vector<FbxObject*> sources;
        std::size_t next = 0;
    };
    Vector<Visit> visits;
    const auto begin = [&](FbxObject* next) {
        pendingUses.erase(next);
        if (!visited.insert(next).second) return;
        list.push_back(next);
        visits.push_back({CollectSources(*next)});
    };
    begin(object);
    while (!visits.empty()) {
        Visit& visit = visits.back();
        if (visit.next == visit.sources.size()) {
            visits.pop_back();
            continue;
        }
        FbxObject* const source = visit.sources[visit.next++];
        const auto [uses, isNew] = pendingUses.try_emplace(source);
        if (isNew) uses->second = CountUses(*source);
        if (--uses->second == 0) begin(source);
    }
}

std::vector<FbxObject*> FbxListInConnectionOrder(std::span<FbxObject* const> first) {
    std::vector<FbxObject*> list;
    HashMap<const FbxObject*, int> pendingUses;
    HashSet<const FbxObject*> visited;
    for (FbxObject* object : first) FbxVisitInConnectionOrder(object, pendingUses, visited, list);
    return list;
}

}  // namespace fbxkit
