// From the file to a scene that suits the host.
#include <utility>

#include "fbxkit/conversion/scene_axis_conversion.h"
#include "fbxkit/conversion/scene_unit_conversion.h"
#include "fbxkit/conversion/scene_validator.h"
#include "fbxkit/fileio/fbx/options.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/fileio/studio3ds/options.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/scene.h"
#include "loader/load.h"

namespace fbxkit {
namespace {

/// By the numbers of FbxLengthUnit.
constexpr FbxUnitScale kUnits[] = {
    FbxUnitScale::Millimeter, FbxUnitScale::Decimeter, FbxUnitScale::Centimeter,
    FbxUnitScale::Meter,      FbxUnitScale::Kilometer, FbxUnitScale::Inch,
    FbxUnitScale::Foot,       FbxUnitScale::Mile,      FbxUnitScale::Yard,
};

const FbxUnitScale& UnitOf(std::int32_t number) {
    const bool isKnown = number >= 0 && number < std::ssize(kUnits);
    return kUnits[isKnown ? number : std::int32_t{kFbxMetres}];
}

void WriteReaderOptions(FbxIOSettings& options, const FbxIOSetting& settings) {
    const std::pair<std::string_view, bool> values[] = {
        {fbx_options::kMaterial, settings.materials != 0},
        {fbx_options::kTexture, settings.textures != 0},
        {fbx_options::kLink, true},
        {fbx_options::kGobo, true},
        {fbx_options::kAnimation, settings.animation != 0},
        {fbx_options::kGlobalSettings, true},
        {fbx_options::kOnlyStill, true},
        {studio3ds_options::kAnimation, false},  // nodes stand where their tracks begin in any case
        // The image has none of these, so their faults are no faults of the load either.
        {fbx_options::kShape, false},
        {fbx_options::kLayerElementBinormal, false},
        {fbx_options::kLayerElementTangent, false},
        {fbx_options::kLayerElementPolygroup, false},
        {fbx_options::kLayerElementSmoothing, false},
        {fbx_options::kLayerElementUserData, false},
        {fbx_options::kLayerElementVisibility, false},
        {fbx_options::kLayerElementEdgeCrease, false},
        {fbx_options::kLayerElementVertexCrease, false},
        {fbx_options::kLayerElementHole, false},
    };
    for (const auto& [path, value] : values) options.WriteBool(path, value);
}

bool HasWrongPassword(const FbxImporter& importer) {
    return importer.GetStatus().GetCode() == kStatusPasswordError;
}

bool ReadFile(FbxImporter& importer, FbxScene& scene, const char* path, const FbxIOSetting& settings) {
    FbxIOSettings& options = *importer.GetManager()->GetIOSettings();
    if (!importer.Initialize(path, -1, &options)) return false;
    WriteReaderOptions(options, settings);  // packages may hold FBX files
    if (importer.Import(&scene)) return true;
    if (!HasWrongPassword(importer)) return false;

    const std::string_view field(settings.password, sizeof settings.password);
    options.WriteString(fbx_options::kPassword, field.substr(0, field.find('\0')));
    options.WriteBool(fbx_options::kPasswordEnable, true);
    return importer.Import(&scene);
}

/// Writes the status's message into the settings; without one, the general text for the code.
void CopyMessage(const FbxResultStatus& status, std::int32_t code, FbxIOSetting& settings) {
    FbxResultStatus general;
    general.SetCode(code);
    const bool isKnown = !status.GetMessage().IsEmpty();
    FbxCopyText(settings.message, (isKnown ? status : general).GetMessage());
}

/// Checks what the image shows of a scene; faults in animation, skins and settings do no harm to it.
bool CheckScene(FbxScene& scene, FbxIOSetting& settings) {
    FbxResultStatus status;
    const bool isSound =
        FbxSceneValidator(&scene, &status).Validate(kCheckPolygonVertices | kCheckLayerElements);
    if (!isSound) CopyMessage(status, kStatusSceneCheckFailed, settings);
    return isSound;
}

}  // namespace

bool importFbxScene(FbxLoaderContext& context, const char* path, FbxIOSetting& settings) {
    FbxImporter* const importer = FbxImporter::Create(context.manager.get(), "");
    const bool isRead = ReadFile(*importer, *context.scene, path, settings);
    if (!isRead && !importer->IsNativeFormat() && !FbxFile().OpenPath(path, kFileRead)) {
        // Each reader has its own words for a missing file, and FBX files have this one already.
        FbxCopyText(settings.message, FbxUtf8StringConcat("Unable to open file ", path));
    } else if (HasWrongPassword(*importer)) {
        FbxCopyText(settings.message, "Password is wrong, import aborted.");
    } else if (!isRead) {
        CopyMessage(importer->GetStatus(), importer->GetStatus().GetCode(), settings);
    }
    const FbxUtf8String missingContent = importer->GetMissingContent();
    importer->Destroy();
    if (!isRead) {
        context.CreateScene();
        return false;
    }

    FbxScene& scene = *context.scene;
    bool isSound = CheckScene(scene, settings);
    if (!missingContent.IsEmpty()) {
        FbxCopyText(settings.message, missingContent);
        isSound = false;
    }
    const FbxAxisConvention axes(settings.axes);
    if (scene.GetGlobalSettings()->GetAxisConvention() != axes) FbxConvertSceneAxis(&scene, axes);
    FbxConvertSceneUnit(&scene, UnitOf(settings.unit));
    return isSound;
}

}  // namespace fbxkit
