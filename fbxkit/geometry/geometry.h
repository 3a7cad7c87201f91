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

/// A geometry that nodes show, with what deforms it: skins, blend shapes and vertex caches are its sources.
class FbxGeometry : public FbxGeometryBase {
    FBX_OBJECT_CLASS(FbxGeometry, FbxGeometryBase)
public:
    /// The identity when none was set.
    const FbxTransformMatrix& GetPivot() const;
    void SetPivot(const FbxTransformMatrix& matrix) { pivot = MakeOwned<FbxTransformMatrix>(matrix); }
    void CopyPivot(const FbxGeometry& other);

    // Deformers: all, or those of a type.

    /// Answers its index among all; -1 when it can't be connected.
    int AddDeformer(FbxDeformer* deformer);
    int GetDeformerCount() const;
    int GetDeformerCount(FbxDeformerType type) const;
    FbxDeformer* GetDeformer(int index, FbxResultStatus* status = nullptr) const;
    FbxDeformer* GetDeformer(int index, FbxDeformerType type, FbxResultStatus* status = nullptr) const;
    /// In place of its own deformers the geometry gets clones of the other's.
    void CloneDeformersFrom(const FbxGeometry& other, FbxObject* container = nullptr,
                            FbxCloneMap* cloneMap = nullptr);

    // Blend shapes.

    /// The target shapes of all channels.
    std::vector<FbxShape*> CollectShapes() const;
    int GetShapeCount() const;
    /// False when there is no such channel.
    bool AddShape(int blendShapeIndex, int channelIndex, FbxShape* shape, double fullWeight);
    /// The curve that moves the channel in a layer; null when there is none and none is to be made.
    FbxAnimCurve* GetShapeChannel(int blendShapeIndex, int channelIndex, FbxAnimLayer* layer,
                                  bool create = false) const;
    /// Older files animate a shape by a property of the node that has the shape's name. This gives the curves
    /// to the channels; the properties stay for further layers.
    void ConvertShapeAnimation(FbxAnimLayer* layer);

    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;

protected:
    void CopyContent(const FbxLayerContainer& other) override;

private:
    Owned<FbxTransformMatrix> pivot;
};

}  // namespace fbxkit
