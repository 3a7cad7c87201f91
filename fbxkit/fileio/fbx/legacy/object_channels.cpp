#include "fbxkit/fileio/fbx/legacy/object_channels.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/legacy/channels.h"
#include "fbxkit/fileio/fbx/property_block.h"

namespace fbxkit {
namespace {

/// FBX 6 has one group, the transform, and short names only there. FBX 5 may have others, and short names
/// everywhere.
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
    static constexpr int kMostGroups = 8;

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
    if (count > 0) property.SetValue(numbers.data(), count == 1 ? FbxTypeCode::Number : code);
}

void ReadChannelValues(FbxFieldFile& file, FbxResultStatus& status, FbxObject& object) {
    ForEachAnimatedProperty(file, object, [&](FbxPropertyRef property) {
        FbxLegacyCurveNode channel(property.GetName());
        FbxLegacyChannelReader(file, status, nullptr, false).ReadAll(channel);
        SetChannelValue(property, channel);
    });
}

}  // namespace fbxkit
