#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

enum class FbxDeformerType : std::int32_t { kGeneric = 0, kSkin = 1, kBlendShape = 2, kVertexCache = 3 };

/// What moves the control points of the geometries that it is a source of.
class FbxDeformer : public FbxObject {
    FBX_OBJECT_CLASS(FbxDeformer, FbxObject)
public:
    virtual FbxDeformerType GetDeformerType() const { return FbxDeformerType::kGeneric; }
    FbxStringListT GetTypeFlags() const override;

    /// Of older files; only stored.
    void SetMultiLayerFlag(bool on) { multiLayer = on; }
    bool GetMultiLayerFlag() const { return multiLayer; }

private:
    bool multiLayer = false;
};

}  // namespace fbxkit
