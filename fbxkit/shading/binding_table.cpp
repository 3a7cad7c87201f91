#include "fbxkit/shading/binding_table.h"

namespace fbxkit {
namespace {

using Table = FbxBindingTable;
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Table::kTargetName, .name = "TargetName", .type = kKStringType},
    {.id = Table::kTargetType, .name = "TargetType", .type = kKStringType},
    {.id = Table::kDescAbsoluteURL, .name = "DescAbsoluteURL", .type = kXRefUrlType},
    {.id = Table::kDescRelativeURL, .name = "DescRelativeURL", .type = kXRefUrlType},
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
    return index >= 0 && index < GetEntryCount() ? &entries[index] : nullptr;
}

void FbxBindingTable::ConstructProperties(FbxPropertyTable& table) {
    FbxBindingTableBase::ConstructProperties(table);
    table.DefineProperties<FbxBindingTable>(kProperties);
}

}  // namespace fbxkit
