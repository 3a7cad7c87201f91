#include "fbxkit/object/class_handle.h"

namespace fbxkit {

FbxClassRecord::FbxClassRecord(const Names& names, FbxClassHandle parent, FbxAllocateFunction allocate)
    : className(names.className),
      fbxTypeName(names.fbxTypeName),
      fbxSubTypeName(names.fbxSubTypeName),
      objectNamePrefix(names.objectNamePrefix),
      allocate(allocate) {
    if (parent.IsValid()) lineage = parent.GetRecord()->lineage;
    lineage.push_back(this);
}

FbxClassHandle FbxClassHandle::GetParent() const {
    if (!record || record->lineage.size() < 2) return {};
    return FbxClassHandle(record->lineage[record->lineage.size() - 2]);
}

const char* FbxClassHandle::GetName() const {
    return record ? record->className.GetText() : "";
}

const char* FbxClassHandle::GetFbxTypeName(bool inherit) const {
    if (inherit) return NearestName(&FbxClassRecord::fbxTypeName);
    return record ? record->fbxTypeName.GetText() : "";
}

const char* FbxClassHandle::GetFbxSubTypeName() const {
    return record ? record->fbxSubTypeName.GetText() : "";
}

const char* FbxClassHandle::GetObjectNamePrefix() const {
    return NearestName(&FbxClassRecord::objectNamePrefix);
}

const char* FbxClassHandle::NearestName(FbxUtf8String FbxClassRecord::*name) const {
    if (!record) return "";
    for (auto ancestor = record->lineage.rbegin(); ancestor != record->lineage.rend(); ++ancestor) {
        if (!((*ancestor)->*name).IsEmpty()) return ((*ancestor)->*name).GetText();
    }
    return "";
}

}  // namespace fbxkit
