#pragma once

#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/manager/io_option.h"

namespace fbxkit {

class FbxIOSettings;

/// The options of FBX files.
namespace fbx_options {

inline constexpr FbxOptionPath kFormatGroup(kImportFormatsOption, "Fbx");
inline constexpr FbxOptionPath kCurrentTakeName(kFormatGroup, "Current_Take_Name");
inline constexpr FbxOptionPath kModel(kFormatGroup, "Model");
inline constexpr FbxOptionPath kLayerElementNormal(kFormatGroup, "LayerElementNormal");
inline constexpr FbxOptionPath kLayerElementBinormal(kFormatGroup, "LayerElementBinormal");
inline constexpr FbxOptionPath kLayerElementTangent(kFormatGroup, "LayerElementTangent");
inline constexpr FbxOptionPath kLayerElementVertexColor(kFormatGroup, "LayerElementVertexColor");
inline constexpr FbxOptionPath kLayerElementPolygroup(kFormatGroup, "LayerElementPolygroup");
inline constexpr FbxOptionPath kLayerElementSmoothing(kFormatGroup, "LayerElementSmoothing");
inline constexpr FbxOptionPath kLayerElementUserData(kFormatGroup, "LayerElementUserData");
inline constexpr FbxOptionPath kLayerElementVisibility(kFormatGroup, "LayerElementVisibility");
inline constexpr FbxOptionPath kLayerElementEdgeCrease(kFormatGroup, "LayerElementEdgeCrease");
inline constexpr FbxOptionPath kLayerElementVertexCrease(kFormatGroup, "LayerElementVertexCrease");
inline constexpr FbxOptionPath kLayerElementHole(kFormatGroup, "LayerElementHole");
inline constexpr FbxOptionPath kTexture(kFormatGroup, "Texture");
inline constexpr FbxOptionPath kMaterial(kFormatGroup, "Material");
inline constexpr FbxOptionPath kLink(kFormatGroup, "Link");
inline constexpr FbxOptionPath kShape(kFormatGroup, "Shape");
inline constexpr FbxOptionPath kGobo(kFormatGroup, "Gobo");
inline constexpr FbxOptionPath kAudio(kFormatGroup, "Audio");
inline constexpr FbxOptionPath kAnimation(kFormatGroup, "Animation");
inline constexpr FbxOptionPath kCharacter(kFormatGroup, "Character");
inline constexpr FbxOptionPath kGlobalSettings(kFormatGroup, "Global_Settings");
inline constexpr FbxOptionPath kPivot(kFormatGroup, "Pivot");
inline constexpr FbxOptionPath kTemplate(kFormatGroup, "Template");
inline constexpr FbxOptionPath kConstraint(kFormatGroup, "Constraint");
inline constexpr FbxOptionPath kExtractEmbeddedData(kFormatGroup, "ExtractEmbeddedData");
inline constexpr FbxOptionPath kPasswordEnable(kFormatGroup, "Password_Enable");
inline constexpr FbxOptionPath kPassword(kFormatGroup, "Password");
inline constexpr FbxOptionPath kModelCount(kFormatGroup, "Model_Count");
inline constexpr FbxOptionPath kDeviceCount(kFormatGroup, "Device_Count");
inline constexpr FbxOptionPath kCharacterCount(kFormatGroup, "Character_Count");
inline constexpr FbxOptionPath kActorCount(kFormatGroup, "Actor_Count");
inline constexpr FbxOptionPath kConstraintCount(kFormatGroup, "Constraint_Count");
inline constexpr FbxOptionPath kMediaCount(kFormatGroup, "Media_Count");
inline constexpr FbxOptionPath kRelaxedFbxCheck(kFormatGroup, "RelaxedFbxCheck");
inline constexpr FbxOptionPath kKeepProducerCamSrcObj(kFormatGroup, "KeepProducerCamSrcObj");
inline constexpr FbxOptionPath kOnlyStill = kImportOnlyStillOption;
/// The option of all formats for animation, which only readers of version 5 heed, in place of kAnimation.
inline constexpr FbxOptionPath kIncludeAnimation("Import|IncludeGrp", "Animation");

}  // namespace fbx_options

/// What an import wants of an FBX file. Each read takes it from the settings once.
struct FbxReadOptions {
    FbxReadOptions() = default;
    explicit FbxReadOptions(const FbxIOSettings& settings);

    // Kinds of objects.
    bool materials = true;
    bool textures = true;
    bool animation = true;
    bool audio = true;
    bool shapes = true;
    bool links = true;
    bool constraints = true;
    bool pivots = true;  // of FBX 5, as are gobos: images that lights cast
    bool gobos = true;
    bool globalSettings = true;  // the blocks that files before version 7 have for them
    bool characters = true;

    /// Whether nobody will see the scene move. Curves are then left out.
    bool onlyStill = false;

    // Layer elements of meshes.
    bool normals = true;
    bool binormals = true;
    bool tangents = true;
    bool vertexColors = true;
    bool polygonGroups = true;
    bool smoothing = true;
    bool userData = true;
    bool visibility = true;
    bool edgeCreases = true;
    bool vertexCreases = true;
    bool holes = true;

    /// Whether data that can't be right is dropped with a message. If not, readers take what there is, and
    /// indices may point anywhere.
    bool isStrict = true;
    /// Whether a producer camera also gets what is connected to the node in the file.
    bool keepProducerCameraSources = false;

    // Embedded files.
    bool extractEmbeddedData = true;
    FbxUtf8String extractFolder;  // empty for the file's own choice

    FbxUtf8String password;
};

/// Adds the options to new settings.
void FbxFillFbxReaderSettings(FbxIOSettings& settings);

}  // namespace fbxkit
