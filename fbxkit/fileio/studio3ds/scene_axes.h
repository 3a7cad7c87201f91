// From the axes of 3DS files, where Z is up, to those of scenes, where Y is.
#pragma once

#include "fbxkit/fileio/studio3ds/object_records.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

constexpr FbxVec3 Fbx3dsToSceneAxes(const Fbx3dsPoint& point, double scale = 1) {
    return {point.x * scale, point.z * scale, -point.y * scale};
}
constexpr FbxVec3 Fbx3dsToSceneScaling(const Fbx3dsPoint& scaling) {
    return {scaling.x, scaling.z, scaling.y};
}
constexpr FbxVec3 Fbx3dsToSceneColor(const Fbx3dsColor& color) {
    return {color.red, color.green, color.blue};
}

}  // namespace fbxkit
