#pragma once

#include <cstdint>

namespace fbxkit {

/// The kinds of node attributes, as FbxNodeAttribute::GetAttributeType answers them.
enum class FbxNodeAttributeType : std::int32_t {
    kUnknown = 0,
    kNull = 1,
    kMarker = 2,
    kSkeleton = 3,
    kMesh = 4,
    kNurbs = 5,
    kPatch = 6,
    kCamera = 7,
    kCameraStereo = 8,
    kCameraSwitcher = 9,
    kLight = 10,
    kOpticalReference = 11,
    kNurbsCurve = 13,
    kTrimNurbsSurface = 14,
    kBoundary = 15,
    kNurbsSurface = 16,
    kShape = 17,
    kLodGroup = 18,
    kSubDiv = 19,
    kCachedEffect = 20,
    kLine = 21,
};

}  // namespace fbxkit
