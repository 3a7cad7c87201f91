#pragma once

#include "fbxkit/fileio/alembic/ogawa_archive.h"

namespace fbxkit {

enum class FbxAlembicSchema : std::uint8_t { kOther, kXform, kPolyMesh, kCurves, kSubD, kNuPatch, kMaterial };

/// An object as the scene shows it. An instance is replaced by the object that it stands for, under the name
/// of the instance.
struct FbxAlembicObject {
    std::string_view name;
    FbxAlembicSchema schema;
    std::int32_t source;  // its index in the archive
    std::int32_t parent;  // in the list; -1 for what is at the top
};

/// Lists all objects below the top one, parents before their children. Instances that lead nowhere are left
/// out, and `isWhole` becomes false.
Vector<FbxAlembicObject> FbxAlembicListObjects(FbxOgawaArchive& archive, bool& isWhole);

FbxAlembicSchema FbxAlembicFindSchema(const FbxOgawaObject& object);

/// The property whose samples are those of an object: its points or its transform, which may lack values.
/// Null when there is none.
const FbxOgawaProperty* FbxAlembicFindTimedProperty(const FbxOgawaCompound& content);

/// Finds the objects along a path like "/group/mesh", as the list has them. Answers their indices in the
/// archive, from the top down; none when there is no such path. Throws FbxReadError for instances that lead
/// nowhere.
Vector<std::int32_t> FbxAlembicFindPath(FbxOgawaArchive& archive, std::string_view path);

}  // namespace fbxkit
