/// The rows in the tables of the dispatchers. A row names a type and subtype of the "Objects" section and
/// what is done with the entries that have them:
///
///     {"Texture", "", ReadAs<FbxFileTexture, ReadTexture>},
#pragma once

#include <string_view>
#include <type_traits>
#include <vector>

#include "fbxkit/fileio/fbx/object_class.h"
#include "fbxkit/fileio/fbx/read_engine.h"

namespace fbxkit {

/// What an entry is called in the file ("Geometry" and "Mesh").
struct FbxObjectKind {
    std::string_view typeName;
    std::string_view subType;
};

/// What is done with the entries of one type and subtype.
template <class Engine, class Entry>
struct FbxObjectRow {
    std::string_view typeName;  // empty for all
    std::string_view subType;   // empty for all
    void (*read)(Engine& engine, const Entry& entry);
    bool (*applies)(const Engine& engine, const Entry& entry) = nullptr;

    bool Matches(const Engine& engine, const Entry& entry) const {
        return (typeName.empty() || typeName == entry.typeName) &&
               (subType.empty() || subType == entry.subType) && (!applies || applies(engine, entry));
    }
};

/// The kinds that the rows of a table name.
template <class Row, std::size_t count>
std::vector<FbxObjectKind> FbxKindsOf(const Row (&rows)[count]) {
    std::vector<FbxObjectKind> kinds;
    for (const Row& row : rows) kinds.push_back({row.typeName, row.subType});
    return kinds;
}

// What rows can do with an entry.

/// Leaves the entry out.
template <class Engine, class Entry>
void Skip(Engine&, const Entry&) {}

/// Makes an object of type T from the entry and lets the reader fill it; without a reader the object gets its
/// properties. An object that the reader refuses is destroyed.
template <class T, auto Reader = nullptr, class Engine, class Entry>
void ReadAs(Engine& engine, const Entry& entry) {
    T* object = engine.template CreateObject<T>(entry, kPluginClass<T>);
    if (!object) return;
    bool isRead = true;
    if constexpr (std::is_null_pointer_v<decltype(Reader)>) {
        engine.ReadObjectProperties(*object);
    } else if constexpr (std::is_invocable_v<decltype(Reader), Engine&, T&, const Entry&>) {
        isRead = Reader(engine, *object, entry);
    } else {
        isRead = Reader(engine, *object);
    }
    if (isRead) {
        engine.AddObject(entry, *object);
    } else if (object != entry.reference) {
        engine.Discard(*object);
    }
}

/// Makes an object of the class that the entry names, with its properties; for types that the file may have
/// invented, or taken from a plug-in.
template <class Parent, class Engine, class Entry>
void ReadUnknown(Engine& engine, const Entry& entry) {
    FbxObject* object = engine.CreateGenericObject(entry, Parent::ClassId());
    if (!object) return;
    engine.ReadObjectProperties(*object);
    engine.AddObject(entry, *object);
}

/// Adds the object that the reader makes, for readers that choose the class themselves. A reader answers null
/// for an object that can't be made.
template <auto Reader, class Engine, class Entry>
void ReadWith(Engine& engine, const Entry& entry) {
    if (FbxObject* object = Reader(engine, entry)) engine.AddObject(entry, *object);
}

// When rows apply.

/// Whether the import wants what the option stands for.
template <bool FbxReadOptions::*option, class Engine, class Entry>
bool IsWanted(const Engine& engine, const Entry&) {
    return engine.options.*option;
}
/// Whether the import doesn't want what the option stands for.
template <bool FbxReadOptions::*option, class Engine, class Entry>
bool IsUnwanted(const Engine& engine, const Entry&) {
    return !(engine.options.*option);
}

}  // namespace fbxkit
