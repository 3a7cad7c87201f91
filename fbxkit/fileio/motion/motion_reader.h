#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/fileio/motion/motion_scene.h"
#include "fbxkit/fileio/motion/motion_text_file.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxAnimLayer;
class FbxScene;

/// What the readers of motion capture have in common: a skeleton or markers, most often below a reference
/// node, and an animation stack named after the file.
class FbxMotionReader : public FbxFormatReader {
public:
    void OpenPath(std::string_view newPath) override;

protected:
    using FbxFormatReader::FbxFormatReader;

    /// Opens the file. False when it can't be opened.
    virtual bool OpenFile(std::string_view newPath) = 0;

    /// Lets the user know what is wrong in the file, line by line.
    void ShowMessages(FbxMotionTextFile& file);

    /// Throws FbxReadError for a damaged file when a step of the read has failed.
    static void Require(bool isRead, FbxStatusCode code = kStatusFailure);
    /// What a joint or a marker takes with its curves. In the file it can have less than ten bytes.
    static constexpr std::int64_t kNodeSize = 8000;
    /// Throws FbxReadError when the load can't afford the content (FbxLoadBudget).
    void Spend(std::int64_t size, const char* content) const;
    /// Answers the name of the file, which becomes the name of the take.
    FbxUtf8String GetTakeName(bool keepExtension = true) const;
    /// Adds a node below the scene's root, for the nodes of the file to stand below.
    FbxNode& CreateReferenceNode(FbxScene& scene, std::string_view name) const;
    /// Joints are found by their names, so each must have one of its own. False, with a notice to the user,
    /// when several nodes at or below this one share a name.
    bool CheckNames(FbxNode& node);

    /// Shows in the settings how many frames the file has and how many of them make a second. A rate that
    /// isn't positive says nothing.
    void StoreFrameRange(std::int32_t frameCount, double frameRate);
    /// When the frames are, as the settings want it. Frames follow each other at the rate of the settings or,
    /// when these state none, at the file's.
    FbxMotionTiming GetTiming(double fileRate = 0) const;

    /// Answers the first layer of the animation stack of that name. What the scene lacks of the two is made.
    static FbxAnimLayer& MakeTake(FbxScene& scene, std::string_view name);

private:
    FbxUtf8String path;
};

}  // namespace fbxkit
