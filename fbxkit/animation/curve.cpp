#include "fbxkit/animation/curve.h"

namespace fbxkit {

FbxObject& FbxAnimCurve::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxObject::Copy(other);
    KFCurve::CopyFrom(static_cast<const FbxAnimCurve&>(other));
    return *this;
}

void FbxAnimCurve::CopyFrom(const FbxAnimCurve& source, bool withKeys) {
    FbxPropertyRef::CopyTree(RootProperty(), source.RootProperty());
    KFCurve::CopyFrom(source, withKeys);
}

}  // namespace fbxkit
