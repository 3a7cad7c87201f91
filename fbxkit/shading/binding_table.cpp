#include "fbxkit/shading/binding_table.h"

namespace fbxkit {
namespace {

using Table = FbxBindingTable;
constexpr FbxPropertyDefinition kProperties[] = {
    {Table::kTargetName, "TargetName", kKStringType},
    {Table::kTargetType, "TargetType", kKStringType},
    {Table::kDescAbsoluteURL, "DescAbsoluteURL", kXRefUrlType},
    {Table::kDescRelativeURL, "DescRelativeURL", kXRefUrlType},
};

}  // namespace

void FbxBindingTableBase::Construct(FbxObject* prototype) {
    FbxObject::Construct(prototype);
    if (const FbxBindingTableBase* table = prototype ? prototype->As<FbxBindingTableBase>() : nullptr) {
        entries = table->entries;
    }
}

FbxObject& FbxBindingTableBase::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxObject::Copy(other);
    entries = static_cast<const FbxBindingTableBase&>(other).entries;
    return *this;
}

FbxBindingEntryRecord* FbxBindingTableBase::GetEntry(int index) {
    return index >= 0 && index < GetEntryCount() ? &entries[static_cast<std::size_t>(index)] : nullptr;
}

void FbxBindingTable::ConstructProperties(FbxPropertyTable& table) {
    FbxBindingTableBase::ConstructProperties(table);
    table.DefineProperties(kProperties);
}

}  // namespace fbxkit
