#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/rigging/constraint_parent.h"

namespace fbxkit {
namespace {

/// Reads the offsets from the first parent, which some files have in a field instead of in properties.
void ReadOffsets(FbxFieldFile& file, const FbxConstraintParent& constraint) {
    constexpr std::string_view kRotation = ".Offset R", kTranslation = ".Offset T";
    const FbxPropertyRef root = constraint.RootProperty();
    FbxPropertyRef rotation = root.GetFirstChild();
    while (rotation.IsValid() && !std::string_view(rotation.GetName()).ends_with(kRotation)) {
        rotation = rotation.GetNextSibling();
    }
    if (!rotation.IsValid() || !file.OpenField("Offset")) return;
    rotation.Set(file.NextDouble3());
    std::string_view parent = rotation.GetName();
    parent.remove_suffix(kRotation.size());
    constraint.FindProperty(FbxUtf8StringConcat(parent, kTranslation)).Set(file.NextDouble3());
    file.CloseField();
}

}  // namespace

bool ReadParentConstraint(FbxReadEngine& engine, FbxConstraintParent& constraint) {
    constexpr int kVersionWithOffsets = 101;
    engine.ReadObjectProperties(constraint);
    if (engine.file.ReadIntField("Version") == kVersionWithOffsets) ReadOffsets(engine.file, constraint);
    return true;
}

}  // namespace fbxkit
