#pragma once

#include <array>

#include <cstdint>
#include <functional>
#include <unordered_map>
#include <utility>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/class_handle.h"

namespace fbxkit {

class FbxLinkPoint;
class FbxPropertyRef;

/// A question about the other end of a connection, such as "is it an object of
/// this class?". Every count and fetch of connections may be asked through one.
class FbxObjectFilter {
public:
    virtual ~FbxObjectFilter() = default;

    /// Whether the filter accepts this end. An object is its root property.
    virtual bool Match(const FbxPropertyRef& property) const = 0;
    bool Accepts(const FbxLinkPoint& end) const;

    /// Whether the filter comes from a cache. Answers to such filters are remembered.
    bool IsShared() const { return isShared; }

private:
    friend class FbxObjectFilterCache;
    bool isShared = false;
};

/// The filters of one manager. Equal questions get the same filter, and a
/// filter lives as long as the manager, so nobody has to release it.
class FbxObjectFilterCache {
public:
    /// Objects of the class or of one that derives from it.
    const FbxObjectFilter& ForClass(FbxClassHandle classHandle);
    /// Objects of exactly this class.
    const FbxObjectFilter& ForExactClass(FbxClassHandle classHandle);
    /// Everything but objects: properties other than root properties.
    const FbxObjectFilter& ForProperties();

    // Made of filters of this cache.

    const FbxObjectFilter& And(const FbxObjectFilter& first, const FbxObjectFilter& second);
    const FbxObjectFilter& Or(const FbxObjectFilter& first, const FbxObjectFilter& second);
    const FbxObjectFilter& Not(const FbxObjectFilter& filter);

private:
    /// What a filter is made of tells it apart from all others.
    struct Recipe {
        enum Kind : std::uintptr_t { kClass, kExactClass, kProperties, kAnd, kOr, kNot };
        Kind kind;
        const void* first = nullptr;
        const void* second = nullptr;
        friend bool operator==(const Recipe&, const Recipe&) = default;
    };
    struct RecipeHash {
        std::size_t operator()(const Recipe& recipe) const;
    };
    template <class Filter, class... Arguments>
    const FbxObjectFilter& FindOrMake(const Recipe& recipe, const Arguments&... arguments);

    std::unordered_map<Recipe, Owned<FbxObjectFilter>, RecipeHash, std::equal_to<Recipe>,
                       Allocator<std::pair<const Recipe, Owned<FbxObjectFilter>>>>
        filters;

    /// The class filters asked for last: nearly every look at a connection needs one.
    struct RecentClass {
        const FbxClassRecord* record = nullptr;
        const FbxObjectFilter* filter = nullptr;
    };
    std::array<RecentClass, 64> recentClasses;
};

}  // namespace fbxkit
