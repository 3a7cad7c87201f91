#pragma once

#include "fbxkit/animation/kf_curve.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

/// An animation curve as an object of a scene. It drives the channels of curve nodes that it is a source of
/// (curve_node.h). Its keys and values are those of a KFCurve (kf_curve.h).
class FbxAnimCurve : public FbxObject, public KFCurve {
    FBX_OBJECT_CLASS(FbxAnimCurve, FbxObject)
public:
    FbxObject& Copy(const FbxObject& other) override;
    /// Takes over everything but the name from another curve; the keys only with `withKeys`.
    void CopyFrom(const FbxAnimCurve& source, bool withKeys);
    /// Replaces keys, default value and extrapolation by those of another curve.
    void SetKFCurve(KFCurve&& keys) { KFCurve::operator=(std::move(keys)); }
};

}  // namespace fbxkit
