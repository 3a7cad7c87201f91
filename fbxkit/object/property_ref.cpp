#include "fbxkit/object/property_ref.h"

#include "fbxkit/object/object.h"
#include "fbxkit/object/property_info.h"

namespace fbxkit {
namespace {

FbxPropertyInfo* FindInfo(const FbxPropertyRef& property) {
    return property.IsValid() ? property.GetTable()->FindInfo(property.GetId()) : nullptr;
}

const FbxPropertyInfo::Details* FindDetails(const FbxPropertyRef& property) {
    const FbxPropertyInfo* info = FindInfo(property);
    return info ? info->details.get() : nullptr;
}

bool SetLimit(const FbxPropertyRef& property, FbxPropertyValue FbxPropertyInfo::Details::*limit,
              double number) {
    FbxPropertyInfo* info = property.SupportsLimits() ? FindInfo(property) : nullptr;
    if (!info) return false;
    FbxPropertyValue value(info->type.GetTypeCode());
    if (!value.Assign(&number, FbxTypeCode::kNumber)) return false;
    info->MakeDetails().*limit = std::move(value);
    return true;
}

double ReadNumber(const FbxPropertyValue& value) {
    double number = 0.0;
    FbxValueConvertTo(number, value.GetData(), value.GetTypeCode());
    return number;
}

bool StoresValue(FbxTypeCode code) {
    return code != FbxTypeCode::kNone && code != FbxTypeCode::kReference;
}

bool IsNameList(FbxTypeCode code) {
    return code == FbxTypeCode::kEnum || code == FbxTypeCode::kStringList;
}

}  // namespace

// Values

bool FbxPropertyRef::AskOwner(FbxPropertyTable::Notice notice) const {
    FbxObject* owner = table->GetOwner();
    if (!owner) return true;
    using Event = FbxObject::PropertyEvent;
    const Event event = notice == FbxPropertyTable::kSetRequest ? Event::kSetRequest
                        : notice == FbxPropertyTable::kSet      ? Event::kSet
                                                                : Event::kGet;
    return owner->PropertyNotify(event, *this);
}

bool FbxPropertyRef::GetValue(void* destination, FbxTypeCode code) const {
    return IsValid() && NotifyGet() && table->GetValue(id, destination, code);
}

bool FbxPropertyRef::SetValue(const void* source, FbxTypeCode code, bool check) {
    return IsValid() && NotifySetRequest() && table->SetValue(id, source, code, check) && NotifySet();
}

bool FbxPropertyRef::CopyValue(const FbxPropertyRef& other) {
    const FbxTypeCode code = GetTypeCode();
    if (!StoresValue(code) || other.GetTypeCode() != code || !other.NotifyGet()) return false;
    const FbxPropertyValue* otherValue = other.table->FindValue(other.id);
    if (!otherValue) return false;
    const FbxPropertyValue value = *otherValue;  // owners that are told may change the other's table
    return SetValue(value.GetData(), value.GetTypeCode());
}

bool FbxPropertyRef::CompareValue(const FbxPropertyRef& other) const {
    const FbxTypeCode code = GetTypeCode();
    if (!StoresValue(code)) return false;
    FbxPropertyValue theirs(code);
    FbxPropertyValue ours(code);
    other.GetValue(theirs.GetData(), code);
    GetValue(ours.GetData(), code);
    return ours.IsEqual(theirs);
}

bool FbxPropertyRef::HasOwnValue() const {
    return IsValid() && table->GetValueInheritance(id, true) == FbxInheritance::kOverride;
}

FbxInheritance FbxPropertyRef::GetValueInheritance() const {
    return IsValid() ? table->GetValueInheritance(id, false) : FbxInheritance::kInherit;
}

bool FbxPropertyRef::SetValueInheritance(FbxInheritance inheritance) {
    if (!IsValid()) return false;
    if (inheritance == FbxInheritance::kOverride) {
        table->MakeOwnValue(id);
    } else {
        table->RevertValue(id);
    }
    return GetValueInheritance() == inheritance;
}

// Description

const char* FbxPropertyRef::GetName() const {
    if (const FbxObject* owner = IsRoot() ? GetOwner() : nullptr) return owner->GetName();
    const FbxPropertyInfo* info = FindInfo(*this);
    return info ? info->GetName() : "";
}

FbxUtf8String FbxPropertyRef::GetHierarchicalName() const {
    std::vector<const char*> names;
    for (FbxPropertyRef level = *this; level.IsValid(); level = level.GetParent()) {
        if (!level.IsRoot() || names.empty()) names.push_back(level.GetName());
    }
    FbxUtf8String path;
    while (!names.empty()) {
        path += names.back();
        names.pop_back();
        if (!names.empty()) path += '|';
    }
    return path;
}

FbxUtf8String FbxPropertyRef::GetLabel(bool nameWhenEmpty) const {
    const FbxPropertyInfo* info = FindInfo(*this);
    const bool hasLabel = info && info->label && info->label->length != 0;
    if (!hasLabel) return nameWhenEmpty ? GetNameAsString() : FbxUtf8String();
    return FbxUtf8String(info->GetLabel());
}

bool FbxPropertyRef::SetLabel(FbxTextView label) {
    FbxPropertyInfo* info = FindInfo(*this);
    if (info) info->label = label.empty() ? nullptr : table->GetStringPool()->Intern(label);
    return info != nullptr;
}

FbxValueType FbxPropertyRef::GetValueType() const {
    const FbxPropertyInfo* info = FindInfo(*this);
    return info ? info->type : FbxValueType();
}

bool FbxPropertyRef::SetUserTag(int tag) {
    FbxPropertyInfo* info = FindInfo(*this);
    if (info) info->userTag = tag;
    return info != nullptr;
}

int FbxPropertyRef::GetUserTag() const {
    const FbxPropertyInfo* info = FindInfo(*this);
    return info ? info->userTag : 0;
}

bool FbxPropertyRef::SetUserDataPtr(void* data) {
    FbxPropertyInfo* info = FindInfo(*this);
    if (info) info->MakeDetails().userData = data;
    return info != nullptr;
}

void* FbxPropertyRef::GetUserDataPtr() const {
    const FbxPropertyInfo::Details* details = FindDetails(*this);
    return details ? details->userData : nullptr;
}

// Limits

bool FbxPropertyRef::SupportsLimits() const {
    const FbxTypeCode code = GetTypeCode();
    return code != FbxTypeCode::kVector4 && code != FbxTypeCode::kMatrix && code < FbxTypeCode::kText;
}

bool FbxPropertyRef::SetMinLimit(double minimum) {
    return SetLimit(*this, &FbxPropertyInfo::Details::minimum, minimum);
}
bool FbxPropertyRef::SetMaxLimit(double maximum) {
    return SetLimit(*this, &FbxPropertyInfo::Details::maximum, maximum);
}
bool FbxPropertyRef::SetLimits(double minimum, double maximum) {
    const bool hasMinimum = SetMinLimit(minimum);
    return SetMaxLimit(maximum) && hasMinimum;
}

bool FbxPropertyRef::HasMinLimit() const {
    const FbxPropertyInfo::Details* details = FindDetails(*this);
    return details && details->minimum.Exists();
}
bool FbxPropertyRef::HasMaxLimit() const {
    const FbxPropertyInfo::Details* details = FindDetails(*this);
    return details && details->maximum.Exists();
}
double FbxPropertyRef::GetMinLimit() const {
    return HasMinLimit() ? ReadNumber(FindDetails(*this)->minimum) : 0.0;
}
double FbxPropertyRef::GetMaxLimit() const {
    return HasMaxLimit() ? ReadNumber(FindDetails(*this)->maximum) : 0.0;
}

// Enumeration names

int FbxPropertyRef::AddEnumValue(FbxTextView name) {
    FbxPropertyInfo* info = FindInfo(*this);
    if (!info || !IsNameList(info->type.GetTypeCode())) return -1;
    FbxEnumNames& names = info->MakeDetails().enumNames;
    if (info->type.GetTypeCode() == FbxTypeCode::kEnum && names.Contains(name)) return -1;
    return names.Append(name);
}

int FbxPropertyRef::GetEnumCount() const {
    const FbxPropertyInfo::Details* details = FindDetails(*this);
    return details ? details->enumNames.GetCount() : 0;
}

const char* FbxPropertyRef::GetEnumValue(int index) const {
    const FbxPropertyInfo::Details* details = FindDetails(*this);
    return details ? details->enumNames.GetAt(index) : nullptr;
}

void FbxPropertyRef::RemoveEnumValue(int index) {
    FbxPropertyInfo* info = FindInfo(*this);
    if (info && info->details) info->details->enumNames.RemoveAt(index);
}

}  // namespace fbxkit
