#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/fileio/fbx/objects/layer_elements.h"
#include "fbxkit/fileio/fbx/objects/shape_layers.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/geometry/shape.h"
#include "tests/fbx7/mesh_fields.h"
#include "tests/fbx_fields/opened_file.h"

namespace fbxkit {
namespace {

using test::Doubles;
using test::FbxField;
using test::Ints;
using test::LoadedMesh;
using testing::ElementsAre;
using testing::SizeIs;

using Flags = std::vector<bool>;

/// A "LayerElement..." field.
FbxField Element(const std::string& type, const char* mapping, const char* reference,
                 std::vector<FbxField> arrays, int version = 102) {
    FbxField element{type, {0}, std::move(arrays)};
    element.block.insert(element.block.end(), {{"Version", {version}},
                                               {"Name", {"Set::" + type}},
                                               {"MappingInformationType", {mapping}},
                                               {"ReferenceInformationType", {reference}}});
    return element;
}

FbxField Layer(int index, const std::vector<std::pair<const char*, int>>& elements) {
    FbxField layer{"Layer", {index}};
    for (const auto& [type, typedIndex] : elements) {
        layer.block.push_back({"LayerElement", {}, {{"Type", {type}}, {"TypedIndex", {typedIndex}}}});
    }
    return layer;
}

/// The direct array as numbers.
Doubles ValuesOf(const FbxLayerElement& element) {
    const FbxLayerDataArray& array = *element.directArray;
    Doubles values;
    const auto add = [&](const auto& items) { values.insert(values.end(), items.begin(), items.end()); };
    add(array.View<bool>());
    add(array.View<std::int32_t>());
    add(array.View<double>());
    for (const FbxVec2& v : array.View<FbxVec2>()) add(Doubles{v.x, v.y});
    for (const FbxVec4& v : array.View<FbxVec4>()) add(Doubles{v.x, v.y, v.z, v.w});
    return values;
}

TEST(Fbx7Layers, EveryKindOfElementArrives) {
    struct Case {
        FbxField element;
        int kind;
        Doubles values;
        Ints indices = {};
        bool isUV = false;
    };
    const Case cases[] = {
        {Element("LayerElementNormal", "ByPolygon", "Direct",
                 {{"Normals", {Doubles{0, 0, 1, 0, 1, 0}}}, {"NormalsW", {Doubles{1, 2}}}}),
         FbxLayerElement::kNormal,
         {0, 0, 1, 1, 0, 1, 0, 2}},
        {Element("LayerElementBinormal", "ByPolygon", "IndexToDirect",
                 {{"Binormals", {Doubles{0, 0, 1}}}, {"BinormalsIndex", {Ints{0, -1}}}}),
         FbxLayerElement::kBinormal,
         {0, 0, 1, 0},
         {0, -1}},
        {Element("LayerElementTangent", "AllSame", "Direct", {{"Tangents", {Doubles{1, 0, 0}}}}, 101),
         FbxLayerElement::kTangent,
         {1, 0, 0, 0}},
        {Element("LayerElementMaterial", "ByPolygon", "IndexToDirect", {{"Materials", {Ints{1, 0}}}}),
         FbxLayerElement::kMaterial,
         {},
         {1, 0}},
        {Element("LayerElementMaterial", "ByPolygon", "Direct", {{"Materials", {Ints{1, 0}}}}),
         FbxLayerElement::kMaterial,
         {},
         {1, 0}},
        {Element("LayerElementPolygonGroup", "ByPolygon", "Index", {{"PolygonGroup", {Ints{70, 3}}}}),
         FbxLayerElement::kPolygonGroup,
         {},
         {70, 3}},
        {Element("LayerElementColor", "ByControlPoint", "IndexToDirect",
                 {{"Colors", {Doubles{1, 0, 0, 0.5}}}}),
         FbxLayerElement::kVertexColor,
         {1, 0, 0, 0.5}},
        {Element("LayerElementUV", "ByPolygonVertex", "IndexToDirect",
                 {{"UV", {Doubles{0, 0, 1, 0.5}}}, {"UVIndex", {Ints{0, 1, 1, 0, -1, 1}}}}),
         FbxLayerElement::kUV,
         {0, 0, 1, 0.5},
         {0, 1, 1, 0, -1, 1}},
        {Element("LayerElementEmissiveUV", "AllSame", "Direct", {{"UV", {Doubles{3, 4}}}}),
         FbxLayerElement::kEmissive,
         {3, 4},
         {},
         true},
        {Element("LayerElementSmoothing", "ByEdge", "Direct", {{"Smoothing", {Ints{1, 0, 8, 1, 0}}}}),
         FbxLayerElement::kSmoothing,
         {1, 0, 8, 1, 0}},
        {Element("LayerElementSmoothing", "ByPolygon", "Direct", {{"Smoothing", {Flags{1, 0}}}}, 101),
         FbxLayerElement::kSmoothing,
         {1, 0}},
        {Element("LayerElementVisibility", "ByPolygon", "Direct", {{"Visibility", {Flags{0, 1}}}}),
         FbxLayerElement::kVisibility,
         {0, 1}},
        {Element("LayerElementEdgeCrease", "ByEdge", "Direct", {{"EdgeCrease", {Doubles{0, 0, 2.5, 0, 0}}}}),
         FbxLayerElement::kEdgeCrease,
         {0, 0, 2.5, 0, 0}},
        {Element("LayerElementVertexCrease", "ByVertice", "Direct",
                 {{"VertexCrease", {Doubles{1, 2, 3, 4}}}}),
         FbxLayerElement::kVertexCrease,
         {1, 2, 3, 4}},
        {Element("LayerElementHole", "ByPolygon", "Direct", {{"Hole", {Flags{1, 0}}}}),
         FbxLayerElement::kHole,
         {1, 0}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.element.name);
        const LoadedMesh loaded({c.element, Layer(0, {{c.element.name.c_str(), 0}})});
        ASSERT_NE(loaded.mesh, nullptr) << loaded.Message();
        EXPECT_EQ(loaded.Message(), "");
        const FbxLayerElement* element = loaded.mesh->GetLayer(0)->GetElementOfKind(c.kind, c.isUV);
        ASSERT_NE(element, nullptr);
        EXPECT_EQ(element->name, c.element.name);
        EXPECT_EQ(ValuesOf(*element), c.values);
        EXPECT_EQ(Ints(element->indexArray.begin(), element->indexArray.end()), c.indices);
    }
}

TEST(Fbx7Layers, WhatDoesntFitTheMeshIsNamedAndDropped) {
    constexpr const char* kBadCount = "[LayerElement] Bad number of elements in array (%s)";
    constexpr const char* kBadValue =
        "[LayerElement] Bad value in array (%s) would cause an out of bounds access";
    struct Case {
        const char* message;
        const char* label;
        FbxField element;
        int kind;
    };
    const FbxField oneNormal = {"Normals", {Doubles{0, 0, 1}}};
    const FbxField oneUV = {"UV", {Doubles{0, 0}}};
    const Case cases[] = {
        {kBadCount, "Normals", Element("LayerElementNormal", "ByVertice", "Direct", {oneNormal}),
         FbxLayerElement::kNormal},
        {kBadCount, "NormalsIndex",
         Element("LayerElementNormal", "ByVertice", "IndexToDirect",
                 {oneNormal, {"NormalsIndex", {Ints{0}}}}),
         FbxLayerElement::kNormal},
        {kBadValue, "NormalsIndex",
         Element("LayerElementNormal", "ByVertice", "IndexToDirect",
                 {oneNormal, {"NormalsIndex", {Ints{0, 0, -1, 0}}}}),
         FbxLayerElement::kNormal},
        {kBadValue, "UVIndex",
         Element("LayerElementUV", "ByPolygonVertex", "IndexToDirect",
                 {oneUV, {"UVIndex", {Ints{0, 0, 0, 0, 0, 1}}}}),
         FbxLayerElement::kUV},
        {kBadValue, "UVIndex",
         Element("LayerElementUV", "ByPolygonVertex", "IndexToDirect",
                 {oneUV, {"UVIndex", {Ints{0, 0, 0, 0, 0, -2}}}}),
         FbxLayerElement::kUV},
        {kBadCount, "VertexColor",
         Element("LayerElementColor", "ByPolygon", "Direct", {{"Colors", {Doubles{1, 0, 0, 1}}}}),
         FbxLayerElement::kVertexColor},
        {kBadCount, "PolygonGroup",
         Element("LayerElementPolygonGroup", "ByPolygon", "Index", {{"PolygonGroup", {Ints{1}}}}),
         FbxLayerElement::kPolygonGroup},
        {kBadCount, "Smoothing", Element("LayerElementSmoothing", "ByPolygon", "Direct", {}),
         FbxLayerElement::kSmoothing},
        {kBadCount, "Crease", Element("LayerElementEdgeCrease", "ByEdge", "Direct", {}),
         FbxLayerElement::kEdgeCrease},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.message);
        SCOPED_TRACE(c.label);
        const std::vector<FbxField> fields = {c.element, Layer(0, {{c.element.name.c_str(), 0}})};
        const LoadedMesh strict(fields);
        ASSERT_NE(strict.mesh, nullptr) << "only the element is lost";
        char message[100];
        std::snprintf(message, sizeof message, c.message, c.label);
        EXPECT_EQ(strict.Message(), message);
        const FbxLayerElement* element = strict.mesh->GetLayer(0)->GetElementOfKind(c.kind);
        ASSERT_NE(element, nullptr);
        EXPECT_THAT(ValuesOf(*element), SizeIs(0));
        EXPECT_THAT(element->indexArray, SizeIs(0));

        EXPECT_EQ(LoadedMesh(fields, {}, test::RelaxChecks).Message(), "");
    }
}

/// Edges without a face stand behind the faces as polygons with two corners.
TEST(Fbx7Layers, EdgesWithoutAFaceNeedNoValues) {
    const LoadedMesh loaded(
        {{"PolygonVertexIndex", {Ints{0, 1, ~2, 2, ~3, 3, ~0}}},
         Element("LayerElementNormal", "ByPolygonVertex", "Direct",
                 {{"Normals", {Doubles{0, 0, 1, 0, 0, 1, 0, 0, 1}}}}),
         Element("LayerElementUV", "ByPolygonVertex", "IndexToDirect",
                 {{"UV", {Doubles{0, 0, 1, 0}}}, {"UVIndex", {Ints{0, 1, 1}}}}),
         Element("LayerElementColor", "ByPolygon", "Direct", {{"Colors", {Doubles{1, 0, 0, 1}}}}),
         Layer(0, {{"LayerElementNormal", 0}, {"LayerElementUV", 0}, {"LayerElementColor", 0}})});
    EXPECT_EQ(loaded.Message(), "");
    const FbxElementLayer& layer = *loaded.mesh->GetLayer(0);
    EXPECT_THAT(layer.GetNormals()->RequireDirectArray(), SizeIs(7));
    EXPECT_EQ(layer.GetNormals()->RequireDirectArray()[2].z, 1);
    EXPECT_THAT(layer.GetChannelUVs(FbxLayerElement::kDiffuse)->indexArray, ElementsAre(0, 1, 1, 0, 0, 0, 0));
    EXPECT_THAT(layer.GetVertexColors()->RequireDirectArray(), SizeIs(3));
}

TEST(Fbx7Layers, KeywordsAreExact) {
    const LoadedMesh loaded({Element("LayerElementMaterial", "byvertice", "IndexToDirect2", {}),
                             Layer(0, {{"LayerElementMaterial", 0}})});
    const FbxLayerElementMaterial* element = loaded.mesh->GetMaterialElement();
    EXPECT_EQ(element->mappingMode, FbxMappingMode::kNone);
    EXPECT_EQ(element->referenceMode, FbxReferenceMode::kDirect);
}

TEST(Fbx7Layers, TakeElementsByTheirNumbers) {
    const auto uvs = [](double u) {
        return Element("LayerElementUV", "AllSame", "Direct", {{"UV", {Doubles{u, 0}}}});
    };
    const LoadedMesh loaded({uvs(1), uvs(2), Layer(2, {{"LayerElementUV", 0}, {"LayerElementTexture", 0}}),
                             Layer(0, {{"LayerElementUV", 1},
                                       {"LayerElementMaterial", 0},
                                       {"LayerElementTexture", 1},
                                       {"LayerElementNormal", 0}}),
                             Layer(1, {{"LayerElementUV", -1}, {"LayerElementMaterial", 1}}),
                             Layer(1'000'000'000, {{"LayerElementUV", 0}}),
                             Layer(-1, {{"LayerElementUV", 0}})});
    ASSERT_NE(loaded.mesh, nullptr);
    const FbxMesh& mesh = *loaded.mesh;
    ASSERT_EQ(mesh.GetLayerCount(), 3) << "a number alone makes no layers";
    EXPECT_THAT(ValuesOf(*mesh.GetLayer(0)->GetChannelUVs(FbxLayerElement::kDiffuse)), ElementsAre(2, 0));
    EXPECT_THAT(ValuesOf(*mesh.GetLayer(2)->GetChannelUVs(FbxLayerElement::kDiffuse)), ElementsAre(1, 0));
    EXPECT_EQ(mesh.GetLayer(1)->GetChannelUVs(FbxLayerElement::kDiffuse), nullptr);

    // The first material and texture elements needn't be in the file.
    const FbxLayerElementMaterial* materials = mesh.GetLayer(0)->GetMaterials();
    ASSERT_NE(materials, nullptr);
    EXPECT_EQ(materials->mappingMode, FbxMappingMode::kAllSame);
    EXPECT_EQ(mesh.GetLayer(1)->GetMaterials(), nullptr);
    EXPECT_NE(mesh.GetLayer(2)->GetChannelTextures(FbxLayerElement::kDiffuse), nullptr);
    EXPECT_EQ(mesh.GetLayer(0)->GetChannelTextures(FbxLayerElement::kDiffuse), nullptr);
    EXPECT_EQ(mesh.GetLayer(0)->GetNormals(), nullptr);
}

TEST(Fbx7Layers, OptionsLeaveKindsOut) {
    const LoadedMesh loaded(
        {Element("LayerElementNormal", "AllSame", "Direct", {{"Normals", {Doubles{0, 0, 1}}}}),
         Layer(0, {{"LayerElementNormal", 0}})},
        {}, [](FbxIOSettings& settings) {
            settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|LayerElementNormal", false);
        });
    EXPECT_EQ(loaded.mesh->GetNormalElement(), nullptr);
}

TEST(Fbx7Layers, UserDataHasColumns) {
    const auto column = [](const char* name, const char* type, test::FbxValue values) {
        return FbxField{"UserDataArray",
                        {},
                        {{"UserDataName", {name}}, {"UserDataType", {type}}, {"UserData", {values}}}};
    };
    const auto userData = [](const char* mapping, const char* reference, std::vector<FbxField> fields) {
        fields.push_back({"UserDataId", {42}});
        return Element("LayerElementUserData", mapping, reference, std::move(fields));
    };
    const auto load = [](FbxField element) {
        return std::make_unique<LoadedMesh>(
            std::vector<FbxField>{std::move(element), Layer(0, {{"LayerElementUserData", 0}})});
    };
    const auto loaded = load(userData("ByPolygon", "IndexToDirect",
                                      {column("Heat", "double", Doubles{1, 2, 3, 4, 5}),
                                       column("Bone", "Integer", Ints{7, 8, 9}),
                                       {"UserDataIndex", {Ints{2, 0}}}}));
    const FbxLayerElementUserData* element = loaded->mesh->GetLayer(0)->GetUserData();
    ASSERT_NE(element, nullptr) << loaded->Message();
    EXPECT_EQ(loaded->Message(), "");
    EXPECT_EQ(element->GetId(), 42);
    ASSERT_EQ(element->GetColumnCount(), 2);
    EXPECT_STREQ(element->GetColumnName(1), "Bone");
    EXPECT_THAT(element->GetColumn(0)->View<double>(), ElementsAre(1, 2, 3)) << "all as long as the last one";
    EXPECT_THAT(element->GetColumn(1)->View<std::int32_t>(), ElementsAre(7, 8, 9));
    EXPECT_THAT(element->indexArray, ElementsAre(2, 0));

    const auto unfit = load(userData("ByPolygon", "Direct", {column("Heat", "double", Doubles{1})}));
    EXPECT_EQ(unfit->Message(), "[LayerElement] Bad number of elements in array (UserData)");
    EXPECT_EQ(unfit->mesh->GetLayer(0)->GetUserData()->GetColumn(0)->GetCount(), 0);

    const auto unknown = load(userData("ByPolygon", "Direct", {column("Text", "KString", Doubles{1, 2})}));
    EXPECT_EQ(unknown->mesh->GetLayer(0)->GetUserData(), nullptr);
}

TEST(Fbx7Layers, ShapesHaveThemWithoutKnowingThePolygons) {
    test::OpenedFile file({Element("LayerElementNormal", "ByPolygonVertex", "IndexToDirect",
                                   {{"Normals", {Doubles{0, 0, 1}}}, {"NormalsIndex", {Ints{-1, 0, -1}}}}),
                           Element("LayerElementTangent", "ByPolygonVertex", "IndexToDirect",
                                   {{"Tangents", {Doubles{0, 0, 1}}}, {"TangentsIndex", {Ints{1}}}}),
                           Layer(0, {{"LayerElementNormal", 0}, {"LayerElementTangent", 0}})},
                          {});
    const auto kit = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(kit.get(), "");
    FbxShape& shape = *FbxShape::Create(kit.get(), "");
    FbxV7ReadEngine engine(*FbxImporter::Create(kit.get(), ""), file.file, scene);
    ReadLayerElements(engine, shape);
    EXPECT_THAT(ValuesOf(*shape.GetNormalElement()), ElementsAre(0, 0, 1, 0));
    EXPECT_THAT(shape.GetNormalElement()->indexArray, ElementsAre(-1, 0, -1));
    EXPECT_THAT(shape.GetTangentElement()->indexArray, SizeIs(0));
    EXPECT_STREQ(engine.status.GetMessage().GetText(),
                 "[LayerElement] Bad value in array (TangentsIndex) would cause an out of bounds access");
}

/// By polygon vertex, with indices if there are any.
template <class Element>
const Element& AddElement(FbxLayerContainer& geometry, int kind, const std::vector<FbxVec4>& values,
                          const Ints& indices) {
    auto& element = geometry.RequireLayer(0).RequireElement<Element>(kind);
    element.mappingMode = FbxMappingMode::kByPolygonVertex;
    element.referenceMode = indices.empty() ? FbxReferenceMode::kDirect : FbxReferenceMode::kIndexToDirect;
    element.RequireDirectArray().Assign(values);
    element.indexArray.Assign(indices);
    return element;
}

TEST(Fbx7Layers, ShapesAreExpandedToTheirBase) {
    const auto kit = FbxCreateKitManager();
    FbxMesh& base = *FbxMesh::Create(kit.get(), "");
    FbxShape& shape = *FbxShape::Create(kit.get(), "");
    const auto addNormals = AddElement<FbxLayerElementNormal>;
    const auto addColors = AddElement<FbxLayerElementVertexColor>;
    const std::vector<FbxVec4> baseValues = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 0.5, 1}};
    addNormals(base, FbxLayerElement::kNormal, baseValues, {});
    addColors(base, FbxLayerElement::kVertexColor, baseValues, {2, 0});
    const std::vector<FbxVec4> changes = {{0.5, 0.5, 0.75, 0}};
    const auto& normals = addNormals(shape, FbxLayerElement::kNormal, changes, {-1, 0, 5});
    const auto& colors = addColors(shape, FbxLayerElement::kVertexColor, changes, {0, -1});

    ExpandShapeLayers(base, shape);
    EXPECT_THAT(ValuesOf(normals), ElementsAre(1, 0, 0, 0, 0.5, 1.5, 0.75, 0, 0, 0, 0.5, 1))
        << "an index out of range changes nothing";
    EXPECT_EQ(normals.referenceMode, FbxReferenceMode::kDirect);
    EXPECT_THAT(ValuesOf(colors), ElementsAre(0.5, 0.5, 1, 1, 0, 0, 0, 0));
    EXPECT_THAT(colors.indexArray, ElementsAre(0, 1));
}

}  // namespace
}  // namespace fbxkit
