#include "fbxkit/object/object_filter.h"

#include "fbxkit/object/link_point.h"
#include "fbxkit/object/object.h"
#include "fbxkit/object/property_ref.h"

namespace fbxkit {
namespace {

const FbxObject* ObjectAt(const FbxPropertyRef& property) {
    return property.IsRoot() ? property.GetOwner() : nullptr;
}

class ClassFilter final : public FbxObjectFilter {
public:
    explicit ClassFilter(FbxClassHandle classHandle) : classHandle(classHandle) {}
    bool Match(const FbxPropertyRef& property) const override {
        const FbxObject* object = ObjectAt(property);
        return object && object->Is(classHandle);
    }

private:
    const FbxClassHandle classHandle;
};

class ExactClassFilter final : public FbxObjectFilter {
public:
    explicit ExactClassFilter(FbxClassHandle classHandle) : classHandle(classHandle) {}
    bool Match(const FbxPropertyRef& property) const override {
        const FbxObject* object = ObjectAt(property);
        return object && object->GetRuntimeClassId() == classHandle;
    }

private:
    const FbxClassHandle classHandle;
};

class PropertiesFilter final : public FbxObjectFilter {
public:
    bool Match(const FbxPropertyRef& property) const override { return !property.IsRoot(); }
};

class AndFilter final : public FbxObjectFilter {
public:
    AndFilter(const FbxObjectFilter& first, const FbxObjectFilter& second) : first(first), second(second) {}
    bool Match(const FbxPropertyRef& property) const override {
        return first.Match(property) && second.Match(property);
    }

private:
    const FbxObjectFilter& first;
    const FbxObjectFilter& second;
};

class OrFilter final : public FbxObjectFilter {
public:
    OrFilter(const FbxObjectFilter& first, const FbxObjectFilter& second) : first(first), second(second) {}
    bool Match(const FbxPropertyRef& property) const override {
        return first.Match(property) || second.Match(property);
    }

private:
    const FbxObjectFilter& first;
    const FbxObjectFilter& second;
};

class NotFilter final : public FbxObjectFilter {
public:
    explicit NotFilter(const FbxObjectFilter& filter) : filter(filter) {}
    bool Match(const FbxPropertyRef& property) const override { return !filter.Match(property); }

private:
    const FbxObjectFilter& filter;
};

}  // namespace

bool FbxObjectFilter::Accepts(const FbxLinkPoint& end) const {
    return Match({&end.GetTable(), end.GetPropertyId()});
}

std::size_t FbxObjectFilterCache::RecipeHash::operator()(const Recipe& recipe) const {
    constexpr std::uint64_t kMixer = 0x9e3779b97f4a7c15;
    std::uint64_t hash = recipe.kind;
    hash = (hash ^ reinterpret_cast<std::uintptr_t>(recipe.first)) * kMixer;
    hash = (hash ^ (hash >> 32) ^ reinterpret_cast<std::uintptr_t>(recipe.second)) * kMixer;
    return hash ^ (hash >> 32);
}

template <class Filter, class... Arguments>
const FbxObjectFilter& FbxObjectFilterCache::FindOrMake(const Recipe& recipe, const Arguments&... arguments) {
    const auto found = filters.find(recipe);
    if (found != filters.end()) return *found->second;
    Owned<FbxObjectFilter> filter = MakeOwned<Filter>(arguments...);
    filter->isShared = true;
    return *filters.emplace(recipe, std::move(filter)).first->second;
}

const FbxObjectFilter& FbxObjectFilterCache::ForClass(FbxClassHandle classHandle) {
    const auto address = reinterpret_cast<std::uintptr_t>(classHandle.GetRecord());
    RecentClass& recent = recentClasses[address / sizeof(FbxClassRecord) % recentClasses.size()];
    if (!recent.filter || recent.record != classHandle.GetRecord()) {
        recent = {classHandle.GetRecord(),
                  &FindOrMake<ClassFilter>({Recipe::kClass, classHandle.GetRecord()}, classHandle)};
    }
    return *recent.filter;
}

const FbxObjectFilter& FbxObjectFilterCache::ForExactClass(FbxClassHandle classHandle) {
    return FindOrMake<ExactClassFilter>({Recipe::kExactClass, classHandle.GetRecord()}, classHandle);
}

const FbxObjectFilter& FbxObjectFilterCache::ForProperties() {
    return FindOrMake<PropertiesFilter>({Recipe::kProperties});
}

const FbxObjectFilter& FbxObjectFilterCache::And(const FbxObjectFilter& first,
                                                 const FbxObjectFilter& second) {
    return FindOrMake<AndFilter>({Recipe::kAnd, &first, &second}, first, second);
}

const FbxObjectFilter& FbxObjectFilterCache::Or(const FbxObjectFilter& first, const FbxObjectFilter& second) {
    return FindOrMake<OrFilter>({Recipe::kOr, &first, &second}, first, second);
}

const FbxObjectFilter& FbxObjectFilterCache::Not(const FbxObjectFilter& filter) {
    return FindOrMake<NotFilter>({Recipe::kNot, &filter}, filter);
}

}  // namespace fbxkit
