#pragma once

#include <string_view>

namespace fbxkit {

class FbxAnimLayer;
class FbxAnimStack;
class FbxScene;
struct FbxTimeRange;

/// An animation stack and its only layer, which the curves belong to.
struct FbxTake {
    FbxAnimStack* stack = nullptr;
    FbxAnimLayer* layer = nullptr;
};

/// Adds an animation stack with one layer to the scene.
FbxTake FbxCreateTake(FbxScene& scene, std::string_view name, std::string_view layerName = "Layer0");

/// Makes the animation stack of that name the scene's active one and records that the take lasts as long as
/// the span.
void FbxStoreTake(FbxScene& scene, std::string_view name, const FbxTimeRange& span);

}  // namespace fbxkit
