#include "fbxkit/fileio/fbx/legacy/channels.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/legacy_curve_node_type.h"
#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/legacy/curve_keys.h"
#include "fbxkit/fileio/fbx/property_block.h"
#include "fbxkit/foundation/result_status.h"

namespace fbxkit {
namespace {

constexpr int kMostLevels = 64;    // of channels and layers together; real files need about five
constexpr int kMostChannels = 16;  // of a property: those of a matrix

/// The kind of layers that a channel has. The name counts more than what the file says.
FbxLegacyLayerType ChooseLayerType(const FbxLegacyCurveNode& node) {
    const FbxUtf8String& name = node.GetName();
    const FbxValueType type = node.GetType() ? node.GetType()->GetValueType() : FbxValueType();
    if (type == kLclRotationType || name == "R") {
        if (node.GetChildCount() == 3) return FbxLegacyLayerType::kRotation;
        const bool isRotation = node.GetLayerType() == FbxLegacyLayerType::kRotation;
        return isRotation ? FbxLegacyLayerType::kPlain : node.GetLayerType();
    }
    if (type == kLclTranslationType || name == "T" || name.Find("Translation") >= 0)
        return FbxLegacyLayerType::kTranslation;
    if (type == kLclScalingType || name == "S" || name.Find("Scaling") >= 0)
        return FbxLegacyLayerType::kScaling;
    return node.GetLayerType();
}

/// Whether a channel may have layers. Each layer gets a copy of all channels below it, so there may be few,
/// and none with further ones.
bool MayHaveLayers(const FbxLegacyCurveNode& node) {
    for (int i = 0; i < node.GetChildCount(); ++i) {
        if (i == kMostChannels || node.GetChild(i)->GetChildCount() > 0) return false;
    }
    return true;
}

/// The index of the channel that a file means by a name: "R" is the local rotation, whatever the channel is
/// called, and a remark may follow, as in "Visibility  (Hidden)". -1 when there is none.
int FindChannel(const FbxLegacyCurveNode& node, std::string_view name) {
    constexpr std::pair<std::string_view, FbxValueType> kShortNames[] = {
        {"T", kLclTranslationType}, {"R", kLclRotationType}, {"S", kLclScalingType}};
    for (const auto& [shortName, type] : kShortNames) {
        if (name != shortName) continue;
        const auto* const child = node.FindChildByType(*FbxLegacyCurveNodeType::Find(type.GetName()));
        if (child) return node.IndexOfChild(*child);
    }
    const int index = node.IndexOfChildByName(name);
    if (index >= 0) return index;
    name = name.substr(0, name.find('('));
    FbxTrimEnd(name);
    return node.IndexOfChildByName(name);
}

bool IsAxis(std::string_view name) {
    return name == "X" || name == "Y" || name == "Z";
}

}  // namespace

Owned<FbxLegacyCurveNode> FbxLegacyChannelReader::ReadNextBelow(FbxLegacyCurveNode* parent) {
    if (!file.OpenField("Channel")) return nullptr;
    const std::string_view name = file.NextString();
    if (name.empty()) status.SetCodeFormatted(kStatusFailure, "Incomplete Animation data.");
    Owned<FbxLegacyCurveNode> node = MakeOwned<FbxLegacyCurveNode>(name);
    ReadBlock(*node, parent, true);
    file.CloseField();
    return node;
}

void FbxLegacyChannelReader::ReadBlock(FbxLegacyCurveNode& node, FbxLegacyCurveNode* parent,
                                       bool addsChannels) {
    if (depth == kMostLevels) return;
    const FbxFieldBlock block(file);
    if (!block) return;
    ++depth;
    if (const std::string_view userName = file.ReadStringField("UserName"); !userName.empty())
        node.SetUserName(userName);
    ReadCurve(node);
    node.SetLayerId(file.ReadIntField("LayerID", node.GetLayerId()));
    if (file.FieldCount("LayerType") > 0)
        node.SetLayerType(static_cast<FbxLegacyLayerType>(file.ReadIntField("LayerType")));
    ReadChildren(node, addsChannels);
    node.SetLayerType(ChooseLayerType(node));
    ReadNextLayer(node);
    ReadTimeWarp(node, parent);
    --depth;
}

/// Reads the curve of a channel. Only one without further channels below it has a curve.
void FbxLegacyChannelReader::ReadCurve(FbxLegacyCurveNode& node) {
    if (KFCurve* curve = node.GetCurve()) {
        ReadLegacyCurve(file, *curve, withKeys);
    } else if (node.GetChildCount() == 0 && file.FieldCount("Channel") == 0) {
        Owned<KFCurve> newCurve = MakeOwned<KFCurve>();
        if (ReadLegacyCurve(file, *newCurve, withKeys)) node.ReplaceCurve(std::move(newCurve));
    }
}

void FbxLegacyChannelReader::ReadChildren(FbxLegacyCurveNode& node, bool addsChannels) {
    if (addsChannels) {
        while (Owned<FbxLegacyCurveNode> child = ReadNextBelow(&node)) node.AddChild(std::move(child));
        return;
    }
    // The names may be others, such as "R" for the first channel of a colour.
    const bool hasAll = file.FieldCount("Channel") == node.GetChildCount();
    int position = 0;
    file.ForEachField("Channel", [&] {
        int index = FindChannel(node, file.NextString());
        if (index < 0 && hasAll) index = position;
        if (FbxLegacyCurveNode* child = node.GetChild(index)) ReadBlock(*child, &node, false);
        ++position;
    });
}

void FbxLegacyChannelReader::ReadNextLayer(FbxLegacyCurveNode& node) {
    if (!MayHaveLayers(node) || !file.OpenField("LayerChannel")) return;
    if (depth < kMostLevels) ReadBlock(node.CreateNextLayer(), nullptr, false);
    file.CloseField();
}

/// Finds the time warp that the channel names. A time warp that is given for one axis is meant for all of
/// them.
void FbxLegacyChannelReader::ReadTimeWarp(FbxLegacyCurveNode& node, FbxLegacyCurveNode* parent) {
    const std::int32_t id = file.ReadIntField("TimeWarpID");
    if (id == 0 || !timeWarps) return;
    const auto found = timeWarps->find(id);
    if (found == timeWarps->end()) return;
    const bool isForParent = parent && node.GetLayerId() == 0 && IsAxis(node.GetName());
    (isForParent ? *parent : node).SetTimeWarp(found->second);
}

// Channels and properties

namespace {

/// Goes through the channels of an object, also those in groups. FBX 6 has one group, "Transform", and short
/// names such as "T" only there. FBX 5 may have other groups, and short names everywhere.
class ChannelWalk {
public:
    ChannelWalk(FbxFieldFile& file, FbxObject& object, const std::function<void(FbxPropertyRef)>& visit)
        : file(file), object(object), visit(visit), isVersion5(file.GetVersionNumber() < 6000) {}

    void VisitGroup(int depth) {
        file.ForEachField("Channel", [&] {
            const std::string_view name = file.NextString();
            const bool isTransform = name == "Transform";
            const bool hasShortNames = isVersion5 || depth > 0;
            const FbxPropertyRef property =
                isTransform
                    ? FbxPropertyRef()
                    : FbxFindLegacyProperty(object, hasShortNames ? FbxPropertyNameOfChannel(name) : name);
            if (property.IsValid()) {
                visit(property);
            } else if ((isTransform || isVersion5) && depth < kMostGroups) {
                if (const FbxFieldBlock block(file); block) VisitGroup(depth + 1);
            }
        });
    }

private:
    static constexpr int kMostGroups = 8;  // within each other; real files have one

    FbxFieldFile& file;
    FbxObject& object;
    const std::function<void(FbxPropertyRef)>& visit;
    const bool isVersion5;
};

}  // namespace

void ForEachAnimatedProperty(FbxFieldFile& file, FbxObject& object,
                             const std::function<void(FbxPropertyRef property)>& visit) {
    ChannelWalk(file, object, visit).VisitGroup(0);
}

void SetChannelValue(FbxPropertyRef property, const FbxLegacyCurveNode& channel) {
    const FbxTypeCode code = property.GetTypeCode();
    const int count = FbxValueTypeComponentCount(code);
    std::array<double, 16> numbers = {};
    for (int i = 0; i < count; ++i) {
        const FbxLegacyCurveNode* const part = count == 1 ? &channel : channel.GetChild(i);
        if (!part || !part->GetCurve()) return;
        numbers[static_cast<std::size_t>(i)] = part->GetCurve()->GetDefaultValue();
    }
    if (count > 0) property.SetValue(numbers.data(), count == 1 ? FbxTypeCode::kNumber : code);
}

void ReadChannelValues(FbxFieldFile& file, FbxResultStatus& status, FbxObject& object) {
    ForEachAnimatedProperty(file, object, [&](FbxPropertyRef property) {
        FbxLegacyCurveNode channel(property.GetName());
        FbxLegacyChannelReader(file, status, nullptr, false).ReadAll(channel);
        SetChannelValue(property, channel);
    });
}

}  // namespace fbxkit
