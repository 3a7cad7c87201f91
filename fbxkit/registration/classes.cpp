#include "fbxkit/registration/classes.h"

#include "fbxkit/animation/anim_eval_classic.h"
#include "fbxkit/object/collection.h"
#include "fbxkit/object/selection_node.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {
namespace {

// Class, parent, type and sub-type in files, prefix of object names, and what makes the objects. Where two
// classes have the same type and sub-type, files mean the first one.
// clang-format off
constexpr FbxClassRow kClasses[] = {
    {"FbxObject", "", "Object", "", "", FbxImplementedBy<FbxObject>()},
    {"FbxThumbnail", "FbxObject", "Thumbnail", "", "Thumbnail::"},
    {"FbxDocumentInfo", "FbxObject", "SceneInfo"},
    {"FbxGeometryWeightedMap", "FbxObject", "GeometryWeightedMap", "", "GeometryWeightedMap::"},
    {"FbxPose", "FbxObject", "Pose", "", "Pose::"},
    {"FbxControlSetPlug", "FbxObject", "ControlSetPlug", "ControlSetPlug", "ControlSetPlug::"},
    {"FbxCharacterPose", "FbxObject", "Pose", "CharacterPose", "Pose::"},
    {"FbxIOSettings", "FbxObject"},
    {"FbxCache", "FbxObject", "Cache", "", "Cache::"},
    {"FbxGlobalSettings", "FbxObject", "GlobalSettings"},
    {"FbxIOBase", "FbxObject"},
    {"FbxEnvironment", "FbxObject", "KFbxEnvironment", "", "KFbxEnvironment::"},
    {"FbxObjectMetaData", "FbxObject", "ObjectMetaData", "ObjectMetaData", "ObjectMetaData::"},
    {"FbxCollection", "FbxObject", "Collection", "", "Collection::", FbxImplementedBy<FbxCollection>()},
    {"FbxCollectionExclusive", "FbxCollection", "CollectionExclusive", "", "CollectionExclusive::"},
    {"FbxDocument", "FbxCollection", "Document", "", "Document::"},
    {"FbxScene", "FbxDocument", "Scene", "", "Scene::"},
    {"FbxLibrary", "FbxDocument"},
    {"FbxContainer", "FbxObject", "Container", "Container", "Container::"},
    {"FbxContainerTemplate", "FbxObject", "Container", "ContainerTemplate"},
    {"FbxSceneReference", "FbxObject", "SceneReference", "SceneReference", "SceneReference::"},
    {"FbxSelectionSet", "FbxCollection", "Collection", "SelectionSet", "SelectionSet::"},
    {"FbxSelectionNode", "FbxObject", "SelectionNode", "", "SelectionNode::", FbxImplementedBy<FbxSelectionNode>()},
    {"FbxDisplayLayer", "FbxCollectionExclusive", "CollectionExclusive", "DisplayLayer", "DisplayLayer::"},
    {"FbxMediaClip", "FbxObject"},
    {"FbxAudioLayer", "FbxCollection", "AudioLayer", "", "AudioLayer::"},
    {"FbxAudio", "FbxMediaClip", "Audio", "Clip", "Audio::"},
    {"FbxAnimStack", "FbxCollection", "AnimationStack", "", "AnimStack::"},
    {"FbxAnimLayer", "FbxCollection", "AnimationLayer", "", "AnimLayer::"},
    {"FbxAnimCurveNode", "FbxObject", "AnimationCurveNode", "", "AnimCurveNode::"},
    {"FbxAnimCurveBase", "FbxObject"},
    {"FbxAnimCurve", "FbxAnimCurveBase", "AnimationCurve", "", "AnimCurve::"},
    {"FbxAnimCurveKFCurve", "FbxAnimCurve", "AnimationCurve"},
    {"FbxAnimEvaluator", "FbxObject", "", "", "AnimEvaluator::", FbxAbstractClass<FbxAnimEvaluator>()},
    {"FbxAnimEvalClassic", "FbxAnimEvaluator", "AnimationEvaluator", "", "", FbxImplementedBy<FbxAnimEvalClassic>()},
    {"FbxImporter", "FbxIOBase"},
    {"FbxExporter", "FbxIOBase"},
    {"FbxCallback", "FbxObject"},
    {"FbxEmbeddedFileCallback", "FbxCallback"},
    {"FbxNode", "FbxObject", "Model", "", "Model::", FbxImplementedBy<FbxNode>()},
    {"FbxGenericNode", "FbxObject", "GenericNode", "GenericNode"},
    {"FbxDeformer", "FbxObject", "Deformer", "", "Deformer::"},
    {"FbxSubDeformer", "FbxObject", "SubDeformer", "", "SubDeformer::"},
    {"FbxConstraint", "FbxObject", "Constraint", "Constraint", "Constraint::"},
    {"FbxVideo", "FbxMediaClip", "Video", "Clip", "Video::"},
    {"FbxSurfaceMaterial", "FbxObject", "Material", "", "Material::"},
    {"FbxNodeAttribute", "FbxObject", "NodeAttribute", "NodeAttribute", "NodeAttribute::", FbxImplementedBy<FbxNodeAttribute>()},
    {"FbxSkin", "FbxDeformer", "Deformer", "Skin"},
    {"FbxBlendShape", "FbxDeformer", "Deformer", "BlendShape"},
    {"FbxVertexCacheDeformer", "FbxDeformer", "Deformer", "VertexCacheDeformer"},
    {"FbxCluster", "FbxSubDeformer", "Deformer", "Cluster"},
    {"FbxBlendShapeChannel", "FbxSubDeformer", "Deformer", "BlendShapeChannel"},
    {"FbxConstraintAim", "FbxConstraint", "Constraint", "Aim"},
    {"FbxConstraintParent", "FbxConstraint", "Constraint", "Parent-Child"},
    {"FbxConstraintPosition", "FbxConstraint", "Constraint", "Position From Positions"},
    {"FbxConstraintRotation", "FbxConstraint", "Constraint", "Rotation From Rotations"},
    {"FbxConstraintScale", "FbxConstraint", "Constraint", "Scale From Scales"},
    {"FbxCharacter", "FbxConstraint", "Constraint", "Character"},
    {"FbxConstraintSingleChainIK", "FbxConstraint", "Constraint", "Single Chain IK"},
    {"FbxConstraintCustom", "FbxConstraint", "Constraint", "Custom"},
    {"FbxCachedEffect", "FbxNodeAttribute"},
    {"FbxLODGroup", "FbxNodeAttribute", "NodeAttribute", "LodGroup"},
    {"FbxNull", "FbxNodeAttribute", "NodeAttribute", "Null"},
    {"FbxMarker", "FbxNodeAttribute"},
    {"FbxCamera", "FbxNodeAttribute", "NodeAttribute", "Camera"},
    {"FbxCameraStereo", "FbxCamera", "NodeAttribute", "CameraStereo"},
    {"FbxCameraSwitcher", "FbxNodeAttribute", "NodeAttribute", "CameraSwitcher"},
    {"FbxLight", "FbxNodeAttribute", "NodeAttribute", "Light"},
    {"FbxSkeleton", "FbxNodeAttribute"},
    {"FbxOpticalReference", "FbxNodeAttribute", "NodeAttribute", "Optical"},
    {"FbxLayerContainer", "FbxNodeAttribute"},
    {"FbxGeometryBase", "FbxLayerContainer", "Geometry", "", "Geometry::"},
    {"FbxShape", "FbxGeometryBase", "Geometry", "Shape"},
    {"FbxGeometry", "FbxGeometryBase"},
    {"FbxMesh", "FbxGeometry", "Geometry", "Mesh"},
    {"FbxPatch", "FbxGeometry", "Geometry", "Patch"},
    {"FbxNurbs", "FbxGeometry", "Geometry", "Nurb"},
    {"FbxNurbsSurface", "FbxGeometry", "Geometry", "NurbsSurface"},
    {"FbxNurbsCurve", "FbxGeometry", "Geometry", "NurbsCurve"},
    {"FbxLine", "FbxGeometry", "Geometry", "Line"},
    {"FbxTrimNurbsSurface", "FbxGeometry", "Geometry", "TrimNurbsSurface"},
    {"FbxBoundary", "FbxGeometry", "Geometry", "Boundary"},
    {"FbxProceduralGeometry", "FbxGeometry", "Geometry"},
    {"FbxSubDiv", "FbxGeometry", "Geometry", "Subdiv"},
    {"FbxImplementation", "FbxObject", "Implementation", "", "Implementation::"},
    {"FbxBindingTableBase", "FbxObject"},
    {"FbxBindingTable", "FbxBindingTableBase", "BindingTable", "", "BindingTable::"},
    {"FbxBindingOperator", "FbxBindingTableBase", "BindingOperator", "", "BindingOperator::"},
    {"FbxTexture", "FbxObject"},
    {"FbxFileTexture", "FbxTexture", "Texture", "", "Texture::"},
    {"FbxLayeredTexture", "FbxTexture", "LayeredTexture", "", "LayeredTexture::"},
    {"FbxProceduralTexture", "FbxTexture", "ProceduralTexture", "", "ProceduralTexture::"},
    {"FbxSurfaceLambert", "FbxSurfaceMaterial", "Material"},
    {"FbxSurfacePhong", "FbxSurfaceLambert", "Material"},
    {"FbxCameraManipulator", "FbxObject"},
    {"FbxProcessor", "FbxObject"},
    {"FbxProcessorXRefCopy", "FbxProcessor"},
    {"FbxProcessorXRefCopyUserLibrary", "FbxProcessorXRefCopy"},
    {"FbxProcessorShaderDependency", "FbxProcessor"},
};
// clang-format on

}  // namespace

const FbxClassRegistry& FbxGetLibraryClasses() {
    static const FbxClassRegistry classes(kClasses);
    return classes;
}

}  // namespace fbxkit
