// What a host can do with a scene that it has read.
#include "fbxkit/conversion/deep_axis_conversion.h"
#include "fbxkit/conversion/fbx_root.h"
#include "fbxkit/conversion/name_clashes.h"
#include "fbxkit/conversion/scene_axis_conversion.h"
#include "fbxkit/conversion/scene_simplification.h"
#include "fbxkit/conversion/scene_unit_conversion.h"
#include "fbxkit/conversion/scene_validator.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/documents/object_cloner.h"
#include "fbxkit/fileio/fbx/fields/memory_stream.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/mathematics/axis_convention.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_walk.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/scene/scene_box.h"
#include "fbxkit/triangulation/geometry_reshaper.h"
#include "fuzz/choices.h"
#include "fuzz/memory_limit.h"
#include "fuzz/scene_maker.h"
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
    FbxObject* const clone = scene.Clone(FbxObject::kDeepClone, nullptr);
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

constexpr void (*kSteps[])(FbxScene& scene, Choices& choices) = {
    Destroy, Destroy,       Destroy,     Connect,  CloneMember, CloneScene, Turn,
    LookAt,  WrapUnderRoot, RemoveRoots, Simplify, Triangulate, Repair,     RewriteAxes};

}  // namespace

void UseScene(Bytes file) {
    static const std::unique_ptr<FbxKitManager> settingsManager = FbxCreateKitManager();
    static FbxIOSettings* const settings = FbxIOSettings::Create(settingsManager.get(), "");
    const TemporaryFolder folder;
    settings->WriteString("Import|IncludeGrp|EmbedTexture|ExtractFolder", folder.Path().c_str());
    const std::vector<std::byte> bytes = Choices::FromSeed(file.size());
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
    for (std::size_t i = choices.Below(10); i > 0; --i) choices.Pick(kSteps)(*scene, choices);
    if (choices.OneIn(4)) scene->Clear();
    if (choices.OneIn(4)) read();
}

void UseMadeScene(Bytes choiceBytes) {
    Choices choices(choiceBytes);
    const std::vector<std::byte> file = MakeScene(choices);
    LoadImage(file);
    UseScene(file);
}

}  // namespace fbxkit::fuzz
