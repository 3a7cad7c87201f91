#include "fbxkit/fileio/alembic/scene_builder.h"

#include <algorithm>

#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/deformation/cache.h"
#include "fbxkit/deformation/vertex_cache_deformer.h"
#include "fbxkit/fileio/alembic/channels.h"
#include "fbxkit/fileio/alembic/materials.h"
#include "fbxkit/fileio/alembic/mesh_converter.h"
#include "fbxkit/fileio/progress_tracker.h"
#include "fbxkit/fileio/takes.h"
#include "fbxkit/fileio/texture_path.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/scene/transform_data.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {
namespace {

/// What makes an object look different when it changes.
constexpr std::string_view kVisibleProperties[] = {"P",         ".vals", ".faceIndices", ".faceCounts",
                                                   "nVertices", "nu",    "nv",           "uOrder",
                                                   "vOrder",    "uKnot", "vKnot"};

bool IsVisiblyChanging(const FbxOgawaProperty& property) {
    return !property.IsConstant() &&
           std::ranges::find(kVisibleProperties, property.name) != std::end(kVisibleProperties);
}

/// What deformers call the contents of a channel.
std::int32_t FindChannelType(std::string_view property) {
    constexpr std::int32_t kUnknownContents = 5;
    return property == "P" ? 0 : property == "N" ? 1 : property == "U" ? 2 : kUnknownContents;
}

}  // namespace

FbxAlembicSceneBuilder::FbxAlembicSceneBuilder(FbxOgawaArchive& archive, std::string_view path,
                                               FbxScene& scene, FbxProgressTracker& progress,
                                               const FbxAlembicWishes& wishes)
    : archive(archive), path(path), scene(scene), progress(progress), wishes(wishes) {}

void FbxAlembicSceneBuilder::BuildScene() {
    ImportObjects();
    if (!isWhole) FbxNotifyUser(*scene.GetManager(), GetMissingContent());
    if (progress.IsCancelled()) throw FbxReadError("The import was cancelled");
}

FbxUtf8String FbxAlembicSceneBuilder::GetMissingContent() const {
    const FbxUtf8String unaffordable = scene.GetManager()->GetService<FbxLoadBudget>().GetMissingContent();
    if (!unaffordable.IsEmpty()) return unaffordable;
    if (!isWhole) return "Damaged parts of the Alembic archive were left out";
    return hasOtherSurfaces ? "Subdivision surfaces and NURBS patches can't be read" : "";
}

void FbxAlembicSceneBuilder::ImportObjects() {
    objects = FbxAlembicListObjects(archive, isWhole);
    imported.reserve(objects.size());
    meshes.resize(archive.GetObjects().size());
    progress.SetTotal(static_cast<float>(objects.size() + 1));
    ConvertMaterials();

    FbxTake take;
    if (wishes.animation) take = FbxCreateTake(scene, FbxPathGetFileName(path), "BaseLayer");
    layer = take.layer;
    for (const FbxAlembicObject& object : objects) {
        if (progress.IsCancelled()) return;
        ImportObject(object);
        progress.Advance(1);
    }
    if (!take.stack) return;
    take.stack->SetLocalTimeSpan(timeSpan);
    take.stack->SetReferenceTimeSpan(timeSpan);
}

void FbxAlembicSceneBuilder::ConvertMaterials() {
    materials.resize(archive.GetObjects().size());
    for (const FbxAlembicObject& object : objects) {
        if (object.schema != FbxAlembicSchema::kMaterial) continue;
        FbxSurfaceMaterial*& material = materials[object.source];
        try {
            if (!material)
                material = FbxAlembicConvertMaterial(archive, archive.GetObjects()[object.source], scene);
        } catch (const FbxReadError&) {
            isWhole = false;
        }
    }
    const FbxUtf8String folder = FbxPathGetFolder(path);
    for (FbxFileTexture* texture : scene.GetSrcObjects<FbxFileTexture>())
        FbxSetTextureFile(*texture, {folder}, texture->GetFileName());
}

void FbxAlembicSceneBuilder::ImportObject(const FbxAlembicObject& object) {
    FbxNode* const parent = object.parent < 0 ? scene.GetRootNode() : imported[object.parent].node;
    ImportedObject& own = imported.emplace_back(ImportedObject{parent, {&archive.GetDefaultTimeSampling()}});
    if (object.schema == FbxAlembicSchema::kOther) return;
    if (object.schema == FbxAlembicSchema::kMaterial) return IncludeTime(0);

    hasOtherSurfaces |=
        object.schema == FbxAlembicSchema::kSubD || object.schema == FbxAlembicSchema::kNuPatch;
    const bool isXform = object.schema == FbxAlembicSchema::kXform;
    if (wishes.hierarchy || !isXform) {
        own.node = FbxNode::CreateInContainer(&scene, object.name);
        own.node->SetInheritType(kInheritRSrs);  // the format multiplies plain matrices
        (wishes.hierarchy ? parent : scene.GetRootNode())->AddChildNode(own.node);
    }
    try {
        const FbxOgawaCompound properties = archive.ReadProperties(archive.GetObjects()[object.source]);
        const FbxOgawaCompound content = archive.ReadCompound(properties.Find(isXform ? ".xform" : ".geom"));
        if (wishes.animation) {
            own.animation = FindAnimation(object, content);
            const FbxOgawaTimeSampling& times = *own.animation.timeSampling;
            IncludeTime(times.GetTime(0));
            IncludeTime(times.GetTime(std::max<std::uint64_t>(own.animation.sampleCount, 1) - 1));
        }
        if (isXform && !wishes.hierarchy) return;
        if (isXform) {
            const FbxAlembicXform xform(archive, content);
            if (!xform.MovesWithParent()) scene.GetRootNode()->AddChildNode(own.node);
            xform.Place(*own.node);
            if (wishes.animation) xform.Animate(*own.node, *layer);
        } else if (object.schema == FbxAlembicSchema::kPolyMesh) {
            if (FbxMesh* const mesh = RequireMesh(object, properties, content)) {
                own.node->SetNodeAttribute(mesh);
                if (own.animation.isAnimated) AddDeformers(object, properties, *mesh);
            }
        }
        AssignMaterial(properties, *own.node);
    } catch (const FbxReadError&) {
        isWhole = false;
    }
}

void FbxAlembicSceneBuilder::IncludeTime(double seconds) {
    const FbxTimeValue time = FbxTimeValue::FromSeconds(seconds);
    timeSpan = {std::min(timeSpan.start, time), std::max(timeSpan.stop, time)};
}

/// What doesn't change by itself has the samples of the transform around it.
FbxAlembicSceneBuilder::Animation FbxAlembicSceneBuilder::FindAnimation(
    const FbxAlembicObject& object, const FbxOgawaCompound& content) const {
    Animation animation{&archive.GetDefaultTimeSampling()};
    if (const FbxOgawaProperty* const property = FbxAlembicFindTimedProperty(content))
        animation = {property->timeSampling, property->sampleCount};
    animation.isAnimated = std::ranges::any_of(content.GetProperties(), &IsVisiblyChanging);
    if (object.parent < 0 || objects[object.parent].schema != FbxAlembicSchema::kXform) return animation;
    const Animation& around = imported[object.parent].animation;
    const bool isAnimated = animation.isAnimated || around.isAnimated;
    if (animation.sampleCount < 2) animation = around;
    animation.isAnimated = isAnimated;
    return animation;
}

// Meshes

FbxTransformMatrix FbxAlembicSceneBuilder::FindPlace(const FbxAlembicObject& object) const {
    Vector<std::int32_t> around;
    for (std::int32_t i = object.parent; i >= 0; i = objects[i].parent) around.push_back(objects[i].source);
    std::ranges::reverse(around);
    return FbxAlembicGetWorldMatrix(archive, around, 0);
}

/// Null when there is nothing to show. Instances share their mesh, and so do objects with the same data,
/// unless the points are placed in the scene.
FbxMesh* FbxAlembicSceneBuilder::RequireMesh(const FbxAlembicObject& object,
                                             const FbxOgawaCompound& properties,
                                             const FbxOgawaCompound& geometry) {
    if (!wishes.hierarchy) return ConvertMesh(object, geometry);
    FbxMesh*& mesh = meshes[object.source];
    if (mesh) return mesh;
    const Vector<std::uint64_t> data = FindStillData(properties, geometry);
    if (data.empty()) return mesh = ConvertMesh(object, geometry);
    const auto [known, isNew] = stillMeshes.try_emplace(data);
    if (isNew) known->second = ConvertMesh(object, geometry);
    return mesh = known->second;
}

/// What FbxAlembicFindMeshData answers. Empty for an object of which anything changes: it needs a mesh of its
/// own, with deformers that name the object.
Vector<std::uint64_t> FbxAlembicSceneBuilder::FindStillData(const FbxOgawaCompound& properties,
                                                            const FbxOgawaCompound& geometry) try {
    if (wishes.animation && !FbxAlembicChannelList(archive, properties).GetChannels().empty()) return {};
    return FbxAlembicFindMeshData(archive, geometry, 0);
} catch (const FbxReadError&) {
    return {};
}

FbxMesh* FbxAlembicSceneBuilder::ConvertMesh(const FbxAlembicObject& object,
                                             const FbxOgawaCompound& geometry) {
    FbxMesh* const mesh = FbxMesh::CreateInContainer(&scene, "");
    try {
        const FbxTransformMatrix place = wishes.hierarchy ? FbxTransformMatrix() : FindPlace(object);
        if (FbxAlembicConvertMesh(archive, geometry, *mesh, 0, place)) return mesh;
    } catch (const FbxReadError&) {
        isWhole = false;
    }
    mesh->Destroy();
    return nullptr;
}

/// One for each property that changes. It names the place in the archive where a cache finds the values.
void FbxAlembicSceneBuilder::AddDeformers(const FbxAlembicObject& object, const FbxOgawaCompound& properties,
                                          FbxMesh& mesh) {
    if (!cache) CreateCache();
    if (mesh.GetDeformerCount() > 0) return;  // of another instance
    const FbxAlembicChannelList channels(archive, properties);
    for (const FbxOgawaProperty* channel : channels.GetChannels()) {
        const FbxUtf8String channelName = FbxUtf8StringConcat(GetFullName(object), '[', channel->name, ']');
        archive.SpendObject(channelName.GetLength());
        auto* const deformer = FbxVertexCacheDeformer::CreateInContainer(&scene, object.name);
        deformer->SetCache(cache);
        deformer->Active().Set(true);
        deformer->ChannelName().Set(channelName);
        deformer->ChannelType().Set(
            static_cast<FbxVertexCacheDeformer::Channel>(FindChannelType(channel->name)));
        mesh.AddDeformer(deformer);
    }
}

void FbxAlembicSceneBuilder::CreateCache() {
    const FbxUtf8String fileName = FbxPathGetFileName(path);
    cache = FbxCache::CreateInContainer(&scene, fileName + "Cache");
    cache->CacheFileName().Set(fileName);
    cache->CacheAbsoluteFileName().Set(FbxPathGetFull(path));
    cache->CacheFileType().Set(FbxCache::Format::kAlembic);
}

FbxUtf8String FbxAlembicSceneBuilder::GetFullName(const FbxAlembicObject& object) const {
    Vector<std::string_view> names;  // from the object up
    for (const FbxAlembicObject* o = &object; o; o = o->parent < 0 ? nullptr : &objects[o->parent])
        names.push_back(o->name);
    FbxUtf8String fullName;
    for (auto name = names.rbegin(); name != names.rend(); ++name) fullName.Append('/').Append(*name);
    return fullName;
}

// Materials

void FbxAlembicSceneBuilder::AssignMaterial(const FbxOgawaCompound& properties, FbxNode& node) {
    const FbxOgawaProperty* const assignment = properties.Find(".material.assign");
    const Vector<FbxUtf8String> paths =
        assignment ? archive.ReadTexts(*assignment, 0) : Vector<FbxUtf8String>();
    const std::int32_t source = paths.empty() ? -1 : archive.FindObject(paths.front());
    FbxSurfaceMaterial* const material = source < 0 ? nullptr : materials[source];
    if (!material) return;
    node.AddMaterial(material);
    FbxGeometry* const geometry = node.GetGeometry();
    if (!geometry || geometry->GetMaterialElement()) return;
    FbxLayerElementMaterial& element = *geometry->CreateMaterialElement();
    element.mappingMode = FbxMappingMode::kAllSame;
    element.referenceMode = FbxReferenceMode::kIndexToDirect;
    element.indexArray.Append(0);
}

}  // namespace fbxkit
