#pragma once

#include "fbxkit/deformation/deformer.h"

namespace fbxkit {

class FbxBlendShapeChannel;
class FbxGeometry;

/// Moves a geometry towards target shapes. Its channels are its sources, and it is a source of the geometry.
class FbxBlendShape : public FbxDeformer {
    FBX_OBJECT_CLASS(FbxBlendShape, FbxDeformer)
public:
    FbxDeformerType GetDeformerType() const override { return FbxDeformerType::kBlendShape; }

    /// In place of the former geometry. Null only leaves that one.
    bool SetGeometry(FbxGeometry* geometry);
    FbxGeometry* GetGeometry() const;

    bool AddChannel(FbxBlendShapeChannel* channel);
    /// Answers the channel, or null when it isn't one of these.
    FbxBlendShapeChannel* RemoveChannel(FbxBlendShapeChannel* channel);
    void RemoveAllChannels();
    int GetChannelCount() const;
    FbxBlendShapeChannel* GetChannel(int index) const;

    /// The channels are copied, too.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(CloneKind kind, FbxObject* container, FbxCloneMap* cloneMap = nullptr) const override;
};

}  // namespace fbxkit
