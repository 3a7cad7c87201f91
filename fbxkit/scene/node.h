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

/// The faces that a viewer leaves out.
enum class FbxNodeCullingMode : std::int32_t { kOff = 0, kCounterClockwise = 1, kClockwise = 2 };

/// An element of the scene tree: a place in space, and what is there.
///
/// Children, attributes and materials are sources of the node, in the order in
/// which they were added. The transform is stated by the properties; the parts
/// that seldom change (pivots, limits, orders) are also kept in the transform
/// data, which is what the node is evaluated with. After writing such
/// properties, call UpdateTransformDataFromProperties.
class FbxNode : public FbxObject {
    FBX_OBJECT_CLASS(FbxNode, FbxObject)
public:
    // The tree. Files can connect nodes into rings and below several parents: to visit a whole tree, use
    // FbxNodeWalk (node_walk.h) instead of recursion.

    FbxNode* GetParentNode() const;
    /// Takes the child away from its former parent.
    bool AddChildNode(FbxNode* child);
    FbxNode* RemoveChildNode(FbxNode* child);
    int GetChildNodeCount(bool recursive = false) const;
    FbxNode* GetChildNodeAt(int index) const;
    /// The first in depth-first order.
    FbxNode* FindChildNodeByName(std::string_view name, bool recursive = true,
                                 bool byInitialName = false) const;

    // Attributes. Most nodes have one; of several, "DefaultAttributeIndex" chooses the one that counts.

    FbxNodeAttribute* GetNodeAttribute() const;
    /// Makes it the only attribute. Answers the former default attribute, disconnected but alive; all
    /// others are destroyed. One that the node has already just becomes the default.
    FbxNodeAttribute* SetNodeAttribute(FbxNodeAttribute* attribute);
    bool AddNodeAttribute(FbxNodeAttribute* attribute, FbxResultStatus* status = nullptr);
    FbxNodeAttribute* RemoveNodeAttribute(FbxNodeAttribute* attribute);
    FbxNodeAttribute* RemoveNodeAttributeByIndex(int index);
    int GetNodeAttributeCount() const;
    FbxNodeAttribute* GetNodeAttributeAt(int index) const;
    /// -1 when the node doesn't have it.
    int GetNodeAttributeIndex(const FbxNodeAttribute* attribute, FbxResultStatus* status = nullptr) const;
    int GetDefaultAttributeIndex() const { return DefaultAttributeIndex().Get(); }
    bool SetDefaultAttributeIndex(int index, FbxResultStatus* status = nullptr);

    // The default attribute when it is of that kind, else null. Callers include the header of the class.

    template <class T = FbxNull>
    T* GetNull() const {
        return DefaultOfType<T>(Type::kNull);
    }
    template <class T = FbxMarker>
    T* GetMarker() const {
        return DefaultOfType<T>(Type::kMarker);
    }
    template <class T = FbxSkeleton>
    T* GetSkeleton() const {
        return DefaultOfType<T>(Type::kSkeleton);
    }
    template <class T = FbxCamera>
    T* GetCamera() const {
        return DefaultOfType<T>(Type::kCamera);
    }
    template <class T = FbxCameraStereo>
    T* GetCameraStereo() const {
        return DefaultOfType<T>(Type::kCameraStereo);
    }
    template <class T = FbxCameraSwitcher>
    T* GetCameraSwitcher() const {
        return DefaultOfType<T>(Type::kCameraSwitcher);
    }
    template <class T = FbxLight>
    T* GetLight() const {
        return DefaultOfType<T>(Type::kLight);
    }
    template <class T = FbxOpticalReference>
    T* GetOpticalReference() const {
        return DefaultOfType<T>(Type::kOpticalReference);
    }
    template <class T = FbxLODGroup>
    T* GetLodGroup() const {
        return DefaultOfType<T>(Type::kLodGroup);
    }
    template <class T = FbxCachedEffect>
    T* GetCachedEffect() const {
        return DefaultOfType<T>(Type::kCachedEffect);
    }
    /// Any kind of geometry but shapes.
    template <class T = FbxGeometry>
    T* GetGeometry() const {
        return AttributeAs<T>(FindDefaultGeometry());
    }

    // The default attribute when it is of that kind, else the first one that is.

    template <class T = FbxMesh>
    T* GetMesh() const {
        return FirstOfType<T>(Type::kMesh);
    }
    template <class T = FbxNurbs>
    T* GetNurbs() const {
        return FirstOfType<T>(Type::kNurbs);
    }
    template <class T = FbxPatch>
    T* GetPatch() const {
        return FirstOfType<T>(Type::kPatch);
    }
    template <class T = FbxNurbsCurve>
    T* GetNurbsCurve() const {
        return FirstOfType<T>(Type::kNurbsCurve);
    }
    template <class T = FbxTrimNurbsSurface>
    T* GetTrimNurbsSurface() const {
        return FirstOfType<T>(Type::kTrimNurbsSurface);
    }
    template <class T = FbxNurbsSurface>
    T* GetNurbsSurface() const {
        return FirstOfType<T>(Type::kNurbsSurface);
    }
    template <class T = FbxSubDiv>
    T* GetSubDiv() const {
        return FirstOfType<T>(Type::kSubDiv);
    }
    template <class T = FbxLine>
    T* GetLine() const {
        return FirstOfType<T>(Type::kLine);
    }

    // Materials. The material elements of the node's geometry refer to them by index.

    /// Answers its index.
    int AddMaterial(FbxSurfaceMaterial* material);
    bool RemoveMaterial(FbxSurfaceMaterial* material);
    void RemoveAllMaterials();
    int GetMaterialCount() const;
    FbxSurfaceMaterial* GetMaterial(int index) const;
    int GetMaterialIndexByName(std::string_view name) const;

    // Transforms at a time. At infinite time they are the static ones. Results last until the node is
    // evaluated again; a transform relative to the parent is made on each call.
    //
    // The node remembers one result, whatever pivot set and target it was made with: `force` makes it anew,
    // and so does everything that moves the node or a node above it. Only the keys of curves and the
    // position of a target can change without notice.

    const FbxTransformMatrix& ComputeGlobalTransformAt(FbxTimeValue time = FbxTimeInfinite,
                                                       FbxNodePivotSetId set = kSourcePivotSet,
                                                       bool applyTarget = false, bool force = false) const;
    FbxTransformMatrix ComputeLocalTransformAt(FbxTimeValue time = FbxTimeInfinite,
                                               FbxNodePivotSetId set = kSourcePivotSet,
                                               bool applyTarget = false, bool force = false) const;
    const FbxVec4& GetLocalTranslationAt(FbxTimeValue time = FbxTimeInfinite,
                                         FbxNodePivotSetId set = kSourcePivotSet, bool applyTarget = false,
                                         bool force = false) const;
    const FbxVec4& GetLocalRotationAt(FbxTimeValue time = FbxTimeInfinite,
                                      FbxNodePivotSetId set = kSourcePivotSet, bool applyTarget = false,
                                      bool force = false) const;
    const FbxVec4& GetLocalScalingAt(FbxTimeValue time = FbxTimeInfinite,
                                     FbxNodePivotSetId set = kSourcePivotSet, bool applyTarget = false,
                                     bool force = false) const;
    /// The scene's, or the manager's when the node is in no scene.
    FbxAnimEvaluator* GetEvaluator() const;
    /// Makes the next query evaluate this node and all below it again.
    void InvalidateTransform() const;

    // Geometry in scene space.

    /// The box around the node's meshes; false when it has none. Without `measure`, the boxes that the meshes
    /// have as properties count.
    bool ComputeBoundingBox(FbxVec4& minimum, FbxVec4& maximum, FbxVec4& centre,
                            FbxTimeValue time = FbxTimeInfinite, bool measure = true) const;
    /// The nearest point where a ray hits the node's triangle meshes; false when it hits none.
    bool ComputeRayIntersection(FbxVec4& point, const FbxVec4& origin, const FbxVec4& direction,
                                bool cullBackFaces = false, FbxTimeValue time = FbxTimeInfinite) const;
    /// The geometric offset: it comes before the node's global transform, and children don't inherit it.
    FbxTransformMatrix GetGeometricTransform(FbxNodePivotSetId set = kSourcePivotSet) const;
    /// From the control points of the node's geometry to the scene: both of them.
    FbxTransformMatrix ComputeGeometryTransformAt(FbxTimeValue time = FbxTimeInfinite) const;

    /// The time from the first to the last key that moves the node, its attribute or anything below, in
    /// one layer of a stack (null: the scene's first). False when there is none.
    bool GetAnimationSpan(FbxTimeRange& span, const FbxAnimStack* stack = nullptr, int layerIndex = 0) const;

    // Transform data.

    const FbxNodeTransformData& GetTransformData() const { return transformData; }
    void UpdateTransformDataFromProperties();
    void UpdatePropertiesFromTransformData();
    /// Only the properties of the source pivot set.
    void UpdatePivotProperties();

    const FbxTransformLimits& GetLimits(FbxTransformKind kind) const { return transformData.GetLimits(kind); }
    void SetLimits(FbxTransformKind kind, const FbxTransformLimits& limits);
    const FbxTransformLimits& GetTranslationLimits() const { return GetLimits(kTranslationKind); }
    const FbxTransformLimits& GetRotationLimits() const { return GetLimits(kRotationKind); }
    const FbxTransformLimits& GetScalingLimits() const { return GetLimits(kScalingKind); }

    void SetInheritType(std::int32_t type) { InheritType().Set(type); }
    std::int32_t GetInheritType() const { return InheritType().Get(); }
    /// Also writes the property. Pre- and post-rotation and rotation order only count while this is on.
    void SetRotationActiveFlag(bool on);
    bool GetRotationActiveFlag() const { return RotationActive().Get(); }

    // Pivot sets.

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
    void SetRotationOrderValue(FbxNodePivotSetId set, std::int32_t order);
    std::int32_t GetPivotSetRotationOrder(FbxNodePivotSetId set) const {
        return transformData.GetPivotSet(set).rotationOrder;
    }
    void SetRotationSpaceForLimitOnly(FbxNodePivotSetId set, bool on);
    bool GetRotationSpaceForLimitOnly(FbxNodePivotSetId set) const {
        return transformData.GetPivotSet(set).rotationSpaceForLimitOnly;
    }
    /// Also writes the property for the source set.
    void SetQuaternionInterpolateMode(FbxNodePivotSetId set, std::int32_t mode);
    std::int32_t GetQuaternionInterpolateMode(FbxNodePivotSetId set) const {
        return transformData.GetPivotSet(set).quaternionInterpolation;
    }
    /// A set that was enabled can't be disabled again.
    void SetPivotSetState(FbxNodePivotSetId set, FbxNodePivotSetState state);
    /// Makes the pivot set equal to the other node's, which costs no memory.
    void TakePivotSet(FbxNodePivotSetId set, const FbxNode& other);
    FbxNodePivotSetState GetPivotSetState(FbxNodePivotSetId set) const { return pivotSetStates[set]; }

    // Inverse kinematics. Each vector is three properties.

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

    // Targets. An aimed node turns its X axis towards another one.

    /// False for null, which clears the target.
    bool SetLookAtTarget(FbxNode* target) { return LookAtProperty().SetReferredObject(target); }
    FbxNode* GetLookAtTarget() const { return LookAtProperty().GetReferredObject<FbxNode>(); }
    /// Where the aimed node's up direction points.
    bool SetUpVectorTarget(FbxNode* target) { return UpVectorProperty().SetReferredObject(target); }
    FbxNode* GetUpVectorTarget() const { return UpVectorProperty().GetReferredObject<FbxNode>(); }
    /// Euler angles that turn the node after it was aimed.
    void SetPostTargetRotation(const FbxVec4& rotation);
    FbxVec4 GetPostTargetRotation() const;
    void SetTargetUpRotation(const FbxVec4& rotation);
    FbxVec4 GetTargetUpRotation() const;

    // Display.

    void SetVisibility(bool visible) { Visibility().Set(visible ? 1.0 : 0.0); }
    bool GetVisibilityValue() const { return Visibility().Get() != 0.0; }
    /// A number from 0 to 5 as files state it; 3 for a new node.
    void SetShadingMode(std::int32_t mode) { shadingMode = mode; }
    std::int32_t GetShadingMode() const { return shadingMode; }
    void SetCullingMode(FbxNodeCullingMode mode) { cullingMode = mode; }
    FbxNodeCullingMode GetCullingMode() const { return cullingMode; }

    // Copies.

    FbxObject& Copy(const FbxObject& other) override;
    /// Clones the node together with its targets and attributes.
    FbxNode* CloneWithTargets() const;

    // For readers and character code.

    /// Models of old files state inherit types that skeletons have to have mended.
    void SetLegacyModel(bool isLegacy) { isLegacyModel = isLegacy; }
    bool IsLegacyModel() const { return isLegacyModel; }
    /// Children that a file names before it defines them. Answers the index.
    int AddPendingChildName(std::string_view name);
    int GetPendingChildNameCount() const;
    const char* GetPendingChildName(int index) const;
    /// Where characters refer to this node (rigging/character_link.h).
    void AddCharacterLink(const FbxNodeCharacterLink& link);
    void RemoveCharacterLink(const FbxNodeCharacterLink& link);
    bool HasCharacterLink(const FbxNodeCharacterLink& link) const;
    int GetCharacterLinkCount() const;

    /// The default attribute's, or "Null".
    const char* GetTypeName() const override;
    FbxStringListT GetTypeFlags() const override;

    // Properties.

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

    using Type = FbxNodeAttributeType;
    template <class T>
    static T* AttributeAs(FbxObject* attribute) {
        return attribute ? attribute->As<T>() : nullptr;
    }
    template <class T>
    T* DefaultOfType(Type type) const {
        return AttributeAs<T>(FindDefaultAttribute(type));
    }
    template <class T>
    T* FirstOfType(Type type) const {
        return AttributeAs<T>(FindAttribute(type));
    }
    FbxObject* FindDefaultAttribute(Type type) const;
    FbxObject* FindAttribute(Type type) const;
    FbxObject* FindDefaultGeometry() const;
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
    std::int32_t shadingMode = 3;
    FbxNodeCullingMode cullingMode = FbxNodeCullingMode::kOff;
    FbxNodePivotSetState pivotSetStates[2] = {FbxNodePivotSetState::kDisabled,
                                              FbxNodePivotSetState::kDisabled};
    bool isLegacyModel = false;
};

}  // namespace fbxkit
