#include <gtest/gtest.h>

#include "fbxkit/geometry/layer_element.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/shading/binding_table.h"
#include "fbxkit/shading/implementation.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

class Materials : public ::testing::Test {
protected:
    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
};

TEST_F(Materials, NameTheirShadingModel) {
    EXPECT_EQ(FbxSurfaceMaterial::Create(manager.get(), "")->ShadingModel().Get(), "Unknown");
    EXPECT_EQ(FbxSurfaceLambert::Create(manager.get(), "")->ShadingModel().Get(), "Lambert");
    EXPECT_EQ(FbxSurfacePhong::Create(manager.get(), "")->ShadingModel().Get(), "Phong");
}

TEST_F(Materials, ShowColoursThatNobodyScaled) {
    const FbxSurfacePhong& material = *FbxSurfacePhong::Create(manager.get(), "");
    for (const auto& factor : {material.EmissiveFactor(), material.AmbientFactor(), material.DiffuseFactor(),
                               material.SpecularFactor(), material.ReflectionFactor()}) {
        EXPECT_EQ(factor.Get(), 1) << factor.GetName();
    }
    EXPECT_EQ(material.TransparencyFactor().Get(), 0) << "opaque, also with a white transparent colour";
}

TEST_F(Materials, HaveAPropertyForEachTextureChannel) {
    const FbxSurfacePhong& phong = *FbxSurfacePhong::Create(manager.get(), "");
    std::set<int> ids;
    for (int channel = FbxLayerElement::kFirstChannel; channel <= FbxLayerElement::kLastChannel; ++channel) {
        const FbxPropertyRef property = phong.FindChannelProperty(channel);
        EXPECT_TRUE(property.HasFlag(FbxPropertyFlag::kAnimatable)) << channel;
        ids.insert(property.GetId());
    }
    EXPECT_EQ(std::ssize(ids), FbxLayerElement::kLastChannel - FbxLayerElement::kFirstChannel + 1);
    EXPECT_EQ(phong.FindChannelProperty(FbxLayerElement::kShininess), phong.ShininessExponent());
    EXPECT_EQ(phong.FindChannelProperty(FbxLayerElement::kBump), phong.Bump());

    EXPECT_FALSE(phong.FindChannelProperty(FbxLayerElement::kFirstChannel - 1).IsValid());
    EXPECT_FALSE(phong.FindChannelProperty(FbxLayerElement::kLastChannel + 1).IsValid());
    const FbxSurfaceMaterial& other = *FbxSurfaceMaterial::Create(manager.get(), "");
    EXPECT_FALSE(other.FindChannelProperty(FbxLayerElement::kDiffuse).IsValid());
}

TEST_F(Materials, AreBoundToShadersByTables) {
    FbxSurfaceMaterial& material = *FbxSurfaceMaterial::Create(manager.get(), "");
    FbxImplementation* implementation = FbxImplementation::Create(manager.get(), "");
    EXPECT_TRUE(material.AddImplementation(implementation));
    EXPECT_TRUE(material.SetDefaultImplementation(implementation));
    EXPECT_EQ(material.GetDefaultImplementation(), implementation);

    FbxBindingTable& table = *implementation->AddNewTable("root", "shader");
    EXPECT_STREQ(table.GetName(), "root 0");
    EXPECT_STREQ(implementation->AddNewTable("root", "shader")->GetName(), "root 1");
    EXPECT_EQ(implementation->GetSrcObject<FbxBindingTable>(), &table);
    EXPECT_EQ(table.TargetType().Get(), "shader");

    FbxBindingEntryRecord& entry = table.AddNewEntry();
    for (int i = 0; i < 100; ++i) table.AddNewEntry();
    FbxPropertyEntry(&entry, true, true).SetName("DiffuseColor");
    EXPECT_EQ(table.GetEntry(0), &entry);
    EXPECT_EQ(table.GetEntry(101), nullptr);
    const FbxObject::CloneKind kinds[] = {FbxObject::kDeepClone, FbxObject::kReferenceClone};
    for (const auto kind : kinds) {
        FbxBindingTable* clone = table.Clone(kind, nullptr)->As<FbxBindingTable>();
        EXPECT_EQ(FbxPropertyEntry(clone->GetEntry(0), true).GetName(), "DiffuseColor");
    }

    FbxSemanticEntry semantic(&entry, false, true);
    semantic.SetName("TEXCOORD12");
    EXPECT_EQ(semantic.GetSemantic(), "TEXCOORD");
    EXPECT_EQ(semantic.GetIndex(), 12);
    semantic.SetName("12");
    EXPECT_EQ(semantic.GetSemantic(), "12");
    EXPECT_EQ(semantic.GetIndex(), 0);

    implementation->Destroy();
    EXPECT_EQ(material.GetDefaultImplementation(), nullptr);
}

}  // namespace
}  // namespace fbxkit
