#include "fbxkit/fileio/studio3ds/scene_builder.h"

#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/fileio/studio3ds/scene_axes.h"
#include "fbxkit/fileio/takes.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_walk.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/material_converter.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

constexpr double kCentimetresPerInch = 2.54;

double GetSceneScale(const Fbx3dsReadOptions& options, const Fbx3dsMeshSettings& settings) {
    const double unit = options.rescaling ? kCentimetresPerInch : 1.0;
    return settings.masterScale > 0 ? unit * settings.masterScale : unit;
}

/// Moves a node from a place in the space of `top` to the same place in that of its parent. Lights, cameras
/// and targets don't turn with it.
void KeepPlace(FbxNode& node, const FbxNode& top) {
    const FbxTransformMatrix toParent =
        node.GetParentNode()->ComputeGlobalTransformAt().Inverted().Product(top.ComputeGlobalTransformAt());
    const FbxVec3 place = node.LclTranslation().Get();
    node.LclTranslation().Set(FbxToVec3(toParent.TransformPoint({place.x, place.y, place.z, 1})));
    if (!node.GetMesh()) return;
    node.LclRotation().Set(FbxToVec3(toParent.GetRotationEuler()));
    node.LclScaling().Set(FbxToVec3(toParent.GetScaling()));
}

/// Null when the motion has none.
template <class Object>
const Object* FindObject(const Vector<Object>& objects, const Fbx3dsMotion& motion) {
    return motion.object < 0 ? nullptr : &objects[motion.object];
}

}  // namespace

Fbx3dsSceneBuilder::Fbx3dsSceneBuilder(FbxScene& scene, const Fbx3dsReadOptions& options,
                                       const Fbx3dsObjects& objects, std::span<const Fbx3dsMotion> motions,
                                       std::string_view imageFolder)
    : scene(scene),
      options(options),
      objects(objects),
      motions(motions),
      sceneScale(GetSceneScale(options, objects.settings)),
      materials(options.materials
                    ? Fbx3dsConvertMaterials(objects.materials, imageFolder, options.textures, scene)
                    : Fbx3dsSceneMaterials()),
      meshConverter{materials, options.smoothingGroups, options.referenceNode ? 1.0 : sceneScale},
      tracks{nullptr, options.reduceKeys, meshConverter.scale},
      meshes(objects.meshes.size()),
      nodes(motions.size()) {}

void Fbx3dsSceneBuilder::BuildScene() {
    SetGlobalColors();
    const FbxTake take = options.animation ? FbxCreateTake(scene, "Take 001", "Base Layer") : FbxTake();
    tracks.layer = take.layer;
    CreateNodes();
    ConnectNodes();
    if (take.stack) StoreTake(*take.stack);
    FbxMaterialConverter().ConnectTexturesToMaterials(scene);
}

void Fbx3dsSceneBuilder::SetGlobalColors() {
    const Fbx3dsColor ambient = options.ambientLight ? objects.settings.ambientLight : Fbx3dsColor();
    scene.GetGlobalSettings()->AmbientColor().Set(Fbx3dsToSceneColor(ambient));
    for (int i = 0; i < FbxGlobalCameraSettings::kProducerCameraCount; ++i) {
        const auto which = static_cast<FbxGlobalCameraSettings::ProducerCamera>(i);
        scene.GetCameraSettings().GetProducerCamera(which)->BackgroundColor().Set(
            Fbx3dsToSceneColor(objects.settings.background.solid));
    }
}

/// The take lasts as long as its keys, or 150 frames without any.
void Fbx3dsSceneBuilder::StoreTake(const FbxAnimStack& stack) {
    FbxTimeRange span;
    if (!scene.GetRootNode()->GetAnimationSpan(span, &stack))
        span = {FbxTimeValue(0), FbxTimeValue(150 * FbxTimeModeTicksPerFrame(FbxTimeMode::kFps30))};
    FbxStoreTake(scene, stack.GetName(), span);
}

// Nodes

void Fbx3dsSceneBuilder::CreateNodes() {
    for (std::size_t i = 0; i < motions.size(); ++i) {
        switch (motions[i].tag) {
            case Fbx3dsTag::OBJECT_NODE_TAG:
                nodes[i] = CreateObjectNode(motions[i]);
                break;
            case Fbx3dsTag::LIGHT_NODE_TAG:
            case Fbx3dsTag::SPOTLIGHT_NODE_TAG:
                if (options.lights) nodes[i] = CreateLightNode(motions[i]);
                break;
            case Fbx3dsTag::CAMERA_NODE_TAG:
                if (options.cameras) nodes[i] = CreateCameraNode(motions[i]);
                break;
            default:
                break;  // targets come with what aims at them
        }
    }
}

FbxNode* Fbx3dsSceneBuilder::CreateObjectNode(const Fbx3dsMotion& motion) {
    FbxUtf8String name(motion.name);
    if (!motion.instanceName.empty()) name.Append(".").Append(motion.instanceName);
    FbxNode* const node = FbxNode::CreateInContainer(&scene, name);
    node->SetInheritType(kInheritRSrs);  // the format multiplies plain matrices
    if (options.meshes && motion.object >= 0) BindMesh(motion, *node);
    tracks.ConvertPositionTrack(motion.position, node->LclTranslation());
    tracks.ConvertRotationTrack(motion.rotation, node->LclRotation());
    tracks.ConvertScaleTrack(motion.scale, node->LclScaling());
    return node;
}

void Fbx3dsSceneBuilder::BindMesh(const Fbx3dsMotion& motion, FbxNode& node) {
    constexpr std::int64_t kMaterialSize = 200;  // each node has its own list
    const auto place = static_cast<std::size_t>(motion.object);
    const Fbx3dsPoint& pivot = motion.pivot;
    SceneMesh& use = meshes[place];
    if (!use.mesh) {
        use.mesh = FbxMesh::CreateInContainer(&scene, "");
        use.materials = meshConverter.ConvertMesh(objects.meshes[place], pivot, *use.mesh);
        use.pivot = pivot;
    } else if (!scene.GetManager()->GetService<FbxLoadBudget>().Spend(
                   kMaterialSize * std::ssize(use.materials), "copies of meshes")) {
        return;
    }
    node.SetNodeAttribute(use.mesh);
    for (FbxSurfaceMaterial* material : use.materials) node.AddMaterial(material);
    if (use.mesh->GetLayerCountOfKind(FbxLayerElement::kDiffuse) != 0)
        node.SetShadingMode(FbxNodeShadingMode::kLetterT);

    // The points are relative to the pivot of the first node.
    const Fbx3dsPoint offset{use.pivot.x - pivot.x, use.pivot.y - pivot.y, use.pivot.z - pivot.z};
    if (offset.x != 0 || offset.y != 0 || offset.z != 0) {
        node.GeometricTranslation().Set(Fbx3dsToSceneAxes(offset, meshConverter.scale));
        node.UpdateTransformDataFromProperties();
    }
}

FbxNode* Fbx3dsSceneBuilder::CreateLightNode(const Fbx3dsMotion& motion) {
    constexpr double kFullIntensity = 100;
    FbxNode* const node = FbxNode::CreateInContainer(&scene, motion.name);
    const Fbx3dsLight* const record = FindObject(objects.lights, motion);
    const bool isSpot = motion.tag == Fbx3dsTag::SPOTLIGHT_NODE_TAG;
    tracks.ConvertPositionTrack(motion.position, node->LclTranslation(),
                                record ? record->position : Fbx3dsPoint());
    if (record) {
        FbxLight* const light = FbxLight::CreateInContainer(&scene, "");
        node->SetNodeAttribute(light);
        light->LightType().Set(isSpot ? FbxLight::Type::kSpot : FbxLight::Type::kPoint);
        light->Intensity().Set(record->multiplier * kFullIntensity);
        tracks.ConvertColorTrack(motion.color, light->Color(), record->color);
        if (record->spot) {
            tracks.ConvertAngleTrack(motion.hotspot, light->InnerAngle(), record->spot->hotspot);
            tracks.ConvertAngleTrack(motion.falloff, light->OuterAngle(), record->spot->falloff);
            light->FileName().Set(FbxUtf8String(record->spot->projectedFile));
        }
    }
    if (isSpot) {
        AimAtTarget(motion, *node, record ? &record->spot->target : nullptr);
        node->SetPostTargetRotation({0, 0, 90, 0});
    }
    return node;
}

FbxNode* Fbx3dsSceneBuilder::CreateCameraNode(const Fbx3dsMotion& motion) {
    constexpr double kFarPlaneFactor = 10;
    FbxNode* const node = FbxNode::CreateInContainer(&scene, motion.name);
    const Fbx3dsCamera* const record = FindObject(objects.cameras, motion);
    tracks.ConvertPositionTrack(motion.position, node->LclTranslation(),
                                record ? record->position : Fbx3dsPoint());
    if (record) {
        FbxCamera* const camera = FbxCamera::CreateInContainer(&scene, "");
        node->SetNodeAttribute(camera);
        camera->SetNearPlane(record->nearRange * sceneScale);
        camera->SetFarPlane(record->farRange * sceneScale * kFarPlaneFactor);
        camera->FocalLength().Set(record->focalLength);
        camera->SetApertureMode(FbxCamera::Aperture::kHorizontal);
        camera->BackgroundColor().Set(Fbx3dsToSceneColor(objects.settings.background.solid));
        tracks.ConvertAngleTrack(motion.fieldOfView, camera->FieldOfView(), record->fieldOfView);
        tracks.ConvertAngleTrack(motion.roll, camera->Roll(), record->roll);
    }
    AimAtTarget(motion, *node, record ? &record->target : nullptr);
    return node;
}

/// The position counts when the target has no track. Without one, no object has the name of the motion.
void Fbx3dsSceneBuilder::AimAtTarget(const Fbx3dsMotion& motion, FbxNode& node, const Fbx3dsPoint* position) {
    const auto place = static_cast<std::size_t>(motion.target);
    FbxNode*& target = nodes[place];
    if (!target) {
        target = FbxNode::CreateInContainer(&scene, FbxUtf8StringConcat(motion.name, ".Target"));
        if (position) target->SetNodeAttribute(FbxMarker::CreateInContainer(&scene, ""));
        tracks.ConvertPositionTrack(motions[place].position, target->LclTranslation(),
                                    position ? *position : Fbx3dsPoint());
    }
    node.SetLookAtTarget(target);
}

void Fbx3dsSceneBuilder::ConnectNodes() {
    FbxNode* top = scene.GetRootNode();
    if (options.referenceNode) {
        top = FbxNode::CreateInContainer(&scene, "Fbx_Root");
        top->LclScaling().Set({sceneScale, sceneScale, sceneScale});
        scene.GetRootNode()->AddChildNode(top);
    }
    for (std::size_t i = 0; i < motions.size(); ++i) {
        if (!nodes[i]) continue;
        const int parent = motions[i].parent;
        FbxNode* const parentNode = parent < 0 ? nullptr : nodes[parent];
        (parentNode ? parentNode : top)->AddChildNode(nodes[i]);
    }
    HashSet<const FbxNode*> placedByObjects;
    for (std::size_t i = 0; i < motions.size(); ++i) {
        if (nodes[i] && motions[i].isPlacedByObject && nodes[i]->GetParentNode() != top)
            placedByObjects.insert(nodes[i]);
    }
    if (placedByObjects.empty()) return;
    for (FbxNodeWalk walk(*top); FbxNode* node = walk.Next();) {  // parents first
        if (placedByObjects.contains(node)) KeepPlace(*node, *top);
    }
}

}  // namespace fbxkit
