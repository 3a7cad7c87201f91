#pragma once

#include "fbxkit/animation/kf_curve.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

/// An animation curve as an object of a scene. It drives the channels of curve
/// nodes that it is connected to (curve_node.h). All that a curve can do is
/// in kf_curve.h.
class FbxAnimCurve : public FbxObject, public KFCurve {
    FBX_OBJECT_CLASS(FbxAnimCurve, FbxObject)
public:
    FbxObject& Copy(const FbxObject& other) override;
    /// Everything but the name; the keys only if asked to.
    void CopyFrom(const FbxAnimCurve& source, bool withKeys);
    /// Takes over all that the keys of another curve are, in the place of its own.
    void SetKFCurve(KFCurve&& keys) { KFCurve::operator=(std::move(keys)); }
};

}  // namespace fbxkit
