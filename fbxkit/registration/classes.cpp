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

// Class, parent, type and sub-type in files, prefix of object names, and what makes the objects. Where two
// classes have the same type and sub-type, files mean the first one.
// clang-format off
constexpr FbxClassRow kClasses[] = {
    {"FbxObject", "", "Object", "", "", FbxImplementedBy<FbxObject>()},
    {"FbxThumbnail", "FbxObject", "Thumbnail", "", "Thumbnail::", FbxImplementedBy<FbxThumbnail>()},
    {"FbxDocumentInfo", "FbxObject", "SceneInfo", "", "", FbxImplementedBy<FbxDocumentInfo>()},
    {"FbxGeometryWeightedMap", "FbxObject", "GeometryWeightedMap", "", "GeometryWeightedMap::", FbxImplementedBy<FbxGeometryWeightedMap>()},
    {"FbxPose", "FbxObject", "Pose", "", "Pose::", FbxImplementedBy<FbxPose>()},
    {"FbxControlSetPlug", "FbxObject", "ControlSetPlug", "ControlSetPlug", "ControlSetPlug::", FbxImplementedBy<FbxControlSetPlug>()},
    {"FbxCharacterPose", "FbxObject", "Pose", "CharacterPose", "Pose::", FbxImplementedBy<FbxCharacterPose>()},
    {"FbxIOSettings", "FbxObject", "", "", "", FbxImplementedBy<FbxIOSettings>()},
    {"FbxCache", "FbxObject", "Cache", "", "Cache::", FbxImplementedBy<FbxCache>()},
    {"FbxGlobalSettings", "FbxObject", "GlobalSettings", "", "", FbxImplementedBy<FbxGlobalSettings>()},
    {"FbxIOBase", "FbxObject", "", "", "", FbxAbstractClass<FbxIOBase>()},
    {"FbxEnvironment", "FbxObject", "KFbxEnvironment", "", "KFbxEnvironment::", FbxImplementedBy<FbxEnvironment>()},
    {"FbxObjectMetaData", "FbxObject", "ObjectMetaData", "ObjectMetaData", "ObjectMetaData::", FbxImplementedBy<FbxObjectMetaData>()},
    {"FbxCollection", "FbxObject", "Collection", "", "Collection::", FbxImplementedBy<FbxCollection>()},
    {"FbxCollectionExclusive", "FbxCollection", "CollectionExclusive", "", "CollectionExclusive::", FbxImplementedBy<FbxCollectionExclusive>()},
    {"FbxDocument", "FbxCollection", "Document", "", "Document::", FbxImplementedBy<FbxDocument>()},
    {"FbxScene", "FbxDocument", "Scene", "", "Scene::", FbxImplementedBy<FbxScene>()},
    {"FbxLibrary", "FbxDocument", "", "", "", FbxImplementedBy<FbxLibrary>()},
    {"FbxContainer", "FbxObject", "Container", "Container", "Container::", FbxImplementedBy<FbxContainer>()},
    {"FbxContainerTemplate", "FbxObject", "Container", "ContainerTemplate", "", FbxImplementedBy<FbxContainerTemplate>()},
    {"FbxSceneReference", "FbxObject", "SceneReference", "SceneReference", "SceneReference::", FbxImplementedBy<FbxSceneReference>()},
    {"FbxSelectionSet", "FbxCollection", "Collection", "SelectionSet", "SelectionSet::", FbxImplementedBy<FbxSelectionSet>()},
    {"FbxSelectionNode", "FbxObject", "SelectionNode", "", "SelectionNode::", FbxImplementedBy<FbxSelectionNode>()},
    {"FbxDisplayLayer", "FbxCollectionExclusive", "CollectionExclusive", "DisplayLayer", "DisplayLayer::", FbxImplementedBy<FbxDisplayLayer>()},
    {"FbxMediaClip", "FbxObject", "", "", "", FbxAbstractClass<FbxMediaClip>()},
    {"FbxAudioLayer", "FbxCollection", "AudioLayer", "", "AudioLayer::", FbxImplementedBy<FbxAudioLayer>()},
    {"FbxAudio", "FbxMediaClip", "Audio", "Clip", "Audio::", FbxImplementedBy<FbxAudio>()},
    {"FbxAnimStack", "FbxCollection", "AnimationStack", "", "AnimStack::", FbxImplementedBy<FbxAnimStack>()},
    {"FbxAnimLayer", "FbxCollection", "AnimationLayer", "", "AnimLayer::", FbxImplementedBy<FbxAnimLayer>()},
    {"FbxAnimCurveNode", "FbxObject", "AnimationCurveNode", "", "AnimCurveNode::", FbxImplementedBy<FbxAnimCurveNode>()},
    {"FbxAnimCurveBase", "FbxObject"},
    {"FbxAnimCurve", "FbxAnimCurveBase", "AnimationCurve", "", "AnimCurve::", FbxImplementedBy<FbxAnimCurve>()},
    {"FbxAnimCurveKFCurve", "FbxAnimCurve", "AnimationCurve", "", "", {.allocate = &FbxObjectClass<FbxAnimCurve>::Allocate}},
    {"FbxAnimEvaluator", "FbxObject", "", "", "AnimEvaluator::", FbxAbstractClass<FbxAnimEvaluator>()},
    {"FbxAnimEvalClassic", "FbxAnimEvaluator", "AnimationEvaluator", "", "", FbxImplementedBy<FbxAnimEvalClassic>()},
    {"FbxImporter", "FbxIOBase", "", "", "", FbxImplementedBy<FbxImporter>()},
    {"FbxExporter", "FbxIOBase"},
    {"FbxCallback", "FbxObject", "", "", "", FbxAbstractClass<FbxCallback>()},
    {"FbxEmbeddedFileCallback", "FbxCallback", "", "", "", FbxImplementedBy<FbxEmbeddedFileCallback>()},
    {"FbxNode", "FbxObject", "Model", "", "Model::", FbxImplementedBy<FbxNode>()},
    {"FbxGenericNode", "FbxObject", "GenericNode", "GenericNode", "", FbxImplementedBy<FbxGenericNode>()},
    {"FbxDeformer", "FbxObject", "Deformer", "", "Deformer::", FbxImplementedBy<FbxDeformer>()},
    {"FbxSubDeformer", "FbxObject", "SubDeformer", "", "SubDeformer::", FbxImplementedBy<FbxSubDeformer>()},
    {"FbxConstraint", "FbxObject", "Constraint", "Constraint", "Constraint::", FbxImplementedBy<FbxConstraint>()},
    {"FbxVideo", "FbxMediaClip", "Video", "Clip", "Video::", FbxImplementedBy<FbxVideo>()},
    {"FbxSurfaceMaterial", "FbxObject", "Material", "", "Material::", FbxImplementedBy<FbxSurfaceMaterial>()},
    {"FbxNodeAttribute", "FbxObject", "NodeAttribute", "NodeAttribute", "NodeAttribute::", FbxImplementedBy<FbxNodeAttribute>()},
    {"FbxSkin", "FbxDeformer", "Deformer", "Skin", "", FbxImplementedBy<FbxSkin>()},
    {"FbxBlendShape", "FbxDeformer", "Deformer", "BlendShape", "", FbxImplementedBy<FbxBlendShape>()},
    {"FbxVertexCacheDeformer", "FbxDeformer", "Deformer", "VertexCacheDeformer", "", FbxImplementedBy<FbxVertexCacheDeformer>()},
    {"FbxCluster", "FbxSubDeformer", "Deformer", "Cluster", "", FbxImplementedBy<FbxCluster>()},
    {"FbxBlendShapeChannel", "FbxSubDeformer", "Deformer", "BlendShapeChannel", "", FbxImplementedBy<FbxBlendShapeChannel>()},
    {"FbxConstraintAim", "FbxConstraint", "Constraint", "Aim", "", FbxImplementedBy<FbxConstraintAim>()},
    {"FbxConstraintParent", "FbxConstraint", "Constraint", "Parent-Child", "", FbxImplementedBy<FbxConstraintParent>()},
    {"FbxConstraintPosition", "FbxConstraint", "Constraint", "Position From Positions", "", FbxImplementedBy<FbxConstraintPosition>()},
    {"FbxConstraintRotation", "FbxConstraint", "Constraint", "Rotation From Rotations", "", FbxImplementedBy<FbxConstraintRotation>()},
    {"FbxConstraintScale", "FbxConstraint", "Constraint", "Scale From Scales", "", FbxImplementedBy<FbxConstraintScale>()},
    {"FbxCharacter", "FbxConstraint", "Constraint", "Character", "", FbxImplementedBy<FbxCharacter>()},
    {"FbxConstraintSingleChainIK", "FbxConstraint", "Constraint", "Single Chain IK", "", FbxImplementedBy<FbxConstraintSingleChainIK>()},
    {"FbxConstraintCustom", "FbxConstraint", "Constraint", "Custom", "", FbxImplementedBy<FbxConstraintCustom>()},
    {"FbxCachedEffect", "FbxNodeAttribute", "", "", "", FbxImplementedBy<FbxCachedEffect>()},
    {"FbxLODGroup", "FbxNodeAttribute", "NodeAttribute", "LodGroup", "", FbxImplementedBy<FbxLODGroup>()},
    {"FbxNull", "FbxNodeAttribute", "NodeAttribute", "Null", "", FbxImplementedBy<FbxNull>()},
    {"FbxMarker", "FbxNodeAttribute", "", "", "", FbxImplementedBy<FbxMarker>()},
    {"FbxCamera", "FbxNodeAttribute", "NodeAttribute", "Camera", "", FbxImplementedBy<FbxCamera>()},
    {"FbxCameraStereo", "FbxCamera", "NodeAttribute", "CameraStereo", "", FbxImplementedBy<FbxCameraStereo>()},
    {"FbxCameraSwitcher", "FbxNodeAttribute", "NodeAttribute", "CameraSwitcher", "", FbxImplementedBy<FbxCameraSwitcher>()},
    {"FbxLight", "FbxNodeAttribute", "NodeAttribute", "Light", "", FbxImplementedBy<FbxLight>()},
    {"FbxSkeleton", "FbxNodeAttribute", "", "", "", FbxImplementedBy<FbxSkeleton>()},
    {"FbxOpticalReference", "FbxNodeAttribute", "NodeAttribute", "Optical", "", FbxImplementedBy<FbxOpticalReference>()},
    {"FbxLayerContainer", "FbxNodeAttribute", "", "", "", FbxImplementedBy<FbxLayerContainer>()},
    {"FbxGeometryBase", "FbxLayerContainer", "Geometry", "", "Geometry::", FbxImplementedBy<FbxGeometryBase>()},
    {"FbxShape", "FbxGeometryBase", "Geometry", "Shape", "", FbxImplementedBy<FbxShape>()},
    {"FbxGeometry", "FbxGeometryBase", "", "", "", FbxImplementedBy<FbxGeometry>()},
    {"FbxMesh", "FbxGeometry", "Geometry", "Mesh", "", FbxImplementedBy<FbxMesh>()},
    {"FbxPatch", "FbxGeometry", "Geometry", "Patch", "", FbxImplementedBy<FbxPatch>()},
    {"FbxNurbs", "FbxGeometry", "Geometry", "Nurb", "", FbxImplementedBy<FbxNurbs>()},
    {"FbxNurbsSurface", "FbxGeometry", "Geometry", "NurbsSurface", "", FbxImplementedBy<FbxNurbsSurface>()},
    {"FbxNurbsCurve", "FbxGeometry", "Geometry", "NurbsCurve", "", FbxImplementedBy<FbxNurbsCurve>()},
    {"FbxLine", "FbxGeometry", "Geometry", "Line", "", FbxImplementedBy<FbxLine>()},
    {"FbxTrimNurbsSurface", "FbxGeometry", "Geometry", "TrimNurbsSurface", "", FbxImplementedBy<FbxTrimNurbsSurface>()},
    {"FbxBoundary", "FbxGeometry", "Geometry", "Boundary", "", FbxImplementedBy<FbxBoundary>()},
    {"FbxProceduralGeometry", "FbxGeometry", "Geometry", "", "", FbxImplementedBy<FbxProceduralGeometry>()},
    {"FbxSubDiv", "FbxGeometry", "Geometry", "Subdiv", "", FbxImplementedBy<FbxSubDiv>()},
    {"FbxImplementation", "FbxObject", "Implementation", "", "Implementation::", FbxImplementedBy<FbxImplementation>()},
    {"FbxBindingTableBase", "FbxObject", "", "", "", FbxAbstractClass<FbxBindingTableBase>()},
    {"FbxBindingTable", "FbxBindingTableBase", "BindingTable", "", "BindingTable::", FbxImplementedBy<FbxBindingTable>()},
    {"FbxBindingOperator", "FbxBindingTableBase", "BindingOperator", "", "BindingOperator::", FbxImplementedBy<FbxBindingOperator>()},
    {"FbxTexture", "FbxObject", "", "", "", FbxImplementedBy<FbxTexture>()},
    {"FbxFileTexture", "FbxTexture", "Texture", "", "Texture::", FbxImplementedBy<FbxFileTexture>()},
    {"FbxLayeredTexture", "FbxTexture", "LayeredTexture", "", "LayeredTexture::", FbxImplementedBy<FbxLayeredTexture>()},
    {"FbxProceduralTexture", "FbxTexture", "ProceduralTexture", "", "ProceduralTexture::", FbxImplementedBy<FbxProceduralTexture>()},
    {"FbxSurfaceLambert", "FbxSurfaceMaterial", "Material", "", "", FbxImplementedBy<FbxSurfaceLambert>()},
    {"FbxSurfacePhong", "FbxSurfaceLambert", "Material", "", "", FbxImplementedBy<FbxSurfacePhong>()},
    {"FbxCameraManipulator", "FbxObject", "", "", "", FbxImplementedBy<FbxCameraManipulator>()},
    {"FbxProcessor", "FbxObject", "", "", "", FbxImplementedBy<FbxProcessor>()},
    {"FbxProcessorXRefCopy", "FbxProcessor", "", "", "", FbxImplementedBy<FbxProcessorXRefCopy>()},
    {"FbxProcessorXRefCopyUserLibrary", "FbxProcessorXRefCopy", "", "", "", FbxImplementedBy<FbxProcessorXRefCopyUserLibrary>()},
    {"FbxProcessorShaderDependency", "FbxProcessor", "", "", "", FbxImplementedBy<FbxProcessorShaderDependency>()},
};
// clang-format on

}  // namespace

const FbxClassRegistry& FbxGetLibraryClasses() {
    static const FbxClassRegistry classes(kClasses);
    return classes;
}

}  // namespace fbxkit
