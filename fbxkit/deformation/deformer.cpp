// What files call deformers and their parts.
#include "fbxkit/deformation/deformer.h"

#include "fbxkit/deformation/sub_deformer.h"

namespace fbxkit {

FbxStringListT FbxDeformer::GetTypeFlags() const {
    FbxStringListT flags;
    if (GetDeformerType() != FbxDeformerType::kGeneric) flags.Append("Deformer");
    return flags;
}

FbxStringListT FbxSubDeformer::GetTypeFlags() const {
    FbxStringListT flags;
    if (GetSubDeformerType() != FbxSubDeformerType::kGeneric) flags.Append("SubDeformer");
    return flags;
}

}  // namespace fbxkit
