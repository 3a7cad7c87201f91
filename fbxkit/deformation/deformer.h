#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

enum class FbxDeformerType : std::int32_t { kGeneric = 0, kSkin = 1, kBlendShape = 2, kVertexCache = 3 };

/// The base of all that moves the control points of geometries: a deformer is a source of the geometries that
/// it deforms (FbxGeometry::AddDeformer).
class FbxDeformer : public FbxObject {
    FBX_OBJECT_CLASS(FbxDeformer, FbxObject)
public:
    virtual FbxDeformerType GetDeformerType() const { return FbxDeformerType::kGeneric; }
    FbxStringListT GetTypeFlags() const override;

    /// Stores a flag of older files, which has no effect.
    void SetMultiLayerFlag(bool on) { multiLayer = on; }
    bool GetMultiLayerFlag() const { return multiLayer; }

private:
    bool multiLayer = false;
};

}  // namespace fbxkit
