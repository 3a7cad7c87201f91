#pragma once

#include <vector>

#include "fbxkit/fileio/studio3ds/motion_records.h"
#include "fbxkit/mathematics/vectors.h"
#include "fbxkit/object/property_ref.h"

namespace fbxkit {

class FbxAnimCurve;
class FbxAnimLayer;

/// Gives properties what their tracks say: the value of the first key, and curves through all of them.
/// Without keys a property gets the other value.
struct Fbx3dsTrackConverter {
    FbxAnimLayer* layer;  // null for no curves
    bool reduceKeys;
    double scale;  // of lengths

    void ConvertPositionTrack(const Fbx3dsTrack<Fbx3dsPoint>& track, FbxPropertyT<FbxVec3> property,
                              const Fbx3dsPoint& otherwise = {}) const;
    void ConvertRotationTrack(const Fbx3dsTrack<Fbx3dsAxisAngle>& track,
                              FbxPropertyT<FbxVec3> property) const;
    void ConvertScaleTrack(const Fbx3dsTrack<Fbx3dsPoint>& track, FbxPropertyT<FbxVec3> property) const;
    void ConvertColorTrack(const Fbx3dsTrack<Fbx3dsColor>& track, FbxPropertyT<FbxVec3> property,
                           const Fbx3dsColor& otherwise) const;
    void ConvertAngleTrack(const Fbx3dsTrack<float>& track, FbxPropertyT<double> property,
                           double otherwise) const;

private:
    template <class Value, class Number, class Convert>
    std::vector<FbxAnimCurve*> ConvertTrack(const Fbx3dsTrack<Value>& track, FbxPropertyT<Number>& property,
                                            const Number& otherwise, const Convert& convert) const;
    void ReduceKeys(const std::vector<FbxAnimCurve*>& curves) const;
};

}  // namespace fbxkit
