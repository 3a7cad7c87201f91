#pragma once

#include <array>

#include <cstdint>
#include <functional>
#include <unordered_map>
#include <utility>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/class_handle.h"

namespace fbxkit {

class FbxClassFilter;
class FbxPropertyRef;

/// A question about the other end of a connection, such as "is it an object of
/// this class?". Every count and fetch of connections may be asked through one.
class FbxObjectFilter {
public:
    virtual ~FbxObjectFilter() = default;

    /// Whether the filter accepts this end. An object is its root property.
    virtual bool Match(const FbxPropertyRef& property) const = 0;

    /// Null for a filter that looks at more than classes.
    const FbxClassFilter* AsClassFilter() const;

protected:
    explicit FbxObjectFilter(bool isClassFilter = false) : isClassFilter(isClassFilter) {}

private:
    const bool isClassFilter;
};

/// A filter from a cache. It asks for nothing but classes, so long lists of connections answer it without
/// looking at the objects, and remember the answer.
class FbxClassFilter : public FbxObjectFilter {
public:
    FbxClassFilter() : FbxObjectFilter(true) {}
    /// The class is null for a property that is no object.
    virtual bool MatchClass(FbxClassHandle classHandle) const = 0;
    bool Match(const FbxPropertyRef& property) const final;
};

inline const FbxClassFilter* FbxObjectFilter::AsClassFilter() const {
    return isClassFilter ? static_cast<const FbxClassFilter*>(this) : nullptr;
}

/// The filters of one manager. Equal questions get the same filter, and a
/// filter lives as long as the manager, so nobody has to release it.
class FbxObjectFilterCache {
public:
    /// Objects of the class or of one that derives from it.
    const FbxClassFilter& ForClass(FbxClassHandle classHandle);
    /// Objects of exactly this class.
    const FbxClassFilter& ForExactClass(FbxClassHandle classHandle);
    /// Everything but objects: properties other than root properties.
    const FbxClassFilter& ForProperties();

    // Made of filters of this cache.

    const FbxClassFilter& And(const FbxClassFilter& first, const FbxClassFilter& second);
    const FbxClassFilter& Or(const FbxClassFilter& first, const FbxClassFilter& second);
    const FbxClassFilter& Not(const FbxClassFilter& filter);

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
    const FbxClassFilter& FindOrMake(const Recipe& recipe, const Arguments&... arguments);

    std::unordered_map<Recipe, Owned<FbxClassFilter>, RecipeHash, std::equal_to<Recipe>,
                       Allocator<std::pair<const Recipe, Owned<FbxClassFilter>>>>
        filters;

    /// The class filters asked for last: nearly every look at a connection needs one.
    struct RecentClass {
        const FbxClassRecord* record = nullptr;
        const FbxClassFilter* filter = nullptr;
    };
    std::array<RecentClass, 64> recentClasses;
};

}  // namespace fbxkit
