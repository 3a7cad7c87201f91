#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

enum class FbxSubDeformerType : std::int32_t { kGeneric = 0, kCluster = 1, kBlendShapeChannel = 2 };

/// The base of the parts of deformers: clusters and blend shape channels. A part is a source of its deformer.
class FbxSubDeformer : public FbxObject {
    FBX_OBJECT_CLASS(FbxSubDeformer, FbxObject)
public:
    virtual FbxSubDeformerType GetSubDeformerType() const { return FbxSubDeformerType::kGeneric; }
    FbxStringListT GetTypeFlags() const override;

    /// Stores a flag of older files, which has no effect.
    void SetMultiLayerFlag(bool on) { multiLayer = on; }
    bool GetMultiLayerFlag() const { return multiLayer; }

private:
    bool multiLayer = false;
};

}  // namespace fbxkit
