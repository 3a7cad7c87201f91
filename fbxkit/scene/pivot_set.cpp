#include "fbxkit/scene/pivot_set.h"

namespace fbxkit {

void FbxNodePivotSet::SetVector(FbxPivotVector which, const FbxVec4& value) {
    const int index = static_cast<int>(which);
    vectors[index] = value;
    const int isNonZero = value.x != 0 || value.y != 0 || value.z != 0;
    nonZero = static_cast<std::uint16_t>((nonZero & ~(1 << index)) | (isNonZero << index));
    if (which == FbxPivotVector::kPreRotation) preRotationMatrix.SetRotationPartEuler(value);
    if (which == FbxPivotVector::kPostRotation) postRotationMatrix.SetRotationPartEuler(value);
}

}  // namespace fbxkit
