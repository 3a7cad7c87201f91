#pragma once

#include <map>
#include <utility>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

/// How an object of a clone map is cloned, and its clone once there is one.
struct FbxCloneEntry {
    enum SourcePolicy { kConnectSources = 1, kConnectClonesOfSources = 2 };
    /// What the clone becomes a source of: all that the original is a source of, or only what holds the
    /// original, its parent node and collections.
    enum DestinationPolicy { kConnectToDestinations = 1, kConnectToHolders = 2 };

    int sourcePolicy = kConnectClonesOfSources;
    int destinationPolicy = 0;
    FbxObject::CloneKind kind = FbxObject::kDeepClone;
    FbxObject* clone = nullptr;
    bool layerElementsReassigned = false;
    bool connectionsCloned = false;
};

struct FbxOlderObjectFirst {
    bool operator()(const FbxObject* a, const FbxObject* b) const {
        return a->GetUniqueId() < b->GetUniqueId();
    }
};

/// The objects that are cloned together, the oldest first, each with its entry. Inserting an object that is
/// there already leaves its entry as it is.
class FbxCloneMap : public std::map<FbxObject*, FbxCloneEntry, FbxOlderObjectFirst,
                                    Allocator<std::pair<FbxObject* const, FbxCloneEntry>>> {
public:
    using map::map;

    /// The clone of an object; null while there is none.
    FbxObject* FindClone(const FbxObject* object) const {
        const auto found = object ? find(const_cast<FbxObject*>(object)) : end();
        return found == end() ? nullptr : found->second.clone;
    }
};

}  // namespace fbxkit
