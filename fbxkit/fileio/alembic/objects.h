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

/// The index in the archive of the object that the list has at a path like "/group/mesh"; -1 when there is
/// none. Throws FbxReadError for instances that lead nowhere.
std::int32_t FbxAlembicFindObject(FbxOgawaArchive& archive, std::string_view path);

}  // namespace fbxkit
