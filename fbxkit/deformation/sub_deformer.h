#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

enum class FbxSubDeformerType : std::int32_t { kGeneric = 0, kCluster = 1, kBlendShapeChannel = 2 };

/// A part of a deformer, and its source.
class FbxSubDeformer : public FbxObject {
    FBX_OBJECT_CLASS(FbxSubDeformer, FbxObject)
public:
    virtual FbxSubDeformerType GetSubDeformerType() const { return FbxSubDeformerType::kGeneric; }
    FbxStringListT GetTypeFlags() const override;

    /// Of older files; only stored.
    void SetMultiLayerFlag(bool on) { multiLayer = on; }
    bool GetMultiLayerFlag() const { return multiLayer; }

private:
    bool multiLayer = false;
};

}  // namespace fbxkit
