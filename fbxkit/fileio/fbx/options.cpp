#include "fbxkit/fileio/fbx/options.h"

#include "fbxkit/fileio/option_switches.h"
#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

using enum FbxIOOption::Flag;
using namespace fbx_options;

/// The FBX options are for the program that loads, not for its users.
constexpr std::uint32_t kInternal = kHidden | kNotSaved;

// clang-format off
constexpr FbxIOOption kOptions[] = {
    FbxIOGroup(0, kFormatGroup.GetName(), "Fbx"),
    {1, kCurrentTakeName.GetName(), kKStringType, "Current Take Name", "", kInternal},
    {1, kModel.GetName(), kBoolType, "Model", true, kInternal},
    {1, kLayerElementNormal.GetName(), kBoolType, "LayerElement Normal", true, kInternal},
    {1, kLayerElementBinormal.GetName(), kBoolType, "LayerElement Binormal", true, kInternal},
    {1, kLayerElementTangent.GetName(), kBoolType, "LayerElement Tangent", true, kInternal},
    {1, kLayerElementVertexColor.GetName(), kBoolType, "LayerElement Vertex Color", true, kInternal},
    {1, kLayerElementPolygroup.GetName(), kBoolType, "LayerElement Polygon Groups", true, kInternal},
    {1, kLayerElementSmoothing.GetName(), kBoolType, "LayerElement Smoothing Groups", true, kInternal},
    {1, kLayerElementUserData.GetName(), kBoolType, "LayerElement User Data", true, kInternal},
    {1, kLayerElementVisibility.GetName(), kBoolType, "LayerElement Visibility", true, kInternal},
    {1, kLayerElementEdgeCrease.GetName(), kBoolType, "LayerElement Edges Crease", true, kInternal},
    {1, kLayerElementVertexCrease.GetName(), kBoolType, "LayerElement Vertices Crease", true, kInternal},
    {1, kLayerElementHole.GetName(), kBoolType, "LayerElement Holes", true, kInternal},
    {1, kTexture.GetName(), kBoolType, "Texture", true, kInternal},
    {1, kMaterial.GetName(), kBoolType, "Material", true, kInternal},
    {1, kLink.GetName(), kBoolType, "Link", true, kInternal},
    {1, kShape.GetName(), kBoolType, "Shape", true, kInternal},
    {1, kGobo.GetName(), kBoolType, "Gobo", true, kInternal},
    {1, kAudio.GetName(), kBoolType, "Audio", true, kInternal},
    {1, kAnimation.GetName(), kBoolType, "Animation", true, kInternal},
    {1, kCharacter.GetName(), kBoolType, "Character", true, kInternal},
    {1, kGlobalSettings.GetName(), kBoolType, "Global Settings", true, kInternal},
    {1, kPivot.GetName(), kBoolType, "Pivot", true, kInternal},
    {1, "Merge_Layer_and_Timewarp", kBoolType, "Merge Layer and Timewarp", false, kInternal},
    {1, kTemplate.GetName(), kBoolType, "Template", false, kInternal},
    {1, kConstraint.GetName(), kBoolType, "Constraint", true, kInternal},
    {1, kExtractEmbeddedData.GetName(), kBoolType, "ExtractEmbeddedData", true, kInternal},
    {1, kPasswordEnable.GetName(), kBoolType, "Password Enable", false, kInternal},
    {1, kPassword.GetName(), kKStringType, "Password", "", kInternal},
    {1, kModelCount.GetName(), kIntegerType, "Model Count", 0, kInternal},
    {1, kDeviceCount.GetName(), kIntegerType, "Device Count", 0, kInternal},
    {1, kCharacterCount.GetName(), kIntegerType, "Character Count", 0, kInternal},
    {1, kActorCount.GetName(), kIntegerType, "Actor Count", 0, kInternal},
    {1, kConstraintCount.GetName(), kIntegerType, "Constraint Count", 0, kInternal},
    {1, kMediaCount.GetName(), kIntegerType, "Media Count", 0, kInternal},
    {1, kRelaxedFbxCheck.GetName(), kBoolType, "RelaxedFbxCheck", false, kInternal},
    {1, kKeepProducerCamSrcObj.GetName(), kBoolType, "KeepProducerCamSrcObj", false, kInternal},
    {1, kOnlyStill.GetName(), kBoolType, "OnlyStill", false, kInternal},
};
// clang-format on

constexpr FbxOptionSwitch<FbxReadOptions> kSwitches[] = {
    {&FbxReadOptions::materials, kMaterial},
    {&FbxReadOptions::textures, kTexture},
    {&FbxReadOptions::animation, kAnimation},
    {&FbxReadOptions::audio, kAudio},
    {&FbxReadOptions::shapes, kShape},
    {&FbxReadOptions::links, kLink},
    {&FbxReadOptions::constraints, kConstraint},
    {&FbxReadOptions::characters, kCharacter},
    {&FbxReadOptions::pivots, kPivot},
    {&FbxReadOptions::gobos, kGobo},
    {&FbxReadOptions::globalSettings, kGlobalSettings},
    {&FbxReadOptions::normals, kLayerElementNormal},
    {&FbxReadOptions::binormals, kLayerElementBinormal},
    {&FbxReadOptions::tangents, kLayerElementTangent},
    {&FbxReadOptions::vertexColors, kLayerElementVertexColor},
    {&FbxReadOptions::polygonGroups, kLayerElementPolygroup},
    {&FbxReadOptions::smoothing, kLayerElementSmoothing},
    {&FbxReadOptions::userData, kLayerElementUserData},
    {&FbxReadOptions::visibility, kLayerElementVisibility},
    {&FbxReadOptions::edgeCreases, kLayerElementEdgeCrease},
    {&FbxReadOptions::vertexCreases, kLayerElementVertexCrease},
    {&FbxReadOptions::holes, kLayerElementHole},
    {&FbxReadOptions::onlyStill, kOnlyStill},
    {&FbxReadOptions::keepProducerCameraSources, kKeepProducerCamSrcObj},
    {&FbxReadOptions::extractEmbeddedData, kExtractEmbeddedData},
};

}  // namespace

void FbxFillFbxReaderSettings(FbxIOSettings& settings) {
    settings.AddOptions(kImportFormatsOption, kOptions);
}

FbxReadOptions::FbxReadOptions(const FbxIOSettings& settings)
    : isStrict(!settings.ReadBool(kRelaxedFbxCheck, false)),
      extractFolder(settings.ReadString(kImportExtractFolderOption, "")),
      password(settings.ReadString(kPassword, "")) {
    FbxReadSwitches<FbxReadOptions>(settings, kSwitches, *this);
}

}  // namespace fbxkit
