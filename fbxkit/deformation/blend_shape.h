#pragma once

#include "fbxkit/deformation/deformer.h"

namespace fbxkit {

class FbxBlendShapeChannel;
class FbxGeometry;

/// Moves the control points of a geometry towards target shapes:
///
///     auto* blendShape = FbxBlendShape::CreateInContainer(scene, "Face");
///     auto* smile = FbxBlendShapeChannel::CreateInContainer(scene, "Smile");
///     blendShape->SetGeometry(mesh);
///     blendShape->AddChannel(smile);
///     smile->AddTargetShape(shape);          // as many control points as the mesh has
///     smile->DeformPercent().Set(50);        // halfway there
///
/// Channels are sources of the blend shape, and the blend shape is a source of the geometry.
/// FbxDeformedPointsEvaluator computes the deformed points.
class FbxBlendShape : public FbxDeformer {
    FBX_OBJECT_CLASS(FbxBlendShape, FbxDeformer)
public:
    FbxDeformerType GetDeformerType() const override { return FbxDeformerType::kBlendShape; }

    /// Deforms this geometry instead of the former one. Null leaves none and answers false.
    bool SetGeometry(FbxGeometry* geometry);
    FbxGeometry* GetGeometry() const;

    bool AddChannel(FbxBlendShapeChannel* channel);
    /// Disconnects a channel and answers it; null when it isn't one of these.
    FbxBlendShapeChannel* RemoveChannel(FbxBlendShapeChannel* channel);
    void RemoveAllChannels();
    int GetChannelCount() const;
    /// The channel at an index; null outside of them.
    FbxBlendShapeChannel* GetChannel(int index) const;

    /// Takes over the values of another blend shape, and copies of its channels in the place of its own.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;
};

}  // namespace fbxkit
