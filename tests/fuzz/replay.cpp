// What the fuzz targets start from and what they have found, without a fuzzer.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <future>
#include <iterator>

#include "fuzz/choices.h"
#include "fuzz/seeds.h"
#include "fuzz/targets.h"
#include "loader/meshloom.h"
#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit::fuzz {
namespace {

TEST(Fuzz, SeedsAreWholeFiles) {
    for (const bool asAscii : {false, true}) {
        for (const auto& [name, file] : WriteSeeds(asAscii)) {
            const test::LoadedScene loaded(file, [](FbxIOSettings& settings) {
                settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|ExtractEmbeddedData", false);
            });
            EXPECT_TRUE(loaded.isRead) << name << ": " << loaded.Message();
            EXPECT_EQ(loaded.Message(), "") << name;
        }
    }
}

TEST(Fuzz, SeedsOfOtherFormatsAreWholeFiles) {
    const TemporaryFolder folder;
    for (const Seed& seed : WriteSeedsOfOtherFormats()) {
        const std::string& format = seed.name;
        if (format == "amc") continue;  // alone it lacks its skeleton
        const test::LoadedScene loaded(folder.Write("scene." + format, GetContent(seed)));
        EXPECT_TRUE(loaded.isRead) << format << ": " << loaded.Message();
        EXPECT_GT(loaded.scene->GetRootNode()->GetChildNodeCount(), 0) << format;
    }
}

int CountTriangles(const FbxMemoryScene& scene) {
    int count = 0;
    std::vector<const FbxMemoryNode*> nodes(scene.children, scene.children + scene.childCount);
    while (!nodes.empty()) {
        const FbxMemoryNode& node = *nodes.back();
        nodes.pop_back();
        for (int i = 0; i < node.indexGroupCount; ++i) count += node.indexGroups[i].triangleCount;
        nodes.insert(nodes.end(), node.children, node.children + node.childCount);
    }
    return count;
}

/// A target ends the program when a file does harm. The last name in the output is that of the file.
void Feed(const Target& target, const std::string& name, std::span<const std::byte> file) {
    std::printf("%s: %s\n", target.name, name.c_str());
    std::fflush(stdout);
    target.run(file);
}

TEST(Fuzz, SeedsDoNoHarm) {
    for (const Target& target : kTargets) {
        for (const bool asAscii : {false, true}) {
            for (const auto& [name, file] : WriteSeeds(asAscii)) Feed(target, name, file);
        }
        for (const auto& [name, file] : WriteSeedsOfOtherFormats()) Feed(target, name, file);
    }
}

/// With ThreadSanitizer, the "threads" preset, this shows what loads share.
TEST(Fuzz, SeedsOfAllFormatsLoadOnManyThreadsAtOnce) {
    const TemporaryFolder folder;
    std::vector<std::string> paths;
    for (const bool asAscii : {false, true}) {
        for (const auto& [name, file] : WriteSeeds(asAscii))
            paths.push_back(folder.Write(name + ".fbx", file));
    }
    for (const Seed& seed : WriteSeedsOfOtherFormats())
        paths.push_back(folder.Write("scene." + seed.name, GetContent(seed)));

    const auto loadAll = [&](std::size_t first) {
        std::vector<int> triangleCounts(paths.size());
        for (std::size_t i = 0; i < paths.size(); ++i) {
            const std::size_t file = (first + i) % paths.size();
            FbxMemoryScene* scene = nullptr;
            loadFbxMemory(paths[file].c_str(), &scene, nullptr);
            triangleCounts[file] = CountTriangles(*scene);
            freeFbxMemory(&scene);
        }
        return triangleCounts;
    };
    const std::vector<int> expected = loadAll(0);
    std::vector<std::future<std::vector<int>>> loads;
    for (std::size_t i = 0; i < 8; ++i) loads.push_back(std::async(std::launch::async, loadAll, 5 * i));
    for (auto& load : loads) EXPECT_EQ(load.get(), expected);
}

TEST(Fuzz, FoundFilesDoNoHarm) {
    for (const Target& target : kTargets) {
        const std::filesystem::path folder = std::filesystem::path(MESHLOOM_FOUND_CASES) / target.name;
        if (!std::filesystem::exists(folder)) continue;
        for (const auto& entry : std::filesystem::directory_iterator(folder)) {
            std::ifstream file(entry.path(), std::ios::binary);
            std::string bytes{std::istreambuf_iterator<char>(file), {}};
            // The size decides how strictly a scene is checked.
            for (int i = 0; i < 2; ++i, bytes += '\n') {
                Feed(target, entry.path().filename(), std::as_bytes(std::span(bytes)));
            }
        }
    }
}

/// Scenes are made from seeds; the last one in the output did harm, and with the variable MADE_SCENE it lies
/// in that file. They are shared out among tests, which run side by side.
class MadeScenes : public ::testing::TestWithParam<std::uint64_t> {};

TEST_P(MadeScenes, DoNoHarm) {
    constexpr std::uint64_t kCount = 125;
    for (std::uint64_t seed = GetParam() * kCount; seed < (GetParam() + 1) * kCount; ++seed) {
        Feed({"made_scene", &MakeAndUseScene}, std::to_string(seed), Choices::FromSeed(seed));
    }
}
INSTANTIATE_TEST_SUITE_P(Fuzz, MadeScenes, ::testing::Range<std::uint64_t>(0, 8));

using test::FbxField;
using test::Link;
using test::Properties;
using test::SceneFields;
using test::SceneObject;

/// Every object gets what its class has in the file.
std::vector<FbxField> LargeTemplate(const std::string& type, const char* className,
                                    std::vector<FbxField> properties, const FbxField& object) {
    std::vector<FbxField> fields = SceneFields(std::vector<FbxField>(1000, object));
    fields[0].block = {
        {"ObjectType", {type}, {{"PropertyTemplate", {className}, {Properties(std::move(properties))}}}}};
    return fields;
}

/// Every shape gets all points of its base.
std::vector<FbxField> ShapesOfALargeMesh() {
    constexpr int kPointCount = 500'000;
    std::vector<FbxField> objects = {
        SceneObject("Geometry", 1, "", "Mesh", {{"Vertices", {std::vector<double>(3 * kPointCount)}}}),
        SceneObject("Deformer", 2, "", "BlendShape"), SceneObject("Deformer", 3, "", "BlendShapeChannel")};
    std::vector<FbxField> links = {Link("OO", 2, 1), Link("OO", 3, 2)};
    for (int id = 4; id < 100; ++id) {
        objects.push_back(SceneObject("Geometry", id, "", "Shape"));
        links.push_back(Link("OO", id, 3));
    }
    return SceneFields(std::move(objects), std::move(links));
}

FbxField Patch(std::int64_t id, int steps) {
    return SceneObject("Geometry", id, "", "Patch",
                       {{"PatchType", {"Linear", "Linear"}},
                        {"Dimensions", {2, 2}},
                        {"Step", {steps, steps}},
                        {"Points", {std::vector<double>{0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0}}}});
}

/// Surfaces turn into meshes, and their channels into those of the meshes.
std::vector<FbxField> ManyChannelsWithOneLongCurve() {
    constexpr int kKeyCount = 500'000;
    std::vector<FbxField> objects = {
        Patch(1, 1), SceneObject("Deformer", 2, "", "BlendShape"), SceneObject("AnimationStack", 3, ""),
        SceneObject("AnimationLayer", 4, ""),
        SceneObject("AnimationCurve", 5, "", "",
                    {{"KeyTime", {std::vector<std::int64_t>(kKeyCount)}},
                     {"KeyValueFloat", {std::vector<float>(kKeyCount)}},
                     {"KeyAttrFlags", {std::vector<std::int32_t>{24840}}},
                     {"KeyAttrDataFloat", {std::vector<float>(4)}},
                     {"KeyAttrRefCount", {std::vector<std::int32_t>{kKeyCount}}}})};
    std::vector<FbxField> links = {Link("OO", 2, 1), Link("OO", 4, 3)};
    for (int id = 100; id < 300; ++id) {
        objects.push_back(SceneObject("Deformer", id, "", "BlendShapeChannel"));
        objects.push_back(SceneObject("AnimationCurveNode", id + 1000, "", "",
                                      {Properties({{"P", {"d|DeformPercent", "Number", "", "A", 0.0}}})}));
        links.insert(links.end(),
                     {Link("OO", id, 2), Link("OO", id + 1000, 4), Link("OP", id + 1000, id, "DeformPercent"),
                      Link("OP", 5, id + 1000, "d|DeformPercent")});
    }
    return SceneFields(std::move(objects), std::move(links));
}

TEST(Fuzz, SmallFilesDontFillTheMemory) {
    std::vector<FbxField> manyProperties;
    for (int i = 0; i < 4000; ++i)
        manyProperties.push_back({"P", {"p" + std::to_string(i), "int", "", "", i}});
    const std::vector<FbxField> hugeImage = {{"P", {"CustomWidth", "int", "", "", 4000}},
                                             {"P", {"CustomHeight", "int", "", "", 4000}}};
    const auto load = [](const std::vector<FbxField>& fields) { LoadScene(test::WriteFbxFile(fields)); };
    load(LargeTemplate("Model", "FbxNode", manyProperties, SceneObject("Model", 1, "")));
    std::string manyChoices = "a";
    for (int i = 0; i < 20'000; ++i) manyChoices += "~b" + std::to_string(i);
    load(LargeTemplate("Model", "FbxNode", {{"P", {"Choice", "enum", "", "A", 0, manyChoices}}},
                       SceneObject("Model", 1, "")));
    load(LargeTemplate("Thumbnail", "FbxThumbnail", hugeImage,
                       SceneObject("Thumbnail", 1, "", "", {{"Size", {-1}}})));
    load(ShapesOfALargeMesh());
    const auto loadImage = [](const std::vector<FbxField>& fields) { LoadImage(test::WriteFbxFile(fields)); };
    loadImage(SceneFields({Patch(1, 1000)}));
    loadImage(ManyChannelsWithOneLongCurve());
}

}  // namespace
}  // namespace fbxkit::fuzz
