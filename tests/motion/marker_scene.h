#pragma once

#include <vector>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/attributes/marker.h"
#include "tests/motion/motion_scene.h"

namespace fbxkit::test {

struct MarkerScene : MotionScene {
    using MotionScene::MotionScene;

    std::vector<std::string> Names() const {
        std::vector<std::string> names;
        const FbxNode* const reference = scene->GetRootNode()->GetChildNodeAt(0);
        for (int i = 0; reference && i < reference->GetChildNodeCount(); ++i) {
            names.emplace_back(reference->GetChildNodeAt(i)->GetName());
        }
        return names;
    }
    /// The values of the keys, one for each frame.
    std::vector<float> Keys(std::string_view name, int axis) const {
        return KeysOf(Node(name)->LclTranslation(), axis);
    }
    std::vector<float> Occlusion(std::string_view name) const {
        return KeysOf(Node(name)->GetNodeAttribute()->As<FbxMarker>()->FindOcclusionProperty(), 0);
    }

private:
    static std::vector<float> KeysOf(const FbxPropertyRef& property, int channel) {
        const std::span<const float> values =
            FbxGetCurveNodeInStack(property)->GetCurve(channel)->GetKeyValues();
        return {values.begin(), values.end()};
    }
};

}  // namespace fbxkit::test
