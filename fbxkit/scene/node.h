#pragma once

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/object/object.h"
#include "fbxkit/scene/node_attribute_type.h"
#include "fbxkit/scene/transform_data.h"

namespace fbxkit {

class FbxAnimEvaluator;
class FbxAnimLayer;
class FbxAnimStack;
class FbxCachedEffect;
class FbxCamera;
class FbxCameraStereo;
class FbxCameraSwitcher;
class FbxGeometry;
class FbxLight;
class FbxLine;
class FbxLODGroup;
class FbxMarker;
class FbxMesh;
class FbxNodeAttribute;
class FbxNull;
class FbxNurbs;
class FbxNurbsCurve;
class FbxNurbsSurface;
class FbxOpticalReference;
class FbxPatch;
class FbxResultStatus;
class FbxSkeleton;
class FbxSubDiv;
class FbxSurfaceMaterial;
class FbxTrimNurbsSurface;
struct FbxNodeCharacterLink;
struct FbxNodeTransformState;

/// How a viewer draws a node, by the letter that FBX files have for it. Nothing in this library depends on
/// it.
enum class FbxNodeShadingMode : std::int32_t {
    kUnset = 0,
    kLetterW = 1,  // wire frame
    kLetterF = 2,  // flat
    kLetterY = 3,  // what a new node has
    kLetterT = 4,
    kLetterU = 5
};

/// The polygon faces that a viewer doesn't draw, by the direction in which their corners run on the screen.
enum class FbxNodeCullingMode : std::int32_t { kOff = 0, kCounterClockwise = 1, kClockwise = 2 };

/// An element of the scene tree: a place in space, and what is there (its attributes).
///
///     FbxNode* node = FbxNode::CreateInContainer(&scene, "Crate");
///     node->SetNodeAttribute(FbxMesh::CreateInContainer(&scene, ""));
///     node->LclTranslation().Set({0, 10, 0});
///     scene.GetRootNode()->AddChildNode(node);
///     FbxTransformMatrix toScene = node->ComputeGeometryTransformAt();
///
/// Lengths are in the unit of the scene (FbxGlobalSettings::GetUnitScale), angles in degrees. Matrices use
/// row vectors, and global ones lead from the node straight to the scene.
///
/// Translation, rotation and scaling are properties that can be written and animated at any time. Pivots,
/// limits and orders are properties too, but the node is evaluated with a copy of them, its transform data:
/// after writing such properties, call UpdateTransformDataFromProperties.
class FbxNode : public FbxObject {
    FBX_OBJECT_CLASS(FbxNode, FbxObject)
public:
    // The tree. Children stand in the order in which they were added.
    //
    // Files can connect nodes into rings and below several parents: to visit a whole tree, use FbxNodeWalk
    // (node_walk.h) instead of recursion.

    /// The first parent; null for the root node and for nodes outside the tree.
    FbxNode* GetParentNode() const;
    /// Moves the child here from its former parent. False for null and for the node itself.
    bool AddChildNode(FbxNode* child);
    /// Takes a child out of the tree and answers it. The child stays alive, and a member of its scene.
    FbxNode* RemoveChildNode(FbxNode* child);
    /// With `recursive`, all nodes below this one count, not only its children.
    int GetChildNodeCount(bool recursive = false) const;
    /// Null when there is no child of that index.
    FbxNode* GetChildNodeAt(int index) const;
    /// The first node of that name below this one, in depth-first order; null when there is none. Without
    /// `recursive`, only children count.
    FbxNode* FindChildNodeByName(std::string_view name, bool recursive = true,
                                 bool byInitialName = false) const;

    // Attributes: what the node is. Most nodes have one; of several, the property "DefaultAttributeIndex"
    // chooses the default one.

    /// The default attribute; null when the node has none.
    FbxNodeAttribute* GetNodeAttribute() const;
    /// Makes an attribute the only one. Answers the former default attribute, which stays alive; all others
    /// are destroyed. An attribute that the node has already only becomes the default, and the answer is
    /// null.
    FbxNodeAttribute* SetNodeAttribute(FbxNodeAttribute* attribute);
    /// Adds an attribute behind the present ones. False for null and for one that the node has already.
    bool AddNodeAttribute(FbxNodeAttribute* attribute, FbxResultStatus* status = nullptr);
    /// Both answer the removed attribute, which stays alive; null when the node doesn't have it.
    FbxNodeAttribute* RemoveNodeAttribute(FbxNodeAttribute* attribute);
    FbxNodeAttribute* RemoveNodeAttributeByIndex(int index);
    int GetNodeAttributeCount() const;
    /// Null when there is no attribute of that index.
    FbxNodeAttribute* GetNodeAttributeAt(int index) const;
    /// -1 when the node doesn't have the attribute.
    int GetNodeAttributeIndex(const FbxNodeAttribute* attribute, FbxResultStatus* status = nullptr) const;
    int GetDefaultAttributeIndex() const { return DefaultAttributeIndex().Get(); }
    /// False when there is no attribute of that index.
    bool SetDefaultAttributeIndex(int index, FbxResultStatus* status = nullptr);

    // The default attribute when it is of the class asked for, else null.

    FbxNull* GetNull() const;
    FbxMarker* GetMarker() const;
    FbxSkeleton* GetSkeleton() const;
    FbxCamera* GetCamera() const;
    FbxCameraStereo* GetCameraStereo() const;
    FbxCameraSwitcher* GetCameraSwitcher() const;
    FbxLight* GetLight() const;
    FbxOpticalReference* GetOpticalReference() const;
    FbxLODGroup* GetLodGroup() const;
    FbxCachedEffect* GetCachedEffect() const;
    /// The default attribute when it is a mesh or any other geometry but a shape, else null.
    FbxGeometry* GetGeometry() const;

    // The default attribute when it is of the class asked for, else the first attribute that is. Null when
    // none is.

    FbxMesh* GetMesh() const;
    FbxNurbs* GetNurbs() const;
    FbxPatch* GetPatch() const;
    FbxNurbsCurve* GetNurbsCurve() const;
    FbxTrimNurbsSurface* GetTrimNurbsSurface() const;
    FbxNurbsSurface* GetNurbsSurface() const;
    FbxSubDiv* GetSubDiv() const;
    FbxLine* GetLine() const;

    // Materials. Polygons refer to them by their index here (FbxLayerElementMaterial).

    /// Adds a material behind the present ones and answers its index.
    int AddMaterial(FbxSurfaceMaterial* material);
    /// False when the node doesn't have the material. Further materials move up by one.
    bool RemoveMaterial(FbxSurfaceMaterial* material);
    void RemoveAllMaterials();
    int GetMaterialCount() const;
    /// Null when there is no material of that index.
    FbxSurfaceMaterial* GetMaterial(int index) const;
    /// The first material of that name; -1 when there is none.
    int GetMaterialIndexByName(std::string_view name) const;

    // Transforms at a time, with animation. At infinite time the static values of the properties count.
    //
    // Pivots come from the pivot set `set`. With `applyTarget`, a node that has a look-at target is aimed at
    // that target.
    //
    // The node remembers the result for the time asked for last, whatever pivot set and target went into it,
    // until something moves the node or a node above it. Changes of the animation (keys, curves, muted
    // layers, the current stack) and of a target's position go unnoticed: after them, and after a query with
    // other options, pass `force` or call InvalidateTransform.

    /// From the node to the scene. The reference lasts until the node is evaluated again.
    const FbxTransformMatrix& ComputeGlobalTransformAt(FbxTimeValue time = FbxTimeInfinite,
                                                       FbxNodePivotSetId set = kSourcePivotSet,
                                                       bool applyTarget = false, bool force = false) const;
    /// From the node to its parent, computed on each call.
    FbxTransformMatrix ComputeLocalTransformAt(FbxTimeValue time = FbxTimeInfinite,
                                               FbxNodePivotSetId set = kSourcePivotSet,
                                               bool applyTarget = false, bool force = false) const;
    /// The value of "Lcl Translation", within the limits that are on. Lasts until the node is evaluated
    /// again.
    const FbxVec4& GetLocalTranslationAt(FbxTimeValue time = FbxTimeInfinite,
                                         FbxNodePivotSetId set = kSourcePivotSet, bool applyTarget = false,
                                         bool force = false) const;
    /// The value of "Lcl Rotation" in degrees, within the limits that are on. Lasts until the node is
    /// evaluated again.
    const FbxVec4& GetLocalRotationAt(FbxTimeValue time = FbxTimeInfinite,
                                      FbxNodePivotSetId set = kSourcePivotSet, bool applyTarget = false,
                                      bool force = false) const;
    /// The value of "Lcl Scaling", within the limits that are on. Lasts until the node is evaluated again.
    const FbxVec4& GetLocalScalingAt(FbxTimeValue time = FbxTimeInfinite,
                                     FbxNodePivotSetId set = kSourcePivotSet, bool applyTarget = false,
                                     bool force = false) const;
    /// The evaluator of the node's scene, or the manager's when the node is in no scene.
    FbxAnimEvaluator* GetEvaluator() const;
    /// Makes the next query evaluate this node and all below it again.
    void InvalidateTransform() const;

    // Geometry in the scene.

    /// From the control points of the node's geometry to the scene: the geometric offset, then the node's
    /// global transform.
    FbxTransformMatrix ComputeGeometryTransformAt(FbxTimeValue time = FbxTimeInfinite) const;
    /// The geometric offset alone: it moves the node's own geometry, not its children.
    FbxTransformMatrix GetGeometricTransform(FbxNodePivotSetId set = kSourcePivotSet) const;
    /// The box around the node's meshes in scene space; false when the node has none. With `measure`, the
    /// meshes are measured anew; without, their properties "BBoxMin" and "BBoxMax" are trusted.
    bool ComputeBoundingBox(FbxVec4& minimum, FbxVec4& maximum, FbxVec4& centre,
                            FbxTimeValue time = FbxTimeInfinite, bool measure = true) const;
    /// The nearest point in scene space where a ray hits a mesh of the node; false when it hits none. Only
    /// meshes of triangles count.
    bool ComputeRayIntersection(FbxVec4& point, const FbxVec4& origin, const FbxVec4& direction,
                                bool cullBackFaces = false, FbxTimeValue time = FbxTimeInfinite) const;

    /// The time from the first to the last key that moves the node, its attribute or anything below, in one
    /// layer of a stack. Without a stack, the first one of the scene counts. False when there is no key.
    bool GetAnimationSpan(FbxTimeRange& span, const FbxAnimStack* stack = nullptr, int layerIndex = 0) const;

    // Transform data: pivots, limits and orders, as the node is evaluated with them.

    const FbxNodeTransformData& GetTransformData() const { return transformData; }
    /// Call this after writing properties of pivots, limits or orders: before, they have no effect.
    void UpdateTransformDataFromProperties();
    /// Writes the whole transform data into the properties, which are what other programs see.
    void UpdatePropertiesFromTransformData();
    /// Writes only the source pivot set into its properties, without the geometric offset.
    void UpdatePivotProperties();

    const FbxTransformLimits& GetLimits(FbxTransformKind kind) const { return transformData.GetLimits(kind); }
    /// Changes the transform data, not the properties.
    void SetLimits(FbxTransformKind kind, const FbxTransformLimits& limits);
    const FbxTransformLimits& GetTranslationLimits() const { return GetLimits(kTranslationKind); }
    const FbxTransformLimits& GetRotationLimits() const { return GetLimits(kRotationKind); }
    const FbxTransformLimits& GetScalingLimits() const { return GetLimits(kScalingKind); }

    /// How the node inherits rotation and scaling from its parent: an FbxInheritType.
    void SetInheritType(std::int32_t type) { InheritType().Set(type); }
    std::int32_t GetInheritType() const { return InheritType().Get(); }
    /// Changes both the transform data and the property. While this is off, pre-rotation, post-rotation and
    /// rotation order have no effect.
    void SetRotationActiveFlag(bool on);
    bool GetRotationActiveFlag() const { return RotationActive().Get(); }

    // Pivot sets: the vectors that shape the node's transform (pivot_set.h). These change the transform data,
    // not the properties. Rotations are Euler XYZ in degrees.

    void SetRotationOffsetVector(FbxNodePivotSetId set, const FbxVec4& value) {
        SetPivotVector(set, FbxPivotVector::kRotationOffset, value);
    }
    const FbxVec4& GetRotationOffsetVector(FbxNodePivotSetId set) const {
        return GetPivotVector(set, FbxPivotVector::kRotationOffset);
    }
    void SetRotationPivotVector(FbxNodePivotSetId set, const FbxVec4& value) {
        SetPivotVector(set, FbxPivotVector::kRotationPivot, value);
    }
    const FbxVec4& GetRotationPivotVector(FbxNodePivotSetId set) const {
        return GetPivotVector(set, FbxPivotVector::kRotationPivot);
    }
    void SetPreRotationVector(FbxNodePivotSetId set, const FbxVec4& value) {
        SetPivotVector(set, FbxPivotVector::kPreRotation, value);
    }
    const FbxVec4& GetPreRotationVector(FbxNodePivotSetId set) const {
        return GetPivotVector(set, FbxPivotVector::kPreRotation);
    }
    void SetPostRotationVector(FbxNodePivotSetId set, const FbxVec4& value) {
        SetPivotVector(set, FbxPivotVector::kPostRotation, value);
    }
    const FbxVec4& GetPostRotationVector(FbxNodePivotSetId set) const {
        return GetPivotVector(set, FbxPivotVector::kPostRotation);
    }
    void SetScalingOffsetVector(FbxNodePivotSetId set, const FbxVec4& value) {
        SetPivotVector(set, FbxPivotVector::kScalingOffset, value);
    }
    const FbxVec4& GetScalingOffsetVector(FbxNodePivotSetId set) const {
        return GetPivotVector(set, FbxPivotVector::kScalingOffset);
    }
    void SetScalingPivotVector(FbxNodePivotSetId set, const FbxVec4& value) {
        SetPivotVector(set, FbxPivotVector::kScalingPivot, value);
    }
    const FbxVec4& GetScalingPivotVector(FbxNodePivotSetId set) const {
        return GetPivotVector(set, FbxPivotVector::kScalingPivot);
    }
    void SetGeometricTranslation(FbxNodePivotSetId set, const FbxVec4& value) {
        SetPivotVector(set, FbxPivotVector::kGeometricTranslation, value);
    }
    const FbxVec4& GetGeometricTranslation(FbxNodePivotSetId set) const {
        return GetPivotVector(set, FbxPivotVector::kGeometricTranslation);
    }
    void SetGeometricRotation(FbxNodePivotSetId set, const FbxVec4& value) {
        SetPivotVector(set, FbxPivotVector::kGeometricRotation, value);
    }
    const FbxVec4& GetGeometricRotation(FbxNodePivotSetId set) const {
        return GetPivotVector(set, FbxPivotVector::kGeometricRotation);
    }
    void SetGeometricScaling(FbxNodePivotSetId set, const FbxVec4& value) {
        SetPivotVector(set, FbxPivotVector::kGeometricScaling, value);
    }
    const FbxVec4& GetGeometricScaling(FbxNodePivotSetId set) const {
        return GetPivotVector(set, FbxPivotVector::kGeometricScaling);
    }
    /// The order in which the axes turn: an FbxRotationOrder.
    void SetRotationOrderValue(FbxNodePivotSetId set, std::int32_t order);
    std::int32_t GetPivotSetRotationOrder(FbxNodePivotSetId set) const {
        return transformData.GetPivotSet(set).rotationOrder;
    }
    /// While this is on, pre-rotation, post-rotation and rotation order only count where limits are applied.
    void SetRotationSpaceForLimitOnly(FbxNodePivotSetId set, bool on);
    bool GetRotationSpaceForLimitOnly(FbxNodePivotSetId set) const {
        return transformData.GetPivotSet(set).rotationSpaceForLimitOnly;
    }
    /// How the source set's rotation curves made from now on interpolate: 0 by angle, 1 to 4 as quaternions.
    /// UpdateTransformDataFromProperties hands a mode above 0 to the curves that there are already.
    void SetQuaternionInterpolateMode(FbxNodePivotSetId set, std::int32_t mode);
    std::int32_t GetQuaternionInterpolateMode(FbxNodePivotSetId set) const {
        return transformData.GetPivotSet(set).quaternionInterpolation;
    }
    /// Enables a pivot set. Disabling has no effect.
    void SetPivotSetState(FbxNodePivotSetId set, FbxNodePivotSetState state);
    /// Makes a pivot set equal to that of another node. Both share its memory until one changes.
    void TakePivotSet(FbxNodePivotSetId set, const FbxNode& other);
    FbxNodePivotSetState GetPivotSetState(FbxNodePivotSetId set) const { return pivotSetStates[set]; }

    // Inverse kinematics. The three components of each vector are properties of their own.

    void SetRotationStiffnessVector(const FbxVec4& value) { SetAxes(kRotationStiffnessX, value); }
    FbxVec4 GetRotationStiffnessVector() const { return GetAxes(kRotationStiffnessX); }
    void SetMinDampRangeVector(const FbxVec4& value) { SetAxes(kMinDampRangeX, value); }
    FbxVec4 GetMinDampRangeVector() const { return GetAxes(kMinDampRangeX); }
    void SetMaxDampRangeVector(const FbxVec4& value) { SetAxes(kMaxDampRangeX, value); }
    FbxVec4 GetMaxDampRangeVector() const { return GetAxes(kMaxDampRangeX); }
    void SetMinDampStrengthVector(const FbxVec4& value) { SetAxes(kMinDampStrengthX, value); }
    FbxVec4 GetMinDampStrengthVector() const { return GetAxes(kMinDampStrengthX); }
    void SetMaxDampStrengthVector(const FbxVec4& value) { SetAxes(kMaxDampStrengthX, value); }
    FbxVec4 GetMaxDampStrengthVector() const { return GetAxes(kMaxDampStrengthX); }
    void SetPreferedAngleVector(const FbxVec4& value) { SetAxes(kPreferedAngleX, value); }
    FbxVec4 GetPreferedAngleVector() const { return GetAxes(kPreferedAngleX); }

    // Targets. A node with a look-at target turns its X axis towards that node, where a query asks for it
    // (`applyTarget`).

    /// Null clears the target and answers false.
    bool SetLookAtTarget(FbxNode* target) { return LookAtProperty().SetReferredObject(target); }
    FbxNode* GetLookAtTarget() const { return LookAtProperty().GetReferredObject<FbxNode>(); }
    /// The node that the up direction of an aimed node points to. Null clears it and answers false.
    bool SetUpVectorTarget(FbxNode* target) { return UpVectorProperty().SetReferredObject(target); }
    FbxNode* GetUpVectorTarget() const { return UpVectorProperty().GetReferredObject<FbxNode>(); }
    /// Euler angles in degrees that turn the node further once it is aimed.
    void SetPostTargetRotation(const FbxVec4& rotation);
    FbxVec4 GetPostTargetRotation() const;
    /// Euler angles in degrees that the file has for the up direction of an aimed node. They turn nothing
    /// here.
    void SetTargetUpRotation(const FbxVec4& rotation);
    FbxVec4 GetTargetUpRotation() const;

    // Display.

    void SetVisibility(bool visible) { Visibility().Set(visible ? 1.0 : 0.0); }
    bool GetVisibilityValue() const { return Visibility().Get() != 0.0; }
    void SetShadingMode(FbxNodeShadingMode mode) { shadingMode = mode; }
    FbxNodeShadingMode GetShadingMode() const { return shadingMode; }
    void SetCullingMode(FbxNodeCullingMode mode) { cullingMode = mode; }
    FbxNodeCullingMode GetCullingMode() const { return cullingMode; }

    // Copies.

    /// Takes over properties and transform data of another node, not its children or attributes.
    FbxObject& Copy(const FbxObject& other) override;
    /// A copy of the node that belongs to no scene, with copies of its targets and attributes. Null when the
    /// node can't be cloned.
    FbxNode* CloneWithTargets() const;

    // For readers and character code.

    /// Marks nodes from files so old that the inherit types of their skeletons have to be mended.
    void SetLegacyModel(bool isLegacy) { isLegacyModel = isLegacy; }
    bool IsLegacyModel() const { return isLegacyModel; }
    /// Remembers a child that the file names before defining it. Answers the index of the name.
    int AddPendingChildName(std::string_view name);
    int GetPendingChildNameCount() const;
    const char* GetPendingChildName(int index) const;
    /// Tells the node that a character refers to it, so that the character hears when the node ends
    /// (rigging/character_link.h).
    void AddCharacterLink(const FbxNodeCharacterLink& link);
    void RemoveCharacterLink(const FbxNodeCharacterLink& link);
    bool HasCharacterLink(const FbxNodeCharacterLink& link) const;
    int GetCharacterLinkCount() const;
    /// The link at an index, in the order in which they were added; null when there is none.
    const FbxNodeCharacterLink* GetCharacterLink(int index) const;
    /// The index of a link; -1 when the node doesn't have it.
    int FindCharacterLink(const FbxNodeCharacterLink& link) const;

    /// What files call the kind of the default attribute; "Null" when there is none.
    const char* GetTypeName() const override;
    FbxStringListT GetTypeFlags() const override;

    // Properties. Those with an `axis` have one for each axis: 0 X, 1 Y, 2 Z.

    // clang-format off
    enum PropertyId {
        kQuaternionInterpolate = FbxObject::kPropertyEnd, kRotationOffset, kRotationPivot,
        kScalingOffset, kScalingPivot, kTranslationActive, kTranslationMin, kTranslationMax,
        kTranslationMinX, kTranslationMinY, kTranslationMinZ, kTranslationMaxX, kTranslationMaxY,
        kTranslationMaxZ, kRotationOrder, kRotationSpaceForLimitOnly, kRotationStiffnessX,
        kRotationStiffnessY, kRotationStiffnessZ, kAxisLen, kPreRotation, kPostRotation,
        kRotationActive, kRotationMin, kRotationMax, kRotationMinX, kRotationMinY, kRotationMinZ,
        kRotationMaxX, kRotationMaxY, kRotationMaxZ, kInheritType, kScalingActive, kScalingMin,
        kScalingMax, kScalingMinX, kScalingMinY, kScalingMinZ, kScalingMaxX, kScalingMaxY,
        kScalingMaxZ, kGeometricTranslation, kGeometricRotation, kGeometricScaling, kMinDampRangeX,
        kMinDampRangeY, kMinDampRangeZ, kMaxDampRangeX, kMaxDampRangeY, kMaxDampRangeZ,
        kMinDampStrengthX, kMinDampStrengthY, kMinDampStrengthZ, kMaxDampStrengthX,
        kMaxDampStrengthY, kMaxDampStrengthZ, kPreferedAngleX, kPreferedAngleY, kPreferedAngleZ,
        kLookAtProperty, kUpVectorProperty, kShow, kNegativePercentShapeSupport,
        kDefaultAttributeIndex, kFreeze, kLODBox, kLclTranslation, kLclRotation, kLclScaling,
        kVisibility, kVisibilityInheritance, kPropertyEnd
    };
    // clang-format on

    FbxPropertyT<std::int32_t> QuaternionInterpolate() const {
        return Property<std::int32_t>(kQuaternionInterpolate);
    }
    FbxPropertyT<FbxVec3> RotationOffset() const { return Property<FbxVec3>(kRotationOffset); }
    FbxPropertyT<FbxVec3> RotationPivot() const { return Property<FbxVec3>(kRotationPivot); }
    FbxPropertyT<FbxVec3> ScalingOffset() const { return Property<FbxVec3>(kScalingOffset); }
    FbxPropertyT<FbxVec3> ScalingPivot() const { return Property<FbxVec3>(kScalingPivot); }
    FbxPropertyT<bool> TranslationActive() const { return Property<bool>(kTranslationActive); }
    FbxPropertyT<FbxVec3> TranslationMin() const { return Property<FbxVec3>(kTranslationMin); }
    FbxPropertyT<FbxVec3> TranslationMax() const { return Property<FbxVec3>(kTranslationMax); }
    FbxPropertyT<bool> TranslationMinEnabled(int axis) const {
        return Property<bool>(kTranslationMinX + axis);
    }
    FbxPropertyT<bool> TranslationMaxEnabled(int axis) const {
        return Property<bool>(kTranslationMaxX + axis);
    }
    FbxPropertyT<std::int32_t> RotationOrder() const { return Property<std::int32_t>(kRotationOrder); }
    FbxPropertyT<bool> RotationSpaceForLimitOnly() const {
        return Property<bool>(kRotationSpaceForLimitOnly);
    }
    FbxPropertyT<double> RotationStiffness(int axis) const {
        return Property<double>(kRotationStiffnessX + axis);
    }
    FbxPropertyT<double> AxisLen() const { return Property<double>(kAxisLen); }
    FbxPropertyT<FbxVec3> PreRotation() const { return Property<FbxVec3>(kPreRotation); }
    FbxPropertyT<FbxVec3> PostRotation() const { return Property<FbxVec3>(kPostRotation); }
    FbxPropertyT<bool> RotationActive() const { return Property<bool>(kRotationActive); }
    FbxPropertyT<FbxVec3> RotationMin() const { return Property<FbxVec3>(kRotationMin); }
    FbxPropertyT<FbxVec3> RotationMax() const { return Property<FbxVec3>(kRotationMax); }
    FbxPropertyT<bool> RotationMinEnabled(int axis) const { return Property<bool>(kRotationMinX + axis); }
    FbxPropertyT<bool> RotationMaxEnabled(int axis) const { return Property<bool>(kRotationMaxX + axis); }
    FbxPropertyT<std::int32_t> InheritType() const { return Property<std::int32_t>(kInheritType); }
    FbxPropertyT<bool> ScalingActive() const { return Property<bool>(kScalingActive); }
    FbxPropertyT<FbxVec3> ScalingMin() const { return Property<FbxVec3>(kScalingMin); }
    FbxPropertyT<FbxVec3> ScalingMax() const { return Property<FbxVec3>(kScalingMax); }
    FbxPropertyT<bool> ScalingMinEnabled(int axis) const { return Property<bool>(kScalingMinX + axis); }
    FbxPropertyT<bool> ScalingMaxEnabled(int axis) const { return Property<bool>(kScalingMaxX + axis); }
    FbxPropertyT<FbxVec3> GeometricTranslation() const { return Property<FbxVec3>(kGeometricTranslation); }
    FbxPropertyT<FbxVec3> GeometricRotation() const { return Property<FbxVec3>(kGeometricRotation); }
    FbxPropertyT<FbxVec3> GeometricScaling() const { return Property<FbxVec3>(kGeometricScaling); }
    FbxPropertyT<double> MinDampRange(int axis) const { return Property<double>(kMinDampRangeX + axis); }
    FbxPropertyT<double> MaxDampRange(int axis) const { return Property<double>(kMaxDampRangeX + axis); }
    FbxPropertyT<double> MinDampStrength(int axis) const {
        return Property<double>(kMinDampStrengthX + axis);
    }
    FbxPropertyT<double> MaxDampStrength(int axis) const {
        return Property<double>(kMaxDampStrengthX + axis);
    }
    FbxPropertyT<double> PreferedAngle(int axis) const { return Property<double>(kPreferedAngleX + axis); }
    FbxPropertyRef LookAtProperty() const { return Property(kLookAtProperty); }
    FbxPropertyRef UpVectorProperty() const { return Property(kUpVectorProperty); }
    FbxPropertyT<bool> Show() const { return Property<bool>(kShow); }
    FbxPropertyT<bool> NegativePercentShapeSupport() const {
        return Property<bool>(kNegativePercentShapeSupport);
    }
    FbxPropertyT<std::int32_t> DefaultAttributeIndex() const {
        return Property<std::int32_t>(kDefaultAttributeIndex);
    }
    FbxPropertyT<bool> Freeze() const { return Property<bool>(kFreeze); }
    FbxPropertyT<bool> LODBox() const { return Property<bool>(kLODBox); }
    FbxPropertyT<FbxVec3> LclTranslation() const { return Property<FbxVec3>(kLclTranslation); }
    FbxPropertyT<FbxVec3> LclRotation() const { return Property<FbxVec3>(kLclRotation); }
    FbxPropertyT<FbxVec3> LclScaling() const { return Property<FbxVec3>(kLclScaling); }
    FbxPropertyT<double> Visibility() const { return Property<double>(kVisibility); }
    FbxPropertyT<bool> VisibilityInheritance() const { return Property<bool>(kVisibilityInheritance); }

protected:
    FbxNode(FbxObjectContext& context, std::string_view name);
    ~FbxNode() override;
    void Construct(FbxObject* prototype) override;
    void ConstructProperties(FbxPropertyTable& table) override;
    void Destruct(bool recursive) override;
    bool PropertyNotify(PropertyEvent event, FbxPropertyRef property) override;
    bool ConnectNotify(const FbxConnectEvent& event) override;

private:
    friend class FbxAnimEvalClassic;
    /// Only what can move the node.
    static constexpr unsigned kNotices = FbxPropertyTable::kSet | FbxPropertyTable::kAfterDisconnect;
    struct Details;

    void UpdatePivotSetsFromProperties();
    void UpdateLimitsFromProperties();
    void SetPivotVector(FbxNodePivotSetId set, FbxPivotVector which, const FbxVec4& value);
    const FbxVec4& GetPivotVector(FbxNodePivotSetId set, FbxPivotVector which) const {
        return transformData.GetPivotSet(set).GetVector(which);
    }
    void SetAxes(int firstProperty, const FbxVec4& values);
    FbxVec4 GetAxes(int firstProperty) const;
    Details& MakeDetails();

    FbxNodeTransformData transformData;
    mutable Owned<FbxNodeTransformState> transformState;  // made when the node is first evaluated
    Owned<Details> details;                               // what few nodes have
    FbxNodeShadingMode shadingMode = FbxNodeShadingMode::kLetterY;
    FbxNodeCullingMode cullingMode = FbxNodeCullingMode::kOff;
    FbxNodePivotSetState pivotSetStates[2] = {FbxNodePivotSetState::kDisabled,
                                              FbxNodePivotSetState::kDisabled};
    bool isLegacyModel = false;
};

}  // namespace fbxkit
