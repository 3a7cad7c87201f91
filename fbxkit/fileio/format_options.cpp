#include "fbxkit/fileio/format_options.h"

#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

using enum FbxIOOption::Flag;

/// The FBX options are for the program that loads, not for its users.
constexpr std::uint32_t kInternal = kHidden | kNotSaved;

// clang-format off
constexpr FbxIOOption kFbxOptions[] = {
    FbxIOGroup(0, "Fbx", "Fbx"),
    {1, "Current_Take_Name", kKStringType, "Current Take Name", "", kInternal},
    {1, "Model", kBoolType, "Model", true, kInternal},
    {1, "LayerElementNormal", kBoolType, "LayerElement Normal", true, kInternal},
    {1, "LayerElementBinormal", kBoolType, "LayerElement Binormal", true, kInternal},
    {1, "LayerElementTangent", kBoolType, "LayerElement Tangent", true, kInternal},
    {1, "LayerElementVertexColor", kBoolType, "LayerElement Vertex Color", true, kInternal},
    {1, "LayerElementPolygroup", kBoolType, "LayerElement Polygon Groups", true, kInternal},
    {1, "LayerElementSmoothing", kBoolType, "LayerElement Smoothing Groups", true, kInternal},
    {1, "LayerElementUserData", kBoolType, "LayerElement User Data", true, kInternal},
    {1, "LayerElementVisibility", kBoolType, "LayerElement Visibility", true, kInternal},
    {1, "LayerElementEdgeCrease", kBoolType, "LayerElement Edges Crease", true, kInternal},
    {1, "LayerElementVertexCrease", kBoolType, "LayerElement Vertices Crease", true, kInternal},
    {1, "LayerElementHole", kBoolType, "LayerElement Holes", true, kInternal},
    {1, "Texture", kBoolType, "Texture", true, kInternal},
    {1, "Material", kBoolType, "Material", true, kInternal},
    {1, "Link", kBoolType, "Link", true, kInternal},
    {1, "Shape", kBoolType, "Shape", true, kInternal},
    {1, "Gobo", kBoolType, "Gobo", true, kInternal},
    {1, "Audio", kBoolType, "Audio", true, kInternal},
    {1, "Animation", kBoolType, "Animation", true, kInternal},
    {1, "Character", kBoolType, "Character", true, kInternal},
    {1, "Global_Settings", kBoolType, "Global Settings", true, kInternal},
    {1, "Pivot", kBoolType, "Pivot", true, kInternal},
    {1, "Merge_Layer_and_Timewarp", kBoolType, "Merge Layer and Timewarp", false, kInternal},
    {1, "Template", kBoolType, "Template", false, kInternal},
    {1, "Constraint", kBoolType, "Constraint", true, kInternal},
    {1, "ExtractEmbeddedData", kBoolType, "ExtractEmbeddedData", true, kInternal},
    {1, "Password_Enable", kBoolType, "Password Enable", false, kInternal},
    {1, "Password", kKStringType, "Password", "", kInternal},
    {1, "Model_Count", kIntegerType, "Model Count", 0, kInternal},
    {1, "Device_Count", kIntegerType, "Device Count", 0, kInternal},
    {1, "Character_Count", kIntegerType, "Character Count", 0, kInternal},
    {1, "Actor_Count", kIntegerType, "Actor Count", 0, kInternal},
    {1, "Constraint_Count", kIntegerType, "Constraint Count", 0, kInternal},
    {1, "Media_Count", kIntegerType, "Media Count", 0, kInternal},
    {1, "RelaxedFbxCheck", kBoolType, "RelaxedFbxCheck", false, kInternal},
    {1, "KeepProducerCamSrcObj", kBoolType, "KeepProducerCamSrcObj", false, kInternal},
};

constexpr const char* kDerivations[] = {"By layer", "By entity", "By block"};
constexpr FbxIOOption kDxfOptions[] = {
    FbxIOGroup(0, "Dxf", "Dxf", kHidden),
    {1, "WeldVertices", kBoolType, "Weld Vertices", true},
    {1, "ObjectDerivation", kEnumType, "Object Derivation", 0, 0, kDerivations},
    {1, "ReferenceNode", kBoolType, "Reference Node", true},
};

constexpr FbxIOOption kObjOptions[] = {
    FbxIOGroup(0, "Obj", "Obj"),
    {1, "ReferenceNode", kBoolType, "Reference Node", true},
};

constexpr FbxIOOption k3dsOptions[] = {
    FbxIOGroup(0, "Max_3ds", "3ds Max"),
    {1, "ReferenceNode", kBoolType, "Reference node", true},
    {1, "Texture", kBoolType, "Texture", true},
    {1, "Material", kBoolType, "Material", true},
    {1, "Animation", kBoolType, "Animation", true},
    {1, "Mesh", kBoolType, "Mesh", true},
    {1, "Light", kBoolType, "Light", true},
    {1, "Camera", kBoolType, "Camera", true},
    {1, "AmbientLight", kBoolType, "Ambien light", true},
    {1, "Rescaling", kBoolType, "Rescaling light", true},
    {1, "Filter", kBoolType, "Filter", true},
    {1, "Smoothgroup", kBoolType, "Smoothgroup", true},
};

constexpr FbxIOOption kMotionOptions[] = {
    FbxIOGroup(0, "Motion_Base", "Motion_Base"),
    {1, "MotionStart", kTimeType, "Frame Start"},
    {1, "MotionFrameCount", kIntegerType, "Frame Count", 0},
    {1, "MotionFrameRate", kNumberType, "Frame Rate", 0.0},
    {1, "MotionActorPrefix", kBoolType, "Actor Prefix", true},
    {1, "MotionRenameDuplicateNames", kBoolType, "Rename Duplicate Names", true},
    {1, "MotionExactZeroAsOccluded", kBoolType, "Exact Zero As Occluded", true},
    {1, "MotionSetOccludedToLastValidPos", kBoolType, "Set Occluded To Last Valid Pos", true},
    {1, "MotionAsOpticalSegments", kBoolType, "As Optical Segments", true},
    {1, "MotionASFSceneOwned", kBoolType, "ASF Scene Owned", true},
    {1, "MotionUpAxisUsedInFile", kIntegerType, "Up Axis Used in File", 3},
};

constexpr FbxIOOption kBvhOptions[] = {
    {0, "MotionCreateReferenceNode", kBoolType, "Create Reference Node", true},
};

constexpr FbxIOOption kHtrOptions[] = {
    {0, "MotionCreateReferenceNode", kBoolType, "Create reference node", true},
    {0, "MotionBaseTInOffset", kBoolType, "Rename Base T in Offset", true},
    {0, "MotionBaseRInPrerotation", kBoolType, "Rename Base R in Prerotation", true},
};

constexpr FbxIOOption kAcclaimOptions[] = {
    {0, "MotionCreateReferenceNode", kBoolType, "Create reference node", true},
    {0, "MotionDummyNodes", kBoolType, "Dummy nodes", true},
    {0, "MotionLimits", kBoolType, "Limits", true},
    {0, "MotionBaseTInOffset", kBoolType, "Rename Base T in Offset", true},
    {0, "MotionBaseRInPrerotation", kBoolType, "Rename Base R in Prerotation", true},
};
// clang-format on

constexpr std::string_view kFileFormats = "Import|AdvOptGrp|FileFormat";

void AddMotionFormat(FbxIOSettings& settings, const char* name, const char* label,
                     std::span<const FbxIOOption> options) {
    const FbxIOOption group = FbxIOGroup(0, name, label, kNotSaved);
    FbxFillMotionReaderSettings(settings);
    settings.AddOptions(kFileFormats, {&group, 1});
    settings.AddOptions(FbxUtf8StringConcat(kFileFormats, '|', name), options);
}

}  // namespace

void FbxFillFbxReaderSettings(FbxIOSettings& settings) {
    settings.AddOptions(kFileFormats, kFbxOptions);
}
void FbxFillDxfReaderSettings(FbxIOSettings& settings) {
    settings.AddOptions("Import|AdvOptGrp", kDxfOptions);
}
void FbxFillObjReaderSettings(FbxIOSettings& settings) {
    settings.AddOptions(kFileFormats, kObjOptions);
}
void FbxFill3dsReaderSettings(FbxIOSettings& settings) {
    settings.AddOptions(kFileFormats, k3dsOptions);
}
void FbxFillMotionReaderSettings(FbxIOSettings& settings) {
    settings.AddOptions(kFileFormats, kMotionOptions);
}
void FbxFillBvhReaderSettings(FbxIOSettings& settings) {
    AddMotionFormat(settings, "Biovision_BVH", "Biovision .bvh", kBvhOptions);
}
void FbxFillHtrReaderSettings(FbxIOSettings& settings) {
    AddMotionFormat(settings, "MotionAnalysis_HTR", "Motionanalysis .htr", kHtrOptions);
}
void FbxFillTrcReaderSettings(FbxIOSettings& settings) {
    AddMotionFormat(settings, "MotionAnalysis_TRC", "Motionanalysis .trc", {});
}
void FbxFillAsfReaderSettings(FbxIOSettings& settings) {
    AddMotionFormat(settings, "Acclaim_ASF", "Acclaim .asf", kAcclaimOptions);
}
void FbxFillAmcReaderSettings(FbxIOSettings& settings) {
    AddMotionFormat(settings, "Acclaim_AMC", "Acclaim .amc", kAcclaimOptions);
}

}  // namespace fbxkit
