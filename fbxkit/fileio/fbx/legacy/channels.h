#pragma once

#include <cstdint>
#include <memory>

#include "fbxkit/animation/legacy_curve_node.h"
#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

class FbxFieldFile;
class FbxResultStatus;

/// By the numbers that channels refer to them with.
using FbxLegacyTimeWarps = HashMap<std::int32_t, std::shared_ptr<const FbxLegacyCurveNode>>;

/// Reads the "Channel" blocks of FBX 5 and 6: animated properties in takes, and plain values in the models of
/// FBX 5.
class FbxLegacyChannelReader {
public:
    /// Time warps may be null. Both last as long as the reader.
    FbxLegacyChannelReader(FbxFieldFile& file, FbxResultStatus& status,
                           const FbxLegacyTimeWarps* timeWarps = nullptr, bool withKeys = true)
        : file(file), status(status), timeWarps(timeWarps), withKeys(withKeys) {}

    /// The next channel of the current block with all that is below it. Null when there is none left.
    Owned<FbxLegacyCurveNode> ReadNext() { return ReadNextBelow(nullptr); }
    /// Fills a node from the block of the open field. Channels that the node doesn't have are left out.
    void Read(FbxLegacyCurveNode& node) { ReadBlock(node, nullptr, false); }
    /// The same, and adds these channels.
    void ReadAll(FbxLegacyCurveNode& node) { ReadBlock(node, nullptr, true); }

private:
    Owned<FbxLegacyCurveNode> ReadNextBelow(FbxLegacyCurveNode* parent);
    void ReadBlock(FbxLegacyCurveNode& node, FbxLegacyCurveNode* parent, bool addsChannels);
    void ReadCurve(FbxLegacyCurveNode& node);
    void ReadChildren(FbxLegacyCurveNode& node, bool addsChannels);
    void ReadNextLayer(FbxLegacyCurveNode& node);
    void ReadTimeWarp(FbxLegacyCurveNode& node, FbxLegacyCurveNode* parent);

    FbxFieldFile& file;
    FbxResultStatus& status;
    const FbxLegacyTimeWarps* timeWarps;
    const bool withKeys;
    int depth = 0;
};

}  // namespace fbxkit
