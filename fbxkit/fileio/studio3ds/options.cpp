#include "fbxkit/fileio/studio3ds/options.h"

#include "fbxkit/fileio/option_switches.h"
#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

using enum FbxIOOption::Flag;
using namespace studio3ds_options;

// clang-format off
constexpr FbxIOOption kOptions[] = {
    FbxIOGroup(0, kFormatGroup.GetName(), "3ds Max"),
    {1, kReferenceNode.GetName(), kBoolType, "Reference node", true},
    {1, kTexture.GetName(), kBoolType, "Texture", true},
    {1, kMaterial.GetName(), kBoolType, "Material", true},
    {1, kAnimation.GetName(), kBoolType, "Animation", true},
    {1, kMesh.GetName(), kBoolType, "Mesh", true},
    {1, kLight.GetName(), kBoolType, "Light", true},
    {1, kCamera.GetName(), kBoolType, "Camera", true},
    {1, kAmbientLight.GetName(), kBoolType, "Ambien light", true},
    {1, kRescaling.GetName(), kBoolType, "Rescaling light", true},
    {1, kFilter.GetName(), kBoolType, "Filter", true},
    {1, kSmoothgroup.GetName(), kBoolType, "Smoothgroup", true},
};
// clang-format on

constexpr FbxOptionSwitch<Fbx3dsReadOptions> kSwitches[] = {
    {&Fbx3dsReadOptions::meshes, kMesh},
    {&Fbx3dsReadOptions::materials, kMaterial},
    {&Fbx3dsReadOptions::textures, kTexture},
    {&Fbx3dsReadOptions::lights, kLight},
    {&Fbx3dsReadOptions::cameras, kCamera},
    {&Fbx3dsReadOptions::ambientLight, kAmbientLight},
    {&Fbx3dsReadOptions::animation, kAnimation},
    {&Fbx3dsReadOptions::reduceKeys, kFilter},
    {&Fbx3dsReadOptions::smoothingGroups, kSmoothgroup},
    {&Fbx3dsReadOptions::referenceNode, kReferenceNode},
    {&Fbx3dsReadOptions::rescaling, kRescaling},
};

}  // namespace

void FbxFill3dsReaderSettings(FbxIOSettings& settings) {
    settings.AddOptions(kImportFormatsOption, kOptions);
}

Fbx3dsReadOptions::Fbx3dsReadOptions(const FbxIOSettings& settings) {
    FbxReadSwitches<Fbx3dsReadOptions>(settings, kSwitches, *this);
}

}  // namespace fbxkit
