// What a host can do with a scene that it has read.
#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <sstream>
#include <string>
#include <string_view>

#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve_filters.h"
#include "fbxkit/conversion/deep_axis_conversion.h"
#include "fbxkit/conversion/fbx_root.h"
#include "fbxkit/conversion/name_clashes.h"
#include "fbxkit/conversion/scene_axis_conversion.h"
#include "fbxkit/conversion/scene_simplification.h"
#include "fbxkit/conversion/scene_unit_conversion.h"
#include "fbxkit/conversion/scene_validator.h"
#include "fbxkit/deformation/deformed_points.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/documents/library.h"
#include "fbxkit/documents/object_cloner.h"
#include "fbxkit/fileio/fbx/fields/memory_stream.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/mathematics/axis_convention.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_walk.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/scene/scene_box.h"
#include "fbxkit/shading/material_converter.h"
#include "fbxkit/triangulation/geometry_reshaper.h"
#include "fuzz/choices.h"
#include "fuzz/memory_limit.h"
#include "fuzz/scene_maker.h"
#include "fuzz/seeds.h"
#include "fuzz/targets.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit::fuzz {
namespace {

/// Any member of the scene but its settings, without which there is no scene; null when it has none.
FbxObject* PickMember(const FbxScene& scene, Choices& choices) {
    const int count = scene.GetSrcObjectCount();
    FbxObject* const member = scene.GetSrcObject(static_cast<int>(choices.Below(std::max(count, 1))));
    return member == scene.GetGlobalSettings() ? nullptr : member;
}

FbxAxisConvention PickAxes(Choices& choices) {
    return FbxAxisConvention(static_cast<std::int32_t>(choices.Below(7)));
}

void Destroy(FbxScene& scene, Choices& choices) {
    if (FbxObject* const object = PickMember(scene, choices)) object->Destroy();
}
void Connect(FbxScene& scene, Choices& choices) {
    FbxObject* const source = PickMember(scene, choices);
    FbxObject* const destination = PickMember(scene, choices);
    if (!source || !destination) return;
    if (choices.OneIn(2)) {
        destination->ConnectSrcObject(source);
    } else if (FbxObject* const present = destination->GetSrcObject()) {
        destination->DisconnectSrcObject(present);
    }
}
void CloneMember(FbxScene& scene, Choices& choices) {
    if (FbxObject* const object = PickMember(scene, choices)) FbxObjectCloner::CloneObject(object, &scene);
}
void CloneScene(FbxScene& scene, Choices& choices) {
    const auto kind = choices.OneIn(2) ? FbxObject::kDeepClone : FbxObject::kReferenceClone;
    FbxObject* const clone = scene.Clone(kind, nullptr);
    if (clone && choices.OneIn(2)) clone->Destroy();
}
void Turn(FbxScene& scene, Choices& choices) {
    FbxConvertSceneAxis(&scene, PickAxes(choices));
    FbxConvertSceneUnit(&scene, FbxUnitScale::Millimeter);
}
void RewriteAxes(FbxScene& scene, Choices& choices) {
    FbxConvertSceneAxisDeep(&scene, PickAxes(choices));
}
void WrapUnderRoot(FbxScene& scene, Choices& choices) {
    FbxWrapSceneUnderFbxRoot(&scene, PickAxes(choices), FbxUnitScale::Millimeter);
}
void RemoveRoots(FbxScene& scene, Choices&) {
    FbxRemoveFbxRootNodes(&scene);
}
void Simplify(FbxScene& scene, Choices&) {
    FbxUnifyInstanceShowFlags(scene);
    FbxConvertNurbsSurfaceNodes(scene);
    FbxDetachNurbsCurveAttributes(scene);
    FbxRecomputeVertexNormals(scene);
}
void Triangulate(FbxScene& scene, Choices& choices) {
    FbxGeometryReshaper reshaper(scene.GetManager());
    reshaper.TriangulateScene(&scene, choices.OneIn(2), choices.OneIn(2));
}
void Repair(FbxScene& scene, Choices&) {
    FbxSceneValidator(&scene).Validate(~0U, true);
}
void LookAt(FbxScene& scene, Choices&) {
    FbxVec4 minimum, maximum, centre;
    FbxComputeSceneBox(scene, minimum, maximum, centre, false, FbxTimeValue());
    if (!scene.GetRootNode()) return;
    FbxFindNameClashes(*scene.GetRootNode());
    for (FbxNodeWalk walk(*scene.GetRootNode()); FbxNode* node = walk.Next();)
        node->ComputeGlobalTransformAt(FbxTimeValue());
}
void Deform(FbxScene& scene, Choices& choices) {
    const FbxPose* const pose = choices.OneIn(2) ? scene.GetPoseAt(0) : nullptr;
    for (const FbxNode* node : scene.GetSrcObjects<FbxNode>()) {
        const FbxGeometry* const geometry = node->GetGeometry();
        FbxDeformedPointsEvaluator evaluator;
        if (!geometry || !evaluator.Init(node, geometry)) continue;
        std::vector<FbxVec4> points(geometry->GetControlPoints().begin(), geometry->GetControlPoints().end());
        evaluator.ApplyBlendShapes(points, FbxTimeValue());
        evaluator.ApplySkin(points, FbxTimeValue(), nullptr, pose);
    }
}
void FilterCurves(FbxScene& scene, Choices& choices) {
    FbxUnrollFilter unroll;
    FbxKeySyncFilter sync;
    FbxGimbleKillerFilter gimble;
    FbxBezierKeyReducerFilter reducer;
    FbxCurveFilter* const filters[] = {&unroll, &sync, &gimble, &reducer};
    FbxCurveFilter& filter = *choices.Pick(filters);
    for (FbxAnimStack* stack : scene.GetSrcObjects<FbxAnimStack>()) filter.ApplyToStack(stack);
}
void ConnectTextures(FbxScene& scene, Choices&) {
    FbxMaterialConverter().ConnectTexturesToMaterials(scene);
}
void MoveToLibrary(FbxScene& scene, Choices& choices) {
    FbxLibrary* const library = FbxLibrary::Create(scene.GetManager(), "");
    library->ImportAssets(scene);
    if (choices.OneIn(2)) library->Destroy();
}
void AddOtherFile(FbxScene& scene, Choices& choices) {
    static const std::vector<Seed> seeds = WriteSeedsOfOtherFormats();
    const Seed& seed = choices.Pick(seeds);
    const TemporaryFolder folder;
    FbxImporter* const importer = FbxImporter::Create(scene.GetManager(), "");
    FbxIOSettings* const settings = FbxIOSettings::Create(scene.GetManager(), "");
    if (importer->Initialize(folder.Write("scene." + seed.name, GetContent(seed)), -1, settings))
        importer->Import(&scene);
    importer->Destroy();
}

struct Step {
    std::string_view name;
    void (*run)(FbxScene& scene, Choices& choices);
};
constexpr Step kSteps[] = {
    {"Destroy", Destroy},
    {"Destroy", Destroy},
    {"Destroy", Destroy},
    {"Connect", Connect},
    {"CloneMember", CloneMember},
    {"CloneScene", CloneScene},
    {"Turn", Turn},
    {"LookAt", LookAt},
    {"WrapUnderRoot", WrapUnderRoot},
    {"RemoveRoots", RemoveRoots},
    {"Simplify", Simplify},
    {"Triangulate", Triangulate},
    {"Repair", Repair},
    {"RewriteAxes", RewriteAxes},
    {"Deform", Deform},
    {"FilterCurves", FilterCurves},
    {"ConnectTextures", ConnectTextures},
    {"MoveToLibrary", MoveToLibrary},
    {"AddOtherFile", AddOtherFile},
};

constexpr std::string_view kUseBegin = "Steps of use: ", kUseEnd = " .";

/// What the file says, or else some use that follows from its size.
std::string FindUse(Bytes file) {
    const std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
    const std::size_t begin = text.find(kUseBegin), end = text.find(kUseEnd, begin);
    if (end != text.npos) return std::string(text.substr(begin, end - begin));
    const std::vector<std::byte> bytes = Choices::FromSeed(file.size());
    Choices choices(bytes);
    return ChooseUse(choices);
}

}  // namespace

std::string ChooseUse(Choices& choices) {
    std::string use = std::string(kUseBegin) + std::to_string(choices.Below(1 << 16));
    for (std::size_t i = choices.Below(10); i > 0; --i) use.append(" ").append(choices.Pick(kSteps).name);
    return use.append(kUseEnd);
}

void UseScene(Bytes file) {
    static const std::unique_ptr<FbxKitManager> settingsManager = FbxCreateKitManager();
    static FbxIOSettings* const settings = FbxIOSettings::Create(settingsManager.get(), "");
    const TemporaryFolder folder;
    settings->WriteString("Import|IncludeGrp|EmbedTexture|ExtractFolder", folder.Path().c_str());
    std::istringstream use(FindUse(file).substr(kUseBegin.size()));
    std::uint64_t seed = 0;
    use >> seed;
    const std::vector<std::byte> bytes = Choices::FromSeed(seed);
    Choices choices(bytes);

    const MemoryLimit limit(10 * file.size());
    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene* const scene = FbxScene::Create(manager.get(), "");
    const auto read = [&] {
        FbxImporter* const importer = FbxImporter::Create(manager.get(), "");
        Owned<FbxMemoryStream> memory = MakeOwned<FbxMemoryStream>();
        memory->Open(file);
        if (importer->InitializeFromFileObject(std::move(memory), settings)) importer->Import(scene);
        importer->Destroy();
    };
    read();
    for (std::string name; use >> name;) {
        const auto* const step = std::ranges::find(kSteps, name, &Step::name);
        if (step != std::end(kSteps)) step->run(*scene, choices);
    }
    if (choices.OneIn(4)) scene->Clear();
    if (choices.OneIn(4)) read();
}

void UseMadeScene(Bytes file) {
    LoadImage(file);
    UseScene(file);
}

void MakeAndUseScene(Bytes choiceBytes) {
    Choices choices(choiceBytes);
    const std::vector<std::byte> file = MakeScene(choices);
    if (const char* const path = std::getenv("MADE_SCENE")) {
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(file.data()), std::ssize(file));
    }
    UseMadeScene(file);
}

}  // namespace fbxkit::fuzz
