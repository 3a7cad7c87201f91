// What groups objects: display layers, selection sets and containers.
#include <gtest/gtest.h>

#include "fbxkit/documents/container.h"
#include "fbxkit/documents/container_template.h"
#include "fbxkit/documents/display_layer.h"
#include "fbxkit/documents/selection_set.h"
#include "fbxkit/object/selection_node.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/environment.h"
#include "fbxkit/scene/node.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using Indices = FbxDynArray<std::int32_t>;

class DocumentCollections : public testing::Test {
protected:
    template <class T>
    T& Make(std::string_view name = "") {
        return *T::Create(manager.get(), name);
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
};

TEST_F(DocumentCollections, ObjectIsOnOneDisplayLayer) {
    FbxNode& node = Make<FbxNode>();
    auto& first = Make<FbxDisplayLayer>();
    auto& second = Make<FbxDisplayLayer>();
    EXPECT_TRUE(first.ConnectSourceMember(&node));
    EXPECT_FALSE(second.ConnectSourceMember(&node));
    EXPECT_FALSE(Make<FbxCollectionExclusive>().ConnectSourceMember(&node));
    EXPECT_FALSE(second.ConnectSourceMember(nullptr));
    EXPECT_TRUE(first.IsMember(&node));

    // A layer takes from collections that are no layers.
    FbxNode& other = Make<FbxNode>();
    EXPECT_TRUE(Make<FbxCollectionExclusive>().ConnectSourceMember(&other));
    EXPECT_TRUE(first.ConnectSourceMember(&other));
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(Make<FbxSelectionSet>().ConnectSourceMember(&other));

    EXPECT_EQ(FbxColorValue(first.Color().Get()), FbxColorValue(0.8, 0.8, 0.8));
    EXPECT_TRUE(first.Show().Get());
    EXPECT_FALSE(first.Freeze().Get());
    EXPECT_FALSE(first.LODBox().Get());
}

TEST_F(DocumentCollections, SelectionSetTellsWhatOfAnObjectIsSelected) {
    FbxNode& node = Make<FbxNode>();
    FbxNode& whole = Make<FbxNode>();
    FbxSelectionSet* sets[] = {&Make<FbxSelectionSet>(), &Make<FbxSelectionSet>()};
    FbxSelectionNode* parts[2];
    for (int i = 0; i < 2; ++i) {
        parts[i] = &Make<FbxSelectionNode>();
        parts[i]->vertexIndices = {i, 2};
        parts[i]->edgeIndices = {i, 3};
        parts[i]->polygonIndices = {i, 4};
        parts[i]->ConnectSrcObject(&node);
        sets[i]->ConnectSourceMember(parts[i]);
    }
    sets[1]->ConnectSourceMember(&whole);

    for (FbxObject* object : {static_cast<FbxObject*>(&node), static_cast<FbxObject*>(parts[1])}) {
        Indices vertices, edges, polygons;
        sets[1]->GetVertexSelection(object, vertices);
        sets[1]->GetEdgeSelection(object, edges);
        sets[1]->GetFaceSelection(object, polygons);
        EXPECT_EQ(vertices, Indices({1, 2}));
        EXPECT_EQ(edges, Indices({1, 3}));
        EXPECT_EQ(polygons, Indices({1, 4}));
    }
    Indices untouched = {7};
    sets[1]->GetVertexSelection(&whole, untouched);
    EXPECT_EQ(untouched, Indices({7}));

    FbxDynArray<FbxSelectionNode*> nodes;
    FbxDynArray<FbxObject*> objects = {&node};
    sets[1]->GetSelectionNodesAndDirectObjects(nodes, objects);
    EXPECT_EQ(nodes, FbxDynArray<FbxSelectionNode*>({parts[1]}));
    EXPECT_EQ(objects, FbxDynArray<FbxObject*>({&node, &whole}));
}

TEST_F(DocumentCollections, ContainerAndItsTemplateEndInAnyOrder) {
    for (const bool templateFirst : {true, false}) {
        auto& container = Make<FbxContainer>("tree");
        FbxContainerTemplate* containerTemplate = container.GetContainerTemplate();
        EXPECT_STREQ(containerTemplate->GetName(), "tree");
        if (templateFirst) {
            containerTemplate->Destroy();
            EXPECT_EQ(container.GetContainerTemplate(), nullptr);
            container.Destroy();
        } else {
            container.Destroy();
            containerTemplate->Destroy();
        }
    }
}

TEST_F(DocumentCollections, TemplateFileNamesWhatItExtends) {
    const struct {
        const char* text;
        FbxDynArray<FbxUtf8String> names;
    } cases[] = {
        {"<templates><template><extends template='a'/><other><extends template='x'/></other>"
         "<extends template='b'/></template><extends template='y'/>"
         "<template><extends/></template></templates>",
         {"a", "b", ""}},
        {"<template><extends template='a'/></template>", {}},
        {"<templates><template><extends template='a'/>", {}},
        {"", {}},
    };
    const TemporaryFolder folder;
    const auto& containerTemplate = Make<FbxContainerTemplate>();
    for (const auto& [text, expected] : cases) {
        const std::string path = folder.Write("file.template", text);
        FbxDynArray<FbxUtf8String> names;
        containerTemplate.ParseTemplate(path, names);
        EXPECT_EQ(names, expected) << text;
    }
    FbxDynArray<FbxUtf8String> names;
    containerTemplate.ParseTemplate("/no/such/file", names);
    EXPECT_TRUE(names.IsEmpty());
}

TEST_F(DocumentCollections, EnvironmentLightsWhenTheFileSaysSo) {
    auto& environment = Make<FbxEnvironment>();
    EXPECT_FALSE(environment.ProvidesLighting());
    FbxPropertyRef::FindOrCreateOnObject(&environment, kBoolType, "providesLighting").Set(true);
    EXPECT_FALSE(environment.ProvidesLighting());
    FbxPropertyRef::FindOrCreateOnObject(&environment, kBoolType, "ProvidesLighting").Set(true);
    EXPECT_TRUE(environment.ProvidesLighting());
}

}  // namespace
}  // namespace fbxkit
