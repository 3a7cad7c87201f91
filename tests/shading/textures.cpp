#include <gtest/gtest.h>

#include <cmath>

#include "fbxkit/registration/kit.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/layered_texture.h"
#include "fbxkit/shading/video.h"

namespace fbxkit {
namespace {

class Textures : public ::testing::Test {
protected:
    FbxFileTexture& MakeTexture(const char* name = "") {
        return *FbxFileTexture::Create(manager.get(), name);
    }
    FbxVideo& MakeVideo() { return *FbxVideo::Create(manager.get(), ""); }

    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
};

TEST_F(Textures, ShareTheFileNamesOfTheirVideo) {
    FbxFileTexture &first = MakeTexture(), &second = MakeTexture();
    FbxVideo& video = MakeVideo();
    for (FbxFileTexture* texture : {&first, &second}) texture->ConnectSrcObject(&video);

    EXPECT_TRUE(first.SetFileName("/a/wood.png"));
    EXPECT_TRUE(first.SetRelativeFileName("wood.png"));
    EXPECT_EQ(video.GetPath(), "/a/wood.png");
    EXPECT_EQ(second.GetFileName(), "/a/wood.png");
    EXPECT_EQ(second.GetRelativeFileName(), "wood.png");

    EXPECT_TRUE(video.SetPath("/b/wood.png"));
    EXPECT_EQ(first.GetFileName(), "/b/wood.png");
    EXPECT_FALSE(first.SetFileName(""));
    EXPECT_FALSE(video.SetPath(nullptr));
    EXPECT_EQ(first.GetFileName(), "/b/wood.png");

    // The name stays valid while everybody takes it over.
    second.ConnectSrcObject(&MakeVideo());
    FbxFileTexture& third = MakeTexture();
    third.SetFileName("/a/name/that/is/too/long/for/a/small/string.png");
    third.ConnectSrcObject(&video);
    EXPECT_TRUE(video.SetPath(third.GetFileName()));
    EXPECT_EQ(first.GetFileName(), third.GetFileName());
    EXPECT_EQ(second.GetFileName(), third.GetFileName());
}

/// A texture with two videos passes names from the one to the other.
TEST_F(Textures, EndTheExchangeOfNamesInLongChains) {
    FbxVideo* const first = &MakeVideo();
    FbxVideo* video = first;
    for (int i = 0; i < 20'000; ++i) {
        FbxFileTexture& link = MakeTexture();
        FbxVideo* next = &MakeVideo();
        link.ConnectSrcObject(next);
        link.ConnectSrcObject(video);
        video = next;
    }
    EXPECT_TRUE(first->SetPath("wood.png"));
    EXPECT_EQ(first->GetDstObject<FbxFileTexture>()->GetFileName(), "wood.png");
}

TEST_F(Textures, AreEqualUpToTheNumbersOfTheirNames) {
    FbxFileTexture& wood = MakeTexture("wood");
    wood.SetFileName("wood.png");
    EXPECT_TRUE(wood.IsEqualTo(wood));

    const struct {
        const char* name;
        void (*change)(FbxFileTexture&);
        bool isEqual;
    } cases[] = {
        {"wood 2", [](FbxFileTexture&) {}, true},
        {"wood2b", [](FbxFileTexture&) {}, false},
        {"wood", [](FbxFileTexture& t) { t.SetRelativeFileName("wood.png"); }, true},
        {"wood", [](FbxFileTexture& t) { t.SetBlendMode(FbxBlendMode::kOver); }, true},
        {"wood", [](FbxFileTexture& t) { t.SetFileName("oak.png"); }, false},
        {"wood", [](FbxFileTexture& t) { t.SetMediaName("oak"); }, false},
        {"wood", [](FbxFileTexture& t) { t.SetUVScaling(2, 1); }, false},
        {"wood",
         [](FbxFileTexture& t) {
             t.Rotation().Set({0, 0, 90});
         },
         false},
        {"wood", [](FbxFileTexture& t) { t.UseMaterial().Set(true); }, false},
    };
    for (const auto& c : cases) {
        FbxFileTexture& other = MakeTexture();
        other.Copy(wood);
        other.SetName(c.name);
        c.change(other);
        EXPECT_EQ(wood.IsEqualTo(other), c.isEqual) << "case " << &c - cases;
    }
}

TEST_F(Textures, StateOldMappingsInTheProperty) {
    using enum FbxTexture::Mapping;
    FbxFileTexture& texture = MakeTexture();
    const auto name = [&] {
        return std::string(texture.CurrentMappingType().GetEnumValue(texture.CurrentMappingType().Get()));
    };
    EXPECT_EQ(name(), "UV");
    texture.SetPlanarMappingNormal(FbxTexture::Axis::kZ);
    EXPECT_EQ(name(), "UV");
    const std::pair<FbxTexture::Mapping, const char*> cases[] = {{kNone, "None"},
                                                                 {kPlanar, "Planar Z"},
                                                                 {kSpherical, "Spherical"},
                                                                 {kCylindrical, "Cylindrical"},
                                                                 {kBox, "Box"},
                                                                 {kFace, "Face"},
                                                                 {kUV, "UV"},
                                                                 {kEnvironment, "Environment"}};
    for (const auto& [mapping, expected] : cases) {
        texture.SetMappingType(mapping);
        EXPECT_EQ(name(), expected);
        EXPECT_EQ(texture.GetMappingType(), mapping);
    }
    texture.SetMappingType(kPlanar);
    texture.SetPlanarMappingNormal(FbxTexture::Axis::kY);
    EXPECT_EQ(name(), "Planar Y");
    texture.CurrentMappingType().Set(3);  // as files do
    EXPECT_EQ(texture.GetMappingType(), kPlanar);
    EXPECT_EQ(texture.GetPlanarMappingNormal(), FbxTexture::Axis::kZ);
    texture.CurrentMappingType().Set(-1);
    EXPECT_EQ(texture.GetMappingType(), kUV);
}

TEST_F(Textures, ClampTheirAlpha) {
    FbxFileTexture& texture = MakeTexture();
    for (const auto& [alpha, expected] :
         {std::pair(-0.5, 0.0), {0.25, 0.25}, {1.7, 1.0}, {std::nan(""), 0.0}}) {
        texture.SetDefaultAlpha(alpha);
        EXPECT_EQ(texture.TextureAlpha().Get(), expected);
    }
}

TEST_F(Textures, LayersRefuseBadAlphas) {
    FbxLayeredTexture& texture = *FbxLayeredTexture::Create(manager.get(), "");
    texture.ResizeInputs(2);
    EXPECT_TRUE(texture.SetTextureAlpha(1, 0.5));
    for (const double alpha : {-0.1, 1.1, std::nan("")}) EXPECT_FALSE(texture.SetTextureAlpha(1, alpha));
    for (const int index : {-1, 2}) EXPECT_FALSE(texture.SetTextureAlpha(index, 0.5));
    texture.ResizeInputs(3);
    EXPECT_EQ(texture.GetInput(1)->alpha, 0.5);
    EXPECT_EQ(texture.GetInput(2)->alpha, 0);
    EXPECT_EQ(texture.GetInput(3), nullptr);
}

TEST_F(Textures, GiveAllTheyHaveToTheirClones) {
    FbxFileTexture& texture = MakeTexture();
    texture.SetFileName("wood.png");
    texture.SetCropping(1, 2, 3, 4);
    FbxLayeredTexture& layers = *FbxLayeredTexture::Create(manager.get(), "");
    layers.ResizeInputs(2);
    FbxVideo& video = MakeVideo();
    video.SetUseMipMap(true);
    for (const auto kind : {FbxObject::kDeepClone, FbxObject::kReferenceClone}) {
        const auto* clone = texture.Clone(kind, nullptr)->As<FbxFileTexture>();
        EXPECT_EQ(clone->GetFileName(), "wood.png");
        EXPECT_EQ(clone->GetCropping().right, 3);
        EXPECT_EQ(layers.Clone(kind, nullptr)->As<FbxLayeredTexture>()->GetInputCount(), 2);
        EXPECT_TRUE(video.Clone(kind, nullptr)->As<FbxVideo>()->GetUseMipMap());
    }
}

}  // namespace
}  // namespace fbxkit
