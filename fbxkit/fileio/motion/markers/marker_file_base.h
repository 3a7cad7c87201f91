#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

struct FbxMarkerFileHeader {
    std::int32_t markerCount = 0;
    std::int32_t frameCount = 0;
    double frameRate = 0;
    FbxTimeValue start = {};
    double scale = 1;  // centimetres in the unit of the samples
};

/// A marker in a frame.
struct FbxMarkerSample {
    double x = 0;
    double y = 0;
    double z = 0;
    /// 1 when no camera saw it.
    double occlusion = 0;
};

/// Settings that change what a file means.
struct FbxMarkerFileOptions {
    bool hasActorPrefix = true;
    bool isZeroOccluded = true;
    /// 3 for Z.
    int upAxis = 3;
};

/// A file with the paths of optical markers, frame by frame. It is read in the order of the operations, and
/// from the header on as often as wanted.
class FbxMarkerFileBase {
public:
    virtual ~FbxMarkerFileBase() = default;

    virtual bool Open(std::string_view path) = 0;
    virtual bool ReadHeader(FbxMarkerFileHeader& header) = 0;
    /// Appends one for each marker.
    virtual bool ReadNames(Vector<FbxUtf8String>& names, const FbxMarkerFileOptions& options) = 0;
    /// Appends the samples of the next frame, in the order of the names. A frame may have fewer or more of
    /// them. Coordinates that are no numbers stand for markers that weren't seen.
    virtual bool ReadFrame(Vector<FbxMarkerSample>& samples, const FbxMarkerFileOptions& options) = 0;
};

}  // namespace fbxkit
