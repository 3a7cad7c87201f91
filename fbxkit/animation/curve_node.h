#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxAnimCurve;

/// The transform property of a node that a curve node drives, since evaluation treats those in ways of their
/// own.
enum class FbxAnimatedTransform : std::int32_t { kNone, kTranslation, kRotation, kScaling, kQuaternion };

/// Drives one property in one animation layer.
///
///     FbxAnimCurveNode* curveNode = FbxGetCurveNode(node->LclTranslation(), layer, true);
///     FbxAnimCurve* height = curveNode->CreateCurve("height", curveNode->GetChannelIndex("Y"));
///     height->AppendKey(FbxTimeValue::FromSeconds(1), 10);
///
/// A curve node has a channel for each number of the property: "X", "Y" and "Z" of a vector. Channels are
/// numeric properties of the curve node itself. A channel has the value of its first curve, or its own value
/// while that has no keys.
class FbxAnimCurveNode : public FbxObject {
    FBX_OBJECT_CLASS(FbxAnimCurveNode, FbxObject)
public:
    // Channels. Files may give them any names and group them.

    /// All channels, in order. To walk them, use this list: each of the calls below searches from the first
    /// channel.
    std::vector<FbxPropertyRef> GetChannels() const;
    int GetChannelCount() const;
    /// The index of the channel with exactly this name; 0 for an empty name, -1 when there is no such
    /// channel.
    int GetChannelIndex(std::string_view name) const;
    FbxPropertyRef GetChannelProperty(int channel) const;
    /// Adds a channel for each number of the property, with its present value.
    void CreateChannelsFor(const FbxPropertyRef& property);

    // Curves. A curve may drive several channels.

    /// The number of curves that drive a channel. Only the first one counts for its value.
    int GetCurveCount(int channel) const;
    FbxAnimCurve* GetCurve(int channel, int index = 0) const;
    /// A curve of the curve node with this name below this one, or of this one when there is none.
    FbxAnimCurve* GetCurveOfNamedNode(int channel, int index, std::string_view nodeName) const;
    /// All curves of all channels, each one once.
    std::vector<FbxAnimCurve*> CollectCurves() const;

    /// Makes a curve for the channel, with the channel's value as its default and no keys. Null for a curve
    /// node in no scene and for a channel that doesn't exist.
    FbxAnimCurve* CreateCurve(std::string_view name, int channel = 0);
    /// Makes a curve for the channel with this name, of the curve node with the other name below this one or
    /// else of this one itself.
    FbxAnimCurve* CreateCurveByName(std::string_view nodeName, std::string_view channelName);
    /// Lets a curve drive a channel. False when there is no such channel. Connecting the two again changes
    /// nothing.
    bool ConnectToChannel(FbxAnimCurve* curve, int channel);
    /// Takes a curve off a channel; the curve itself stays. False when it wasn't connected.
    bool DisconnectFromChannel(FbxAnimCurve* curve, int channel);

    /// Moves the curves of another curve node here, channel by channel in their order, together with the
    /// channels' values.
    void TakeCurvesFrom(FbxAnimCurveNode& other);

    // What the curves do.

    /// Whether a channel has a curve with keys; with `checkChildren` also in the curve nodes below this one.
    bool IsAnimated(bool checkChildren = false) const;
    /// Widens the range to all keys of this curve node and of those below it. False when there are none.
    bool GetAnimationInterval(FbxTimeRange& range) const;

    FbxAnimatedTransform GetAnimatedTransform() const { return animatedTransform; }
    /// Notes which transform property of a node the curve node drives, by the type of the property. A
    /// rotation is then interpolated as "QuaternionInterpolate" of its node says.
    void SetTransformKindFromProperty(const FbxPropertyRef& property);
    /// Chooses how a rotation gets from key to key: 0 each angle by its own curve, 1 to 4 as quaternions
    /// (FbxRotationInterpolation). False for other numbers.
    bool SetQuaternionInterpolation(int mode);
    int GetQuaternionInterpolation() const { return quaternionInterpolation; }

    FbxObject& Copy(const FbxObject& other) override;

private:
    FbxAnimatedTransform animatedTransform = FbxAnimatedTransform::kNone;
    std::int32_t quaternionInterpolation = 0;
};

}  // namespace fbxkit
