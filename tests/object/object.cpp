#include "fbxkit/object/object.h"

#include <gtest/gtest.h>

#include "fbxkit/object/event.h"
#include "fbxkit/object/selection_node.h"
#include "tests/support/test_classes.h"

namespace fbxkit {
namespace {

using test::TestContext;
using test::TestDocument;
using test::TestThing;

TEST(Object, Names) {
    TestContext context;
    TestThing* thing = TestThing::Create(&context, "Cube");
    EXPECT_STREQ(thing->GetNameWithTypePrefix().GetText(), "Thing::Cube");
    EXPECT_STREQ(thing->GetTypeName(), "Plain");
    thing->SetName("ns:Cube");
    EXPECT_STREQ(thing->GetInitialName(), "Cube");
    EXPECT_STREQ(thing->GetNameWithoutNameSpace().GetText(), "ns:Cube");
    thing->SetNameSpace("ns");
    EXPECT_STREQ(thing->GetNameWithoutNameSpace().GetText(), "Cube");
    thing->SetNameSpace("other");
    EXPECT_STREQ(thing->GetNameWithoutNameSpace().GetText(), "ns:Cube") << "the name isn't in that space";
    thing->SetNameSpace("a:b:c");
    EXPECT_EQ(thing->GetNameSpaceParts(':'), (std::vector<FbxUtf8String>{"c", "b", "a"}));
    EXPECT_EQ(FbxObject::StripTypePrefix("Model::a::b"), "a::b");
    EXPECT_EQ(FbxObject::StripTypePrefix("plain"), "plain");
    thing->SetInitialName("New");
    EXPECT_STREQ(thing->GetName(), "New");
    EXPECT_STREQ(thing->GetInitialName(), "New");
}

TEST(Object, MayRefuseWritesAndConnections) {
    TestContext context;
    TestThing* thing = TestThing::Create(&context, "thing");
    TestThing* source = TestThing::Create(&context, "source");
    thing->refusesWrites = true;
    EXPECT_FALSE(thing->Weight().Set(8));
    EXPECT_EQ(thing->Weight().Get(), 1.5);

    thing->refusesConnections = true;
    EXPECT_FALSE(thing->ConnectSrcObject(source));
    EXPECT_EQ(source->connectEvents, std::vector<int>{FbxConnectEvent::kConnectRequest});
    EXPECT_EQ(source->GetDstObjectCount(), 0);
    thing->refusesConnections = false;
    EXPECT_TRUE(thing->ConnectSrcObject(source));
    EXPECT_EQ(thing->GetSrcObject<TestThing>(), source);
    EXPECT_EQ(thing->GetSrcObject<TestDocument>(), nullptr);
}

TEST(Object, TellsHandlersOfWrites) {
    TestContext context;
    FbxObject* object = FbxObject::Create(&context, "object");
    FbxPropertyRef property = FbxPropertyRef::FindOrCreateOnObject(object, kIntegerType, "Count");
    std::vector<FbxPropertyRef> changed;
    property.Set(1);
    object->GetEventHandlers().Add<FbxObjectPropertyChanged>(
        [&](const FbxObjectPropertyChanged& event) { changed.push_back(event.property); });
    property.Set(2);
    EXPECT_EQ(changed, std::vector{property});
}

TEST(Object, EventTypesKeepTheirIds) {
    const int id = FbxEventRecord::GetTypeIdForName("first name");
    EXPECT_GE(id, 2);
    EXPECT_NE(FbxEventRecord::GetTypeIdForName("second name"), id);
    EXPECT_EQ(FbxEventRecord::GetTypeIdForName("first name"), id);
}

TEST(Object, SourcesJoinTheDocumentOfTheirDestination) {
    TestContext context;
    TestDocument* document = TestDocument::Create(&context, "document");
    TestDocument* other = TestDocument::Create(&context, "other");
    TestThing* parent = TestThing::Create(&context, "parent");
    TestThing* child = TestThing::Create(&context, "child");
    TestThing* input = TestThing::Create(&context, "input");
    TestThing* elsewhere = TestThing::CreateInContainer(other, "elsewhere");
    parent->ConnectSrcObject(child);
    parent->ConnectSrcObject(elsewhere);
    child->Weight().ConnectSrcObject(input);
    EXPECT_EQ(child->FindDocument(), nullptr);
    EXPECT_EQ(child->FindRootDocument(), nullptr);

    document->ConnectSrcObject(parent);
    EXPECT_EQ(document->GetSrcObjects(), (std::vector<FbxObject*>{parent, child, input}));
    EXPECT_EQ(elsewhere->FindDocument(), other);
    elsewhere->SetDocument(document);
    EXPECT_EQ(elsewhere->FindDocument(), other) << "an object stays in its document";

    TestThing* late = TestThing::Create(&context, "late");
    child->ConnectSrcObject(late);
    EXPECT_EQ(late->FindDocument(), document);
    late->SetDocument(nullptr);
    EXPECT_EQ(late->FindDocument(), nullptr);

    other->ConnectSrcObject(document);
    EXPECT_EQ(child->FindRootDocument(), other);
    EXPECT_EQ(other->FindRootDocument(), other);
}

TEST(Object, ObjectsThatRefuseADocumentStayOutOfIt) {
    TestContext context;
    TestDocument* document = TestDocument::Create(&context, "document");
    TestThing* a = TestThing::Create(&context, "a");
    TestThing* b = TestThing::Create(&context, "b");
    a->ConnectSrcObject(b);
    b->ConnectSrcObject(a);
    a->refusesConnections = b->refusesConnections = true;
    a->SetDocument(document);
    EXPECT_EQ(document->GetSrcObjectCount(), 0);
}

TEST(Object, CollectionMembers) {
    TestContext context;
    FbxCollection* collection = FbxCollection::Create(&context, "collection");
    TestThing* a = TestThing::Create(&context, "a");
    TestThing* b = TestThing::Create(&context, "b");
    EXPECT_TRUE(collection->Clear());
    EXPECT_TRUE(collection->ConnectSourceMember(a));
    EXPECT_TRUE(collection->ConnectSourceMember(b));
    b->ConnectSrcObject(collection);
    EXPECT_TRUE(collection->IsMember(a));
    EXPECT_FALSE(a->ConnectSrcObject(nullptr));
    collection->SetTagFlagOfMembers(true);
    EXPECT_TRUE(a->GetTagFlag() && b->GetTagFlag());
    EXPECT_TRUE(collection->DisconnectSourceMember(a));
    EXPECT_TRUE(collection->Clear());
    EXPECT_FALSE(collection->IsMember(b));
    EXPECT_TRUE(collection->IsConnectedDstObject(b));
}

class SelectionContext : public TestContext {
public:
    SelectionContext() {
        test::RegisterClass<FbxSelectionNode>({"FbxSelectionNode"}, FbxObject::ClassId());
        SetKnownClasses({.selectionSet = FbxCollection::ClassId()});
    }
};

TEST(Object, ASelectionNodeLeavesWithItsObject) {
    SelectionContext context;
    FbxCollection* set = FbxCollection::Create(&context, "set");
    FbxSelectionNode* node = FbxSelectionNode::CreateInContainer(set, "node");
    TestThing* selected = TestThing::Create(&context, "selected");
    node->ConnectSrcObject(selected);
    EXPECT_EQ(node->GetSelectionObject(), selected);
    selected->DisconnectDstObject(node);
    EXPECT_EQ(set->GetSrcObjectCount(), 0);
}

struct Store final : FbxContentStore {
    int loads = 0, unloads = 0;
    bool LoadContent(FbxObject&) override { return ++loads > 0; }
    bool UnloadContent(FbxObject&) override { return ++unloads > 0; }
};

class StoredThing : public TestThing {
    FBX_OBJECT_CLASS(StoredThing, TestThing)
public:
    FbxContentStore* GetContentStore() const override { return store; }
    FbxContentStore* store = nullptr;
};

TEST(Object, ContentStaysUntilItsLastUserIsDone) {
    using Result = FbxObject::ContentResult;
    TestContext context;
    test::RegisterClass<StoredThing>({"StoredThing"}, TestThing::ClassId());
    StoredThing* thing = StoredThing::Create(&context, "thing");
    EXPECT_EQ(thing->LoadContent(), Result::kFailed) << "without a store";
    Store store;
    thing->store = &store;
    EXPECT_EQ(thing->LoadContent(), Result::kNoChange);
    EXPECT_EQ(thing->UnloadContent(), Result::kFailed) << "another user is left";
    EXPECT_EQ(thing->UnloadContent(), Result::kDone);
    EXPECT_FALSE(thing->IsContentLoaded());
    EXPECT_EQ(thing->UnloadContent(), Result::kNoChange);
    EXPECT_EQ(thing->LoadContent(), Result::kDone);
    EXPECT_EQ(std::pair(store.loads, store.unloads), std::pair(1, 1));
}

TEST(Object, FurtherData) {
    TestContext context;
    TestThing* thing = TestThing::Create(&context, "thing");
    EXPECT_FALSE(thing->SetUrl("file")) << "no such property";
    FbxPropertyRef::FindOrCreateOnObject(thing, kKStringType, "Url");
    EXPECT_TRUE(thing->SetUrl("file"));
    EXPECT_STREQ(thing->GetUrl().GetText(), "file");
    EXPECT_STREQ(thing->Localize("id"), "id");
    EXPECT_STREQ(thing->Localize("id", "text"), "text");

    int key, value;
    thing->SetKeyedPointer(&key, &value);
    EXPECT_EQ(thing->FindKeyedPointer(&key), &value);
    thing->SetKeyedPointer(&key, nullptr);
    EXPECT_EQ(thing->FindKeyedPointer(&key), nullptr);

    FbxObject* implementation = FbxObject::Create(&context, "implementation");
    EXPECT_FALSE(thing->SetDefaultImplementation(implementation));
    thing->AddImplementation(implementation);
    EXPECT_TRUE(thing->SetDefaultImplementation(implementation));
    EXPECT_EQ(thing->FindDefaultImplementation(), implementation);
    implementation->Destroy();
    EXPECT_EQ(thing->FindDefaultImplementation(), nullptr);
}

}  // namespace
}  // namespace fbxkit
