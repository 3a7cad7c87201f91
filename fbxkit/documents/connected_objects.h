#pragma once

#include <set>
#include <span>
#include <vector>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/clone_map.h"

namespace fbxkit {

class FbxObjectFilter;

/// The oldest first.
using FbxObjectSet = std::set<FbxObject*, FbxOlderObjectFirst, Allocator<FbxObject*>>;

constexpr int kDeepestConnection = 255;

/// Adds what the object depends on: its sources and those of its properties, their sources and so on, as many
/// connections away as `depth` says. Objects that the filter refuses, and those that are in the set already,
/// aren't looked behind. The object itself only joins when it depends on itself. Answers how many were added.
int FbxCollectConnectedObjects(FbxObjectSet& found, const FbxObject* object,
                               const FbxObjectFilter* filter = nullptr, int depth = kDeepestConnection);

/// The objects, and those that only they depend on, each behind all that depend on it: who takes them one by
/// one from the end finds everything that an object needs done already. Objects that something outside the
/// list uses as well aren't in it, unless they are among the first ones.
std::vector<FbxObject*> FbxListInConnectionOrder(std::span<FbxObject* const> first);

}  // namespace fbxkit
