#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <stdexcept>

#include "loader/meshloom.h"
#include "tests/support/failing_allocator.h"
#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"
#include "tests/zip/archive.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::Link;
using test::Properties;
using test::SceneFields;
using test::SceneObject;
using testing::Each;
using testing::ElementsAre;
using testing::FloatEq;

/// What the progress callback got, on this thread.
thread_local std::vector<float> reports;

class Load : public ::testing::Test {
protected:
    Load() {
        reports.clear();
        settings.progress = [](float progress) { reports.push_back(progress); };
    }
    ~Load() override { freeFbxMemory(&scene); }

    bool LoadFile(const std::string& path) {
        freeFbxMemory(&scene);
        return loadFbxMemory(path.c_str(), &scene, &settings);
    }
    bool LoadFields(const std::vector<FbxField>& fields, const test::FbxWriteOptions& options = {}) {
        return LoadFile(folder.Write("scene.fbx", WriteFbxFile(fields, options)));
    }
    void ExpectEmptyScene() const {
        ASSERT_NE(scene, nullptr);
        EXPECT_STREQ(scene->name, "RootNode");
        EXPECT_EQ(scene->childCount, 0);
        EXPECT_NE(scene->children, nullptr);
        EXPECT_EQ(scene->materialCapacity, 0);
        EXPECT_THAT(scene->boxMaximum, Each(0));
    }

    /// A square of two metres for each name, side by side, in a file that is in centimetres and has Y up.
    static std::vector<FbxField> Squares(std::initializer_list<const char*> names) {
        std::vector<FbxField> objects, links;
        std::int64_t id = 0;
        for (const char* name : names) {
            const std::int64_t node = ++id, mesh = ++id;
            const double place = 300.0 * static_cast<double>(node / 2);
            objects.push_back(SceneObject(
                "Model", node, name, "Mesh",
                {Properties({{"P", {"Lcl Translation", "Lcl Translation", "", "A", place, 0.0, 0.0}}})}));
            objects.push_back(
                SceneObject("Geometry", mesh, name, "Mesh",
                            {{"Vertices", {std::vector<double>{0, 0, 0, 200, 0, 0, 200, 200, 0, 0, 200, 0}}},
                             {"PolygonVertexIndex", {std::vector<std::int32_t>{0, 1, 2, ~3}}}}));
            links.push_back(Link("OO", node, 0));
            links.push_back(Link("OO", mesh, node));
        }
        return SceneFields(std::move(objects), std::move(links));
    }

    const TemporaryFolder folder;
    FbxIOSetting settings;
    FbxMemoryScene* scene = nullptr;
};

TEST(Settings, AskForAllContentWithZUpInMetres) {
    alignas(FbxIOSetting) unsigned char bytes[sizeof(FbxIOSetting)];
    std::memset(bytes, 0xAB, sizeof bytes);
    FbxIOSetting* settings = new (bytes) FbxIOSetting;
    EXPECT_EQ(settings->axes, 2);
    EXPECT_EQ(settings->unit, 3);
    EXPECT_THAT(std::vector(bytes + 8, bytes + 11), Each(1));
    EXPECT_THAT(std::vector(bytes + 11, bytes + 587), Each(0));
    EXPECT_EQ(settings->progress, nullptr);

    std::strcpy(settings->message, "no such file");
    FbxIOSetting copy;
    copy = *settings;
    EXPECT_EQ(std::memcmp(&copy, settings, sizeof copy), 0);
    settings->~FbxIOSetting();
}

TEST_F(Load, GivesTrianglesInTheAxesAndTheUnitOfTheSettings) {
    ASSERT_TRUE(LoadFields(Squares({"A", "B", "C"})));
    ASSERT_EQ(scene->childCount, 3);
    const FbxMemoryNode& node = *scene->children[1];
    EXPECT_STREQ(node.name, "B");
    EXPECT_EQ(node.vertexCount, 4);
    ASSERT_EQ(node.indexGroupCount, 1);
    EXPECT_EQ(node.indexGroups[0].triangleCount, 2);
    EXPECT_THAT(node.vertices[2].position, ElementsAre(200, 200, 0));
    EXPECT_THAT(scene->boxMinimum, testing::Pointwise(testing::DoubleNear(1e-9), {0.0, 0.0, 0.0}));
    EXPECT_THAT(scene->boxMaximum, testing::Pointwise(testing::DoubleNear(1e-9), {8.0, 0.0, 2.0}));
    EXPECT_THAT(scene->boxCentre, testing::Pointwise(testing::DoubleNear(1e-9), {4.0, 0.0, 1.0}));
    EXPECT_THAT(reports, ElementsAre(0, 0, FloatEq(1 / 3.f), FloatEq(2 / 3.f), 1, 1));

    for (const std::int32_t axes : {3, -1, 7}) {
        settings.axes = axes;
        ASSERT_TRUE(LoadFields(Squares({"A"})));
        EXPECT_NEAR(scene->boxMaximum[1], 2, 1e-9) << axes;
    }
}

TEST_F(Load, MeasuresInEveryUnit) {
    const std::pair<std::int32_t, double> kSizesOfTwoMetres[] = {
        {kFbxMillimetres, 2000}, {kFbxDecimetres, 20},     {kFbxCentimetres, 200}, {kFbxMetres, 2},
        {kFbxKilometres, 0.002}, {kFbxInches, 2 / 0.0254}, {kFbxFeet, 2 / 0.3048}, {kFbxMiles, 2 / 1609.344},
        {kFbxYards, 2 / 0.9144}, {std::int32_t(-1), 2},    {std::int32_t(9), 2},
    };
    for (const auto& [unit, size] : kSizesOfTwoMetres) {
        settings.unit = unit;
        ASSERT_TRUE(LoadFields(Squares({"A"})));
        EXPECT_NEAR(scene->boxMaximum[2], size, 1e-9 * size) << unit;
    }
}

TEST_F(Load, GivesCurvedSurfacesAsTriangles) {
    const std::vector<double> knots = {0, 0, 1, 1};
    std::vector<double> points, weightedPoints;
    for (const double v : {0.0, 100.0}) {
        for (const double u : {0.0, 100.0}) {
            points.insert(points.end(), {u, v, 0});
            weightedPoints.insert(weightedPoints.end(), {u, v, 0, 1});
        }
    }
    const std::vector<FbxField> common = {{"Dimensions", {2, 2}}, {"Step", {2, 3}}};
    const auto surface = [&](std::int64_t id, const char* subType, std::vector<FbxField> fields) {
        fields.insert(fields.end(), common.begin(), common.end());
        return SceneObject("Geometry", id, subType, subType, std::move(fields));
    };
    const auto nurbs = [&](std::int64_t id, const char* subType, const char* order) {
        return surface(id, subType,
                       {{order, {2, 2}},
                        {"Form", {"Open", "Open"}},
                        {"Points", {weightedPoints}},
                        {"KnotVectorU", {knots}},
                        {"KnotVectorV", {knots}}});
    };
    ASSERT_TRUE(LoadFields(
        SceneFields({SceneObject("Model", 1, "A", "Nurb"), nurbs(2, "Nurb", "NurbOrder"),
                     SceneObject("Model", 3, "B", "NurbsSurface"),
                     nurbs(4, "NurbsSurface", "NurbsSurfaceOrder"), SceneObject("Model", 5, "C", "Patch"),
                     surface(6, "Patch", {{"PatchType", {"Linear", "Linear"}}, {"Points", {points}}})},
                    {Link("OO", 1, 0), Link("OO", 2, 1), Link("OO", 3, 0), Link("OO", 4, 3), Link("OO", 5, 0),
                     Link("OO", 6, 5)})));
    ASSERT_EQ(scene->childCount, 3);
    for (int i = 0; i < scene->childCount; ++i) {
        const FbxMemoryNode& node = *scene->children[i];
        SCOPED_TRACE(node.name);
        ASSERT_EQ(node.indexGroupCount, 1);
        EXPECT_EQ(node.indexGroups[0].triangleCount, 2 * 2 * 3);
    }
    EXPECT_NEAR(scene->boxMaximum[0], 1, 1e-6);
    EXPECT_NEAR(scene->boxMaximum[2], 1, 1e-6);
}

/// A surface of an OBJ file has its directions exchanged in the scene, which nobody must see, nor on a face
/// with the same material.
TEST_F(Load, TexturesLieOnSurfacesAsTheFileSays) {
    folder.Write("a.mtl", "newmtl a\nmap_Kd a.png\n");
    ASSERT_TRUE(LoadFile(folder.Write("a.obj",
                                      "mtllib a.mtl\nv 0 0 0\nv 1 0 0\nv 0 1 0\nv 1 1 0\nusemtl a\n"
                                      "vt 0 0\nvt 1 0\nvt 0 1\nf 1/1 2/2 3/3\n"
                                      "cstype rat bspline\ndeg 1 1\nsurf 0 1 0 1 1 2 3 4\n"
                                      "parm u 0 0 1 1\nparm v 0 0 1 1\nend\n")));
    ASSERT_EQ(scene->childCount, 2);
    ASSERT_EQ(scene->children[1]->childCount, 1);
    for (const FbxMemoryNode* node : {scene->children[0], scene->children[1]->children[0]}) {
        ASSERT_GT(node->vertexCount, 0);
        for (int i = 0; i < node->vertexCount; ++i)
            EXPECT_NEAR(node->vertices[i].uv[0], node->vertices[i].position[0], 1e-6);  // u runs along x
    }
}

TEST_F(Load, NeedsNeitherSettingsNorAPath) {
    ASSERT_TRUE(LoadFields(Squares({"A"})));
    freeFbxMemory(&scene);
    EXPECT_TRUE(loadFbxMemory(folder.Path("scene.fbx").c_str(), &scene, nullptr));
    EXPECT_NEAR(scene->boxMaximum[2], 2, 1e-9);
    freeFbxMemory(&scene);
    EXPECT_FALSE(loadFbxMemory(nullptr, &scene, nullptr));
    EXPECT_FALSE(loadFbxMemory("", nullptr, nullptr));
}

TEST_F(Load, MissingFileGivesAnEmptySceneAndTheSameMessageForAllFormats) {
    for (const char* format : {"fbx", "obj", "dae", "dxf", "3ds", "abc", "zip", "bvh", "htr", "asf", "amc",
                               "c3d", "trc", "aoa", "mcd", "unknown"}) {
        const std::string path = folder.Path(std::string("missing.") + format);
        reports.clear();
        EXPECT_FALSE(LoadFile(path));
        EXPECT_EQ(settings.message, "Unable to open file " + path);
        EXPECT_THAT(reports, ElementsAre(0, 1, 1));
        ExpectEmptyScene();
    }
    EXPECT_FALSE(LoadFile(folder.Write("broken.abc", "text")));
    EXPECT_THAT(settings.message, testing::HasSubstr("Alembic"))
        << "a file that is there keeps its own message";

    EXPECT_FALSE(LoadFile(folder.Path(std::string(600, 'x') + ".fbx")));
    EXPECT_EQ(std::strlen(settings.message), 511);

    freeFbxMemory(&scene);
    EXPECT_EQ(scene, nullptr);
    freeFbxMemory(&scene);
    freeFbxMemory(nullptr);
}

TEST_F(Load, NothingRemainsOfAFileThatBreaksOff) {
    ASSERT_TRUE(LoadFields(Squares({"A", "B"})));
    const std::string whole = folder.Read("scene.fbx");
    ASSERT_FALSE(LoadFile(folder.Write("cut.fbx", whole.substr(0, whole.size() * 3 / 4))));
    ExpectEmptyScene();
    EXPECT_STREQ(settings.message, "File is corrupted cut.fbx");
}

TEST_F(Load, ProtectedFileOpensWithItsPassword) {
    std::vector<FbxField> fields = Squares({"Secret"});
    fields.insert(fields.begin(),
                  {"NodeId", {std::string("\x4D\x47", 2)}});  // "go", in the way of the format
    EXPECT_FALSE(LoadFields(fields));
    EXPECT_STREQ(settings.message, "Password is wrong, import aborted.");
    ExpectEmptyScene();

    std::strcpy(settings.password, "go");
    EXPECT_TRUE(LoadFields(fields));
    EXPECT_EQ(scene->childCount, 1);
}

/// The answer is about what the image shows.
TEST_F(Load, AnswersFalseWhenSomethingVisibleIsMissing) {
    const auto element = [](const char* kind, const char* array, std::vector<double> values = {1, 0, 0}) {
        return FbxField{kind,
                        {0},
                        {{"MappingInformationType", {"ByPolygonVertex"}},
                         {"ReferenceInformationType", {"Direct"}},
                         {array, {std::move(values)}}}};
    };
    struct Case {
        FbxField field;
        const char* message;
        int triangleCount;
    };
    const Case cases[] = {
        {element("LayerElementTangent", "Tangents"), "", 2},
        {element("LayerElementNormal", "Normals", {}), "", 2},
        {{"PolygonVertexIndex", {std::vector<float>(3)}}, "has polygons that can't be read", 0},
        {element("LayerElementNormal", "Normals"), "The surface \"A\" lacks its \"Normals\"", 2},
        {{"PolygonVertexIndex", {std::vector<std::int32_t>{0, 1, ~2, 0, 1, ~9}}},
         "corners that don't exist",
         1},
    };
    for (const auto& [field, message, triangleCount] : cases) {
        SCOPED_TRACE(message);
        std::vector<FbxField> fields = Squares({"A"});
        fields.push_back({"GlobalSettings", {}, {Properties({{"P", {"TimeMode", "enum", "", "", 77}}})}});
        for (FbxField& section : fields) {
            if (section.name != "Objects") continue;
            std::vector<FbxField>& mesh = section.block[1].block;
            std::erase_if(mesh, [&](const FbxField& old) { return old.name == field.name; });
            mesh.push_back(field);
        }
        settings.message[0] = 0;
        EXPECT_EQ(LoadFields(fields), !*message);
        EXPECT_THAT(settings.message, testing::HasSubstr(message));
        ASSERT_EQ(scene->childCount, 1);
        const FbxMemoryNode& node = *scene->children[0];
        ASSERT_LE(node.indexGroupCount, 1);
        EXPECT_EQ(node.indexGroupCount == 0 ? 0 : node.indexGroups[0].triangleCount, triangleCount);
    }
}

TEST_F(Load, AnswersFalseWhenAnObjFileLacksSomething) {
    const std::string whole = "v 0 0 0\nv 1 0 0\nv 1 1 0\nf 1 2 3\n";
    EXPECT_TRUE(LoadFile(folder.Write("scene.obj", whole)));
    EXPECT_FALSE(LoadFile(folder.Write("scene.obj", whole + "f 1 2 9\nf 1 2 8\n")));
    EXPECT_STREQ(settings.message, "The face in line 5 has corners that don't exist");
    EXPECT_EQ(scene->childCount, 1);
    EXPECT_FALSE(LoadFile(folder.Write("scene.obj", "")));
    EXPECT_STREQ(settings.message, "The file is empty");
}

TEST_F(Load, FaultsInAnimationDontCount) {
    std::vector<FbxField> fields = Squares({"A"});
    fields[1].block.push_back(SceneObject("AnimationCurve", 10, "", "",
                                          {{"KeyTime", {std::vector<std::int64_t>{1000, 0}}},
                                           {"KeyValueFloat", {std::vector<float>{1, 2}}},
                                           {"KeyAttrFlags", {std::vector<std::int32_t>{2}}},
                                           {"KeyAttrDataFloat", {std::vector<float>(4)}},
                                           {"KeyAttrRefCount", {std::vector<std::int32_t>{2}}}}));
    EXPECT_TRUE(LoadFields(fields)) << settings.message;
}

TEST_F(Load, LeavesOutMaterialsAndTextures) {
    std::vector<FbxField> fields = Squares({"A"});
    std::vector<FbxField>& mesh = fields[1].block[1].block;
    mesh.push_back({"LayerElementMaterial",
                    {0},
                    {{"MappingInformationType", {"AllSame"}},
                     {"ReferenceInformationType", {"IndexToDirect"}},
                     {"Materials", {std::vector<std::int32_t>{0}}}}});
    mesh.push_back(
        {"Layer", {0}, {{"LayerElement", {}, {{"Type", {"LayerElementMaterial"}}, {"TypedIndex", {0}}}}}});
    fields[1].block.push_back(SceneObject("Material", 10, "Paint"));
    fields[1].block.push_back(SceneObject("Texture", 11, "Wood", "", {{"FileName", {"wood.png"}}}));
    for (const char* type : {"Material", "Texture"}) fields[0].block.push_back({"ObjectType", {type}});
    fields[2].block.push_back(Link("OO", 10, 1));
    fields[2].block.push_back(Link("OP", 11, 10, "DiffuseColor"));

    ASSERT_TRUE(LoadFields(fields));
    ASSERT_EQ(scene->materialCount, 1);
    EXPECT_THAT(scene->materials[0].diffuse.texture, testing::EndsWith("wood.png"));

    settings.textures = 0;
    ASSERT_TRUE(LoadFields(fields));
    ASSERT_EQ(scene->materialCount, 1);
    EXPECT_STREQ(scene->materials[0].diffuse.texture, "");

    settings.materials = 0;
    ASSERT_TRUE(LoadFields(fields));
    EXPECT_EQ(scene->materialCapacity, 0);
    EXPECT_EQ(scene->children[0]->indexGroups[0].materialId, -1);

    const std::string package = folder.Path("scene.zip");
    ASSERT_TRUE(LoadFile(test::WriteArchive(package, {{"scene.fbx", folder.Read("scene.fbx")}})));
    EXPECT_EQ(scene->materialCapacity, 0) << "inside a package too";
}

TEST_F(Load, HasTheMaterialsOfDocumentsInside) {
    std::vector<FbxField> fields = Squares({"A"});
    fields.insert(
        fields.begin(),
        {"Documents",
         {},
         {{"Count", {2}},
          {.name = "Document", .values = {std::int64_t{90}, "", "Scene"}, .hasEmptyBlock = true},
          {.name = "Document", .values = {std::int64_t{91}, "Part", "Document"}, .hasEmptyBlock = true}}});
    FbxField material = SceneObject("Material", 10, "Paint");
    material.values.insert(material.values.end(), {"Doc", std::int64_t{91}});
    fields[2].block.push_back(material);
    fields[3].block.push_back(Link("OO", 10, 1));
    ASSERT_TRUE(LoadFields(fields)) << settings.message;
    ASSERT_EQ(scene->materialCount, 1);
    EXPECT_EQ(scene->materials[0].id, scene->children[0]->indexGroups[0].materialId);
}

TEST_F(Load, EndsWhenTheHostThrows) {
    settings.progress = [](float progress) {
        if (progress > 0) throw std::runtime_error("Stopped by the player");
    };
    EXPECT_FALSE(LoadFields(Squares({"A", "B"})));
    ASSERT_NE(scene, nullptr);
    EXPECT_EQ(scene->childCount, 0);
    EXPECT_STREQ(settings.message, "Stopped by the player");
}

TEST_F(Load, RunningOutOfMemoryLeavesTheLibraryUsable) {
    const TemporaryFiles temporaryFiles;
    std::vector<FbxField> fields = Squares({"A"});
    fields[0].block.push_back({"ObjectType", {"Video"}});
    fields[1].block.push_back(
        SceneObject("Video", 9, "Wood", "Clip",
                    {Properties({{"P", {"Path", "KString", "XRefUrl", "", "wood.png"}}}),
                     {"Content", {test::FbxBlob(9, std::byte{7})}}}));
    ASSERT_TRUE(LoadFields(fields)) << settings.message;
    ASSERT_TRUE(folder.Has("scene.fbm/wood.png"));
    // It unpacks files as well.
    const std::string path = test::WriteArchive(
        folder.Path("scene.zip"), {{"scene.fbx", folder.Read("scene.fbx")}, {"readme.txt", "text"}});
    bool result = true;
    testing::internal::CaptureStdout();
    test::RunWithEachAllocationFailing([&] { result = LoadFile(path); },
                                       [&] {
                                           EXPECT_FALSE(result);
                                           ASSERT_NE(scene, nullptr);
                                           EXPECT_STRNE(settings.message, "");
                                       });
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "") << "that belongs to the host";
    EXPECT_TRUE(result);
    EXPECT_EQ(scene->childCount, 1);
}

}  // namespace
}  // namespace fbxkit
