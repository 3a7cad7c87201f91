#include "fbxkit/registration/classes.h"

#include "fbxkit/animation/anim_eval_classic.h"
#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/attributes/cached_effect.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/camera_manipulator.h"
#include "fbxkit/attributes/camera_stereo.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/attributes/lod_group.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/attributes/null.h"
#include "fbxkit/attributes/optical_reference.h"
#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cache.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/geometry_weighted_map.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/deformation/vertex_cache_deformer.h"
#include "fbxkit/documents/collection_exclusive.h"
#include "fbxkit/documents/container.h"
#include "fbxkit/documents/container_template.h"
#include "fbxkit/documents/display_layer.h"
#include "fbxkit/documents/document.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/documents/embedded_file_callback.h"
#include "fbxkit/documents/library.h"
#include "fbxkit/documents/object_metadata.h"
#include "fbxkit/documents/processor.h"
#include "fbxkit/documents/processor_shader_dependency.h"
#include "fbxkit/documents/processor_xref_copy.h"
#include "fbxkit/documents/scene_reference.h"
#include "fbxkit/documents/selection_set.h"
#include "fbxkit/documents/thumbnail.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/geometry_base.h"
#include "fbxkit/geometry/layer_container.h"
#include "fbxkit/geometry/line.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/geometry/procedural_geometry.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/geometry/sub_div.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/object/collection.h"
#include "fbxkit/object/selection_node.h"
#include "fbxkit/rigging/channel_constraints.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/character_pose.h"
#include "fbxkit/rigging/constraint.h"
#include "fbxkit/rigging/constraint_aim.h"
#include "fbxkit/rigging/constraint_custom.h"
#include "fbxkit/rigging/constraint_parent.h"
#include "fbxkit/rigging/constraint_single_chain_ik.h"
#include "fbxkit/rigging/control_set_plug.h"
#include "fbxkit/scene/audio.h"
#include "fbxkit/scene/environment.h"
#include "fbxkit/scene/generic_node.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/media_clip.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/binding_table.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/implementation.h"
#include "fbxkit/shading/layered_texture.h"
#include "fbxkit/shading/surface_material.h"
#include "fbxkit/shading/surface_phong.h"
#include "fbxkit/shading/video.h"

namespace fbxkit {
namespace {

// Where two classes have the same type and sub-type, files mean the first one.
// clang-format off
constexpr FbxClassRow kClasses[] = {
    {.name = "FbxObject", .fbxTypeName = "Object", .implementation = FbxImplementedBy<FbxObject>()},
    {.name = "FbxThumbnail", .parent = "FbxObject", .fbxTypeName = "Thumbnail", .objectNamePrefix = "Thumbnail::", .implementation = FbxImplementedBy<FbxThumbnail>()},
    {.name = "FbxDocumentInfo", .parent = "FbxObject", .fbxTypeName = "SceneInfo", .implementation = FbxImplementedBy<FbxDocumentInfo>()},
    {.name = "FbxGeometryWeightedMap", .parent = "FbxObject", .fbxTypeName = "GeometryWeightedMap", .objectNamePrefix = "GeometryWeightedMap::", .implementation = FbxImplementedBy<FbxGeometryWeightedMap>()},
    {.name = "FbxPose", .parent = "FbxObject", .fbxTypeName = "Pose", .objectNamePrefix = "Pose::", .implementation = FbxImplementedBy<FbxPose>()},
    {.name = "FbxControlSetPlug", .parent = "FbxObject", .fbxTypeName = "ControlSetPlug", .fbxSubTypeName = "ControlSetPlug", .objectNamePrefix = "ControlSetPlug::", .implementation = FbxImplementedBy<FbxControlSetPlug>()},
    {.name = "FbxCharacterPose", .parent = "FbxObject", .fbxTypeName = "Pose", .fbxSubTypeName = "CharacterPose", .objectNamePrefix = "Pose::", .implementation = FbxImplementedBy<FbxCharacterPose>()},
    {.name = "FbxIOSettings", .parent = "FbxObject", .implementation = FbxImplementedBy<FbxIOSettings>()},
    {.name = "FbxCache", .parent = "FbxObject", .fbxTypeName = "Cache", .objectNamePrefix = "Cache::", .implementation = FbxImplementedBy<FbxCache>()},
    {.name = "FbxGlobalSettings", .parent = "FbxObject", .fbxTypeName = "GlobalSettings", .implementation = FbxImplementedBy<FbxGlobalSettings>()},
    {.name = "FbxIOBase", .parent = "FbxObject", .implementation = FbxImplementedBy<FbxIOBase>()},
    {.name = "FbxEnvironment", .parent = "FbxObject", .fbxTypeName = "KFbxEnvironment", .objectNamePrefix = "KFbxEnvironment::", .implementation = FbxImplementedBy<FbxEnvironment>()},
    {.name = "FbxObjectMetaData", .parent = "FbxObject", .fbxTypeName = "ObjectMetaData", .fbxSubTypeName = "ObjectMetaData", .objectNamePrefix = "ObjectMetaData::", .implementation = FbxImplementedBy<FbxObjectMetaData>()},
    {.name = "FbxCollection", .parent = "FbxObject", .fbxTypeName = "Collection", .objectNamePrefix = "Collection::", .implementation = FbxImplementedBy<FbxCollection>()},
    {.name = "FbxCollectionExclusive", .parent = "FbxCollection", .fbxTypeName = "CollectionExclusive", .objectNamePrefix = "CollectionExclusive::", .implementation = FbxImplementedBy<FbxCollectionExclusive>()},
    {.name = "FbxDocument", .parent = "FbxCollection", .fbxTypeName = "Document", .objectNamePrefix = "Document::", .implementation = FbxImplementedBy<FbxDocument>()},
    {.name = "FbxScene", .parent = "FbxDocument", .fbxTypeName = "Scene", .objectNamePrefix = "Scene::", .implementation = FbxImplementedBy<FbxScene>()},
    {.name = "FbxLibrary", .parent = "FbxDocument", .implementation = FbxImplementedBy<FbxLibrary>()},
    {.name = "FbxContainer", .parent = "FbxObject", .fbxTypeName = "Container", .fbxSubTypeName = "Container", .objectNamePrefix = "Container::", .implementation = FbxImplementedBy<FbxContainer>()},
    {.name = "FbxContainerTemplate", .parent = "FbxObject", .fbxTypeName = "Container", .fbxSubTypeName = "ContainerTemplate", .implementation = FbxImplementedBy<FbxContainerTemplate>()},
    {.name = "FbxSceneReference", .parent = "FbxObject", .fbxTypeName = "SceneReference", .fbxSubTypeName = "SceneReference", .objectNamePrefix = "SceneReference::", .implementation = FbxImplementedBy<FbxSceneReference>()},
    {.name = "FbxSelectionSet", .parent = "FbxCollection", .fbxTypeName = "Collection", .fbxSubTypeName = "SelectionSet", .objectNamePrefix = "SelectionSet::", .implementation = FbxImplementedBy<FbxSelectionSet>()},
    {.name = "FbxSelectionNode", .parent = "FbxObject", .fbxTypeName = "SelectionNode", .objectNamePrefix = "SelectionNode::", .implementation = FbxImplementedBy<FbxSelectionNode>()},
    {.name = "FbxDisplayLayer", .parent = "FbxCollectionExclusive", .fbxTypeName = "CollectionExclusive", .fbxSubTypeName = "DisplayLayer", .objectNamePrefix = "DisplayLayer::", .implementation = FbxImplementedBy<FbxDisplayLayer>()},
    {.name = "FbxMediaClip", .parent = "FbxObject", .implementation = FbxAbstractClass<FbxMediaClip>()},
    {.name = "FbxAudioLayer", .parent = "FbxCollection", .fbxTypeName = "AudioLayer", .objectNamePrefix = "AudioLayer::", .implementation = FbxImplementedBy<FbxAudioLayer>()},
    {.name = "FbxAudio", .parent = "FbxMediaClip", .fbxTypeName = "Audio", .fbxSubTypeName = "Clip", .objectNamePrefix = "Audio::", .implementation = FbxImplementedBy<FbxAudio>()},
    {.name = "FbxAnimStack", .parent = "FbxCollection", .fbxTypeName = "AnimationStack", .objectNamePrefix = "AnimStack::", .implementation = FbxImplementedBy<FbxAnimStack>()},
    {.name = "FbxAnimLayer", .parent = "FbxCollection", .fbxTypeName = "AnimationLayer", .objectNamePrefix = "AnimLayer::", .implementation = FbxImplementedBy<FbxAnimLayer>()},
    {.name = "FbxAnimCurveNode", .parent = "FbxObject", .fbxTypeName = "AnimationCurveNode", .objectNamePrefix = "AnimCurveNode::", .implementation = FbxImplementedBy<FbxAnimCurveNode>()},
    {.name = "FbxAnimCurveBase", .parent = "FbxObject"},
    {.name = "FbxAnimCurve", .parent = "FbxAnimCurveBase", .fbxTypeName = "AnimationCurve", .objectNamePrefix = "AnimCurve::", .implementation = FbxImplementedBy<FbxAnimCurve>()},
    {.name = "FbxAnimCurveKFCurve", .parent = "FbxAnimCurve", .fbxTypeName = "AnimationCurve", .implementation = {.allocate = &FbxObjectClass<FbxAnimCurve>::Allocate}},
    {.name = "FbxAnimEvaluator", .parent = "FbxObject", .objectNamePrefix = "AnimEvaluator::", .implementation = FbxAbstractClass<FbxAnimEvaluator>()},
    {.name = "FbxAnimEvalClassic", .parent = "FbxAnimEvaluator", .fbxTypeName = "AnimationEvaluator", .implementation = FbxImplementedBy<FbxAnimEvalClassic>()},
    {.name = "FbxImporter", .parent = "FbxIOBase", .implementation = FbxImplementedBy<FbxImporter>()},
    {.name = "FbxExporter", .parent = "FbxIOBase"},
    {.name = "FbxCallback", .parent = "FbxObject", .implementation = FbxAbstractClass<FbxCallback>()},
    {.name = "FbxEmbeddedFileCallback", .parent = "FbxCallback", .implementation = FbxImplementedBy<FbxEmbeddedFileCallback>()},
    {.name = "FbxNode", .parent = "FbxObject", .fbxTypeName = "Model", .objectNamePrefix = "Model::", .implementation = FbxImplementedBy<FbxNode>()},
    {.name = "FbxGenericNode", .parent = "FbxObject", .fbxTypeName = "GenericNode", .fbxSubTypeName = "GenericNode", .implementation = FbxImplementedBy<FbxGenericNode>()},
    {.name = "FbxDeformer", .parent = "FbxObject", .fbxTypeName = "Deformer", .objectNamePrefix = "Deformer::", .implementation = FbxImplementedBy<FbxDeformer>()},
    {.name = "FbxSubDeformer", .parent = "FbxObject", .fbxTypeName = "SubDeformer", .objectNamePrefix = "SubDeformer::", .implementation = FbxImplementedBy<FbxSubDeformer>()},
    {.name = "FbxConstraint", .parent = "FbxObject", .fbxTypeName = "Constraint", .fbxSubTypeName = "Constraint", .objectNamePrefix = "Constraint::", .implementation = FbxImplementedBy<FbxConstraint>()},
    {.name = "FbxVideo", .parent = "FbxMediaClip", .fbxTypeName = "Video", .fbxSubTypeName = "Clip", .objectNamePrefix = "Video::", .implementation = FbxImplementedBy<FbxVideo>()},
    {.name = "FbxSurfaceMaterial", .parent = "FbxObject", .fbxTypeName = "Material", .objectNamePrefix = "Material::", .implementation = FbxImplementedBy<FbxSurfaceMaterial>()},
    {.name = "FbxNodeAttribute", .parent = "FbxObject", .fbxTypeName = "NodeAttribute", .fbxSubTypeName = "NodeAttribute", .objectNamePrefix = "NodeAttribute::", .implementation = FbxImplementedBy<FbxNodeAttribute>()},
    {.name = "FbxSkin", .parent = "FbxDeformer", .fbxTypeName = "Deformer", .fbxSubTypeName = "Skin", .implementation = FbxImplementedBy<FbxSkin>()},
    {.name = "FbxBlendShape", .parent = "FbxDeformer", .fbxTypeName = "Deformer", .fbxSubTypeName = "BlendShape", .implementation = FbxImplementedBy<FbxBlendShape>()},
    {.name = "FbxVertexCacheDeformer", .parent = "FbxDeformer", .fbxTypeName = "Deformer", .fbxSubTypeName = "VertexCacheDeformer", .implementation = FbxImplementedBy<FbxVertexCacheDeformer>()},
    {.name = "FbxCluster", .parent = "FbxSubDeformer", .fbxTypeName = "Deformer", .fbxSubTypeName = "Cluster", .implementation = FbxImplementedBy<FbxCluster>()},
    {.name = "FbxBlendShapeChannel", .parent = "FbxSubDeformer", .fbxTypeName = "Deformer", .fbxSubTypeName = "BlendShapeChannel", .implementation = FbxImplementedBy<FbxBlendShapeChannel>()},
    {.name = "FbxConstraintAim", .parent = "FbxConstraint", .fbxTypeName = "Constraint", .fbxSubTypeName = "Aim", .implementation = FbxImplementedBy<FbxConstraintAim>()},
    {.name = "FbxConstraintParent", .parent = "FbxConstraint", .fbxTypeName = "Constraint", .fbxSubTypeName = "Parent-Child", .implementation = FbxImplementedBy<FbxConstraintParent>()},
    {.name = "FbxConstraintPosition", .parent = "FbxConstraint", .fbxTypeName = "Constraint", .fbxSubTypeName = "Position From Positions", .implementation = FbxImplementedBy<FbxConstraintPosition>()},
    {.name = "FbxConstraintRotation", .parent = "FbxConstraint", .fbxTypeName = "Constraint", .fbxSubTypeName = "Rotation From Rotations", .implementation = FbxImplementedBy<FbxConstraintRotation>()},
    {.name = "FbxConstraintScale", .parent = "FbxConstraint", .fbxTypeName = "Constraint", .fbxSubTypeName = "Scale From Scales", .implementation = FbxImplementedBy<FbxConstraintScale>()},
    {.name = "FbxCharacter", .parent = "FbxConstraint", .fbxTypeName = "Constraint", .fbxSubTypeName = "Character", .implementation = FbxImplementedBy<FbxCharacter>()},
    {.name = "FbxConstraintSingleChainIK", .parent = "FbxConstraint", .fbxTypeName = "Constraint", .fbxSubTypeName = "Single Chain IK", .implementation = FbxImplementedBy<FbxConstraintSingleChainIK>()},
    {.name = "FbxConstraintCustom", .parent = "FbxConstraint", .fbxTypeName = "Constraint", .fbxSubTypeName = "Custom", .implementation = FbxImplementedBy<FbxConstraintCustom>()},
    {.name = "FbxCachedEffect", .parent = "FbxNodeAttribute", .implementation = FbxImplementedBy<FbxCachedEffect>()},
    {.name = "FbxLODGroup", .parent = "FbxNodeAttribute", .fbxTypeName = "NodeAttribute", .fbxSubTypeName = "LodGroup", .implementation = FbxImplementedBy<FbxLODGroup>()},
    {.name = "FbxNull", .parent = "FbxNodeAttribute", .fbxTypeName = "NodeAttribute", .fbxSubTypeName = "Null", .implementation = FbxImplementedBy<FbxNull>()},
    {.name = "FbxMarker", .parent = "FbxNodeAttribute", .implementation = FbxImplementedBy<FbxMarker>()},
    {.name = "FbxCamera", .parent = "FbxNodeAttribute", .fbxTypeName = "NodeAttribute", .fbxSubTypeName = "Camera", .implementation = FbxImplementedBy<FbxCamera>()},
    {.name = "FbxCameraStereo", .parent = "FbxCamera", .fbxTypeName = "NodeAttribute", .fbxSubTypeName = "CameraStereo", .implementation = FbxImplementedBy<FbxCameraStereo>()},
    {.name = "FbxCameraSwitcher", .parent = "FbxNodeAttribute", .fbxTypeName = "NodeAttribute", .fbxSubTypeName = "CameraSwitcher", .implementation = FbxImplementedBy<FbxCameraSwitcher>()},
    {.name = "FbxLight", .parent = "FbxNodeAttribute", .fbxTypeName = "NodeAttribute", .fbxSubTypeName = "Light", .implementation = FbxImplementedBy<FbxLight>()},
    {.name = "FbxSkeleton", .parent = "FbxNodeAttribute", .implementation = FbxImplementedBy<FbxSkeleton>()},
    {.name = "FbxOpticalReference", .parent = "FbxNodeAttribute", .fbxTypeName = "NodeAttribute", .fbxSubTypeName = "Optical", .implementation = FbxImplementedBy<FbxOpticalReference>()},
    {.name = "FbxLayerContainer", .parent = "FbxNodeAttribute", .implementation = FbxImplementedBy<FbxLayerContainer>()},
    {.name = "FbxGeometryBase", .parent = "FbxLayerContainer", .fbxTypeName = "Geometry", .objectNamePrefix = "Geometry::", .implementation = FbxImplementedBy<FbxGeometryBase>()},
    {.name = "FbxShape", .parent = "FbxGeometryBase", .fbxTypeName = "Geometry", .fbxSubTypeName = "Shape", .implementation = FbxImplementedBy<FbxShape>()},
    {.name = "FbxGeometry", .parent = "FbxGeometryBase", .implementation = FbxImplementedBy<FbxGeometry>()},
    {.name = "FbxMesh", .parent = "FbxGeometry", .fbxTypeName = "Geometry", .fbxSubTypeName = "Mesh", .implementation = FbxImplementedBy<FbxMesh>()},
    {.name = "FbxPatch", .parent = "FbxGeometry", .fbxTypeName = "Geometry", .fbxSubTypeName = "Patch", .implementation = FbxImplementedBy<FbxPatch>()},
    {.name = "FbxNurbs", .parent = "FbxGeometry", .fbxTypeName = "Geometry", .fbxSubTypeName = "Nurb", .implementation = FbxImplementedBy<FbxNurbs>()},
    {.name = "FbxNurbsSurface", .parent = "FbxGeometry", .fbxTypeName = "Geometry", .fbxSubTypeName = "NurbsSurface", .implementation = FbxImplementedBy<FbxNurbsSurface>()},
    {.name = "FbxNurbsCurve", .parent = "FbxGeometry", .fbxTypeName = "Geometry", .fbxSubTypeName = "NurbsCurve", .implementation = FbxImplementedBy<FbxNurbsCurve>()},
    {.name = "FbxLine", .parent = "FbxGeometry", .fbxTypeName = "Geometry", .fbxSubTypeName = "Line", .implementation = FbxImplementedBy<FbxLine>()},
    {.name = "FbxTrimNurbsSurface", .parent = "FbxGeometry", .fbxTypeName = "Geometry", .fbxSubTypeName = "TrimNurbsSurface", .implementation = FbxImplementedBy<FbxTrimNurbsSurface>()},
    {.name = "FbxBoundary", .parent = "FbxGeometry", .fbxTypeName = "Geometry", .fbxSubTypeName = "Boundary", .implementation = FbxImplementedBy<FbxBoundary>()},
    {.name = "FbxProceduralGeometry", .parent = "FbxGeometry", .fbxTypeName = "Geometry", .implementation = FbxImplementedBy<FbxProceduralGeometry>()},
    {.name = "FbxSubDiv", .parent = "FbxGeometry", .fbxTypeName = "Geometry", .fbxSubTypeName = "Subdiv", .implementation = FbxImplementedBy<FbxSubDiv>()},
    {.name = "FbxImplementation", .parent = "FbxObject", .fbxTypeName = "Implementation", .objectNamePrefix = "Implementation::", .implementation = FbxImplementedBy<FbxImplementation>()},
    {.name = "FbxBindingTableBase", .parent = "FbxObject", .implementation = FbxAbstractClass<FbxBindingTableBase>()},
    {.name = "FbxBindingTable", .parent = "FbxBindingTableBase", .fbxTypeName = "BindingTable", .objectNamePrefix = "BindingTable::", .implementation = FbxImplementedBy<FbxBindingTable>()},
    {.name = "FbxBindingOperator", .parent = "FbxBindingTableBase", .fbxTypeName = "BindingOperator", .objectNamePrefix = "BindingOperator::", .implementation = FbxImplementedBy<FbxBindingOperator>()},
    {.name = "FbxTexture", .parent = "FbxObject", .implementation = FbxImplementedBy<FbxTexture>()},
    {.name = "FbxFileTexture", .parent = "FbxTexture", .fbxTypeName = "Texture", .objectNamePrefix = "Texture::", .implementation = FbxImplementedBy<FbxFileTexture>()},
    {.name = "FbxLayeredTexture", .parent = "FbxTexture", .fbxTypeName = "LayeredTexture", .objectNamePrefix = "LayeredTexture::", .implementation = FbxImplementedBy<FbxLayeredTexture>()},
    {.name = "FbxProceduralTexture", .parent = "FbxTexture", .fbxTypeName = "ProceduralTexture", .objectNamePrefix = "ProceduralTexture::", .implementation = FbxImplementedBy<FbxProceduralTexture>()},
    {.name = "FbxSurfaceLambert", .parent = "FbxSurfaceMaterial", .fbxTypeName = "Material", .implementation = FbxImplementedBy<FbxSurfaceLambert>()},
    {.name = "FbxSurfacePhong", .parent = "FbxSurfaceLambert", .fbxTypeName = "Material", .implementation = FbxImplementedBy<FbxSurfacePhong>()},
    {.name = "FbxCameraManipulator", .parent = "FbxObject", .implementation = FbxImplementedBy<FbxCameraManipulator>()},
    {.name = "FbxProcessor", .parent = "FbxObject", .implementation = FbxImplementedBy<FbxProcessor>()},
    {.name = "FbxProcessorXRefCopy", .parent = "FbxProcessor", .implementation = FbxImplementedBy<FbxProcessorXRefCopy>()},
    {.name = "FbxProcessorXRefCopyUserLibrary", .parent = "FbxProcessorXRefCopy", .implementation = FbxImplementedBy<FbxProcessorXRefCopyUserLibrary>()},
    {.name = "FbxProcessorShaderDependency", .parent = "FbxProcessor", .implementation = FbxImplementedBy<FbxProcessorShaderDependency>()},
};
// clang-format on

}  // namespace

const FbxClassRegistry& FbxGetLibraryClasses() {
    static const FbxClassRegistry classes(kClasses);
    return classes;
}

}  // namespace fbxkit
