#include "fbxkit/fileio/motion/markers/marker_file.h"

namespace fbxkit {

bool FbxMarkerFile::ReadCount(std::string_view name, std::int32_t& count) {
    return ReadExactWord(name) && ReadExactWord("=") && ReadInt(count) && count >= 0;
}

bool FbxMarkerFile::ReadHeader(FbxMarkerFileHeader& header) {
    Rewind();
    std::int32_t frameCount;
    while (!ReadCount("frames", frameCount)) {
        if (!NextToken()) return false;
    }
    double rate;
    if (!ReadCount("markers", markerCount)) return false;
    if (!ReadExactWord("Hz") || !ReadExactWord("=") || !ReadDouble(rate) || !(rate > 0)) return false;
    header = {.markerCount = markerCount, .frameCount = frameCount, .frameRate = rate};
    return true;
}

bool FbxMarkerFile::ReadNames(Vector<FbxUtf8String>& names, const FbxMarkerFileOptions&) {
    for (std::int32_t i = 1; i <= markerCount; ++i) names.push_back(FbxUtf8StringConcat("Marker", i));
    return true;
}

bool FbxMarkerFile::ReadFrame(Vector<FbxMarkerSample>& samples, const FbxMarkerFileOptions& options) {
    for (std::int32_t i = 0; i < markerCount; ++i) {
        FbxMarkerSample sample;
        if (!NextToken() || !ReadDouble(sample.x) || !ReadDouble(sample.y) || !ReadDouble(sample.z)) {
            return false;
        }
        const bool isZero = sample.x == 0 && sample.y == 0 && sample.z == 0;
        if (isZero && options.isZeroOccluded) sample.occlusion = 1;
        samples.push_back(sample);
    }
    return true;
}

}  // namespace fbxkit
