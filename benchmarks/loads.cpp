#include <malloc.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <memory>
#include <sstream>
#include <string>
#include <type_traits>

#include "benchmarks/packed_array.h"
#include "benchmarks/ratio.h"
#include "benchmarks/terrain.h"
#include "loader/meshloom.h"
#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"

// Whole loads, from the path to the finished image, against what no load can do without: zlib inflates each
// array of the file, and the image is copied once.

namespace fbxkit::bench {
namespace {

using test::FbxField;
using test::Link;
using test::Properties;
using test::SceneFields;
using test::SceneObject;

void CollectArrays(const std::vector<FbxField>& fields, std::vector<PackedArray>& arrays) {
    for (const FbxField& field : fields) {
        for (const test::FbxValue& value : field.values) {
            std::visit(
                [&]<class T>(const T& array) {
                    if constexpr (std::is_same_v<T, std::vector<double>> ||
                                  std::is_same_v<T, std::vector<float>> ||
                                  std::is_same_v<T, std::vector<std::int32_t>> ||
                                  std::is_same_v<T, std::vector<std::int64_t>>)
                        arrays.emplace_back(array);
                },
                value);
        }
        CollectArrays(field.block, arrays);
    }
}

std::size_t SizeOf(const FbxMemoryNode* const* nodes, int count) {
    std::size_t size = 0;
    for (int i = 0; i < count; ++i) {
        const FbxMemoryNode& node = *nodes[i];
        size += sizeof node + sizeof(FbxMemoryVertex) * static_cast<std::size_t>(node.vertexCount);
        for (int group = 0; group < node.indexGroupCount; ++group)
            size +=
                sizeof(FbxMemoryIndexGroup) +
                3 * sizeof(std::int32_t) * static_cast<std::size_t>(node.indexGroups[group].triangleCount);
        size += SizeOf(node.children, node.childCount);
    }
    return size;
}

/// A file to load again and again.
class SceneFile {
public:
    explicit SceneFile(const std::vector<FbxField>& fields, const test::FbxWriteOptions& options = {}) {
        CollectArrays(fields, arrays);
        path = folder.Write("scene.fbx", WriteFbxFile(fields, options));
        FbxMemoryScene* scene = nullptr;
        isSound = loadFbxMemory(path.c_str(), &scene, nullptr);
        image.resize(SizeOf(scene->children, scene->childCount));
        freeFbxMemory(&scene);
    }

    bool Load(FbxIOSetting* settings = nullptr) const {
        FbxMemoryScene* scene = nullptr;
        const bool result = loadFbxMemory(path.c_str(), &scene, settings);
        benchmark::DoNotOptimize(scene);
        freeFbxMemory(&scene);
        return result && isSound;
    }
    void InflateAndCopy() const {
        std::vector<std::unique_ptr<std::byte[]>> inflated;
        for (const PackedArray& array : arrays) {
            inflated.push_back(std::make_unique_for_overwrite<std::byte[]>(array.size));
            array.InflateTo(inflated.back().get());
        }
        const auto copy = std::make_unique_for_overwrite<char[]>(image.size());
        std::memcpy(copy.get(), image.data(), image.size());
        benchmark::DoNotOptimize(copy.get());
    }
    /// What a load has to hold at least: the inflated arrays and the image.
    std::size_t ContentSize() const {
        std::size_t size = image.size();
        for (const PackedArray& array : arrays) size += array.size;
        return size;
    }
    std::string ReadText() const { return folder.Read("scene.fbx"); }

private:
    const TemporaryFolder folder;
    std::string path;
    std::vector<PackedArray> arrays;
    std::string image;
    bool isSound = false;
};

/// Beside the ratio, the most that it should be.
void ShowGoal(benchmark::State& state, double goal) {
    state.counters["goal"] = goal;
}

void MeasureLoad(benchmark::State& state, const SceneFile& file, double goal) {
    ShowGoal(state, goal);
    if (!file.Load()) state.SkipWithError("the file doesn't load");
    MeasureRatio(
        state, [&] { file.Load(); }, [&] { file.InflateAndCopy(); });
}

std::vector<FbxField> Ground() {
    return SceneFields({SceneObject("Model", 1, "Ground", "Mesh"),
                        SceneObject("Geometry", 2, "Ground", "Mesh", Terrain().ToFields())},
                       {Link("OO", 1, 0), Link("OO", 2, 1)});
}

void LoadAMillionQuads(benchmark::State& state) {
    MeasureLoad(state, SceneFile(Ground()), 0.6);
}
BENCHMARK(LoadAMillionQuads)->UseManualTime()->Unit(benchmark::kMillisecond);

/// A hundred meshes of ten thousand quads each.
std::vector<FbxField> Grounds() {
    const std::vector<FbxField> fields = Terrain(100).ToFields();
    std::vector<FbxField> objects, links;
    for (std::int64_t i = 1; i <= 100; ++i) {
        const std::string name = "Ground_" + std::to_string(i);
        objects.push_back(SceneObject("Model", i, name, "Mesh"));
        objects.push_back(SceneObject("Geometry", 100 + i, name, "Mesh", fields));
        links.push_back(Link("OO", i, 0));
        links.push_back(Link("OO", 100 + i, i));
    }
    return SceneFields(std::move(objects), std::move(links));
}

void LoadAHundredMeshes(benchmark::State& state) {
    MeasureLoad(state, SceneFile(Grounds()), 0.35);
}
BENCHMARK(LoadAHundredMeshes)->UseManualTime()->Unit(benchmark::kMillisecond);

/// A line of the process's memory account, in bytes; 0 where the system keeps none.
double MemoryAccount(std::string_view line) {
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;) {
        double kibibytes = 0;
        if (word == line && status >> kibibytes) return kibibytes * 1024;
    }
    return 0;
}

/// The ratio is the peak of the process's memory above what it had before, against the content.
void PeakMemoryOfAMillionQuads(benchmark::State& state) {
    const SceneFile file(Ground());
    double peak = 0;
    for (auto _ : state) {
        malloc_trim(0);  // a first load finds no memory left by others
        const bool isReset = (std::ofstream("/proc/self/clear_refs") << 5).flush().good();
        const double before = MemoryAccount("VmRSS:");
        state.SetIterationTime(SecondsOf([&] { file.Load(); }));
        peak = std::max(peak, MemoryAccount("VmHWM:") - before);
        if (!isReset || before == 0) state.SkipWithError("the system doesn't tell the peak");
    }
    state.counters["ratio"] = peak / static_cast<double>(file.ContentSize());
    ShowGoal(state, 2.5);
}
BENCHMARK(PeakMemoryOfAMillionQuads)->UseManualTime()->Unit(benchmark::kMillisecond);

void SumNumbers(std::string_view text) {
    double sum = 0;
    const char* const end = text.data() + text.size();
    for (const char* at = text.data(); at < end;) {
        double number = 0;
        at = std::from_chars(at, end, number).ptr + 1;  // with the separator
        sum += number;
    }
    benchmark::DoNotOptimize(sum);
}

/// Against reading the numbers of the text and nothing else.
void LoadAMillionQuadsAsText(benchmark::State& state) {
    const SceneFile file(Ground(), {.isAscii = true});
    const std::string text = file.ReadText();
    if (!file.Load()) state.SkipWithError("the file doesn't load");
    MeasureRatio(
        state, [&] { file.Load(); }, [&] { SumNumbers(text); });
    ShowGoal(state, 3);
}
BENCHMARK(LoadAMillionQuadsAsText)->UseManualTime()->Unit(benchmark::kMillisecond);

/// Against reading the numbers of the text and nothing else. The goal is half of what a load took before it
/// used several threads.
void LoadAMillionQuadsOfObj(benchmark::State& state) {
    const Terrain terrain;
    std::ostringstream lines;
    for (std::size_t i = 0; i < terrain.vertices.size(); i += 3)
        lines << "v " << terrain.vertices[i] << ' ' << terrain.vertices[i + 1] << ' '
              << terrain.vertices[i + 2] << '\n';
    for (std::size_t i = 0; i < terrain.uvs.size(); i += 2)
        lines << "vt " << terrain.uvs[i] << ' ' << terrain.uvs[i + 1] << '\n';
    for (std::size_t i = 0; i < terrain.uvIndices.size(); ++i) {
        const std::int32_t number = terrain.uvIndices[i] + 1;
        lines << (i % 4 == 0 ? "f " : " ") << number << '/' << number << (i % 4 == 3 ? "\n" : "");
    }
    const std::string text = lines.str();
    const TemporaryFolder folder;
    const std::string path = folder.Write("scene.obj", text);
    const auto load = [&] {
        FbxMemoryScene* scene = nullptr;
        if (!loadFbxMemory(path.c_str(), &scene, nullptr)) state.SkipWithError("the file doesn't load");
        freeFbxMemory(&scene);
    };
    MeasureRatio(state, load, [&] { SumNumbers(text); });
    ShowGoal(state, 6);
}
BENCHMARK(LoadAMillionQuadsOfObj)->UseManualTime()->Unit(benchmark::kMillisecond);

/// Lists of values in the block of a model against the arrays of version 7.
void LoadAMillionQuadsOfVersion6(benchmark::State& state) {
    FbxField model = {"Model", {"Model::Ground", "Mesh"}, Terrain().ToFields()};
    const SceneFile lists({{"Definitions", {}, {{"ObjectType", {"Model"}}}},
                           {"Objects", {}, {std::move(model)}},
                           {"Connections", {}, {{"Connect", {"OO", "Model::Ground", "Model::Scene"}}}}},
                          {.version = 6100, .isAscii = true});
    const SceneFile arrays(Ground(), {.isAscii = true});
    if (!lists.Load() || lists.ContentSize() != arrays.ContentSize()) state.SkipWithError("it doesn't load");
    MeasureRatio(
        state, [&] { lists.Load(); }, [&] { arrays.Load(); });
    ShowGoal(state, 1.3);
}
BENCHMARK(LoadAMillionQuadsOfVersion6)->UseManualTime()->Unit(benchmark::kMillisecond);

/// Boxes of different sizes, a hundred below each group.
std::vector<FbxField> Boxes(int count) {
    constexpr std::array<std::int32_t, 24> kCorners = {0, 2, 3, ~1, 4, 5, 7, ~6, 0, 1, 5, ~4,
                                                       2, 6, 7, ~3, 0, 4, 6, ~2, 1, 3, 7, ~5};
    constexpr double kNormals[6][3] = {{0, 0, -1}, {0, 0, 1}, {0, -1, 0}, {0, 1, 0}, {-1, 0, 0}, {1, 0, 0}};
    std::vector<double> normals;
    for (const auto& normal : kNormals) {
        for (int corner = 0; corner < 4; ++corner) normals.insert(normals.end(), normal, normal + 3);
    }
    std::vector<FbxField> objects, links;
    for (std::int64_t i = 1; i <= count; ++i) {
        const double size = 1 + std::fabs(std::sin(static_cast<double>(i)));
        std::vector<double> points;
        for (int corner = 0; corner < 8; ++corner) {
            points.insert(points.end(),
                          {(corner & 1) * size, (corner >> 1 & 1) * size * 0.7, (corner >> 2) * 1.5});
        }
        const std::string name = "Part_" + std::to_string(i);
        objects.push_back(SceneObject(
            "Model", i, name, "Mesh",
            {Properties({{"P", {"DefaultAttributeIndex", "int", "Integer", "", 0}},
                         {"P", {"Lcl Translation", "Lcl Translation", "", "A", size * 3, 1.0, -size}},
                         {"P", {"Lcl Rotation", "Lcl Rotation", "", "A", 0.0, size * 90, 0.0}}})}));
        objects.push_back(
            SceneObject("Geometry", count + i, name, "Mesh",
                        {{"Vertices", {points}},
                         {"PolygonVertexIndex", {std::vector(kCorners.begin(), kCorners.end())}},
                         {"LayerElementNormal",
                          {0},
                          {{"MappingInformationType", {"ByPolygonVertex"}},
                           {"ReferenceInformationType", {"Direct"}},
                           {"Normals", {normals}}}},
                         {"Layer",
                          {0},
                          {{"LayerElement", {}, {{"Type", {"LayerElementNormal"}}, {"TypedIndex", {0}}}}}}}));
        links.push_back(Link("OO", i, i % 100 == 0 ? 0 : i - i % 100));
        links.push_back(Link("OO", count + i, i));
    }
    return SceneFields(std::move(objects), std::move(links));
}

/// What every load costs, against reading ten thousand numbers.
void LoadABox(benchmark::State& state) {
    std::string text;
    for (int i = 0; i < 10'000; ++i) text += std::to_string(i * 0.37) + ' ';
    const SceneFile file(Boxes(1));
    MeasureRatio(
        state, [&] { file.Load(); }, [&] { SumNumbers(text); });
    ShowGoal(state, 0.8);
}
BENCHMARK(LoadABox)->UseManualTime()->Unit(benchmark::kMicrosecond);

void LoadFiftyThousandNodes(benchmark::State& state) {
    MeasureLoad(state, SceneFile(Boxes(50'000), {.version = 7500}), 10);
}
BENCHMARK(LoadFiftyThousandNodes)->UseManualTime()->Unit(benchmark::kMillisecond);

/// The ratio stays near 10 when the time grows with the content. All are first loads, as hosts have them:
/// the allocator would keep the memory of a small load for the next one, but not that of a large one.
void LoadTenTimesAsManyNodes(benchmark::State& state) {
    const SceneFile many(Boxes(50'000), {.version = 7500}), few(Boxes(5'000), {.version = 7500});
    const auto loadFirst = [](const SceneFile& file) {
        malloc_trim(0);
        return SecondsOf([&] { file.Load(); });
    };
    constexpr int kFewLoads = 10;
    double manyTotal = 0, fewTotal = 0;
    for (auto _ : state) {
        const double seconds = loadFirst(many);
        state.SetIterationTime(seconds);
        manyTotal += seconds;
        for (int i = 0; i < kFewLoads; ++i) fewTotal += loadFirst(few) / kFewLoads;
    }
    state.counters["ratio"] = manyTotal / fewTotal;
    ShowGoal(state, 11);
}
BENCHMARK(LoadTenTimesAsManyNodes)->UseManualTime()->Unit(benchmark::kMillisecond);

/// A chain of a hundred bones with fifty animated properties each.
std::vector<FbxField> Character() {
    constexpr int kBones = 100, kCurves = 50, kKeys = 1'000;
    constexpr std::int64_t kFrame = 46'186'158'000 / 24;
    constexpr const char* kAxes[] = {"d|X", "d|Y", "d|Z"};
    std::vector<std::int64_t> times;
    for (std::int64_t key = 0; key < kKeys; ++key) times.push_back(key * kFrame);

    std::vector<FbxField> objects = {SceneObject("AnimationStack", 1, "Walk"),
                                     SceneObject("AnimationLayer", 2, "Base")};
    std::vector<FbxField> links = {Link("OO", 2, 1)};
    std::int64_t id = 2, parent = 0;
    for (int bone = 0; bone < kBones; ++bone) {
        const std::int64_t node = ++id;
        objects.push_back(SceneObject("Model", node, "Bone_" + std::to_string(bone), "LimbNode"));
        links.push_back(Link("OO", node, std::exchange(parent, node)));
        std::int64_t curveNode = 0;
        for (int curve = 0; curve < kCurves; ++curve) {
            if (curve % 3 == 0) {
                curveNode = ++id;
                objects.push_back(SceneObject("AnimationCurveNode", curveNode, "R"));
                links.push_back(Link("OO", curveNode, 2));
                links.push_back(Link("OP", curveNode, node, "Lcl Rotation"));
            }
            std::vector<float> values;
            for (int key = 0; key < kKeys; ++key)
                values.push_back(static_cast<float>(90 * std::sin(0.01 * key * (1 + curve) + bone)));
            objects.push_back(SceneObject("AnimationCurve", ++id, "", "",
                                          {{"Default", {0.0}},
                                           {"KeyVer", {4008}},
                                           {"KeyTime", {times}},
                                           {"KeyValueFloat", {values}},
                                           {"KeyAttrFlags", {std::vector<std::int32_t>{24836}}},
                                           {"KeyAttrDataFloat", {std::vector<float>{0, 0, 9.419963e-30F, 0}}},
                                           {"KeyAttrRefCount", {std::vector<std::int32_t>{kKeys}}}}));
            links.push_back(Link("OP", id, curveNode, kAxes[curve % 3]));
        }
    }
    return SceneFields(std::move(objects), std::move(links));
}

void LoadACharacter(benchmark::State& state) {
    MeasureLoad(state, SceneFile(Character(), {.version = 7500}), 4);
}
BENCHMARK(LoadACharacter)->UseManualTime()->Unit(benchmark::kMillisecond);

/// A hundred bones, moved by a take.
std::vector<FbxField> CharacterOfVersion6() {
    FbxField keys{"Key"};
    for (std::int64_t key = 0; key < 200; ++key)
        for (const test::FbxValue& value : {test::FbxValue(key * 1'924'423'250), {0.37 * key}, {'L'}})
            keys.values.push_back(value);
    const auto makeChannel = [&](const char* name) {
        return FbxField{
            "Channel", {name}, {{"Default", {0.0}}, {"KeyVer", {4005}}, {"KeyCount", {200}}, keys}};
    };
    const FbxField rotation = {"Channel", {"R"}, {makeChannel("X"), makeChannel("Y"), makeChannel("Z")}};
    FbxField objects{"Objects"}, links{"Connections"}, take{"Take", {"Walk"}};
    for (int bone = 0; bone < 100; ++bone) {
        const std::string name = "Model::Bone_" + std::to_string(bone);
        objects.block.push_back({"Model", {name, "Limb"}, {{"Version", {232}}}});
        links.block.push_back({"Connect", {"OO", name, "Model::Scene"}});
        take.block.push_back({"Model", {name}, {{"Channel", {"Transform"}, {rotation}}}});
    }
    return {{"Definitions", {}, {{"ObjectType", {"Model"}}}},
            std::move(objects),
            std::move(links),
            {"Takes", {}, {{"Current", {"Walk"}}, std::move(take)}}};
}

/// The image has no animation. Against a load that leaves it out.
void LoadACharacterWithItsAnimation(benchmark::State& state) {
    const int version = static_cast<int>(state.range(0));
    const SceneFile file(version < 7000 ? CharacterOfVersion6() : Character(), {.version = version});
    FbxIOSetting still;
    still.animation = 0;
    if (!file.Load()) state.SkipWithError("the file doesn't load");
    MeasureRatio(
        state, [&] { file.Load(); }, [&] { file.Load(&still); });
    ShowGoal(state, 1.2);
}
BENCHMARK(LoadACharacterWithItsAnimation)
    ->ArgName("version")
    ->Arg(6100)
    ->Arg(7500)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

/// Ground of 40,000 points with blend shapes, each of which moves every tenth point.
std::vector<FbxField> Face(int shapeCount) {
    std::vector<std::int32_t> indices;
    for (std::int32_t point = 0; point < 40'000; point += 10) indices.push_back(point);
    const std::vector<double> offsets(3 * indices.size(), 0.25);

    std::vector<FbxField> objects = {SceneObject("Model", 1, "Face", "Mesh"),
                                     SceneObject("Geometry", 2, "Face", "Mesh", Terrain(200).ToFields()),
                                     SceneObject("Deformer", 3, "Shapes", "BlendShape")};
    std::vector<FbxField> links = {Link("OO", 1, 0), Link("OO", 2, 1), Link("OO", 3, 2)};
    for (std::int64_t id = 4; id < 4 + 2 * shapeCount; id += 2) {
        const std::string name = "Shape_" + std::to_string(id);
        objects.push_back(SceneObject("Deformer", id, name, "BlendShapeChannel"));
        objects.push_back(
            SceneObject("Geometry", id + 1, name, "Shape",
                        {{"Indexes", {indices}}, {"Vertices", {offsets}}, {"Normals", {offsets}}}));
        links.push_back(Link("OO", id, 3));
        links.push_back(Link("OO", id + 1, id));
    }
    return SceneFields(std::move(objects), std::move(links));
}

/// The image has no blend shapes. Against the same mesh without them.
void LoadAFaceWithSixtyShapes(benchmark::State& state) {
    const SceneFile face(Face(60)), still(Face(0));
    MeasureRatio(
        state, [&] { face.Load(); }, [&] { still.Load(); });
    ShowGoal(state, 1.2);
}
BENCHMARK(LoadAFaceWithSixtyShapes)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
