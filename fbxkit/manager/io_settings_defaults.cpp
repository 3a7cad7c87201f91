#include "fbxkit/manager/io_settings_defaults.h"

#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

using enum FbxIOOption::Flag;

constexpr const char* kMergeModes[] = {"Add", "Add and update animation", "Update animation"};
constexpr const char* kSamplingRates[] = {"Scene", "File", "Custom"};

constexpr const char* kWelcome = "*** Welcome! ***";
constexpr const char* kExtensionsNotice = "Add your custom properties here.";
/// The address of a list of plug-in versions, for hosts that have one.
constexpr const char* kPluginVersionsUrl = "";

// clang-format off
constexpr FbxIOOption kImportOptions[] = {
    FbxIOGroup(0, "Import", "Import", kTopGroup),
    FbxIOGroup(1, "FirstTimeRunNotice", "Welcome!", kNotSaved | kExpanded),
    {2, "FirstTimeRunNotice", kWarningType, "FirstTimeRunNotice", kWelcome},
    FbxIOGroup(1, "PlugInGrp", "Plugin Information", kHidden),
    {2, "PlugInUIWidth", kIntegerType, "Plugin UI Width", 500, kHidden},
    {2, "PlugInUIHeight", kIntegerType, "Plugin UI Height", 500, kHidden},
    {2, "PlugInUIXpos", kIntegerType, "Plugin UI X Position", 100, kHidden},
    {2, "PlugInUIYpos", kIntegerType, "Plugin UI Y Position", 100, kHidden},
    {2, "PresetSelected", kKStringType, "Preset Selected", "", kHidden},
    {2, "UILIndex", kEnumType, "UI language", 0, kHidden, FbxIOSettings::kLanguages},
    {2, "PluginProductFamily", kKStringType, "Plugin product family", ""},
    FbxIOGroup(1, "PresetsGrp", "Presets", kPresets),
    {2, "Presets", kPresetsType, "Current Preset"},
    FbxIOGroup(1, "StatisticsGrp", "Statistics", kExpanded),
    {2, "Statistics", kStatisticsType, "Statistics"},

    FbxIOGroup(1, "IncludeGrp", "Include", kExpanded),
    {2, "MergeMode", kEnumType, "File content", 1, 0, kMergeModes},
    {2, "MergeModeDescription", kTextLineType, "MergeModeDescription", "---", kNotSaved},
    {2, "OneClickMerge", kBoolType, "One Click Merge", false, kHidden | kNotSaved},
    {2, "OneClickMergeTexture", kBoolType, "One Click Merge for Texture only", false, kHidden | kNotSaved},
    FbxIOGroup(2, "Geometry", "Geometry"),
    {2, "Animation", kBoolType, "Animation", true, kBoolGroup},
    FbxIOGroup(3, "ExtraGrp", "Extra Options"),
    {4, "Take", kEnumType, "Animation Take", -1},
    {4, "KeepFrameRate", kBoolType, "Keep file frame", false, kHidden | kNotSaved},
    {4, "TimeLine", kBoolType, "Fill Timeline", false},
    {4, "TimeLineSpan", kBoolType, "Fill Timeline Span", false, kHidden | kNotSaved},
    {4, "BakeAnimationLayers", kBoolType, "Bake Animation Layers", true},
    {4, "Markers", kBoolType, "Optical Markers", false},
    {3, "Deformation", kBoolType, "Deformations", true, kBoolGroup},
    {4, "Skins", kBoolType, "Skins", true},
    {4, "UseMatrixFromPose", kBoolType, "Use Matrix From Pose", false, kHidden | kNotSaved},
    FbxIOGroup(3, "SamplingPanel", "Sampling Rate", kHidden | kNotSaved),
    {4, "SamplingRateSelector", kEnumType, "Use sampling rate from", 0, 0, kSamplingRates},
    {4, "CurveFilterSamplingRate", kNumberType, "Convert Animation Curves At: (fps)", 30.0},
    {3, "CurveFilter", kBoolType, "Curve Filters", false, kHidden | kBoolGroup},
    FbxIOGroup(2, "CameraGrp", "Cameras"),
    {3, "Camera", kBoolType, "Cameras", true},
    FbxIOGroup(2, "LightGrp", "Lights"),
    {3, "Light", kBoolType, "Lights", true},
    {2, "Audio", kBoolType, "Audio", true, kBoolGroup},
    FbxIOGroup(2, "EmbedTexture", "Embed Media", kHidden | kNotSaved),
    {3, kImportExtractFolderOption.GetName(), kKStringType, "Extract Folder", ""},

    FbxIOGroup(1, "AdvOptGrp", "Advanced Options"),
    FbxIOGroup(2, "UnitsGrp", "Units"),
    {3, "ScaleConversion", kBoolType, "Use Scale Conversion", true, kHidden | kNotSaved},
    {3, "TotalUnitsScale", kTextLineType, "Total Units Scale"},
    {3, "DynamicScaleConversion", kBoolType, "Automatic", true, kAutomatic},
    {3, kImportUnitOption.GetName(), kEnumType, "File units converted to", 0, kDisabled},
    {3, "MasterScale", kNumberType, "Additional Scale Factor", 1.0, kHidden | kNotSaved},
    {3, "UnitsScale", kNumberType, "Units Conversion Factor", 1.0, kHidden | kNotSaved},
    FbxIOGroup(2, "AxisConvGrp", "Axis Conversion", kHidden | kNotSaved),
    {3, "AxisConversion", kBoolType, "Axis Conversion", true},
    {3, "AutoAxis", kBoolType, "Auto Axis Conversion", true, kHidden | kNotSaved},
    FbxIOGroup(2, "UI", "UI"),
    {3, "ShowWarningsManager", kBoolType, "Show Warning Manager", true},
    {3, "GenerateLogData", kBoolType, "Generate Log Data", true},
    {3, "PluginVersionsURL", kKStringType, "Plugin Versions URL", kPluginVersionsUrl, kHidden},
    {3, "ShowUIMode", kBoolType, "Show UI", true, kHidden | kNotSaved},
    FbxIOGroup(2, "Cache", "Cache", kHidden | kNotSaved),
    {3, kImportCacheSizeOption.GetName(), kIntegerType, "Cache size", 8, kHidden | kNotSaved},
    FbxIOGroup(2, kImportFormatsOption.GetName(), "File Format", kHidden | kNotSaved),

    FbxIOGroup(1, "FBXExtentionsSDK", "FBX Extensions SDK", kHidden),
    {2, "FBXExtentionsSDKWarning", kWarningType, "FBX Extensions SDK Warning", kExtensionsNotice},
};

constexpr FbxIOOption kExportOptions[] = {
    FbxIOGroup(0, "Export", "Export", kTopGroup),
    FbxIOGroup(1, "FirstTimeRunNotice", "Welcome!", kNotSaved | kExpanded),
    {2, "FirstTimeRunNotice", kWarningType, "FirstTimeRunNotice", kWelcome},
    FbxIOGroup(1, "PlugInGrp", "Plugin Information", kHidden),
    {2, "PlugInUIWidth", kIntegerType, "Plugin UI Width", 500, kHidden},
    {2, "PlugInUIHeight", kIntegerType, "Plugin UI Height", 500, kHidden},
    {2, "PlugInUIXpos", kIntegerType, "Plugin UI X Position", 100, kHidden},
    {2, "PlugInUIYpos", kIntegerType, "Plugin UI Y Position", 100, kHidden},
    {2, "UILIndex", kEnumType, "UI language", 0, kHidden, FbxIOSettings::kLanguages},
    {2, "PluginProductFamily", kKStringType, "Plugin product family", ""},
    {2, "PresetSelected", kKStringType, "Preset Selected", "", kHidden},
    {2, "UseTmpFilePeripheral", kBoolType, "Use Offload Peripheral", false, kHidden | kNotSaved},
    FbxIOGroup(1, "PresetsGrp", "Presets", kPresets),
    {2, "Presets", kPresetsType, "Current Preset"},
    FbxIOGroup(1, "StatisticsGrp", "Statistics", kExpanded | kHidden),
    {2, "Statistics", kStatisticsType, "Statistics"},

    FbxIOGroup(1, "IncludeGrp", "Include", kExpanded),
    FbxIOGroup(2, "Geometry", "Geometry"),
    {2, "Animation", kBoolType, "Animation", true, kBoolGroup},
    FbxIOGroup(3, "ExtraGrp", "Extra Options"),
    {4, "UseSceneName", kBoolType, "Use scene name", false},
    {4, "RemoveSingleKey", kBoolType, "Remove single key", false},
    {3, "BakeComplexAnimation", kBoolType, "Bake Animation", false, kBoolGroup},
    {4, "BakeFrameStart", kIntegerType, "Start", 1},
    {4, "BakeFrameEnd", kIntegerType, "End", 200},
    {4, "BakeFrameStep", kIntegerType, "Step", 1},
    {4, "ResampleAnimationCurves", kBoolType, "Resample All", false},
    {4, "BakeFrameStartNoReset", kBoolType, "Bake Frame Start No Reset", false, kHidden | kNotSaved},
    {4, "BakeFrameEndNoReset", kBoolType, "Bake Frame End No Reset", false, kHidden | kNotSaved},
    {4, "BakeFrameStepNoReset", kBoolType, "Bake Frame Step No Reset", false, kHidden | kNotSaved},
    {3, "Deformation", kBoolType, "Deformations", true, kBoolGroup},
    {4, "Skins", kBoolType, "Skins", true},
    {3, "CurveFilter", kBoolType, "Curve Filters", false, kBoolGroup},
    {4, "CurveFilterApplyCstKeyRed", kBoolType, "Constant Key Reducer", false, kBoolGroup},
    {5, "CurveFilterSamplingRate", kNumberType, "Resampling Rate (fps)", 30.0, kHidden | kNotSaved},
    {5, "CurveFilterCstKeyRedTPrec", kNumberType, "Translation Precision", 0.00009, 0, {}, 0.0, 1.0},
    {5, "CurveFilterCstKeyRedRPrec", kNumberType, "Rotation Precision", 0.009, 0, {}, 0.0, 1.0},
    {5, "CurveFilterCstKeyRedSPrec", kNumberType, "Scaling Precision", 0.004, 0, {}, 0.0, 1.0},
    {5, "CurveFilterCstKeyRedOPrec", kNumberType, "Other Precision", 0.009, 0, {}, 0.0, 1.0},
    {5, "AutoTangentsOnly", kBoolType, "Auto tangents only", true},
    FbxIOGroup(2, "CameraGrp", "Cameras"),
    {3, "Camera", kBoolType, "Cameras", true},
    FbxIOGroup(2, "LightGrp", "Lights"),
    {3, "Light", kBoolType, "Lights", true},
    {2, "Audio", kBoolType, "Audio", true, kBoolGroup},
    FbxIOGroup(2, "EmbedTextureGrp", "Embed Media"),
    {3, "EmbedTexture", kBoolType, "Embed Media", false},
    {2, "BindPose", kBoolType, "Bind Pose", true, kHidden},
    {2, "PivotToNulls", kBoolType, "Pivot To Null", false, kHidden},

    FbxIOGroup(1, "AdvOptGrp", "Advanced Options"),
    FbxIOGroup(2, "UnitsGrp", "Units"),
    {3, "TotalUnitsScale", kTextLineType, "Total Units Scale"},
    {3, "DynamicScaleConversion", kBoolType, "Automatic", true, kAutomatic},
    {3, "UnitsSelector", kEnumType, "Scene units converted to", 0, kDisabled},
    {3, "UnitsScale", kNumberType, "Unit Scale Factor", 1.0, kHidden | kNotSaved},
    {3, "MasterScale", kNumberType, "Additional Scale Factor", 1.0, kHidden | kNotSaved},
    FbxIOGroup(2, "AxisConvGrp", "Axis Conversion"),
    FbxIOGroup(2, "UI", "UI"),
    {3, "ShowWarningsManager", kBoolType, "Show Warning Manager", true},
    {3, "GenerateLogData", kBoolType, "Generate Log Data", true},
    {3, "PluginVersionsURL", kKStringType, "Plugin Versions URL", kPluginVersionsUrl, kHidden},
    {3, "ShowUIMode", kBoolType, "Show UI", true, kHidden | kNotSaved},
    FbxIOGroup(2, "Cache", "Cache", kHidden | kNotSaved),
    {3, "CacheSize", kIntegerType, "Cache size", 8, kHidden | kNotSaved},
    FbxIOGroup(2, "FileFormat", "File Format", kHidden | kNotSaved),

    FbxIOGroup(1, "FBXExtentionsSDK", "FBX Extensions SDK", kHidden),
    {2, "FBXExtentionsSDKWarning", kWarningType, "FBX Extensions SDK Warning", kExtensionsNotice},
};
// clang-format on

}  // namespace

void FbxFillSharedIOSettings(FbxIOSettings& settings) {
    settings.AddOptions(FbxIOSettings::kRootName, kImportOptions);
    settings.AddOptions(FbxIOSettings::kRootName, kExportOptions);
    FbxPropertyRef units = settings.FindProperty(kImportUnitOption);
    for (const FbxUnitScale& unit : FbxUnitScale::PredefinedUnits) units.AddEnumValue(unit.GetUnitLongName());
}

const char* FbxMergeModeDescription(int index) {
    switch (index) {
        case 0:
            return "Adds content to the scene.";
        case 1:
            return "Adds new content and updates only animation on matching objects in the scene.";
        case 2:
            return "Updates only animation on matching objects in the scene.";
        default:
            return "";
    }
}

}  // namespace fbxkit
