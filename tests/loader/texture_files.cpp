#include <gmock/gmock.h>

#include "loader/meshloom.h"
#include "tests/alembic/archive.h"
#include "tests/collada/collada_scene.h"
#include "tests/fbx6/text_scene.h"
#include "tests/studio3ds/chunk_writer.h"
#include "tests/zip/archive.h"

namespace fbxkit {
namespace {

using namespace test;

// A triangle with a picture, in each format. The first file is the scene.

using Files = std::vector<ArchiveEntry>;

Files WriteFbx7(const std::string& picture) {
    const std::vector<std::byte> file = WriteFbxFile(SceneFields(
        {SceneObject("Model", 1, "Panel", "Mesh"),
         SceneObject("Geometry", 2, "Panel", "Mesh",
                     {{"Vertices", {std::vector<double>{0, 0, 0, 1, 0, 0, 0, 1, 0}}},
                      {"PolygonVertexIndex", {std::vector<std::int32_t>{0, 1, ~2}}}}),
         SceneObject("Material", 3, "Wood"),
         SceneObject("Texture", 4, "Wood", "", {{"FileName", {picture}}, {"RelativeFilename", {picture}}})},
        {Link("OO", 1, 0), Link("OO", 2, 1), Link("OO", 3, 1), Link("OP", 4, 3, "DiffuseColor")}));
    return {{"scene.fbx", {reinterpret_cast<const char*>(file.data()), file.size()}}};
}

Files WriteFbx6(const std::string& picture) {
    return {{"scene.fbx", std::string(kTextHeader) + ObjectSections(R"(
Model: "Model::Panel", "Mesh" {
    Vertices: 0,0,0,1,0,0,0,1,0
    PolygonVertexIndex: 0,1,-3
}
Material: "Material::Wood", "" { Version: 102 }
Texture: "Texture::Wood", "TextureVideoClip" {
    FileName: ")" + picture + "\"\nRelativeFilename: \"" + picture + R"("
}
)") + R"(
Connections: {
    Connect: "OO", "Model::Panel", "Model::Scene"
    Connect: "OO", "Material::Wood", "Model::Panel"
    Connect: "OP", "Texture::Wood", "Material::Wood", "DiffuseColor"
}
)"}};
}

Files WriteFbx5(const std::string& picture) {
    return {{"scene.fbx", R"(; FBX 5.0 project file
FBXHeaderExtension: {
    FBXHeaderVersion: 1002
    FBXVersion: 5000
}
Model: "Model::Panel" {
    Vertices: 0,0,0,1,0,0,0,1,0
    PolygonVertexIndex: 0,1,-3
    Material: "Material::Wood" { Diffuse: 1,1,1 }
    Texture: "Texture::Wood" { Media: "Video::Wood" }
    TextureUV: 0,0,1,0,0,1
}
Media: {
    Video: {
        Video: "Video::Wood" {
            Type: "Clip"
            Filename: ")" + picture +
                              R"("
        }
    }
}
)"}};
}

Files WriteObj(const std::string& picture) {
    return {{"scene.obj", "mtllib h\xF6lz.mtl\nv 0 0 0\nv 1 0 0\nv 0 1 0\nusemtl Wood\nf 1 2 3\n"},
            {"h\u00F6lz.mtl", "newmtl Wood\nmap_Kd " + picture + "\n"}};
}

Files WriteCollada(const std::string& picture) {
    return {{"scene.dae",
             ColladaScene::Document(
                 "<library_images><image id='i'><init_from>" + picture +
                 "</init_from></image></library_images><library_effects><effect id='e'><profile_COMMON>"
                 "<technique><lambert><diffuse><texture texture='i'/></diffuse></lambert></technique>"
                 "</profile_COMMON></effect></library_effects><library_materials><material id='m'>"
                 "<instance_effect url='#e'/></material></library_materials><library_geometries>"
                 "<geometry id='g'><mesh><source id='p'><float_array>0 0 0 1 0 0 0 1 0</float_array>"
                 "<technique_common><accessor count='3' stride='3'/></technique_common></source>"
                 "<vertices id='v'><input semantic='POSITION' source='#p'/></vertices><triangles count='1'>"
                 "<input semantic='VERTEX' offset='0' source='#v'/><p>0 1 2</p></triangles></mesh>"
                 "</geometry></library_geometries>" +
                 ColladaScene::Scene("<node id='n'><instance_geometry url='#g'><bind_material>"
                                     "<technique_common><instance_material symbol='s' target='#m'/>"
                                     "</technique_common></bind_material></instance_geometry></node>"))}};
}

Files Write3ds(const std::string& picture) {
    using enum Fbx3dsTag;
    const std::string points = Chunk(POINT_ARRAY, Shorts({3}), Floats({0, 0, 0, 1, 0, 0, 0, 1, 0})) +
                               Chunk(TEX_VERTS, Shorts({3}), Floats({0, 0, 1, 0, 0, 1}));
    const std::string faces =
        Chunk(FACE_ARRAY, Shorts({1, 0, 1, 2, 0}), Chunk(MSH_MAT_GROUP, Text("Wood"), Shorts({1, 0})));
    return {{"scene.3ds",
             Chunk(M3DMAGIC, Chunk(MDATA,
                                   Chunk(MAT_ENTRY, Chunk(MAT_NAME, Text("Wood")),
                                         Chunk(MAT_TEXMAP, Chunk(MAT_MAPNAME, Text(picture)))),
                                   Chunk(NAMED_OBJECT, Text("Panel"), Chunk(N_TRI_OBJECT, points, faces))))}};
}

Files WriteAlembic(const std::string& picture) {
    const auto node = [](const char* name, const char* type, ArchiveProperties parameters,
                         const std::vector<std::string>& connections = {}) {
        return Compound(name, {Text("type", type), Compound("params", std::move(parameters)),
                               Texts("connections", connections)});
    };
    ArchiveObject mesh = Mesh("Panel", Quad());
    mesh.properties.push_back(Text(".material.assign", "/Wood"));
    const ArchiveProperty nodes =
        Compound(".nodes", {node("look", "lambert", {}, {"color", "file1.outColor"}),
                            node("file1", "file", {Text("fileTextureName", picture)})});
    const ArchiveObject material = {
        "Wood", Schema("AbcMaterial_Material_v1"), {Compound(".material", {nodes})}};
    return {{"scene.abc", ArchiveWriter().Write({mesh, material})}};
}

struct Format {
    const char* name;
    Files (*write)(const std::string& picture);
    bool isPackage = false;
};
constexpr Format kFormats[] = {{"FBX 7", &WriteFbx7},
                               {"FBX 6", &WriteFbx6},
                               {"FBX 5", &WriteFbx5},
                               {"OBJ", &WriteObj},
                               {"3DS", &Write3ds},
                               {"OBJ in a package", &WriteObj, true},
                               {"FBX 7 in a package", &WriteFbx7, true},
                               // These know the encoding of their texts.
                               {"Collada", &WriteCollada},
                               {"Alembic", &WriteAlembic}};
constexpr std::span kFormatsOfAnyEncoding = std::span(kFormats).first(7);

/// The folder of the process is a new one, with the scenes in its sub-folder "art". Programs of other tests
/// are other processes.
class TextureFiles : public testing::Test {
protected:
    TextureFiles() {
        folder.Write("temporary/used", "");
        std::filesystem::current_path(folder.Path());
        std::filesystem::create_directory_symlink("art", "link");
        setenv("TMPDIR", "temporary", 1);
    }
    ~TextureFiles() override { std::filesystem::current_path(previousFolder); }

    /// What the image says of the picture in a scene, which may be in a package with the file `packed`.
    std::string Load(const Format& format, const std::string& way, const std::string& picture,
                     const std::string& packed) {
        Files files = format.write(picture);
        std::string name = files.front().name;
        if (format.isPackage) {
            name = "scene.zip";
            if (!packed.empty()) files.push_back({packed, "pixels"});
            std::filesystem::remove("art/scene.zip");
            std::filesystem::create_directory("art");
            WriteArchive("art/scene.zip", files);
        } else {
            for (const ArchiveEntry& file : files) folder.Write("art/" + file.name, file.content);
            if (!packed.empty()) folder.Write("art/" + packed, "pixels");
        }
        FbxMemoryScene* scene = nullptr;
        FbxIOSetting settings;
        EXPECT_TRUE(loadFbxMemory((way + name).c_str(), &scene, &settings)) << settings.message;
        const std::string texture =
            scene->materialCount == 0 ? "no material" : scene->materials[0].diffuse.texture;
        freeFbxMemory(&scene);
        return texture;
    }

    const std::filesystem::path previousFolder = std::filesystem::current_path();
    const TemporaryFolder folder;
    const TemporaryFiles temporaryFiles;  // whose environment ends with the test
};

TEST_F(TextureFiles, HaveAnAbsolutePathHoweverTheHostNamesTheScene) {
    for (const Format& format : kFormats) {
        for (const std::string& way :
             {std::string("art/"), std::string("./art/../art//"), std::string("art\\"), std::string("link/"),
              folder.Path("art/"), "../../../../../../../../../../.." + folder.Path("art/")}) {
            SCOPED_TRACE(testing::Message() << format.name << " as " << way);
            const std::filesystem::path found = Load(format, way, "maps/wood.png", "maps/wood.png");
            ASSERT_TRUE(found.is_absolute()) << found;
            EXPECT_EQ(folder.Read(found.native()), "pixels") << found;
            const std::filesystem::path missing = Load(format, way, "maps/gone.png", "");
            EXPECT_TRUE(missing.is_absolute()) << missing;
            EXPECT_EQ(std::filesystem::weakly_canonical(missing),
                      std::filesystem::canonical("art") / "maps/gone.png");
        }
    }
}

TEST_F(TextureFiles, AreFoundUnderNamesInOtherEncodings) {
    const struct {
        const char *inScene, *onDisk;
    } cases[] = {{"h\xF6lz.png", "h\u00F6lz.png"},
                 {"J\xF6rg/h\xF6lz.png", "J\u00F6rg/h\u00F6lz.png"},
                 {"C:\\J\xF6rg\\h\xF6lz.png", "h\u00F6lz.png"},
                 {"J\xF6rg/h\xF6lz.png", "J\xF6rg/h\xF6lz.png"},
                 {"C:\\J\xF6rg\\h\xF6lz.png", "h\xF6lz.png"}};
    for (const Format& format : kFormatsOfAnyEncoding) {
        for (const auto& [inScene, onDisk] : cases) {
            SCOPED_TRACE(testing::Message() << format.name << ": " << onDisk);
            const std::string found = Load(format, "art/", inScene, onDisk);
            ASSERT_NE(found, "");
            EXPECT_EQ(folder.Read(found), "pixels") << found;
            std::filesystem::remove_all("art");
        }
    }
}

TEST_F(TextureFiles, MayLieBesideTheirPackage) {
    folder.Write("art/wood.png", "pixels");
    for (const Format& format : kFormats) {
        if (!format.isPackage) continue;
        EXPECT_EQ(Load(format, "art/", "C:\\maps\\wood.png", ""), folder.Path("art/wood.png")) << format.name;
    }
}

/// The second format has its textures connected with no video, as many files do.
TEST_F(TextureFiles, ThatAreEmbeddedInOldFilesCanBeOpened) {
    const auto embedInFbx5 = [](const std::string& picture) {
        Files files = WriteFbx5("C:\\work\\" + picture);
        std::string& text = files.front().content;
        text.insert(text.find("Filename: "), "Content: , \"cGl4ZWxz\"\n");
        return files;
    };
    const auto embedInFbx6 = [](const std::string& picture) {
        Files files = WriteFbx6("C:\\work\\" + picture);
        std::string& text = files.front().content;
        text.insert(text.find("Texture: "), "Video: \"Video::Wood\", \"Clip\" {\nFilename: \"D:\\" + picture +
                                                "\"\nContent: , \"cGl4ZWxz\"\n}\n");
        return files;
    };
    for (const Format& format : {Format{"FBX 5", embedInFbx5}, {"FBX 6", embedInFbx6}}) {
        SCOPED_TRACE(format.name);
        const std::string path = Load(format, "art/", "h\xF6lz.png", "");
        EXPECT_EQ(path, folder.Path("art/scene.fbm/h\u00F6lz.png"));
        EXPECT_EQ(folder.Read(path), "pixels");

        std::filesystem::remove_all("art/scene.fbm");
        folder.Write("art/scene.fbm", "in the way of the folder");
        const std::filesystem::path temporary = Load(format, "art/", "h\xF6lz.png", "");
        ASSERT_TRUE(temporary.is_absolute()) << temporary;
        EXPECT_EQ(folder.Read(temporary.native()), "pixels") << temporary;
        std::filesystem::remove("art/scene.fbm");
    }
}

TEST_F(TextureFiles, ThatAreMissingBelongWhereTheirNameSays) {
    const std::string up = "../../../../../../../../../../../..";
    const std::pair<std::string, std::string> cases[] = {
        {up + "/gone.png", "/gone.png"},
        {"../gone.png", folder.Path("gone.png")},
        {"h\xF6lz.png", folder.Path("art/h\u00F6lz.png")},
    };
    for (const Format& format : kFormatsOfAnyEncoding) {
        for (const auto& [name, path] : cases) EXPECT_EQ(Load(format, "art/", name, ""), path) << format.name;
    }
    EXPECT_EQ(Load({"OBJ", &WriteObj}, "art/", "C:\\..\\gone.png", ""), folder.Path("art/gone.png"));
}

}  // namespace
}  // namespace fbxkit
