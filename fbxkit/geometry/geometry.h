#pragma once

#include "fbxkit/geometry/geometry_base.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

class FbxAnimCurve;
class FbxAnimLayer;
class FbxDeformer;
class FbxResultStatus;
class FbxShape;
enum class FbxDeformerType : std::int32_t;

/// A geometry that nodes show, such as a mesh, and what deforms it: skins, blend shapes and vertex caches.
///
/// The control points are those of the undeformed geometry. For the points at a time, use
/// FbxDeformedPointsEvaluator (deformation/deformed_points.h).
class FbxGeometry : public FbxGeometryBase {
    FBX_OBJECT_CLASS(FbxGeometry, FbxGeometryBase)
public:
    /// A transform that files keep with the geometry; the identity when none was set. It moves no points
    /// here.
    const FbxTransformMatrix& GetPivot() const;
    void SetPivot(const FbxTransformMatrix& matrix) { pivot = MakeOwned<FbxTransformMatrix>(matrix); }
    void CopyPivot(const FbxGeometry& other);

    // Deformers: skins, blend shapes and vertex caches, in the order in which they were added.

    /// Adds a deformer and answers its index among all; -1 when it can't be connected.
    int AddDeformer(FbxDeformer* deformer);
    int GetDeformerCount() const;
    int GetDeformerCount(FbxDeformerType type) const;
    /// A deformer by its index among all; null when there is none.
    FbxDeformer* GetDeformer(int index, FbxResultStatus* status = nullptr) const;
    /// A deformer by its index among those of a type; null when there is none.
    FbxDeformer* GetDeformer(int index, FbxDeformerType type, FbxResultStatus* status = nullptr) const;
    /// Destroys the deformers of this geometry and replaces them by clones of another geometry's.
    void CloneDeformersFrom(const FbxGeometry& other, FbxObject* container = nullptr,
                            FbxCloneMap* cloneMap = nullptr);

    // Blend shapes. A blend shape has channels, and a channel has target shapes.

    /// The target shapes of all channels of all blend shapes.
    std::vector<FbxShape*> CollectShapes() const;
    int GetShapeCount() const;
    /// Adds a target shape, which shows fully at `fullWeight` percent, to a channel. False when there is no
    /// such channel.
    bool AddShape(int blendShapeIndex, int channelIndex, FbxShape* shape, double fullWeight);
    /// The curve that animates the weight of a channel in a layer. Null when there is none, unless `create`
    /// asks for a new one.
    FbxAnimCurve* GetShapeChannel(int blendShapeIndex, int channelIndex, FbxAnimLayer* layer,
                                  bool create = false) const;
    /// Moves the curves of a layer that animate shapes to the channels of these shapes. Older files have such
    /// curves on properties of the node that bear the names of the shapes. The properties stay, for further
    /// layers.
    void ConvertShapeAnimation(FbxAnimLayer* layer);

    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;

protected:
    void CopyContent(const FbxLayerContainer& other) override;

private:
    Owned<FbxTransformMatrix> pivot;
};

}  // namespace fbxkit
