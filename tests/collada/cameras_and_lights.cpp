#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/scene/global_settings.h"
#include "tests/collada/collada_scene.h"

namespace fbxkit {
namespace {

using test::ColladaScene;
using test::Numbers;
using testing::Contains;
using testing::ElementsAre;

std::string CameraDocument(const std::string& optics) {
    return "<library_cameras><camera id='c'><optics>" + optics + "</optics></camera></library_cameras>" +
           ColladaScene::Scene("<node id='n'><instance_camera url='#c'/></node>");
}

std::string Perspective(const std::string& parameters) {
    return CameraDocument("<technique_common><perspective>" + parameters +
                          "</perspective></technique_common>");
}

const FbxCamera& CameraOf(const ColladaScene& scene) {
    return *scene.Find<FbxCamera>("c");
}

TEST(ColladaCameras, FieldsOfViewTellTheApertureMode) {
    using Aperture = FbxCamera::Aperture;
    const ColladaScene vertical(Perspective("<yfov>45</yfov>"));
    EXPECT_EQ(CameraOf(vertical).FieldOfView().Get(), 45);
    EXPECT_EQ(CameraOf(vertical).GetApertureMode(), Aperture::kVertical);

    const ColladaScene horizontal(Perspective("<xfov><float>60</float></xfov>"));
    EXPECT_EQ(CameraOf(horizontal).FieldOfView().Get(), 60);
    EXPECT_EQ(CameraOf(horizontal).GetApertureMode(), Aperture::kHorizontal);

    const ColladaScene both(Perspective("<xfov>60</xfov><yfov>45</yfov>"));
    EXPECT_EQ(CameraOf(both).GetApertureMode(), Aperture::kHorizontalAndVertical);
    EXPECT_EQ(CameraOf(both).FieldOfViewX().Get(), 60);
    EXPECT_EQ(CameraOf(both).FieldOfViewY().Get(), 45);
}

TEST(ColladaCameras, ReadsPictureFilmAndPlanes) {
    const ColladaScene scene(
        CameraDocument("<technique_common><orthographic><ymag>3</ymag><aspect_ratio>1.6</aspect_ratio>"
                       "<znear>5000</znear><zfar>10000</zfar></orthographic></technique_common>"
                       "<technique profile='MAYA'><vertical_aperture>2</vertical_aperture>"
                       "<lens_squeeze>1.5</lens_squeeze><shutter>1</shutter></technique>"));
    const FbxCamera& camera = CameraOf(scene);
    EXPECT_EQ(camera.GetProjection(), FbxCamera::Projection::kOrthogonal);
    EXPECT_EQ(camera.OrthoZoom().Get(), 3);
    EXPECT_EQ(camera.AspectWidth().Get(), 320);
    EXPECT_EQ(camera.AspectHeight().Get(), 200);
    EXPECT_DOUBLE_EQ(camera.GetApertureWidth(), 0.612 * 1.6);
    EXPECT_EQ(camera.GetNearPlane(), 5000);
    EXPECT_EQ(camera.GetFarPlane(), 10000);
    EXPECT_EQ(camera.GetApertureHeight(), 2);
    EXPECT_EQ(camera.GetSqueezeRatio(), 1.5);
    EXPECT_THAT(Numbers(camera.InterestPosition().Get()), ElementsAre(0, 0, -1));
    EXPECT_THAT(scene.Notices(), ElementsAre("Warning: Unrecognized camera technique parameter: shutter"));
}

TEST(ColladaCameras, ReportsWhatIsMissingOrUnknown) {
    const ColladaScene fisheye(
        CameraDocument("<technique_common><fisheye><aspect_ratio>0</aspect_ratio><x/></fisheye>"
                       "</technique_common>"));
    EXPECT_EQ(CameraOf(fisheye).GetProjection(), FbxCamera::Projection::kPerspective);
    EXPECT_EQ(CameraOf(fisheye).AspectHeight().Get(), 200);
    EXPECT_THAT(fisheye.Notices(),
                ElementsAre("Warning: Unknown camera type: fisheye. Camera type will be set to Perspective.",
                            "Warning: Unrecognized camera parameter: x"));

    const ColladaScene empty(CameraDocument(""));
    EXPECT_FALSE(empty.Find<FbxNode>("n")->GetCamera());
    EXPECT_THAT(empty.Notices(), ElementsAre("ERROR: No <technique_common> element found for camera element "
                                             "with ID \"c\"."));
}

std::string LightDocument(const std::string& type, const std::string& others = "") {
    return "<library_lights><light id='l'><technique_common>" + type + "</technique_common>" + others +
           "</light></library_lights>" +
           ColladaScene::Scene(
               "<node id='n'><instance_light url='#l'/></node>"
               "<node id='o'><instance_light url='#l'/></node>");
}

TEST(ColladaLights, ReadsASpot) {
    const ColladaScene scene(
        LightDocument("<spot><color>1 0.5 0.25</color><falloff_angle>40</falloff_angle>"
                      "<constant_attenuation>1</constant_attenuation></spot>",
                      "<technique profile='MAYA'><intensity>1.5</intensity></technique>"));
    const auto* light = scene.Find<FbxLight>("l");
    ASSERT_TRUE(light);
    EXPECT_EQ(light->LightType().Get(), FbxLight::Type::kSpot);
    EXPECT_THAT(Numbers(light->Color().Get()), ElementsAre(1, 0.5, 0.25));
    EXPECT_EQ(light->OuterAngle().Get(), 40);
    EXPECT_EQ(light->Intensity().Get(), 150);
    EXPECT_THAT(scene.Notices(),
                ElementsAre("Warning: Unsupported light attribute <constant_attenuation> on light \"l\""));
}

TEST(ColladaLights, EachAmbientLightAddsToTheScene) {
    const ColladaScene scene(LightDocument("<ambient><color>0.25 0.5 0</color></ambient>"));
    EXPECT_FALSE(scene.Find<FbxLight>("l"));
    EXPECT_THAT(Numbers(scene.loaded.scene->GetGlobalSettings()->AmbientColor().Get()),
                ElementsAre(0.5, 1, 0));
}

TEST(ColladaLights, UnknownTypesGiveNoLight) {
    const ColladaScene scene(LightDocument("<area><color>1 1 1</color></area>"));
    EXPECT_FALSE(scene.Find<FbxLight>("l"));
    EXPECT_THAT(scene.Notices(), Contains("Warning: Unknown light type: area"));
}

}  // namespace
}  // namespace fbxkit
