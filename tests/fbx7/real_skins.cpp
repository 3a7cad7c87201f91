#include <gtest/gtest.h>

#include <filesystem>
#include <numeric>

#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/geometry/mesh.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::LoadedScene;

/// What skinned files of other programs hold. They aren't part of the project.
const std::string kFolder = MESHLOOM_SAMPLES "/fbx/";

struct SkinnedFile {
    const char* name;
    int skins, clusters, weights;
    double weightSum;
    double linkSum;  ///< of where the links of all clusters were bound
    int poses, poseEntries;
    double poseSum;  ///< of where nodes stand in the poses
};
constexpr SkinnedFile kFiles[] = {
    {"AnimatedChest.fbx", 1, 1, 82, 81.972618, 145.759603, 1, 3, 531.641042},
    {"Dragon.fbx", 2, 28, 1786, 660.145451, 5340.913143, 2, 32, 6354.157327},
    {"Red Fox.fbx", 1, 17, 460, 243.110172, 468.512523, 1, 19, 757.040157},
    {"Robot.fbx", 2, 86, 641, 269.341708, 18840.887872, 2, 90, 19310.205394},
};

double SumOfPlace(const FbxVec4& place) {
    return place.x + place.y + place.z;
}

TEST(RealSkins, HaveTheClustersWeightsAndPosesOfTheirFiles) {
    if (!std::filesystem::exists(kFolder)) GTEST_SKIP() << "there are no files in " << kFolder;
    for (const SkinnedFile& file : kFiles) {
        SCOPED_TRACE(file.name);
        const LoadedScene loaded(kFolder + file.name);
        ASSERT_TRUE(loaded.isRead) << loaded.Message();

        const std::vector<FbxSkin*> skins = loaded.scene->GetSrcObjects<FbxSkin>();
        EXPECT_EQ(std::ssize(skins), file.skins);
        int clusters = 0, weights = 0;
        double weightSum = 0, linkSum = 0;
        for (const FbxSkin* skin : skins) {
            const auto* mesh = skin->GetDstObject<FbxMesh>();
            ASSERT_NE(mesh, nullptr);
            const int pointCount = mesh->GetControlPointsCount();
            for (const FbxCluster* cluster : skin->GetSrcObjects<FbxCluster>()) {
                ++clusters;
                weights += cluster->GetIndexCount();
                weightSum =
                    std::accumulate(cluster->GetWeights().begin(), cluster->GetWeights().end(), weightSum);
                linkSum += SumOfPlace(cluster->GetTransformLink().GetTranslation());
                EXPECT_NE(cluster->GetLinkNode(), nullptr);
                for (const int index : cluster->GetIndexes()) EXPECT_LT(index, pointCount);
            }
        }
        EXPECT_EQ(clusters, file.clusters);
        EXPECT_EQ(weights, file.weights);
        EXPECT_NEAR(weightSum, file.weightSum, 1e-5);
        EXPECT_NEAR(linkSum, file.linkSum, 1e-5);

        const std::vector<FbxPose*> poses = loaded.scene->GetSrcObjects<FbxPose>();
        EXPECT_EQ(std::ssize(poses), file.poses);
        int entries = 0;
        double poseSum = 0;
        for (const FbxPose* pose : poses) {
            EXPECT_TRUE(pose->IsBindPose());
            entries += pose->GetEntryCount();
            for (int i = 0; i < pose->GetEntryCount(); ++i)
                poseSum += SumOfPlace(pose->GetEntryMatrix(i).rows[3]);
        }
        EXPECT_EQ(entries, file.poseEntries);
        EXPECT_NEAR(poseSum, file.poseSum, 1e-5);
    }
}

}  // namespace
}  // namespace fbxkit
