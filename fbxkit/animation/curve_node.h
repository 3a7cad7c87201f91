#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxAnimCurve;

/// The property of a node that a curve node drives, as far as evaluation treats it in a way of its own.
enum class FbxAnimatedTransform : std::int32_t { None, Translation, Rotation, Scaling, Quaternion };

/// Drives one property in one animation layer.
///
/// A curve node has a channel for each number of the property: "X", "Y" and
/// "Z" of a vector. Channels are numeric properties of the curve node itself.
/// A channel has the value of its first curve, or its own value without keys.
/// FbxAnimLayer::CreateCurveNode makes one with all its channels.
class FbxAnimCurveNode : public FbxObject {
    FBX_OBJECT_CLASS(FbxAnimCurveNode, FbxObject)
public:
    // Channels. Files may give them any names and group them.

    /// All at once: the way to walk them.
    std::vector<FbxPropertyRef> GetChannels() const;
    int GetChannelCount() const;
    /// Exact. The first channel for an empty name, -1 when there is none of that name.
    int GetChannelIndex(std::string_view name) const;
    FbxPropertyRef GetChannelProperty(int channel) const;
    /// Adds channels like the numbers of the property, with its value.
    void CreateChannelsFor(const FbxPropertyRef& property);

    // Curves. A curve may drive several channels.

    int GetCurveCount(int channel) const;
    FbxAnimCurve* GetCurve(int channel, int index = 0) const;
    /// Of the curve node of that name below this one; of this one when there is none.
    FbxAnimCurve* GetCurveOfNamedNode(int channel, int index, std::string_view nodeName) const;
    /// Each one once, channel by channel.
    std::vector<FbxAnimCurve*> CollectCurves() const;

    /// A new curve for the channel, with the channel's value as its default. Null outside a scene.
    FbxAnimCurve* CreateCurve(std::string_view name, int channel = 0);
    FbxAnimCurve* CreateCurveByName(std::string_view nodeName, std::string_view channelName);
    /// False when there is no such channel. A curve is connected to it once at most.
    bool ConnectToChannel(FbxAnimCurve* curve, int channel);
    /// False when it wasn't connected. The curve goes on living.
    bool DisconnectFromChannel(FbxAnimCurve* curve, int channel);

    /// Also the channels' values. Channels go by their order.
    void TakeCurvesFrom(FbxAnimCurveNode& other);

    // What the curves do.

    /// Whether a curve has keys.
    bool IsAnimated(bool checkChildren = false) const;
    /// Widens the range to all keys of the channels, also of the curve nodes below. False when there are
    /// none.
    bool GetAnimationInterval(FbxTimeRange& range) const;

    FbxAnimatedTransform GetAnimatedTransform() const { return animatedTransform; }
    void SetTransformKindFromProperty(const FbxPropertyRef& property);
    /// How rotations go from key to key: 0 each angle by its own curve, 1 to 4 as quaternions. False for
    /// other numbers.
    bool SetQuaternionInterpolation(int mode);
    int GetQuaternionInterpolation() const { return quaternionInterpolation; }

    FbxObject& Copy(const FbxObject& other) override;

private:
    FbxAnimatedTransform animatedTransform = FbxAnimatedTransform::None;
    std::int32_t quaternionInterpolation = 0;
};

}  // namespace fbxkit
