#pragma once

#include <set>
#include <span>
#include <vector>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/clone_map.h"

namespace fbxkit {

class FbxObjectFilter;

/// A set of objects that is walked in the order in which they were made.
using FbxObjectSet = std::set<FbxObject*, FbxOlderObjectFirst, Allocator<FbxObject*>>;

/// The greatest number of connections that FbxCollectConnectedObjects follows one after another.
constexpr int kDeepestConnection = 255;

/// Adds all objects that an object depends on to a set, and answers how many were added.
///
/// An object depends on its sources and those of its properties, on their sources and so on, up to `depth`
/// connections away. Objects that the filter refuses aren't added. Behind them, and behind objects that were
/// in the set before, the search doesn't go on. The object itself is only added when it depends on itself.
int FbxCollectConnectedObjects(FbxObjectSet& found, const FbxObject* object,
                               const FbxObjectFilter* filter = nullptr, int depth = kDeepestConnection);

/// Adds an object to a list, and then everything that only listed objects depend on: an object comes once all
/// that use it are in the list. `pendingUses` counts for the others how many of their uses are still missing.
/// It and `visited` begin empty and go from one visit to the next.
void FbxVisitInConnectionOrder(FbxObject* object, HashMap<const FbxObject*, int>& pendingUses,
                               HashSet<const FbxObject*>& visited, std::vector<FbxObject*>& list);

/// Lists the given objects and everything that only they depend on. Each object comes behind all that depend
/// on it: going through the list from its end, one meets an object after everything that it needs.
///
/// Left out are objects that something outside the list depends on as well, unless they are among the given
/// ones.
std::vector<FbxObject*> FbxListInConnectionOrder(std::span<FbxObject* const> first);

}  // namespace fbxkit
