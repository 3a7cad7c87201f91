#include "fbxkit/geometry/layer_element.h"

#include <gmock/gmock.h>

#include "tests/geometry/meshes.h"

namespace fbxkit::test {
namespace {

using ::testing::ElementsAre;
using Mapping = FbxMappingMode;
using Reference = FbxReferenceMode;

class LayerElement : public GeometryTest {
protected:
    FbxMesh& mesh = MakeStrip();
};

TEST_F(LayerElement, GivesCornersTheirNormalsInEveryMode) {
    // The element has the values 10 and 20 and the indices 1, 0, 5 and -1. The corners that are asked for are
    // the last of polygon 0 (control point 3, polygon vertex 3) and the first two of polygon 1 (control
    // points 1 and 2, polygon vertices 4 and 5).
    constexpr int kNone = 0;
    struct Case {
        Mapping mapping;
        Reference reference;
        std::vector<int> normals;
    };
    const Case cases[] = {
        {Mapping::kNone, Reference::kDirect, {kNone, kNone, kNone}},
        {Mapping::kByControlPoint, Reference::kDirect, {kNone, 20, kNone}},
        {Mapping::kByControlPoint, Reference::kIndex, {kNone, kNone, kNone}},
        {Mapping::kByControlPoint, Reference::kIndexToDirect, {kNone, 10, kNone}},
        {Mapping::kByPolygonVertex, Reference::kDirect, {kNone, kNone, kNone}},
        {Mapping::kByPolygonVertex, Reference::kIndexToDirect, {kNone, kNone, kNone}},
        {Mapping::kByPolygon, Reference::kDirect, {10, 20, 20}},
        {Mapping::kByPolygon, Reference::kIndex, {kNone, kNone, kNone}},
        {Mapping::kByPolygon, Reference::kIndexToDirect, {20, 10, 10}},
        {Mapping::kByEdge, Reference::kDirect, {kNone, kNone, kNone}},
        {Mapping::kAllSame, Reference::kDirect, {kNone, kNone, kNone}},
    };
    FbxLayerElementNormal& element = *mesh.CreateNormalElement();
    element.RequireDirectArray().Assign(std::vector<FbxVec4>{{10, 0, 0, 0}, {20, 0, 0, 0}});
    element.indexArray.Assign(std::vector{1, 0, 5, -1});
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message()
                     << "mapping " << int(c.mapping) << ", reference " << int(c.reference));
        element.mappingMode = c.mapping;
        element.referenceMode = c.reference;
        std::vector<int> normals;
        for (const auto& [polygon, corner] : {std::pair{0, 3}, std::pair{1, 0}, std::pair{1, 1}}) {
            FbxVec4 normal;
            const bool hasNormal = mesh.CornerNormalAt(polygon, corner, normal);
            EXPECT_EQ(hasNormal, normal.x != 0);
            normals.push_back(static_cast<int>(normal.x));
        }
        EXPECT_EQ(normals, c.normals);
    }
}

TEST_F(LayerElement, GivesEachCornerItsOwnValueByPolygonVertex) {
    FbxLayerElementUV& element = *mesh.CreateUVSet("map", FbxLayerElement::kDiffuse);
    element.mappingMode = Mapping::kByPolygonVertex;
    for (int i = 0; i < 8; ++i) {
        element.RequireDirectArray().Append({double(i), 0});
        element.indexArray.Append(7 - i);
    }
    for (const Reference reference : {Reference::kDirect, Reference::kIndexToDirect}) {
        element.referenceMode = reference;
        const FbxCornerValues uvs(&element);
        for (int corner = 0; corner < 8; ++corner) {
            const int expected = reference == Reference::kDirect ? corner : 7 - corner;
            const FbxVec2* uv = uvs.Find(0, corner, 0);
            ASSERT_NE(uv, nullptr);
            EXPECT_EQ(uv->x, expected);
            EXPECT_EQ(mesh.CornerUVIndexAt(corner / 4, corner % 4),
                      reference == Reference::kDirect ? -1 : expected);
        }
        EXPECT_EQ(uvs.Find(0, 8, 0), nullptr);
        EXPECT_EQ(uvs.Find(0, -1, 0), nullptr);
    }
    EXPECT_EQ(mesh.CornerUVIndexAt(0, 4), -1) << "that corner is the next polygon's";
    EXPECT_EQ(mesh.CornerUVIndexAt(2, 0), -1);
    EXPECT_EQ(mesh.CornerUVIndexAt(0, 0, FbxLayerElement::kBump), -1);
}

TEST_F(LayerElement, WithoutDirectArrayThrowsWhereItsValuesAreNeeded) {
    FbxLayerElementNormal& element = *mesh.CreateNormalElement();
    element.directArray = nullptr;
    FbxVec4 normal;
    const auto expectMissingArray = [](auto&& use) {
        EXPECT_THAT(use, testing::ThrowsMessage<std::runtime_error>(
                             "FbxLayerElementArrayTemplate - mDirectArray is NULL"));
    };
    expectMissingArray([&] { element.RequireDirectArray(); });
    expectMissingArray([&] { mesh.CornerNormalAt(0, 0, normal); });
    expectMissingArray([&] { element.RemapForTriangles({}, {}); });
    expectMissingArray([&] { FbxMesh::Create(manager.get(), "")->CopyLayersFrom(mesh); });

    EXPECT_FALSE(element.Clear());
    EXPECT_EQ(mesh.GetNormalsDirectArray(), nullptr);
    element.referenceMode = Reference::kIndex;
    EXPECT_FALSE(mesh.CornerNormalAt(0, 0, normal));
    EXPECT_NO_THROW(FbxMesh::Create(manager.get(), "")->CopyLayersFrom(mesh));
    element.Release();
}

TEST_F(LayerElement, CopiesTheArraysThatCountInItsMode) {
    FbxLayerElementPolygonGroup source;
    source.RequireDirectArray().Append(1);
    source.indexArray.Append(2);
    source.mappingMode = Mapping::kByEdge;
    for (const auto& [reference, directCount, indexCount] : {std::tuple{Reference::kDirect, 1, 0},
                                                             {Reference::kIndex, 0, 1},
                                                             {Reference::kIndexToDirect, 1, 1}}) {
        source.referenceMode = reference;
        FbxLayerElementPolygonGroup copy;
        copy.CopyFrom(source);
        EXPECT_EQ(copy.mappingMode, Mapping::kByEdge);
        EXPECT_EQ(copy.referenceMode, reference);
        EXPECT_EQ(copy.RequireDirectArray().GetCount(), directCount);
        EXPECT_EQ(copy.indexArray.GetCount(), indexCount);
    }
}

TEST_F(LayerElement, FollowsPolygonsIntoTriangles) {
    // A quad with the corners 0 to 3 became two triangles, a triangle stayed.
    const std::vector<std::int32_t> corners{0, 1, 2, 2, 3, 0, 4, 5, 6};
    const std::vector<std::int32_t> polygons{0, 0, 1};
    FbxLayerElementSmoothing element;
    element.mappingMode = Mapping::kByPolygonVertex;
    element.RequireDirectArray().Assign(std::vector{10, 11, 12, 13, 14, 15, 16});
    element.RemapForTriangles(corners, polygons);
    EXPECT_THAT(element.RequireDirectArray(), ElementsAre(10, 11, 12, 12, 13, 10, 14, 15, 16));
    element.mappingMode = Mapping::kByPolygon;
    element.RemapForTriangles(corners, polygons);
    EXPECT_THAT(element.RequireDirectArray(), ElementsAre(10, 10, 11));
    element.mappingMode = Mapping::kByControlPoint;
    element.RemapForTriangles({}, {});
    EXPECT_THAT(element.RequireDirectArray(), ElementsAre(10, 10, 11));

    FbxLayerElementMaterial materials;
    materials.indexArray.Assign(std::vector{7, 8});
    materials.mappingMode = Mapping::kByPolygon;
    materials.referenceMode = Reference::kIndexToDirect;
    materials.RemapForTriangles(corners, polygons);
    EXPECT_THAT(materials.indexArray, ElementsAre(7, 7, 8));
}

TEST_F(LayerElement, RemovesARowOfUserDataFromPlainColumns) {
    const FbxValueType types[] = {kBoolType, kKStringType, kNumberType};
    const FbxUtf8String names[] = {"locked", "comment"};
    auto& element = *FbxLayerElementUserData::Create(&mesh, "data", 5, types, names);
    mesh.RequireLayer(0).SetUserData(&element);
    element.ResizeColumns(2);
    element.GetColumn(2)->Edit<double>()[1] = 1.5;
    EXPECT_STREQ(element.GetColumnName(1), "comment");
    EXPECT_STREQ(element.GetColumnName(2), "");

    EXPECT_EQ(element.RemoveFromAllDirectArrays(0), 3);
    EXPECT_EQ(element.RemoveFromAllDirectArrays(1), 3) << "there is no such row any more";
    EXPECT_EQ(element.GetColumn(0)->GetCount(), 1);
    EXPECT_EQ(element.GetColumn(1)->GetCount(), 2);
    EXPECT_THAT(element.GetColumn(2)->View<double>(), ElementsAre(1.5));

    FbxMesh& copy = *FbxMesh::Create(manager.get(), "");
    copy.CopyLayersFrom(mesh);
    auto& other = *FbxLayerElementUserData::Create(&copy, "", 6, types, {});
    other.CopyFrom(element);
    element.Clear();
    for (const FbxLayerElementUserData* copied : {copy.GetLayer(0)->GetUserData(), &other}) {
        ASSERT_EQ(copied->GetColumnCount(), 3);
        EXPECT_EQ(copied->GetId(), 5);
        EXPECT_THAT(copied->GetColumn(2)->View<double>(), ElementsAre(1.5));
    }

    element.directArray = nullptr;
    EXPECT_THROW(element.RemoveFromAllDirectArrays(0), std::runtime_error);
}

}  // namespace
}  // namespace fbxkit::test
