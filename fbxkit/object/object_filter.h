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

/// A question about the other end of a connection, such as "is it an object of this class?". Every count and
/// fetch of connections may be asked through one.
class FbxObjectFilter {
public:
    virtual ~FbxObjectFilter() = default;

    /// Whether the filter accepts the property at the other end. An object is represented by its root
    /// property.
    virtual bool Match(const FbxPropertyRef& property) const = 0;

    /// The filter as a class filter; null for one that looks at more than classes.
    const FbxClassFilter* AsClassFilter() const;

protected:
    explicit FbxObjectFilter(bool isClassFilter = false) : isClassFilter(isClassFilter) {}

private:
    const bool isClassFilter;
};

/// A filter from a cache that looks at nothing but classes. Long lists of connections answer it without a
/// look at the objects, and remember the answer.
class FbxClassFilter : public FbxObjectFilter {
public:
    FbxClassFilter() : FbxObjectFilter(true) {}
    /// Whether the filter accepts objects of a class. The class is null for a property that is no object.
    virtual bool MatchClass(FbxClassHandle classHandle) const = 0;
    bool Match(const FbxPropertyRef& property) const final;
};

inline const FbxClassFilter* FbxObjectFilter::AsClassFilter() const {
    return isClassFilter ? static_cast<const FbxClassFilter*>(this) : nullptr;
}

/// The filters of one manager. Equal questions get the same filter, and a filter lives as long as the
/// manager, so nobody has to release it.
class FbxObjectFilterCache {
public:
    /// Accepts objects of the class and of classes derived from it.
    const FbxClassFilter& ForClass(FbxClassHandle classHandle);
    /// Accepts objects of exactly this class.
    const FbxClassFilter& ForExactClass(FbxClassHandle classHandle);
    /// Accepts everything but objects: properties other than root properties.
    const FbxClassFilter& ForProperties();

    // Made of filters of this cache.

    const FbxClassFilter& And(const FbxClassFilter& first, const FbxClassFilter& second);
    const FbxClassFilter& Or(const FbxClassFilter& first, const FbxClassFilter& second);
    const FbxClassFilter& Not(const FbxClassFilter& filter);

private:
    /// What a filter is made of, which tells it apart from all others.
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

    /// A filter for a class that was asked for lately: nearly every look at a connection needs one.
    struct RecentClass {
        const FbxClassRecord* record = nullptr;
        const FbxClassFilter* filter = nullptr;
    };
    std::array<RecentClass, 64> recentClasses;
};

}  // namespace fbxkit
