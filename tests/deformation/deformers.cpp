#include <gtest/gtest.h>

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/cache.h"
#include "fbxkit/deformation/geometry_weighted_map.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/deformation/vertex_cache_deformer.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/registration/kit.h"

namespace fbxkit {
namespace {

class Deformers : public ::testing::Test {
protected:
    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
};

TEST_F(Deformers, AreCountedByType) {
    FbxMesh& mesh = *FbxMesh::Create(manager.get(), "Mesh");
    mesh.AddDeformer(FbxSkin::Create(manager.get(), ""));
    mesh.AddDeformer(FbxBlendShape::Create(manager.get(), ""));
    mesh.AddDeformer(FbxVertexCacheDeformer::Create(manager.get(), ""));
    for (const auto type :
         {FbxDeformerType::kSkin, FbxDeformerType::kBlendShape, FbxDeformerType::kVertexCache}) {
        EXPECT_EQ(mesh.GetDeformerCount(type), 1);
        EXPECT_EQ(mesh.GetDeformer(0, type)->GetTypeFlags().GetStringAt(0), "Deformer");
    }
}

TEST_F(Deformers, GiveWayToThoseOfACopiedGeometry) {
    FbxMesh& mesh = *FbxMesh::Create(manager.get(), "Mesh");
    FbxSkin* const skin = FbxSkin::Create(manager.get(), "");
    for (int i = 0; i < 2; ++i) mesh.ConnectSrcObject(skin);  // it ends at the first time
    mesh.Copy(*FbxMesh::Create(manager.get(), "Other"));
    EXPECT_EQ(mesh.GetSrcObjectCount(), 0);
}

TEST_F(Deformers, PlayOneCache) {
    auto& deformer = *FbxVertexCacheDeformer::Create(manager.get(), "");
    EXPECT_TRUE(deformer.Active().Get());
    EXPECT_EQ(deformer.CacheSet().Get(), "FbxCacheExport");
    EXPECT_EQ(deformer.ChannelType().GetEnumCount(), 4);

    FbxCache* cache = FbxCache::Create(manager.get(), "");
    deformer.SetCache(FbxCache::Create(manager.get(), ""));
    deformer.SetCache(cache);
    deformer.SetCache(nullptr);
    EXPECT_EQ(deformer.GetCache(), cache);
    EXPECT_EQ(deformer.GetSrcObjectCount(), 1);
    EXPECT_EQ(deformer.Clone(FbxObject::kDeepClone, nullptr)->GetSrcObject(), cache);
}

using Table = FbxWeightLinkTable;

TEST(WeightLinkTable, ReadsTheSameLinksFromBothSides) {
    Table table(3, 8);
    EXPECT_TRUE(table.AddLink(2, 5, 0.25));
    EXPECT_TRUE(table.AddLink(2, 7, 0.75));
    EXPECT_FALSE(table.AddLink(3, 0, 1));
    EXPECT_FALSE(table.AddLink(0, -1, 1));
    EXPECT_EQ(table.GetLinkCount(Table::kSource, 2), 2);
    EXPECT_EQ(table.GetLink(Table::kSource, 2, 1).other, 7);
    EXPECT_EQ(table.GetLink(Table::kDestination, 7, 0).other, 2);
    EXPECT_EQ(table.GetLink(Table::kDestination, 7, 0).weight, 0.75);
}

TEST(WeightLinkTable, NormalisesAlsoPairsThatAreLinkedTwice) {
    Table table(1, 3);
    for (const double weight : {-1.0, 3.0}) table.AddLink(0, 0, weight);
    for (const double weight : {-2.0, 2.0}) table.AddLink(0, 1, weight);
    table.Normalize(Table::kDestination, true);
    const double expected[] = {0.25, 0.75, 0.5, 0.5};
    for (int i = 0; i < 4; ++i) EXPECT_EQ(table.GetLink(Table::kSource, 0, i).weight, expected[i]);

    table = Table(1, 1);
    for (const double weight : {-2.0, 2.0}) table.AddLink(0, 0, weight);
    table.Normalize(Table::kSource);
    EXPECT_EQ(table.SumWeights(Table::kDestination, 0, true), 0);
}

TEST_F(Deformers, WeightedMapsKeepATableOfTheirOwn) {
    auto& map = *FbxGeometryWeightedMap::Create(manager.get(), "");
    EXPECT_EQ(map.GetValues(), nullptr);
    Table table(3, 2);
    table.AddLink(1, 1, 0.5);
    map.SetValues(&table);
    table.AddLink(1, 0, 0.5);
    const FbxObject* copy = map.Clone(FbxObject::kDeepClone, nullptr);
    map.SetValues(nullptr);
    const Table& values = *copy->As<FbxGeometryWeightedMap>()->GetValues();
    EXPECT_EQ(values.GetCount(Table::kSource), 3);
    EXPECT_EQ(values.GetLinkCount(Table::kSource, 1), 1);
}

}  // namespace
}  // namespace fbxkit
