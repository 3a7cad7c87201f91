#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "fbxkit/animation/kf_curve.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxAnimCurveNode;
class FbxLegacyCurveNodeType;

/// How the layers of a legacy curve node combine. Files store these numbers.
enum class FbxLegacyLayerType : std::int32_t {
    kPlain = 0,  // layers add up, as they do for translations
    kTranslation = 1,
    kRotation = 2,  // of three angles
    kScaling = 3,
    kQuaternion = 4,  // of four channels
};

/// An animated property as FBX 5 and 6 files have it: a tree of named channels.
///
/// A number has a curve of its own. A translation has three channels below it, "X", "Y" and "Z", and they
/// have the curves. Channels may be layered: each further layer is a node with the same channels. Readers
/// fill these trees and then move the curves to the curve nodes of the scene (curve_node.h).
class FbxLegacyCurveNode {
public:
    /// A node without channels and curve. The name is also the one that the user sees, except for a time
    /// warp.
    explicit FbxLegacyCurveNode(std::string_view name, const FbxLegacyCurveNodeType* type = nullptr,
                                FbxLegacyLayerType layerType = FbxLegacyLayerType::kPlain,
                                std::int32_t layerId = 0);
    /// A node with the channels of a curve node and their values, but without keys.
    static Owned<FbxLegacyCurveNode> CreateFor(const FbxAnimCurveNode& curveNode);
    FbxLegacyCurveNode(const FbxLegacyCurveNode&) = delete;
    FbxLegacyCurveNode& operator=(const FbxLegacyCurveNode&) = delete;
    /// A copy of this layer, without those above it.
    Owned<FbxLegacyCurveNode> Clone(bool withKeys = true) const;
    /// Removes channels, curve, further layers and time warp.
    void Clear();

    const FbxUtf8String& GetName() const { return name; }
    const FbxUtf8String& GetUserName() const { return userName; }
    void SetUserName(std::string_view newName) { userName = newName; }
    const FbxLegacyCurveNodeType* GetType() const { return type; }  // null when nobody said

    // Channels below this one. An index outside of them gives null.

    /// The node that this one is a channel of; null for a tree's first node, also that of a further layer.
    FbxLegacyCurveNode* GetParent() const { return parent; }
    /// Whether a node is a channel of this one, or with `recursive` anywhere below it.
    bool IsChild(const FbxLegacyCurveNode& node, bool recursive = false) const;
    int GetChildCount() const { return static_cast<int>(children.size()); }
    FbxLegacyCurveNode* GetChild(int index) const {
        return index >= 0 && index < GetChildCount() ? children[index].get() : nullptr;
    }
    FbxLegacyCurveNode& AddChild(Owned<FbxLegacyCurveNode> child);
    /// Adds a channel before the first one whose name isn't before its own, in any letter case. Answers its
    /// index.
    int AddChildSorted(Owned<FbxLegacyCurveNode> child);
    /// Takes out the channel at an index, which must be there.
    Owned<FbxLegacyCurveNode> RemoveChildAt(int index);
    /// The index of a channel; -1 when it isn't one of these.
    int IndexOfChild(const FbxLegacyCurveNode& node) const;
    /// The index of the channel with this name, in any letter case; -1 when there is none.
    int IndexOfChildByName(std::string_view childName) const;
    /// The first channel of a type; null when there is none.
    FbxLegacyCurveNode* FindChildByType(const FbxLegacyCurveNodeType& childType) const;
    /// The first node with this name, in any letter case, anywhere below this one; null when there is none.
    /// "T", "R" and "S" also find the local translation, rotation and scaling.
    FbxLegacyCurveNode* FindChildByName(std::string_view childName) const;

    // The curve of a single number; null when there is none.

    KFCurve* GetCurve() const { return curve.get(); }
    /// Replaces the curve of a single number and answers the former one.
    Owned<KFCurve> ReplaceCurve(Owned<KFCurve> newCurve) { return std::exchange(curve, std::move(newCurve)); }
    /// The curves of this node and of all channels below it, in order.
    std::vector<KFCurve*> CollectCurves() const;
    /// The number of keys in all curves of this node; with `withLayers` also in the layers above it.
    int GetKeyCount(bool withLayers = false) const;

    // Layers. The numbers of a chain of layers go up, and the lowest one, this node, has number 0.

    FbxLegacyLayerType GetLayerType() const { return layerType; }
    /// Sets how the layers combine. A rotation that becomes a quaternion gets a fourth channel, and loses it
    /// on the way back.
    void SetLayerType(FbxLegacyLayerType newType);
    std::int32_t GetLayerId() const { return layerId; }
    void SetLayerId(std::int32_t id) { layerId = id; }
    FbxLegacyCurveNode* GetNextLayer() const { return nextLayer.get(); }
    /// The layer with this number; null when there is none.
    FbxLegacyCurveNode* GetLayer(std::int32_t id);
    /// Adds a layer above this one, in the place of all that were there. Its channels are those of this node
    /// and change nothing yet.
    FbxLegacyCurveNode& CreateNextLayer();

    // How it is evaluated.

    /// A curve that gives the time at which this node is evaluated, in seconds; null for none. Several nodes
    /// may share it.
    const std::shared_ptr<const FbxLegacyCurveNode>& GetTimeWarp() const { return timeWarp; }
    void SetTimeWarp(std::shared_ptr<const FbxLegacyCurveNode> node) { timeWarp = std::move(node); }
    /// Sets a number of FbxRotationInterpolation for all layers.
    void SetQuaternionInterpolation(std::int32_t interpolation);
    std::int32_t GetQuaternionInterpolation() const { return quaternionInterpolation; }
    /// Sets a number of FbxRotationOrder for all layers.
    void SetRotationOrder(std::int32_t order);
    std::int32_t GetRotationOrder() const { return rotationOrder; }

    /// Writes the value of each curve at a time, channel by channel, as far as there is room. Answers how
    /// many. A quaternion comes out as three angles.
    std::size_t Evaluate(FbxTimeValue time, std::span<double> values) const;
    /// Writes the values of this layer's curves as they are, without time warp and other layers. Answers how
    /// many.
    std::size_t EvaluateCurves(FbxTimeValue time, std::span<double> values) const;

    // Keys.

    /// Replaces keys in all curves as KFCurve::ReplaceKeyRange does. Rotations are written so that their
    /// angles go on without jumps. Changes nothing when the source has other channels.
    void ReplaceKeyRange(const FbxLegacyCurveNode& source, const FbxTimeRange& range, bool wholeRange = false,
                         FbxTimeValue offset = {});
    /// Whether there are keys and each one has one of these interpolations (bits such as kKeyConstant).
    bool AllKeysInterpolated(std::uint32_t interpolations, bool withLayers = false) const;

private:
    template <class Visit>
    void ForEachCurve(bool withLayers, const Visit& visit) const;
    void BecomeNeutral(float neutralValue);
    float GetNeutralValue(std::size_t channel) const;
    std::size_t EvaluateLayer(FbxTimeValue time, std::span<double> values) const;
    std::size_t EvaluateLayers(FbxTimeValue time, std::span<double> values) const;
    void CombineLayers(std::span<double> values, std::span<const double> above) const;
    bool IsRotationWithCurves() const;
    std::array<KFCurve*, 3> GetRotationKeys() const;

    FbxUtf8String name;
    FbxUtf8String userName;
    const FbxLegacyCurveNodeType* type;
    FbxLegacyLayerType layerType;
    std::int32_t layerId;
    std::int32_t quaternionInterpolation = 0;
    std::int32_t rotationOrder = 0;
    FbxLegacyCurveNode* parent = nullptr;
    Vector<Owned<FbxLegacyCurveNode>> children;
    Owned<KFCurve> curve;
    Owned<FbxLegacyCurveNode> nextLayer;
    std::shared_ptr<const FbxLegacyCurveNode> timeWarp;
};

}  // namespace fbxkit
