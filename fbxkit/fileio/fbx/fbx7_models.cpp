#include <string_view>

#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/fileio/fbx/fbx7_object_readers.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

/// Files before this version had other rules for skeletons; FbxScene mends them.
constexpr int kFirstModernVersion = 232;

/// The modes from 1 on; any other letter is mode 0.
constexpr std::string_view kShadingLetters = "WFYTU";

constexpr std::string_view kCullingNames[] = {"CullingOff", "CullingOnCCW", "CullingOnCW"};

FbxNodeCullingMode ParseCulling(std::string_view name) {
    const auto found = std::find(std::begin(kCullingNames), std::end(kCullingNames), name);
    return found == std::end(kCullingNames)
               ? FbxNodeCullingMode::kOff
               : static_cast<FbxNodeCullingMode>(found - std::begin(kCullingNames));
}

FbxVec4 ReadRotation(FbxFieldFile& file, std::string_view name) {
    FbxVec3 angles;
    file.ReadDouble3Field(name, angles);
    return {angles.x, angles.y, angles.z, 0};
}

}  // namespace

bool ReadModel(FbxV7ReadEngine& engine, FbxNode& node) {
    FbxFieldFile& file = engine.file;
    if (file.ReadIntField("Version", 100) < kFirstModernVersion) node.SetLegacyModel(true);
    node.SetShadingMode(static_cast<std::int32_t>(kShadingLetters.find(file.ReadCharField("Shading")) + 1));
    node.SetCullingMode(ParseCulling(file.ReadStringField("Culling")));
    node.SetPostTargetRotation(ReadRotation(file, "PostTargetRotation"));
    node.SetTargetUpRotation(ReadRotation(file, "UpTargetRotation"));
    engine.ReadObjectProperties(node);
    node.UpdateTransformDataFromProperties();
    return true;
}

bool ReadGlobalSettings(FbxV7ReadEngine& engine, FbxGlobalSettings& settings) {
    engine.ReadObjectProperties(settings);
    return true;
}

}  // namespace fbxkit
