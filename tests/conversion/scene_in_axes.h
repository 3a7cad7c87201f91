#pragma once

#include <gtest/gtest.h>

#include <random>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/mathematics/axis_convention.h"
#include "fbxkit/mathematics/matrix4.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit::test {

inline const FbxAxisConvention kZUp(3, -2, 0);
inline const FbxAxisConvention kYUpLeftHanded(2, 2, 1);

inline FbxMatrix4 Scaling(double factor) {
    return {{}, {}, {factor, factor, factor, 0}};
}

inline void ExpectNear(const FbxMatrix4& actual, const FbxMatrix4& expected, double tolerance = 1e-9) {
    double size = 0;
    for (const FbxVec4& row : expected.rows) size = std::max(size, row.Length3());
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column) {
            ASSERT_NEAR(actual.rows[row][column], expected.rows[row][column], tolerance * size)
                << row << ", " << column;
        }
    }
}

/// A scene and how to fill it.
class SceneInAxes : public testing::Test {
protected:
    FbxGlobalSettings& Settings() { return *scene.GetGlobalSettings(); }
    FbxNode* MakeNode(FbxNode* parent, std::string_view name = "") {
        FbxNode* node = FbxNode::CreateInContainer(&scene, name);
        parent->AddChildNode(node);
        return node;
    }
    FbxNode* MakeNode() { return MakeNode(scene.GetRootNode()); }
    template <class T>
    T* MakeAttribute(FbxNode* node) {
        T* attribute = T::CreateInContainer(&scene, "");
        node->AddNodeAttribute(attribute);
        return attribute;
    }

    double Number(double from, double to) { return std::uniform_real_distribution<double>(from, to)(random); }
    bool Chance(double part) { return Number(0, 1) < part; }
    FbxVec3 Vector(double from, double to) { return {Number(from, to), Number(from, to), Number(from, to)}; }

    /// A node with any mixture of what shapes its transform.
    void Randomize(FbxNode& node) {
        node.LclTranslation().Set(Vector(-10, 10));
        node.LclRotation().Set(Vector(-180, 180));
        node.LclScaling().Set(Chance(0.5) ? Vector(0.5, 2) : Vector(-2, -0.5));
        for (FbxPropertyT<FbxVec3> pivot :
             {node.RotationOffset(), node.RotationPivot(), node.ScalingOffset(), node.ScalingPivot()}) {
            if (Chance(0.5)) pivot.Set(Vector(-5, 5));
        }
        for (FbxPropertyT<FbxVec3> turn : {node.PreRotation(), node.PostRotation()}) {
            if (Chance(0.5)) turn.Set(Vector(-90, 90));
        }
        node.RotationOrder().Set(static_cast<int>(Number(0, 7)));
        node.RotationActive().Set(Chance(0.7));
        node.RotationSpaceForLimitOnly().Set(Chance(0.2));
        for (const int first :
             {FbxNode::kTranslationActive, FbxNode::kRotationActive, FbxNode::kScalingActive}) {
            RandomizeLimits(node, first);
        }
        node.InheritType().Set(static_cast<int>(Number(0, 3)));
        node.UpdateTransformDataFromProperties();
    }
    void RandomizeLimits(FbxNode& node, int firstProperty) {
        const auto property = [&](int offset) {
            return FbxPropertyRef(node.RootProperty().GetTable(), firstProperty + offset);
        };
        if (Chance(0.6)) return;
        if (firstProperty != FbxNode::kRotationActive) property(0).Set(Chance(0.7));
        property(1).Set(Vector(-3, 0));
        property(2).Set(Vector(0, 3));
        for (int i = 3; i < 9; ++i) property(i).Set(Chance(0.3));
    }
    void FillRandomly(int count) {
        std::vector<FbxNode*> nodes{scene.GetRootNode()};
        for (int i = 0; i < count; ++i) {
            nodes.push_back(MakeNode(nodes[static_cast<std::size_t>(Number(0, i + 0.999))]));
            Randomize(*nodes.back());
        }
    }
    std::vector<FbxMatrix4> GetPlaces(FbxTimeValue time = FbxTimeInfinite) const {
        std::vector<FbxMatrix4> places;
        for (const FbxNode* node : scene.GetSrcObjects<FbxNode>()) {
            places.push_back(node->ComputeGlobalTransformAt(time));
        }
        return places;
    }
    /// Every place is the old one followed by the change.
    void ExpectPlaces(const std::vector<FbxMatrix4>& old, const FbxMatrix4& change,
                      FbxTimeValue time = FbxTimeInfinite) const {
        const double tolerance = time == FbxTimeInfinite ? 1e-9 : 1e-6;  // keys have 32 bits
        const std::vector<FbxMatrix4> places = GetPlaces(time);
        for (std::size_t i = 1; i < old.size(); ++i) {
            SCOPED_TRACE(testing::Message() << "node " << i);
            ASSERT_NO_FATAL_FAILURE(ExpectNear(places[i], change.Product(old[i]), tolerance));
        }
    }

    std::mt19937 random{5};
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "");
};

/// With a take of two layers.
class AnimatedSceneInAxes : public SceneInAxes {
protected:
    AnimatedSceneInAxes() {
        FbxAnimStack* stack = FbxAnimStack::CreateInContainer(&scene, "Take");
        for (FbxAnimLayer*& layer : layers) {
            layer = FbxAnimLayer::CreateInContainer(&scene, "");
            stack->ConnectSourceMember(layer);
        }
    }
    FbxAnimCurve* MakeCurve(double from, double to) {
        FbxAnimCurve* curve = FbxAnimCurve::CreateInContainer(&scene, "");
        for (int second = 0; second < 3; ++second) {
            curve->AppendKey(FbxTimeValue(second * kTicksPerSecond), static_cast<float>(Number(from, to)));
        }
        return curve;
    }
    FbxAnimCurveNode* Animate(const FbxPropertyRef& property, FbxAnimLayer* layer, double from, double to) {
        FbxAnimCurveNode* curveNode = FbxGetCurveNode(property, layer, true);
        for (int axis = 0; axis < 3; ++axis) curveNode->ConnectToChannel(MakeCurve(from, to), axis);
        return curveNode;
    }
    static FbxTimeValue Seconds(double seconds) {
        return FbxTimeValue(static_cast<std::int64_t>(seconds * kTicksPerSecond));
    }

    FbxAnimLayer* layers[2];
};

}  // namespace fbxkit::test
