#include "fbxkit/manager/io_settings.h"

#include "fbxkit/manager/manager.h"

namespace fbxkit {
namespace {

FbxPropertyRef Describe(FbxPropertyRef property, const FbxIOOption& option) {
    if (option.label) property.SetLabel(option.label);
    const auto setValue = [&](const auto& value) {
        if constexpr (!std::is_same_v<decltype(value), const std::monostate&>) property.Set(value);
    };
    std::visit(setValue, option.value);
    if (option.minimum) property.SetMinLimit(*option.minimum);
    if (option.maximum) property.SetMaxLimit(*option.maximum);
    for (const char* item : option.items) {
        if (!FbxIOSettings::HasEnumText(property, item)) property.AddEnumValue(item);
    }
    const std::uint32_t flags = property.GetFlags();
    if (flags != option.flags) property.TakeFlags(option.flags, flags | option.flags);
    return property;
}

}  // namespace

void FbxIOSettings::Construct(FbxObject* prototype) {
    FbxObject::Construct(prototype);
    SetObjectFlags(kSystem, true);
    RootProperty().ModifyFlag(FbxIOOption::kGroup | FbxIOOption::kHidden, true);
    if (FbxKitManager* manager = GetManager()) manager->FillIOSettings(*this);
}

// Finding

FbxPropertyRef FbxIOSettings::FindProperty(std::string_view path) const {
    constexpr std::string_view kRoot = kRootName;
    if (path.starts_with(kRoot)) {
        if (path.size() == kRoot.size()) return RootProperty();
        if (path[kRoot.size()] == '|') path.remove_prefix(kRoot.size() + 1);
    }
    return FindPropertyHierarchical(path);
}

// Options with items

int FbxIOSettings::IndexOfEnumItem(const FbxPropertyRef& option, std::string_view text, bool ignoreCase) {
    const int count = option.GetEnumCount();
    for (int i = 0; i < count; ++i) {
        const std::string_view item = option.GetEnumValue(i);
        if (ignoreCase ? FbxEqualNoCase(item, text) : item == text) return i;
    }
    return -1;
}

FbxUtf8String FbxIOSettings::ReadEnumText(std::string_view path, std::string_view otherwise) const {
    const FbxPropertyRef option = FindProperty(path);
    const char* item = option.GetEnumValue(option.Get<int>());
    return item ? item : otherwise;
}

void FbxIOSettings::SelectEnumText(std::string_view path, std::string_view text) {
    FbxPropertyRef option = FindProperty(path);
    const int index = IndexOfEnumItem(option, text, true);
    if (index != -1) option.Set(index);
}

void FbxIOSettings::RemoveEnumText(std::string_view path, std::string_view text) {
    FbxPropertyRef option = FindProperty(path);
    const int index = IndexOfEnumItem(option, text, true);
    if (index == -1) return;
    option.RemoveEnumValue(index);
    const int selected = option.Get<int>();
    if (selected == index) option.Set(0);
    if (selected > index) option.Set(selected - 1);
}

void FbxIOSettings::ClearEnum(std::string_view path) {
    FbxPropertyRef option = FindProperty(path);
    for (int i = option.GetEnumCount(); i > 0; --i) option.RemoveEnumValue(i - 1);
    option.Set(0);
}

// New options

FbxPropertyRef FbxIOSettings::AddOption(FbxPropertyRef parent, const FbxIOOption& option) {
    const FbxPropertyRef existing = parent.Find(option.name);
    return Describe(existing.IsValid() ? existing : parent.CreateChild(option.name, option.type), option);
}

void FbxIOSettings::AddOptions(std::string_view parentPath, std::span<const FbxIOOption> options) {
    const FbxPropertyRef parent = FindProperty(parentPath);
    if (!parent.IsValid() || options.empty() || parent.Find(options.front().name).IsValid()) return;
    Vector<FbxPropertyRef> branch{parent};
    for (const FbxIOOption& option : options) {
        branch.resize(option.level + 1);
        branch.push_back(Describe(branch.back().CreateChild(option.name, option.type), option));
    }
}

// How hosts show the options

bool FbxIOSettings::SetFlagsAt(std::string_view path, std::uint32_t bits, bool on) {
    return FindProperty(path).ModifyFlag(bits, on);
}

void FbxIOSettings::SetHiddenRecursive(FbxPropertyRef option, bool recursive, bool visible) {
    option.ModifyFlag(FbxIOOption::kHidden, !visible);
    if (!recursive) return;
    for (FbxPropertyRef below = option.GetFirstDescendent(); below.IsValid();
         below = option.GetNextDescendent(below)) {
        below.ModifyFlag(FbxIOOption::kHidden, !visible);
    }
}

FbxUtf8String FbxIOSettings::GetLanguageLabel(const FbxPropertyRef& option) const {
    const auto found = translations.find({option.GetId(), language});
    return found == translations.end() || found->second.IsEmpty() ? option.GetLabel() : found->second;
}

void FbxIOSettings::SetLanguageLabel(FbxPropertyRef option, std::string_view text, int languageIndex) {
    if (languageIndex == 0) {
        option.SetLabel(text);
    } else if (option.IsValid()) {
        translations.insert_or_assign({option.GetId(), languageIndex}, text);
    }
}

}  // namespace fbxkit
