#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/attributes/light.h"
#include "tests/collada/collada_scene.h"

namespace fbxkit {
namespace {

using test::ColladaScene;
using testing::ElementsAre;
using testing::FloatNear;
using testing::IsEmpty;

std::string Source(const std::string& id, const std::string& kind, const std::string& values, int count,
                   int stride = 1) {
    return "<source id='" + id + "'><" + kind + ">" + values + "</" + kind +
           "><technique_common><accessor count='" + std::to_string(count) + "' stride='" +
           std::to_string(stride) + "'/></technique_common></source>";
}

struct Sampler {
    std::string target;
    std::string values;
    int stride = 1;
    std::string interpolation = "";  // of each key
    std::string inTangents = "";
    std::string outTangents = "";
    int tangentStride = 2;
    std::string times = "0 1";
};

/// A sampler and its channel. Their ids begin with that of the target.
std::string Animate(const Sampler& sampler) {
    const std::string& id = sampler.target;
    std::string sources = Source(id + "I", "float_array", sampler.times, 2) +
                          Source(id + "O", "float_array", sampler.values, 2, sampler.stride);
    std::string inputs =
        "<input semantic='INPUT' source='#" + id + "I'/><input semantic='OUTPUT' source='#" + id + "O'/>";
    const auto add = [&](const char* semantic, const char* kind, const std::string& values, int stride) {
        if (values.empty()) return;
        sources += Source(id + semantic, kind, values, 2, stride);
        inputs += "<input semantic='" + std::string(semantic) + "' source='#" + id + semantic + "'/>";
    };
    add("INTERPOLATION", "Name_array", sampler.interpolation, 1);
    add("IN_TANGENT", "float_array", sampler.inTangents, sampler.tangentStride);
    add("OUT_TANGENT", "float_array", sampler.outTangents, sampler.tangentStride);
    return sources + "<sampler id='" + id + "S'>" + inputs + "</sampler><channel source='#" + id +
           "S' target='" + id + "'/>";
}

std::string Animation(const std::string& content, const std::string& id = "a") {
    return "<animation id='" + id + "'>" + content + "</animation>";
}

std::string Document(const std::string& animations, const std::string& node = "<translate sid='t'/>") {
    return "<library_animations>" + animations + "</library_animations>" +
           ColladaScene::Scene("<node id='n'>" + node + "</node>");
}

const std::string kTranslate = "<translate sid='translate'>0 0 0</translate>";

/// In the layer of a stack.
const FbxAnimCurve* FindCurve(const ColladaScene& scene, const FbxPropertyRef& property, const char* channel,
                              const char* stackName = "Take 001") {
    const auto* stack = scene.Find<FbxAnimStack>(stackName);
    return stack ? FbxGetCurve(property, stack->GetSrcObject<FbxAnimLayer>(), property.GetName(), channel)
                 : nullptr;
}

std::vector<float> KeyValues(const FbxAnimCurve* curve) {
    if (!curve) return {};
    return {curve->GetKeyValues().begin(), curve->GetKeyValues().end()};
}

TEST(ColladaAnimations, EveryChannelHasItsOwnSampler) {
    const ColladaScene scene(Document(
        Animation(Animate({.target = "n/translate.X", .values = "0 10"}) +
                  Animate({.target = "n/translate.Z", .values = "5 7", .interpolation = "STEP STEP"})),
        kTranslate));
    const auto translation = scene.Find<FbxNode>("n")->LclTranslation();
    const FbxAnimCurve* x = FindCurve(scene, translation, "X");
    ASSERT_TRUE(x);
    EXPECT_THAT(KeyValues(x), ElementsAre(0, 10));
    EXPECT_EQ(x->KeyGetTime(1), FbxTimeValue::FromSeconds(1));
    EXPECT_EQ(x->KeyGetInterpolation(0), kKeyLinear);
    const FbxAnimCurve* z = FindCurve(scene, translation, "Z");
    ASSERT_TRUE(z);
    EXPECT_THAT(KeyValues(z), ElementsAre(5, 7));
    EXPECT_EQ(z->KeyGetInterpolation(0), kKeyConstant);
    EXPECT_EQ(z->KeyGetConstantMode(0), 0u);
}

TEST(ColladaAnimations, VectorsGoToThreeCurves) {
    const ColladaScene scene(Document(
        Animation(Animate({.target = "n/translate", .values = "1 2 3 4 5 6", .stride = 3})), kTranslate));
    const auto translation = scene.Find<FbxNode>("n")->LclTranslation();
    EXPECT_THAT(KeyValues(FindCurve(scene, translation, "X")), ElementsAre(1, 4));
    EXPECT_THAT(KeyValues(FindCurve(scene, translation, "Y")), ElementsAre(2, 5));
    EXPECT_THAT(KeyValues(FindCurve(scene, translation, "Z")), ElementsAre(3, 6));
}

/// Level handles that reach a third and a half of the way.
TEST(ColladaAnimations, BezierHandlesShapeTheCurve) {
    const ColladaScene scene(Document(Animation(Animate({.target = "n/translate.X",
                                                         .values = "0 8",
                                                         .interpolation = "BEZIER BEZIER",
                                                         .inTangents = "-1 0 0.5 8",
                                                         .outTangents = "0.25 1 2 8"})),
                                      kTranslate));
    const FbxAnimCurve* curve = FindCurve(scene, scene.Find<FbxNode>("n")->LclTranslation(), "X");
    ASSERT_TRUE(curve);
    const FbxAnimCurveKeyRecord key = curve->KeyGet(0);
    EXPECT_EQ(key.GetTangentMode(), kKeyTangentUser);
    EXPECT_EQ(key.GetTangentWeightMode(), kKeyWeightedMask);
    EXPECT_FLOAT_EQ(key.GetDataFloat(kKeyRightSlope), 4);
    EXPECT_FLOAT_EQ(key.GetDataFloat(kKeyNextLeftSlope), 0);
    EXPECT_NEAR(key.GetDataFloat(kKeyRightWeight), 0.25, 1e-4);
    EXPECT_NEAR(key.GetDataFloat(kKeyNextLeftWeight), 0.5, 1e-4);
    EXPECT_EQ(curve->KeyGet(1).GetTangentWeightMode(), 0u);
}

/// From 0 to 8 in two seconds. Halfway, a cubic curve is at (from + 3 * handle + 3 * handle + to) / 8.
TEST(ColladaAnimations, TangentsShapeTheCurve) {
    struct Case {
        const char* interpolation;
        const char* inTangents;
        const char* outTangents;
        int stride;
        double quarter, half;  // of the way
    };
    const Case cases[] = {
        {"HERMITE HERMITE", "0 8", "8 0", 1, 2, 4},  // a straight line
        {"HERMITE HERMITE", "0 0", "0 0", 1, 1.25, 4},
        {"HERMITE HERMITE", "0 0", "24 0", 1, 4.625, 7},
        {"HERMITE HERMITE", "0 0 2 0", "2 24 0 0", 2, 4.625, 7},  // with times
        {"BEZIER BEZIER", "0 0", "8 0", 1, 4.625, 7},
        {"BEZIER BEZIER", "0 0 1.3333333 8", "0.6666667 8 0 0", 2, 4.625, 7},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.interpolation) + ": " + c.outTangents);
        const ColladaScene scene(Document(Animation(Animate({.target = "n/translate.X",
                                                             .values = "0 8",
                                                             .interpolation = c.interpolation,
                                                             .inTangents = c.inTangents,
                                                             .outTangents = c.outTangents,
                                                             .tangentStride = c.stride,
                                                             .times = "0 2"})),
                                          kTranslate));
        const FbxAnimCurve* curve = FindCurve(scene, scene.Find<FbxNode>("n")->LclTranslation(), "X");
        ASSERT_TRUE(curve);
        EXPECT_NEAR(curve->Evaluate(FbxTimeValue::FromSeconds(0.5)), c.quarter, 1e-3);
        EXPECT_NEAR(curve->Evaluate(FbxTimeValue::FromSeconds(1)), c.half, 1e-3);
    }
}

TEST(ColladaAnimations, UnknownInterpolationIsTakenForBezier) {
    const ColladaScene scene(Document(
        Animation(
            Animate({.target = "n/translate.X", .values = "0 8", .interpolation = "CARDINAL CARDINAL"})),
        kTranslate));
    const FbxAnimCurve* curve = FindCurve(scene, scene.Find<FbxNode>("n")->LclTranslation(), "X");
    ASSERT_TRUE(curve);
    EXPECT_EQ(curve->KeyGetInterpolation(0), kKeyCubic);
    EXPECT_THAT(scene.Notices(), ElementsAre("Warning: This interpolation type is not supported: CARDINAL It "
                                             "will be interpreted as BEZIER."));
}

TEST(ColladaAnimations, MatricesBecomeTranslationRotationAndScaling) {
    // Half a turn less and half a turn more than 170 degrees: the way between them is 20 degrees.
    const std::string matrices =
        "-0.984807753 -0.173648178 0 1 0.173648178 -0.984807753 0 2 0 0 2 3 0 0 0 1 "
        "-0.984807753 0.173648178 0 4 -0.173648178 -0.984807753 0 5 0 0 2 6 0 0 0 1";
    const ColladaScene scene(
        "<asset><unit meter='0.01'/></asset>" +
        Document(Animation("<asset><unit meter='0.1'/></asset>" +
                           Animate({.target = "n/matrix", .values = matrices, .stride = 16})),
                 "<matrix sid='matrix'>1 0 0 0 0 1 0 0 0 0 1 0 0 0 0 1</matrix>"));
    EXPECT_TRUE(scene.loaded.isRead);
    const FbxNode& node = *scene.Find<FbxNode>("n");
    EXPECT_THAT(KeyValues(FindCurve(scene, node.LclTranslation(), "Y")), ElementsAre(20, 50));
    EXPECT_THAT(KeyValues(FindCurve(scene, node.LclRotation(), "Z")),
                ElementsAre(FloatNear(170, 1e-3f), FloatNear(190, 1e-3f)));
    EXPECT_THAT(KeyValues(FindCurve(scene, node.LclScaling(), "Z")), ElementsAre(2, 2));
}

TEST(ColladaAnimations, ClipsAreStacksOfTheirOwn) {
    const std::string clips =
        "<library_animation_clips><animation_clip id='Walk'><instance_animation url='#outer'/>"
        "</animation_clip></library_animation_clips>";
    const ColladaScene scene(
        clips + Document(Animation(Animation(Animate({.target = "n/translate.X", .values = "0 1"}), "inner"),
                                   "outer") +
                             Animation(Animate({.target = "n/translate.Y", .values = "0 2"})),
                         kTranslate));
    const auto translation = scene.Find<FbxNode>("n")->LclTranslation();
    EXPECT_THAT(KeyValues(FindCurve(scene, translation, "X", "Walk")), ElementsAre(0, 1));
    EXPECT_THAT(KeyValues(FindCurve(scene, translation, "Y")), ElementsAre(0, 2));
    EXPECT_THAT(KeyValues(FindCurve(scene, translation, "X")), IsEmpty());
}

TEST(ColladaAnimations, LightsAreAnimatedInTheirOwnMeasure) {
    const ColladaScene scene(
        "<library_lights><light id='l'><technique_common><point><color sid='c'>1 1 1</color></point>"
        "</technique_common><technique profile='MAYA'><intensity sid='i'>1</intensity></technique></light>"
        "</library_lights>" +
        Document(Animation(Animate({.target = "l/i", .values = "1 2"}) +
                           Animate({.target = "l/c.G", .values = "0 0.5"})),
                 "<instance_light url='#l'/>"));
    const auto* light = scene.Find<FbxLight>("l");
    ASSERT_TRUE(light);
    EXPECT_THAT(KeyValues(FindCurve(scene, light->Intensity(), "")), ElementsAre(100, 200));
    EXPECT_THAT(KeyValues(FindCurve(scene, light->Color(), "Y")), ElementsAre(0, 0.5));
}

/// Whatever a sampler gets wrong, the scene is read without its keys.
TEST(ColladaAnimations, DamagedSamplersGiveNoKeys) {
    const Sampler cases[] = {
        {.target = "n/translate.X", .values = "0 1", .times = "0 1 2"},
        {.target = "n/translate.X", .values = "0"},
        {.target = "n/translate.X", .values = "0 1 2 3", .stride = 2},
        {.target = "n/translate.X", .values = "0 1", .stride = -1},
        {.target = "n/translate.X", .values = "0 1", .interpolation = "LINEAR"},
        {.target = "n/translate.X", .values = "0 1", .interpolation = "BEZIER BEZIER", .inTangents = "0 1"},
    };
    for (const Sampler& sampler : cases) {
        const ColladaScene scene(Document(Animation(Animate(sampler)), kTranslate));
        EXPECT_TRUE(scene.loaded.isRead);
        const auto translation = scene.Find<FbxNode>("n")->LclTranslation();
        EXPECT_THAT(KeyValues(FindCurve(scene, translation, "X")), IsEmpty()) << Animate(sampler);
    }
    const ColladaScene matrix(Document(Animation(Animate({.target = "n/matrix", .values = "0 1"})),
                                       "<matrix sid='matrix'>1 0 0 5 0 1 0 0 0 0 1 0 0 0 0 1</matrix>"));
    EXPECT_TRUE(matrix.loaded.isRead);
    EXPECT_EQ(matrix.Find<FbxNode>("n")->LclTranslation().Get().x, 5);
}

}  // namespace
}  // namespace fbxkit
