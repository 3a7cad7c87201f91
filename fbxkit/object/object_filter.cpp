#include "fbxkit/object/object_filter.h"

#include "fbxkit/object/object.h"
#include "fbxkit/object/property_ref.h"

namespace fbxkit {
namespace {

class IsOfClass final : public FbxClassFilter {
public:
    explicit IsOfClass(FbxClassHandle wanted) : wanted(wanted) {}
    bool MatchClass(FbxClassHandle classHandle) const override {
        return classHandle.IsSameOrDerivedFrom(wanted);
    }

private:
    const FbxClassHandle wanted;
};

class IsOfExactClass final : public FbxClassFilter {
public:
    explicit IsOfExactClass(FbxClassHandle wanted) : wanted(wanted) {}
    bool MatchClass(FbxClassHandle classHandle) const override {
        return classHandle.IsValid() && classHandle == wanted;
    }

private:
    const FbxClassHandle wanted;
};

class IsProperty final : public FbxClassFilter {
public:
    bool MatchClass(FbxClassHandle classHandle) const override { return !classHandle.IsValid(); }
};

class AndFilter final : public FbxClassFilter {
public:
    AndFilter(const FbxClassFilter& first, const FbxClassFilter& second) : first(first), second(second) {}
    bool MatchClass(FbxClassHandle classHandle) const override {
        return first.MatchClass(classHandle) && second.MatchClass(classHandle);
    }

private:
    const FbxClassFilter& first;
    const FbxClassFilter& second;
};

class OrFilter final : public FbxClassFilter {
public:
    OrFilter(const FbxClassFilter& first, const FbxClassFilter& second) : first(first), second(second) {}
    bool MatchClass(FbxClassHandle classHandle) const override {
        return first.MatchClass(classHandle) || second.MatchClass(classHandle);
    }

private:
    const FbxClassFilter& first;
    const FbxClassFilter& second;
};

class NotFilter final : public FbxClassFilter {
public:
    explicit NotFilter(const FbxClassFilter& filter) : filter(filter) {}
    bool MatchClass(FbxClassHandle classHandle) const override { return !filter.MatchClass(classHandle); }

private:
    const FbxClassFilter& filter;
};

}  // namespace

bool FbxClassFilter::Match(const FbxPropertyRef& property) const {
    const FbxObject* const object = property.IsRoot() ? property.GetOwner() : nullptr;
    return MatchClass(object ? object->GetRuntimeClassId() : FbxClassHandle());
}

std::size_t FbxObjectFilterCache::RecipeHash::operator()(const Recipe& recipe) const {
    constexpr std::uint64_t kMixer = 0x9e3779b97f4a7c15;
    std::uint64_t hash = recipe.kind;
    hash = (hash ^ reinterpret_cast<std::uintptr_t>(recipe.first)) * kMixer;
    hash = (hash ^ (hash >> 32) ^ reinterpret_cast<std::uintptr_t>(recipe.second)) * kMixer;
    return hash ^ (hash >> 32);
}

template <class Filter, class... Arguments>
const FbxClassFilter& FbxObjectFilterCache::FindOrMake(const Recipe& recipe, const Arguments&... arguments) {
    const auto found = filters.find(recipe);
    if (found != filters.end()) return *found->second;
    return *filters.emplace(recipe, MakeOwned<Filter>(arguments...)).first->second;
}

const FbxClassFilter& FbxObjectFilterCache::ForClass(FbxClassHandle classHandle) {
    const auto address = reinterpret_cast<std::uintptr_t>(classHandle.GetRecord());
    RecentClass& recent = recentClasses[address / sizeof(FbxClassRecord) % recentClasses.size()];
    if (!recent.filter || recent.record != classHandle.GetRecord()) {
        recent = {classHandle.GetRecord(),
                  &FindOrMake<IsOfClass>({Recipe::kClass, classHandle.GetRecord()}, classHandle)};
    }
    return *recent.filter;
}

const FbxClassFilter& FbxObjectFilterCache::ForExactClass(FbxClassHandle classHandle) {
    return FindOrMake<IsOfExactClass>({Recipe::kExactClass, classHandle.GetRecord()}, classHandle);
}

const FbxClassFilter& FbxObjectFilterCache::ForProperties() {
    return FindOrMake<IsProperty>({Recipe::kProperties});
}

const FbxClassFilter& FbxObjectFilterCache::And(const FbxClassFilter& first, const FbxClassFilter& second) {
    return FindOrMake<AndFilter>({Recipe::kAnd, &first, &second}, first, second);
}

const FbxClassFilter& FbxObjectFilterCache::Or(const FbxClassFilter& first, const FbxClassFilter& second) {
    return FindOrMake<OrFilter>({Recipe::kOr, &first, &second}, first, second);
}

const FbxClassFilter& FbxObjectFilterCache::Not(const FbxClassFilter& filter) {
    return FindOrMake<NotFilter>({Recipe::kNot, &filter}, filter);
}

}  // namespace fbxkit
