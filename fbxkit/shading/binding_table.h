#pragma once

#include <deque>

#include "fbxkit/object/object.h"
#include "fbxkit/shading/binding_entry.h"

namespace fbxkit {

/// A list of entries, each of which binds one name to another.
class FbxBindingTableBase : public FbxObject {
    FBX_OBJECT_CLASS(FbxBindingTableBase, FbxObject)
public:
    /// Adds an empty entry. The reference holds as long as the table.
    FbxBindingEntryRecord& AddNewEntry() { return entries.emplace_back(); }
    int GetEntryCount() const { return static_cast<int>(entries.size()); }
    /// Null when there is no entry of that index.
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
    /// The name and the kind of the shader whose parameters are bound.
    FbxPropertyT<FbxUtf8String> TargetName() const { return Property<FbxUtf8String>(kTargetName); }
    FbxPropertyT<FbxUtf8String> TargetType() const { return Property<FbxUtf8String>(kTargetType); }
    /// The paths of the files that describe the shader, with a "|" between them: absolute, and as seen from
    /// the document.
    FbxPropertyT<FbxUtf8String> DescAbsoluteURL() const { return Property<FbxUtf8String>(kDescAbsoluteURL); }
    FbxPropertyT<FbxUtf8String> DescRelativeURL() const { return Property<FbxUtf8String>(kDescRelativeURL); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

/// Binds the arguments of a function that computes a shader parameter. This library doesn't call such
/// functions.
class FbxBindingOperator : public FbxBindingTableBase {
    FBX_OBJECT_CLASS(FbxBindingOperator, FbxBindingTableBase)
};

}  // namespace fbxkit
