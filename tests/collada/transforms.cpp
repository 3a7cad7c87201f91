#include <gtest/gtest.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/scene/node.h"
#include "tests/collada/collada_scene.h"

namespace fbxkit::test {
namespace {

using Elements = std::vector<std::string>;

FbxTransformMatrix GlobalTransform(const ColladaScene& scene, std::string_view name) {
    return scene.Find<FbxNode>(name)->ComputeGlobalTransformAt();
}

/// A node with all elements has to be where a chain of nodes with one element each leads to.
TEST(ColladaTransforms, ElementsApplyOneAfterAnother) {
    const std::string x = "<rotate>1 0 0 20</rotate>";
    const std::string y = "<rotate>0 1 0 30</rotate>";
    const std::string z = "<rotate>0 0 1 40</rotate>";
    const std::string move = "<translate>1 2 3</translate>";
    const std::string scale = "<scale>2 3 4</scale>";
    const Elements cases[] = {
        {move, z, y, x, scale},
        {x, y, z},
        {x, z, y},
        {y, x, z},
        {y, z, x},
        {z, x, y},
        {x, z},
        {z, x},
        {x, x},
        {z, move},
        {move, "<rotate>1 1 0 50</rotate>"},
        {x, "<rotate>1 1 0 50</rotate>"},
        {"<rotate>0 0 -1 50</rotate>", "<rotate>0 2 0 30</rotate>"},
        {"<rotate sid='jointOrientX'>1 0 0 10</rotate>", "<rotate sid='jointOrientY'>0 1 0 20</rotate>",
         "<rotate sid='jointOrientZ'>0 0 -1 30</rotate>"},
        {"<rotate sid='rotateAxisX'>1 0 0 10</rotate>", "<rotate sid='rotateAxisY'>0 1 0 20</rotate>",
         "<rotate sid='rotateAxisZ'>0 0 1 30</rotate>"},
        {"<rotate sid='rotateAxisZ'>0 0 1 10</rotate>", "<rotate sid='rotateAxisX'>-1 0 0 20</rotate>"},
        {move, "<matrix>0 -1 0 4 1 0 0 5 0 0 1 6 0 0 0 1</matrix>", z},
        {z, "<lookat>1 2 3 1 2 0 0 1 0</lookat>"},
        {move, "<translate sid='rotatePivotTranslation'>1 0 2</translate>",
         "<translate sid='rotatePivot'>3 1 0</translate>", "<rotate sid='jointOrientZ'>0 0 1 10</rotate>",
         "<rotate sid='jointOrientY'>0 1 0 20</rotate>", "<rotate sid='rotateZ'>0 0 1 30</rotate>",
         "<rotate sid='rotateX'>1 0 0 40</rotate>", "<rotate sid='rotateAxisX'>1 0 0 50</rotate>",
         "<translate sid='rotatePivotInverse'>-3 -1 0</translate>",
         "<translate sid='scalePivotTranslation'>0 1 1</translate>",
         "<translate sid='scalePivot'>2 2 2</translate>", scale,
         "<translate sid='scalePivotInverse'>-2 -2 -2</translate>"},
        {"<translate sid='rotatePivot'>3 1 0</translate>", z},
        {"<rotate sid='mine'>0 0 1 10</rotate>", "<scale sid='size'>2 2 2</scale>"},
        {"<asset/>", move},
    };
    for (const Elements& elements : cases) {
        std::string all, chain, ends;
        for (const std::string& element : elements) {
            all += element;
            chain += "<node>" + element;
            ends += "</node>";
        }
        SCOPED_TRACE(all);
        const ColladaScene scene(
            ColladaScene::Scene("<node id='all'>" + all + "</node>" + chain + "<node id='end'/>" + ends));
        ASSERT_TRUE(scene.loaded.isRead);
        EXPECT_EQ(GlobalTransform(scene, "all").CompareWithin(GlobalTransform(scene, "end"), 1e-9), 0);
    }
}

TEST(ColladaTransforms, PartsStayApart) {
    const ColladaScene scene(
        ColladaScene::Scene("<node id='a'><translate sid='translate'>1 2 3</translate>"
                            "<rotate sid='jointOrientZ'>0 0 1 30</rotate>"
                            "<rotate sid='jointOrientY'>0 1 0 20</rotate>"
                            "<rotate sid='jointOrientX'>1 0 0 10</rotate>"
                            "<rotate sid='rotateZ'>0 0 1 40</rotate>"
                            "<rotate sid='rotateAxisX'>1 0 0 15</rotate><scale>2 2 2</scale></node>"));
    const FbxNode& node = *scene.Find<FbxNode>("a");
    EXPECT_EQ(Numbers(node.LclTranslation().Get()), (std::vector<double>{1, 2, 3}));
    EXPECT_EQ(Numbers(node.PreRotation().Get()), (std::vector<double>{10, 20, 30}));
    EXPECT_EQ(Numbers(node.LclRotation().Get()), (std::vector<double>{0, 0, 40}));
    EXPECT_EQ(Numbers(node.PostRotation().Get()), (std::vector<double>{-15, 0, 0}));
    EXPECT_EQ(Numbers(node.LclScaling().Get()), (std::vector<double>{2, 2, 2}));
    EXPECT_EQ(scene.Notices(), std::vector<std::string>());
}

std::string Animation(const std::string& target, const std::string& values, int stride) {
    const std::string count = std::to_string(stride);
    return "<library_animations><animation><source id='t'><float_array count='2'>0 1</float_array>"
           "<technique_common><accessor count='2'/></technique_common></source>"
           "<source id='v'><float_array>" +
           values + "</float_array><technique_common><accessor count='2' stride='" + count +
           "'/></technique_common></source>"
           "<sampler id='s'><input semantic='INPUT' source='#t'/><input semantic='OUTPUT' source='#v'/>"
           "</sampler><channel source='#s' target='" +
           target + "'/></animation></library_animations>";
}

std::vector<float> Keys(const FbxPropertyRef& property, const char* channel) {
    FbxAnimLayer* const layer = property.GetOwner()->GetScene()->FindSrcObject<FbxAnimLayer>("Layer0");
    const FbxAnimCurve* const curve = FbxGetCurve(property, layer, property.GetName(), channel);
    if (!curve) return {};
    return {curve->GetKeyValues().begin(), curve->GetKeyValues().end()};
}

TEST(ColladaTransforms, CurvesHaveWhatTheOtherTranslationAdds) {
    const std::string animated = "<translate sid='translate'>0 0 0</translate>";
    const std::string origin = "<translate sid='origin'>10 0 0</translate>";
    for (const std::string& elements : {animated + origin, origin + animated}) {
        const ColladaScene scene(Animation("a/translate", "1 2 3 4 5 6", 3) +
                                 ColladaScene::Scene("<node id='a'>" + elements + "</node>"));
        const FbxPropertyRef translation = scene.Find<FbxNode>("a")->LclTranslation();
        EXPECT_EQ(Keys(translation, "X"), (std::vector<float>{11, 14}));
        EXPECT_EQ(Keys(translation, "Y"), (std::vector<float>{2, 5}));
    }
}

/// At its first key, an animation that begins with the node's own values changes nothing.
TEST(ColladaTransforms, AnimationKeepsWhatIsNotAnimated) {
    const std::string elements =
        "<translate sid='translate'>1 2 3</translate><translate sid='origin'>10 20 30</translate>"
        "<rotate sid='rotateZ'>0 0 -1 30</rotate><rotate sid='rotateY'>0 1 0 40</rotate>"
        "<rotate sid='rotateX'>1 0 0 50</rotate><scale sid='scale'>2 3 4</scale>";
    for (const auto& [target, values] : {std::pair("a/translate.X", "1 5"),
                                         {"a/origin.Y", "20 5"},
                                         {"a/rotateZ.ANGLE", "30 5"},
                                         {"a/rotateY.ANGLE", "40 5"},
                                         {"a/scale.Z", "4 5"}}) {
        const ColladaScene scene(
            Animation(target, values, 1) +
            ColladaScene::Scene("<node id='a'>" + elements + "</node><node id='b'>" + elements + "</node>"));
        const auto transform = [&](const char* node, double seconds) {
            return scene.Find<FbxNode>(node)->ComputeGlobalTransformAt(FbxTimeValue::FromSeconds(seconds));
        };
        EXPECT_EQ(transform("a", 0).CompareWithin(transform("b", 0), 1e-5), 0) << target;
        EXPECT_NE(transform("a", 1).CompareWithin(transform("b", 1), 1e-5), 0) << target;
    }
}

/// With the elements beside it, a matrix is where the same elements lead that stand still.
TEST(ColladaTransforms, AnimatedMatricesMoveWithTheirNeighbours) {
    const std::string turned = "0 -1 0 4 1 0 0 5 0 0 1 6 0 0 0 1";  // by 90 degrees about Z
    const ColladaScene scene(
        Animation("a/matrix", "1 0 0 0 0 1 0 0 0 0 1 0 0 0 0 1 " + turned, 16) +
        ColladaScene::Scene("<node id='a'><translate>10 0 0</translate><matrix sid='matrix'>" + turned +
                            "</matrix><scale>2 3 4</scale></node>"));
    const FbxTransformMatrix start =
        scene.Find<FbxNode>("a")->ComputeGlobalTransformAt(FbxTimeValue::FromSeconds(0));
    const FbxTransformMatrix end =
        scene.Find<FbxNode>("a")->ComputeGlobalTransformAt(FbxTimeValue::FromSeconds(1));
    EXPECT_EQ(start.CompareWithin({{2, 0, 0, 0}, {0, 3, 0, 0}, {0, 0, 4, 0}, {10, 0, 0, 1}}, 1e-5), 0);
    EXPECT_EQ(end.CompareWithin({{0, 2, 0, 0}, {-3, 0, 0, 0}, {0, 0, 4, 0}, {14, 5, 6, 1}}, 1e-5), 0);
}

/// A third of a turn about the diagonal takes X to Y, Y to Z and Z to X.
TEST(ColladaTransforms, AnglesAnimateAnyAxis) {
    const FbxTransformMatrix third({0, 1, 0, 0}, {0, 0, 1, 0}, {1, 0, 0, 0}, {0, 0, 0, 1});
    for (const auto& [axis, angles] : {std::pair("1 1 1", "0 240"), {"-2 -2 -2", "0 -240"}}) {
        for (const char* fixed : {"", "<rotate sid='jointOrientZ'>0 0 1 90</rotate>"}) {
            const std::string elements = std::string(fixed) + "<rotate sid='rotateX'>" + axis + " 0</rotate>";
            SCOPED_TRACE(elements);
            const ColladaScene scene(
                Animation("a/rotateX.ANGLE", angles, 1) +
                ColladaScene::Scene("<node id='a'>" + elements + "</node><node id='b'>" + fixed + "</node>"));
            const FbxTransformMatrix before = GlobalTransform(scene, "b");
            const auto transformAt = [&](double seconds) {
                return scene.Find<FbxNode>("a")->ComputeGlobalTransformAt(FbxTimeValue::FromSeconds(seconds));
            };
            EXPECT_EQ(transformAt(0).CompareWithin(before, 1e-5), 0);
            EXPECT_EQ(transformAt(0.5).CompareWithin(before.Product(third), 1e-5), 0);
            EXPECT_EQ(transformAt(1).CompareWithin(before.Product(third).Product(third), 1e-5), 0);
        }
    }
}

TEST(ColladaTransforms, AnglesAnimateTheirAxis) {
    const ColladaScene scene(
        Animation("a/rotateY.ANGLE", "0 90", 1) +
        ColladaScene::Scene("<node id='a'><rotate sid='rotateY'>0 1 0 0</rotate></node>"));
    const FbxPropertyRef rotation = scene.Find<FbxNode>("a")->LclRotation();
    EXPECT_EQ(Keys(rotation, "Y"), (std::vector<float>{0, 90}));
    EXPECT_EQ(Keys(rotation, "X"), std::vector<float>());
}

}  // namespace
}  // namespace fbxkit::test
