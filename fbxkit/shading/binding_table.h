#pragma once

#include <deque>

#include "fbxkit/object/object.h"
#include "fbxkit/shading/binding_entry.h"

namespace fbxkit {

/// A list of what is bound to what.
class FbxBindingTableBase : public FbxObject {
    FBX_OBJECT_CLASS(FbxBindingTableBase, FbxObject)
public:
    /// Stays where it is when others are added.
    FbxBindingEntryRecord& AddNewEntry() { return entries.emplace_back(); }
    int GetEntryCount() const { return static_cast<int>(entries.size()); }
    /// Null where there is none.
    FbxBindingEntryRecord* GetEntry(int index);

    FbxObject& Copy(const FbxObject& other) override;

protected:
    void Construct(FbxObject* prototype) override;

private:
    std::deque<FbxBindingEntryRecord, Allocator<FbxBindingEntryRecord>> entries;
};

/// Binds properties of a material to the parameters of a shader.
class FbxBindingTable : public FbxBindingTableBase {
    FBX_OBJECT_CLASS(FbxBindingTable, FbxBindingTableBase)
public:
    enum PropertyId {
        kTargetName = FbxBindingTableBase::kPropertyEnd,
        kTargetType,
        kDescAbsoluteURL,
        kDescRelativeURL,
        kPropertyEnd
    };
    FbxPropertyT<FbxUtf8String> TargetName() const { return Property<FbxUtf8String>(kTargetName); }
    FbxPropertyT<FbxUtf8String> TargetType() const { return Property<FbxUtf8String>(kTargetType); }
    /// The files that describe the shader, with a "|" between them.
    FbxPropertyT<FbxUtf8String> DescAbsoluteURL() const { return Property<FbxUtf8String>(kDescAbsoluteURL); }
    FbxPropertyT<FbxUtf8String> DescRelativeURL() const { return Property<FbxUtf8String>(kDescRelativeURL); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

/// Binds the arguments of a function that computes a shader parameter. Nothing here evaluates it.
class FbxBindingOperator : public FbxBindingTableBase {
    FBX_OBJECT_CLASS(FbxBindingOperator, FbxBindingTableBase)
};

}  // namespace fbxkit
