/// The "Channel" blocks of FBX 5 and 6. A channel is an animated property, or a part of one:
///
///     Channel: "T" {                   the translation of a node
///         Channel: "X" {
///             Default: 1.5
///             Key: 0,1.5,L, ...        see curve_keys.cpp
///         }
///         Channel: "Y" { ... }
///     }
///
/// Takes hold the channels of all objects. In FBX 5 models have them too, with plain values.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "fbxkit/animation/legacy_curve_node.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/property_ref.h"

namespace fbxkit {

class FbxFieldFile;
class FbxResultStatus;

/// The time warps of a take, by the numbers that channels refer to them with.
using FbxLegacyTimeWarps = HashMap<std::int32_t, std::shared_ptr<const FbxLegacyCurveNode>>;

/// Reads channels with all that is below them.
class FbxLegacyChannelReader {
public:
    /// The time warps may be null. All three objects must outlive the reader. Without `withKeys` only plain
    /// values are read.
    FbxLegacyChannelReader(FbxFieldFile& file, FbxResultStatus& status,
                           const FbxLegacyTimeWarps* timeWarps = nullptr, bool withKeys = true)
        : file(file), status(status), timeWarps(timeWarps), withKeys(withKeys) {}

    /// Reads the next channel of the current block. Null when there is none left.
    Owned<FbxLegacyCurveNode> ReadNext() { return ReadNextBelow(nullptr); }
    /// Fills a node from the block of the open field. Channels that the node doesn't have are left out.
    void Read(FbxLegacyCurveNode& node) { ReadBlock(node, nullptr, false); }
    /// Fills a node from the block of the open field. Channels that the node doesn't have are added.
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

/// Calls visit for each property of the object that has a channel in the current block, with the channel as
/// the open field. For a node, these are also the properties of its attribute.
void ForEachAnimatedProperty(FbxFieldFile& file, FbxObject& object,
                             const std::function<void(FbxPropertyRef property)>& visit);

/// Gives a property the value that its channel has without keys.
void SetChannelValue(FbxPropertyRef property, const FbxLegacyCurveNode& channel);

/// Gives the properties of an object the values of their channels in the current block. Models of FBX 5 have
/// channels instead of properties.
void ReadChannelValues(FbxFieldFile& file, FbxResultStatus& status, FbxObject& object);

}  // namespace fbxkit
