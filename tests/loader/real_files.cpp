#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <map>
#include <string>
#include <thread>
#include <vector>

#include "loader/meshloom.h"

namespace {

/// Free models (CC0) from github.com/beep2bleep/FreeAssetsByKenneyNLandQuaternius and
/// github.com/KayKit-Game-Assets/KayKit-Furniture-Bits-1.0. They aren't part of the project;
/// docs/architecture.md says where the tests look for them.
const std::string kFolder = MESHLOOM_SAMPLES "/fbx/";

struct SampleFile {
    const char* name;
    int nodes, meshes, triangles;
};

constexpr SampleFile kFiles[] = {
    {"AnimatedChest.fbx", 6, 3, 366},
    {"CargoTrain_Wagon.fbx", 5, 5, 8096},
    {"Dragon.fbx", 39, 2, 1344},
    {"Red Fox.fbx", 30, 1, 490},
    {"Robot.fbx", 73, 14, 3238},
    {"Streets_all.fbx", 20, 20, 12562},
    {"cabinet_medium_decorated.fbx", 1, 1, 1018},
};

/// All bytes of an image but its addresses. Materials are numbered through the whole process: here their ids
/// are replaced by their places in the table.
class ImageDigest {
public:
    explicit ImageDigest(const std::string& path) {
        FbxMemoryScene* scene = nullptr;
        isSound = loadFbxMemory(path.c_str(), &scene, nullptr);
        for (int i = 0; i < scene->materialCount; ++i) {
            FbxMemoryMaterial material = scene->materials[i];
            places[material.id] = i;
            material.id = i;
            Add(material);
        }
        Add(scene->boxMinimum);
        Add(scene->boxMaximum);
        for (int i = 0; i < scene->childCount; ++i) AddNode(*scene->children[i]);
        freeFbxMemory(&scene);
    }

    bool isSound;
    int nodes = 0, meshes = 0, triangles = 0;
    std::string bytes;

private:
    template <class T>
    void Add(const T& value) {
        AddArray(&value, 1);
    }
    template <class T>
    void AddArray(const T* values, int count) {
        bytes.append(reinterpret_cast<const char*>(values), sizeof(T) * static_cast<std::size_t>(count));
    }
    void AddNode(const FbxMemoryNode& node) {
        ++nodes;
        meshes += node.vertexCount > 0;
        Add(node.name);
        Add(node.transform);
        AddArray(node.vertices, node.vertexCount);
        for (int i = 0; i < node.indexGroupCount; ++i) {
            const FbxMemoryIndexGroup& group = node.indexGroups[i];
            triangles += group.triangleCount;
            Add(group.materialId < 0 ? -1 : places.at(group.materialId));
            AddArray(group.indices, 3 * group.triangleCount);
        }
        for (int i = 0; i < node.childCount; ++i) AddNode(*node.children[i]);
    }

    std::map<int, int> places;
};

class RealFiles : public ::testing::Test {
protected:
    void SetUp() override {
        if (!std::filesystem::exists(kFolder)) GTEST_SKIP() << "there is no folder " << kFolder;
    }
};

TEST_F(RealFiles, HaveAllTheirNodesAndTriangles) {
    for (const SampleFile& file : kFiles) {
        SCOPED_TRACE(file.name);
        const ImageDigest image(kFolder + file.name);
        EXPECT_TRUE(image.isSound);
        EXPECT_EQ(image.nodes, file.nodes);
        EXPECT_EQ(image.meshes, file.meshes);
        EXPECT_EQ(image.triangles, file.triangles);
    }
}

TEST_F(RealFiles, GiveTheSameImagesOnManyThreadsAtOnce) {
    std::vector<std::string> expected;
    for (const SampleFile& file : kFiles) expected.push_back(ImageDigest(kFolder + file.name).bytes);

    std::vector<std::thread> threads;
    std::vector<std::string> differences(8);
    for (std::size_t thread = 0; thread < differences.size(); ++thread) {
        threads.emplace_back([&, thread] {
            for (std::size_t i = 0; i < std::size(kFiles); ++i) {
                const std::size_t file = (thread + i) % std::size(kFiles);
                if (ImageDigest(kFolder + kFiles[file].name).bytes != expected[file])
                    differences[thread] += kFiles[file].name;
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_THAT(differences, testing::Each(""));
}

}  // namespace
