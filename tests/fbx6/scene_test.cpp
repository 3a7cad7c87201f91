#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/scene/global_settings.h"
#include "tests/fbx6/text_scene.h"

namespace fbxkit {
namespace {

using test::LoadedScene;
using test::LoadText;
using test::Numbers;
using testing::ElementsAre;

TEST(Fbx6Scene, HasTheNodesOfTheFile) {
    const auto loaded = LoadText(R"(
Document: { Name: "Yard" }
Definitions: {
    ObjectType: "Model" { Count: 2 }
    ObjectType: "GlobalSettings" { Count: 1 }
}
Objects: {
    Model: "Model::Arm", "Null" {
        Version: 232
        Properties60: {
            Property: "Lcl Translation", "Lcl Translation", "A+", 1.5, -2, 0.001
        }
    }
    Model: "Model::Hand", "Null" { Version: 232 }
    GlobalSettings: { Properties60: { Property: "UnitScaleFactor", "double", "", 2.54 } }
}
Connections: {
    Connect: "OO", "Model::Arm", "Model::Scene"
    Connect: "OO", "Model::Hand", "Model::Arm"
}
)");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    EXPECT_STREQ(loaded->scene->GetName(), "Yard");
    const FbxNode* arm = loaded->Find<FbxNode>("Arm");
    const FbxNode* hand = loaded->Find<FbxNode>("Hand");
    ASSERT_TRUE(arm && hand);
    EXPECT_EQ(arm->GetParentNode(), loaded->scene->GetRootNode());
    EXPECT_EQ(hand->GetParentNode(), arm);
    EXPECT_THAT(Numbers(arm->LclTranslation().Get()), ElementsAre(1.5, -2, 1e-3));
    EXPECT_EQ(loaded->scene->GetGlobalSettings()->GetUnitScale().GetScaleFactor(), 2.54);
}

}  // namespace
}  // namespace fbxkit
