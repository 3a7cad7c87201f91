#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// One line of a binding table: the name at its source end is bound to the name at its destination end. The
/// types tell what kinds of things the names stand for.
class FbxBindingEntryRecord {
public:
    const FbxUtf8String& GetSource() const { return source.name; }
    const FbxUtf8String& GetDestination() const { return destination.name; }
    const FbxUtf8String& GetEndType(bool ofSource) const { return End(ofSource).type; }
    void SetSource(std::string_view name) { source.name = name; }
    void SetDestination(std::string_view name) { destination.name = name; }
    void SetEndType(std::string_view type, bool ofSource) { End(ofSource).type = type; }

private:
    struct NamedEnd {
        FbxUtf8String name;
        FbxUtf8String type;
    };
    const NamedEnd& End(bool ofSource) const { return ofSource ? source : destination; }
    NamedEnd& End(bool ofSource) { return ofSource ? source : destination; }

    NamedEnd source;
    NamedEnd destination;
};

/// One end of an entry, seen as a certain kind of thing. Its name can be read and written only while the end
/// is of that kind.
class FbxBindingEntryView {
public:
    /// Looks at one end of an entry, which may be null. With `create`, that end becomes one of this kind.
    FbxBindingEntryView(FbxBindingEntryRecord* entry, bool ofSource, bool create = false,
                        const char* kindName = "FbxUnknownEntry")
        : entry(entry), ofSource(ofSource), kindName(kindName) {
        if (create) SetThisKind();
    }

    const char* GetKindName() const { return kindName; }
    bool IsOfThisKind() const { return entry && entry->GetEndType(ofSource) == kindName; }
    /// Makes the end one of this kind. False without an entry.
    bool SetThisKind() {
        if (entry) entry->SetEndType(kindName, ofSource);
        return entry != nullptr;
    }

    /// Empty while the end is of another kind.
    std::string_view GetName() const {
        if (!IsOfThisKind()) return {};
        return ofSource ? entry->GetSource() : entry->GetDestination();
    }
    /// Does nothing while the end is of another kind.
    void SetName(std::string_view name) {
        if (!IsOfThisKind()) return;
        if (ofSource)
            entry->SetSource(name);
        else
            entry->SetDestination(name);
    }

private:
    FbxBindingEntryRecord* entry;
    bool ofSource;
    const char* kindName;
};

/// An end that names a constant.
struct FbxConstantEntry : FbxBindingEntryView {
    FbxConstantEntry(FbxBindingEntryRecord* entry, bool ofSource, bool create = false)
        : FbxBindingEntryView(entry, ofSource, create, "FbxConstantEntry") {}
};

/// An end that names a binding operator.
struct FbxOperatorEntry : FbxBindingEntryView {
    FbxOperatorEntry(FbxBindingEntryRecord* entry, bool ofSource, bool create = false)
        : FbxBindingEntryView(entry, ofSource, create, "FbxOperatorEntry") {}
};

/// An end that names a property of the material.
struct FbxPropertyEntry : FbxBindingEntryView {
    FbxPropertyEntry(FbxBindingEntryRecord* entry, bool ofSource, bool create = false)
        : FbxBindingEntryView(entry, ofSource, create, "FbxPropertyEntry") {}
};

/// An end that names a parameter of a shader by what it means. Where several parameters mean the same, their
/// names end with an index, as in "TEXCOORD1".
struct FbxSemanticEntry : FbxBindingEntryView {
    FbxSemanticEntry(FbxBindingEntryRecord* entry, bool ofSource, bool create = false)
        : FbxBindingEntryView(entry, ofSource, create, "FbxSemanticEntry") {}

    /// The name without its index. A name of digits alone has none.
    std::string_view GetSemantic() const {
        const std::size_t last = GetName().find_last_not_of("0123456789");
        return last == std::string_view::npos ? GetName() : GetName().substr(0, last + 1);
    }
    /// The index at the end of the name; 0 without one.
    std::int32_t GetIndex() const {
        return FbxNumberFromText<std::int32_t>(GetName().substr(GetSemantic().size()));
    }
};

}  // namespace fbxkit
