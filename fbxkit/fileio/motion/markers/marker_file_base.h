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

/// Where a marker was in a frame.
struct FbxMarkerSample {
    double x = 0;
    double y = 0;
    double z = 0;
    double occlusion = 0;  // 1 when no camera saw the marker
};

/// Settings that change what a file means.
struct FbxMarkerFileOptions {
    bool hasActorPrefix = true;
    bool isZeroOccluded = true;
    int upAxis = 3;  // 2 for Y, 3 for Z
};

/// A file with the paths of optical markers, frame by frame. The operations are called in the order in which
/// they stand here; each call of ReadHeader starts over. All answer false when the file is damaged.
class FbxMarkerFileBase {
public:
    virtual ~FbxMarkerFileBase() = default;

    virtual bool Open(std::string_view path) = 0;
    virtual bool ReadHeader(FbxMarkerFileHeader& header) = 0;
    /// Appends a name for each marker.
    virtual bool ReadNames(Vector<FbxUtf8String>& names, const FbxMarkerFileOptions& options) = 0;
    /// Appends the samples of the next frame, in the order of the names. A frame may have fewer or more
    /// samples than there are names. Coordinates that are no numbers stand for markers that weren't seen.
    virtual bool ReadFrame(Vector<FbxMarkerSample>& samples, const FbxMarkerFileOptions& options) = 0;
    /// Whether ReadFrame failed because a file that may have fewer frames than its header states has no more.
    virtual bool IsBehindLastFrame() const { return false; }
};

}  // namespace fbxkit
