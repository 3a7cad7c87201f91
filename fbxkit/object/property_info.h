#pragma once

#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/string_list.h"
#include "fbxkit/object/property_value.h"
#include "fbxkit/object/string_pool.h"
#include "fbxkit/object/value_type.h"

namespace fbxkit {

/// The names of an enumeration's values. Files bring lists of any length, so long ones don't get searched
/// from end to end.
class FbxEnumNames {
public:
    int GetCount() const { return list.GetCount(); }
    const char* GetAt(int index) const {
        return index >= 0 && index < GetCount() ? list.GetStringAt(index).GetText() : nullptr;
    }
    bool Contains(std::string_view name) const;
    int Append(std::string_view name);
    void RemoveAt(int index);

private:
    FbxStringListT list;
    mutable HashSet<std::string_view> set;  // of the list's texts, once there are many
};

/// The description of a property: all but its value. The tables that inherit the property share it, so a
/// change made through one is seen by all.
class FbxPropertyInfo {
public:
    FbxPropertyInfo(int parent, const FbxPooledText* name, FbxValueType type)
        : name(name), type(type), parent(parent) {}

    const char* GetName() const { return name->GetText(); }
    const char* GetLabel() const { return label ? label->GetText() : ""; }

    const FbxPooledText* name;
    const FbxPooledText* label = nullptr;
    FbxValueType type;
    int parent;
    int userTag = 0;
    int shares = 0;  // tables that hold it

    /// What few properties have.
    struct Details {
        FbxPropertyValue minimum;  // of the property's own type, as the maximum
        FbxPropertyValue maximum;
        FbxEnumNames enumNames;
        void* userData = nullptr;
    };
    Details& MakeDetails() {
        if (!details) details = MakeOwned<Details>();
        return *details;
    }
    Owned<Details> details;
};

}  // namespace fbxkit
