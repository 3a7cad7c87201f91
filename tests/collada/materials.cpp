#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/fileio/collada/textures.h"
#include "fbxkit/shading/binding_table.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/implementation.h"
#include "fbxkit/shading/surface_phong.h"
#include "tests/collada/collada_scene.h"

namespace fbxkit {
namespace {

using test::ColladaScene;
using test::Numbers;
using testing::ElementsAre;
using testing::IsEmpty;

/// A scene with a node for each of the materials, which are called as their ids.
std::string Document(const std::string& libraries, const std::vector<std::string>& materialIds = {"m"}) {
    std::string uses;
    for (const std::string& id : materialIds) {
        uses += "<instance_material symbol='" + id + "Symbol' target='#" + id + "'/>";
    }
    return libraries +
           ColladaScene::Scene("<node id='n'><instance_geometry url='#g'><bind_material><technique_common>" +
                               uses + "</technique_common></bind_material></instance_geometry></node>") +
           "<library_geometries><geometry id='g'><mesh>"
           "<source id='p'><float_array>0 0 0 1 0 0 0 1 0</float_array><technique_common>"
           "<accessor count='3' stride='3'/></technique_common></source>"
           "<vertices id='v'><input semantic='POSITION' source='#p'/></vertices>"
           "<triangles count='1'><input semantic='VERTEX' offset='0' source='#v'/><p>0 1 2</p></triangles>"
           "</mesh></geometry></library_geometries>";
}

std::string Material(const std::string& id, const std::string& effect, const std::string& settings = "") {
    return "<material id='" + id + "'><instance_effect url='#" + effect + "'>" + settings +
           "</instance_effect></material>";
}

/// The material "m" with an effect of its own.
std::string OneMaterial(const std::string& model, const std::string& parameters = "",
                        const std::string& settings = "") {
    return "<library_effects><effect id='e'><profile_COMMON>" + parameters + "<technique>" + model +
           "</technique></profile_COMMON></effect></library_effects><library_materials>" +
           Material("m", "e", settings) + "</library_materials>";
}

std::string Channel(const std::string& name, const std::string& content) {
    return "<" + name + ">" + content + "</" + name + ">";
}

TEST(ColladaMaterials, ReadsTheChannelsOfAPhongSurface) {
    const ColladaScene scene(Document(
        OneMaterial("<phong><emission><color>0.1 0 0 1</color></emission>"
                    "<diffuse><color>0.5 0.25 0.125 1</color></diffuse>"
                    "<specular><color>0 0 1 1</color></specular><shininess><float>50</float></shininess>"
                    "<reflective><color>0 1 0 1</color></reflective>"
                    "<reflectivity><float>0.75</float></reflectivity></phong>")));
    const auto* material = scene.Find<FbxSurfacePhong>("m");
    ASSERT_TRUE(material);
    EXPECT_EQ(scene.Find<FbxNode>("n")->GetMaterial(0), material);
    EXPECT_THAT(Numbers(material->EmissiveColor().Get()), ElementsAre(0.1, 0, 0));
    EXPECT_THAT(Numbers(material->DiffuseColor().Get()), ElementsAre(0.5, 0.25, 0.125));
    EXPECT_EQ(material->DiffuseFactor().Get(), 1);
    EXPECT_THAT(Numbers(material->SpecularColor().Get()), ElementsAre(0, 0, 1));
    EXPECT_EQ(material->ShininessExponent().Get(), 50);
    EXPECT_THAT(Numbers(material->ReflectionColor().Get()), ElementsAre(0, 1, 0));
    EXPECT_EQ(material->ReflectionFactor().Get(), 0.75);
    EXPECT_THAT(scene.Notices(), IsEmpty());
}

TEST(ColladaMaterials, SetParametersOfASharedEffectForThemselves) {
    const auto tone = [](const std::string& color) {
        return "<setparam ref='tone'><float4>" + color + "</float4></setparam>";
    };
    const ColladaScene scene(Document(
        "<library_effects><effect id='e'><newparam sid='tone'><float4>1 1 1 1</float4></newparam>"
        "<profile_COMMON><technique><phong><diffuse><param ref='tone'/></diffuse></phong></technique>"
        "</profile_COMMON></effect></library_effects><library_materials>" +
            Material("red", "e", tone("1 0 0 1")) + Material("blue", "e", tone("0 0 1 1")) +
            Material("white", "e") + "</library_materials>",
        {"red", "blue", "white"}));
    const auto colorOf = [&](const char* name) {
        return Numbers(scene.Find<FbxSurfacePhong>(name)->DiffuseColor().Get());
    };
    EXPECT_THAT(colorOf("red"), ElementsAre(1, 0, 0));
    EXPECT_THAT(colorOf("blue"), ElementsAre(0, 0, 1));
    EXPECT_THAT(colorOf("white"), ElementsAre(1, 1, 1));
}

TEST(ColladaMaterials, OtherModelsBecomeLambertOrPhong) {
    constexpr const char* kSpecular = "<specular><color>0 0 1 1</color></specular>";
    const ColladaScene blinn(Document(OneMaterial("<newparam sid='a'/>" + Channel("blinn", kSpecular))));
    const auto* material = blinn.Find<FbxSurfacePhong>("m");
    ASSERT_TRUE(material);
    EXPECT_THAT(Numbers(material->SpecularColor().Get()), ElementsAre(0, 0, 1));
    EXPECT_THAT(
        blinn.Notices(),
        ElementsAre("Warning: A <material> element with type \"blinn\" is converted to Phong material."));

    const ColladaScene lambert(Document(OneMaterial(Channel("Lambert", kSpecular))));
    ASSERT_TRUE(lambert.Find<FbxSurfaceLambert>("m"));
    EXPECT_FALSE(lambert.Find<FbxSurfacePhong>("m"));
    EXPECT_THAT(lambert.Notices(), ElementsAre("Warning: Material parameter not supported: specular"));
}

TEST(ColladaMaterials, CombinesColorAndAmountOfTransparency) {
    const auto transparent = [](const std::string& mode, const std::string& color) {
        return "<transparent opaque='" + mode + "'><color>" + color + "</color></transparent>";
    };
    const std::string quarter = "<transparency><float>0.25</float></transparency>";
    const struct {
        std::string channels;
        std::vector<double> expected;
    } cases[] = {
        {transparent("RGB_ZERO", "1 1 0.5 1") + quarter, {0.25, 0.25, 0.125}},
        {transparent("RGB_ONE", "1 1 0.5 1") + quarter, {0.75, 0.75, 0.875}},
        {transparent("A_ZERO", "0 0 0 0.5") + quarter, {0.125, 0.125, 0.125}},
        {transparent("A_ONE", "0 0 0 0.5"), {0.5, 0.5, 0.5}},
        {transparent("A_ONE", "1 1 1"), {0, 0, 0}},
        {transparent("A_ONE", "1 1 1 1") + "<transparency><float>1</float></transparency>", {0, 0, 0}},
        {transparent("", "1 1 1 1") + quarter, {0.75, 0.75, 0.75}},
        {quarter, {0.75, 0.75, 0.75}},
        {transparent("A_ONE", "1 1 1 1") + "<transparency><float>0</float></transparency>", {0, 0, 0}},
    };
    for (const auto& [channels, expected] : cases) {
        const ColladaScene scene(Document(OneMaterial(Channel("phong", channels))));
        const auto* material = scene.Find<FbxSurfacePhong>("m");
        ASSERT_TRUE(material);
        EXPECT_EQ(Numbers(material->TransparentColor().Get()), expected) << channels;
        EXPECT_EQ(material->TransparencyFactor().Get(), 1) << channels;
    }
    const ColladaScene unknown(Document(OneMaterial(Channel("phong", transparent("HALF", "1 1 1 1")))));
    EXPECT_EQ(unknown.Find<FbxSurfacePhong>("m")->TransparencyFactor().Get(), 0);
    EXPECT_THAT(unknown.Notices(), ElementsAre("Warning: Invalid opaque mode \"HALF\""));
}

TEST(ColladaMaterials, MaterialsSetTheParametersOfTheirEffect) {
    const ColladaScene scene(
        Document(OneMaterial("<phong><diffuse><param ref='tone'/></diffuse>"
                             "<shininess><param ref='gloss'/></shininess>"
                             "<ambient><param ref='shade'/></ambient>"
                             "<specular><param ref='missing'/></specular></phong>",
                             "<newparam sid='tone'><float4>1 0 0 1</float4></newparam>"
                             "<newparam sid='shade'><float3>0 1 0</float3></newparam>"
                             "<newparam sid='gloss'><float>7</float></newparam>",
                             "<setparam ref='tone'><float4>0 0 1 1</float4></setparam>")));
    const auto* material = scene.Find<FbxSurfacePhong>("m");
    ASSERT_TRUE(material);
    EXPECT_THAT(Numbers(material->DiffuseColor().Get()), ElementsAre(0, 0, 1));
    EXPECT_THAT(Numbers(material->AmbientColor().Get()), ElementsAre(0, 1, 0));
    EXPECT_EQ(material->ShininessExponent().Get(), 7);
}

/// The second material would otherwise shift the third to the place of another.
TEST(ColladaMaterials, MaterialsOfOneEffectAreOneObject) {
    const std::string effects =
        "<library_effects>"
        "<effect id='e'><profile_COMMON><technique><lambert/></technique></profile_COMMON></effect>"
        "<effect id='f'><profile_COMMON><technique><lambert/></technique></profile_COMMON></effect>"
        "</library_effects>";
    const ColladaScene scene(Document(effects + "<library_materials>" + Material("a", "e") +
                                          Material("b", "e") + Material("c", "f") + "</library_materials>",
                                      {"a", "b", "missing", "c"}));
    const FbxNode& node = *scene.Find<FbxNode>("n");
    ASSERT_EQ(node.GetMaterialCount(), 3);
    EXPECT_STREQ(node.GetMaterial(0)->GetName(), "b");
    EXPECT_EQ(node.GetMaterial(0), node.GetMaterial(1));
    EXPECT_STREQ(node.GetMaterial(2)->GetName(), "c");
    EXPECT_THAT(scene.Notices(), ElementsAre("ERROR: No <material> element with ID \"missing\" exists."));
}

// --- Textures ---------------------------------------------------------------

std::string Image(const std::string& path) {
    return "<library_images><image id='i' name='wood'><init_from>" + path +
           "</init_from></image></library_images>";
}

/// Some applications have blanks in their ids.
TEST(ColladaTextures, AreFoundThroughSamplersOrByTheImage) {
    const std::string sampler =
        "<newparam sid='sampler'><sampler2D><source>a surface</source></sampler2D></newparam>";
    const std::string image = "<surface><init_from>an image</init_from></surface>";
    const std::string complete = sampler + "<newparam sid='a surface'>" + image + "</newparam>";
    const struct {
        std::string reference, parameters;
        std::string settings = "";
    } cases[] = {
        {"an image", ""},
        {"sampler", complete},
        {"sampler", complete, "<setparam ref='a surface'><surface><format>R8</format></surface></setparam>"},
        {"sampler", complete, "<setparam ref='sampler'><sampler2D/></setparam>"},
        {"sampler", complete + "<newparam sid='blank'><surface/></newparam>",
         "<setparam ref='sampler'><sampler2D><source>blank</source></sampler2D></setparam>"},
        {"sampler", sampler +
                        "<newparam sid='a surface'><surface><init_planar><all ref='an image'/></init_planar>"
                        "</surface></newparam>"},
        {"sampler",
         sampler + "<newparam sid='a surface'><surface><init_from>none</init_from></surface>"
                   "</newparam>",
         "<setparam ref='a surface'>" + image + "</setparam>"},
    };
    for (const auto& [reference, parameters, settings] : cases) {
        SCOPED_TRACE(parameters + settings);
        const ColladaScene scene(Document(
            "<library_images><image id='an image' name='wood'><init_from>wood.png</init_from></image>"
            "</library_images>" +
            OneMaterial("<lambert><diffuse><texture texture='" + reference +
                            "'><extra><technique profile='MAYA'><wrapU>FALSE</wrapU><wrapV>TRUE</wrapV>"
                            "<blend_mode>none</blend_mode></technique></extra></texture></diffuse></lambert>",
                        parameters, settings)));
        const auto* material = scene.Find<FbxSurfaceLambert>("m");
        ASSERT_TRUE(material);
        const auto* texture = material->DiffuseColor().GetSrcObject<FbxFileTexture>();
        ASSERT_TRUE(texture);
        EXPECT_STREQ(texture->GetName(), "wood");
        EXPECT_EQ(texture->WrapModeU().Get(), FbxTexture::WrapMode::kClamp);
        EXPECT_EQ(texture->WrapModeV().Get(), FbxTexture::WrapMode::kRepeat);
        EXPECT_EQ(texture->CurrentTextureBlendMode().Get(), FbxBlendMode::kTranslucent);
        EXPECT_TRUE(texture->UseMaterial().Get());
    }
}

TEST(ColladaTextures, ImagesAndParametersMayStandInTheEffect) {
    const std::string image = "<image id='i' name='wood'><init_from>wood.png</init_from></image>";
    const std::string parameters =
        "<newparam sid='surface'><surface><init_from>i</init_from></surface></newparam>"
        "<newparam sid='sampler'><sampler2D><source>surface</source></sampler2D></newparam>";
    for (const auto& [inEffect, inProfile] :
         {std::pair(image + parameters, std::string()), {parameters, image}, {"", image + parameters}}) {
        const ColladaScene scene(Document(
            "<library_effects><effect id='e'>" + inEffect + "<profile_COMMON>" + inProfile +
            "<technique><lambert><diffuse><texture texture='sampler'/></diffuse></lambert></technique>"
            "</profile_COMMON></effect></library_effects><library_materials>" +
            Material("m", "e") + "</library_materials>"));
        ASSERT_TRUE(scene.Find<FbxSurfaceLambert>("m"));
        EXPECT_TRUE(scene.Find<FbxSurfaceLambert>("m")->DiffuseColor().GetSrcObject<FbxFileTexture>())
            << inEffect;
    }
}

TEST(ColladaTextures, ImagePathsMayBeUrls) {
    const struct {
        std::string url, relativePath;
        std::string path = "";  // below the document's folder unless it is given
    } cases[] = {
        {"textures/wood.png", "textures/wood.png"},
        {" my%20wood.png ", "my wood.png"},
        {"my wood.png", "my wood.png"},
        {"100%.png", "100%.png"},
        {"file:///C|/textures/wood.png", "C:\\textures\\wood.png", "C:\\textures\\wood.png"},
        {"file:///home/wood.png", "/home/wood.png", "/home/wood.png"},
        {"file://localhost/home/wood.png", "/home/wood.png", "/home/wood.png"},
        {"file:/home/wood.png", "/home/wood.png", "/home/wood.png"},
        {"file://wood.png", "wood.png"},
    };
    for (const auto& [url, relativePath, path] : cases) {
        const ColladaScene scene(Document(
            Image(url) + OneMaterial("<lambert><diffuse><texture texture='i'/></diffuse></lambert>")));
        const auto* texture = scene.Find<FbxFileTexture>("wood");
        ASSERT_TRUE(texture) << url;
        EXPECT_EQ(texture->GetRelativeFileName(), relativePath);
        EXPECT_EQ(std::string(texture->GetFileName()), path.empty() ? scene.folder.Path(relativePath) : path);
    }
    const ColladaScene moved(  // any file beside the document does
        Document(Image("file:///art/scene.dae") +
                 OneMaterial("<lambert><diffuse><texture texture='i'/></diffuse></lambert>")));
    EXPECT_EQ(moved.Find<FbxFileTexture>("wood")->GetFileName(), moved.folder.Path("scene.dae"));
    EXPECT_EQ(FbxColladaUnescapeUrl("bad%2"), "");
    EXPECT_EQ(FbxColladaUnescapeUrl("a%C3%a4"), "a\303\244");
}

// --- Shaders ----------------------------------------------------------------

TEST(ColladaShaders, BindWhatTheMaterialSets) {
    const ColladaScene scene(Document(
        "<library_effects><effect id='e'><extra type='import'><technique profile='NVIDIA_FXCOMPOSER'>"
        "<import url='glass.cgfx'/></technique></extra></effect></library_effects>" +
        Image("wood.png") + "<library_materials>" +
        Material("m", "e",
                 "<setparam ref='count'><int>3</int></setparam>"
                 "<setparam ref='tone'><float3>1 2 3</float3></setparam>"
                 "<setparam ref='map'><surface><init_from>i</init_from></surface></setparam>"
                 "<setparam ref='place'><float4x4>1 0 0 5 0 1 0 6 0 0 1 7 0 0 0 1</float4x4></setparam>") +
        "</library_materials>"));
    const auto* material = scene.Find<FbxSurfaceMaterial>("m");
    ASSERT_TRUE(material);
    EXPECT_EQ(material->FindProperty("count").Get<std::int32_t>(), 3);
    EXPECT_THAT(Numbers(material->FindProperty("tone").Get<FbxVec3>()), ElementsAre(1, 2, 3));
    EXPECT_TRUE(material->FindProperty("map").GetSrcObject<FbxFileTexture>());
    EXPECT_EQ(material->FindProperty("place").Get<FbxTransformMatrix>().GetTranslation().z, 7);

    const auto* implementation = material->GetDefaultImplementation();
    ASSERT_TRUE(implementation);
    EXPECT_STREQ(implementation->GetName(), "m_Implementation");
    EXPECT_EQ(implementation->ShaderLanguage().Get(), "CGFX");
    auto* table = implementation->GetSrcObject<FbxBindingTable>();
    ASSERT_TRUE(table);
    EXPECT_EQ(std::string(table->DescRelativeURL().Get()), scene.folder.Path("glass.cgfx"));
    ASSERT_EQ(table->GetEntryCount(), 4);
    EXPECT_EQ(table->GetEntry(1)->GetSource(), "tone");
    EXPECT_EQ(table->GetEntry(1)->GetDestination(), "tone");
    EXPECT_EQ(table->GetEntry(1)->GetEndType(true), "FbxPropertyEntry");
    EXPECT_EQ(table->GetEntry(1)->GetEndType(false), "FbxSemanticEntry");
}

}  // namespace
}  // namespace fbxkit
