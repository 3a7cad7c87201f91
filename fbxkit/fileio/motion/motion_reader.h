#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/format_reader.h"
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

    /// Answers false.
    bool ReportCorruptFile(FbxStatusCode code = kStatusFailure);
    FbxUtf8String GetTakeName(bool keepExtension = true) const;
    /// Below the scene's root.
    FbxNode& CreateReferenceNode(FbxScene& scene, std::string_view name) const;
    /// Joints are found by their names: tells the user of those that several nodes below this one have.
    bool CheckNames(FbxNode& node);

    /// What the file says of its frames. A rate that isn't positive says nothing.
    void TellSettings(std::int32_t frameCount, double frameRate);
    /// And what the settings make of it.
    struct Timing {
        FbxTimeValue start;
        FbxTimeValue framePeriod;

        FbxTimeRange SpanOf(std::int32_t frameCount) const {
            return {start, start + framePeriod * std::max(frameCount - 1, 0)};
        }
    };
    /// The file's own rate counts as long as the settings state none.
    Timing GetTiming(double fileRate = 0) const;

    /// The first layer of the stack of that name, which becomes the scene's active one.
    static FbxAnimLayer& MakeTake(FbxScene& scene, std::string_view name);
    static void StoreTake(FbxScene& scene, std::string_view name, const FbxTimeRange& span);

private:
    FbxUtf8String path;
};

}  // namespace fbxkit
