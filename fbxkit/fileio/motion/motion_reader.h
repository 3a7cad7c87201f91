#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxAnimLayer;
class FbxScene;

/// What the readers of motion capture have in common: a skeleton or markers, most
/// often below a reference node, and an animation stack named after the file.
class FbxMotionReader : public FbxFormatReader {
public:
    bool OpenPath(std::string_view newPath) override;
    bool ReadDocument(FbxDocument& document) override;

protected:
    using FbxFormatReader::FbxFormatReader;

    virtual bool OpenFile(std::string_view newPath) = 0;
    virtual bool ReadScene(FbxScene& scene) = 0;

    /// Puts the reason into the status: the file is damaged, or of another format. Answers false.
    bool ReportCorruptFile(FbxStatusCode code = kStatusFailure);
    /// The take is named after the file.
    FbxUtf8String GetTakeName(bool keepExtension = true) const;
    /// Adds a node below the scene's root, for the nodes of the file to stand below it.
    FbxNode& CreateReferenceNode(FbxScene& scene, std::string_view name) const;
    /// Joints are found by their names, so each must have one of its own. False, with a notice to the user,
    /// when several nodes at or below this one share a name.
    bool CheckNames(FbxNode& node);

    /// Shows in the settings how many frames the file has and how many of them make a second. A rate that
    /// isn't positive says nothing.
    void TellSettings(std::int32_t frameCount, double frameRate);
    /// When the frames are, as the settings want it.
    struct Timing {
        FbxTimeValue start;
        FbxTimeValue framePeriod;

        /// The times of the first frames, in ticks.
        Vector<std::int64_t> TimesOf(std::size_t frameCount) const;
        /// From the first to the last frame.
        FbxTimeRange SpanOf(std::int32_t frameCount) const {
            return {start, start + framePeriod * std::max(frameCount - 1, 0)};
        }
    };
    /// The frames follow each other at the rate of the settings or, when these state none, at the file's.
    Timing GetTiming(double fileRate = 0) const;

    /// Answers the first layer of the animation stack of that name. What the scene lacks of the two is made.
    static FbxAnimLayer& MakeTake(FbxScene& scene, std::string_view name);

private:
    FbxUtf8String path;
};

}  // namespace fbxkit
