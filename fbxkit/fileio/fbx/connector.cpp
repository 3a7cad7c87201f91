#include "fbxkit/fileio/fbx/connector.h"

#include <algorithm>

#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/shading/layered_texture.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {
namespace {

/// Makes an attribute the default of a node that has none: not every exporter says which attribute counts,
/// not even when there is only one.
void ChooseAttribute(const FbxPropertyRef& source, const FbxPropertyRef& destination) {
    if (!source.IsRoot() || !destination.IsRoot() || !source.GetOwner()->Is<FbxNodeAttribute>()) return;
    const FbxNode* const node = destination.GetOwner()->As<FbxNode>();
    if (node && node->GetDefaultAttributeIndex() < 0) node->DefaultAttributeIndex().Set(0);
}

/// Whether the same two ends may be connected several times.
bool CanRepeat(const FbxPropertyRef& source, const FbxPropertyRef& destination) {
    if (!source.IsRoot() || !destination.IsRoot()) return false;
    const FbxObject& used = *source.GetOwner();
    const FbxObject& user = *destination.GetOwner();
    return (user.Is<FbxNode>() && used.Is<FbxSurfaceMaterial>()) ||
           (user.Is<FbxLayeredTexture>() && used.Is<FbxTexture>());
}

}  // namespace

bool FbxIsConnectionKind(std::string_view word) {
    constexpr std::string_view kKinds[] = {"OO", "OD", "OP", "PO", "PP", "EP"};
    return std::ranges::find(kKinds, word) != std::end(kKinds);
}

bool FbxConnector::IsConnected(const FbxPropertyRef& source, const FbxPropertyRef& destination) {
    constexpr int kVeryMany = 256;
    const int count = destination.GetSrcCount();
    if (std::min(count, source.GetDstCount()) < kVeryMany) return destination.IsConnectedSrc(source);
    const auto [crowded, isNew] = sourcesOfCrowded.try_emplace(destination);
    for (int i = 0; isNew && i < count; ++i) crowded->second.insert(destination.GetSrc(i));
    return crowded->second.contains(source);
}

void FbxConnector::Connect(const FbxPropertyRef& source, FbxPropertyRef destination) {
    if (!source.IsValid() || !destination.IsValid()) return;
    if (!CanRepeat(source, destination) && IsConnected(source, destination)) return;
    if (!destination.ConnectSrc(source)) return;
    const auto crowded = sourcesOfCrowded.find(destination);
    if (crowded != sourcesOfCrowded.end()) crowded->second.insert(source);
    ChooseAttribute(source, destination);
}

}  // namespace fbxkit
