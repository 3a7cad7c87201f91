#include <gtest/gtest.h>

#include "fbxkit/object/clone_map.h"
#include "fbxkit/object/event.h"
#include "fbxkit/object/object_handle.h"
#include "tests/support/failing_allocator.h"
#include "tests/support/test_classes.h"

namespace fbxkit {
namespace {

using test::TestContext;
using test::TestDocument;
using test::TestThing;

TEST(ObjectLife, ClassDefaultsLiveFromTheFirstObjectToTheLast) {
    TestContext context;
    EXPECT_EQ(context.FindClassDefaults(TestThing::ClassId()), nullptr);
    TestThing* first = TestThing::Create(&context, "first");
    TestThing* second = TestThing::Create(&context, "second");
    EXPECT_EQ(second->GetUniqueId(), first->GetUniqueId() + 1);
    EXPECT_EQ(context.FindClassDefaults(TestThing::ClassId())->objectCount, 2);
    EXPECT_EQ(second->Weight().Get(), 1.5);
    EXPECT_STREQ(second->FindProperty("Title").Get<FbxUtf8String>().GetText(), "untitled");
    first->Destroy();
    EXPECT_EQ(second->Weight().Get(), 1.5);
    second->Destroy();
    EXPECT_EQ(context.FindClassDefaults(TestThing::ClassId()), nullptr);
    EXPECT_EQ(TestThing::Create(&context, "again")->Weight().Get(), 1.5);
}

TEST(ObjectLife, AnObjectIsTrackedOnce) {
    TestContext context;
    TestThing* thing = TestThing::Create(&context, "thing");
    TestThing* other = TestThing::Create(&context, "other");
    EXPECT_EQ(context.AddObject(*other), 1);
    EXPECT_EQ(context.AddObject(*thing), 0);
    thing->Destroy();
    context.RemoveObject(*other);
    context.RemoveObject(*other);
    other->Destroy();  // and the context's end must not meet either of them again
    TestDocument* document = TestDocument::Create(&context, "document");
    EXPECT_EQ(context.DocumentCount(), 1);
    EXPECT_EQ(context.DocumentAt(0), document);
    EXPECT_EQ(context.DocumentAt(1), nullptr);
}

TEST(ObjectLife, HandlesForgetWhatHasEnded) {
    TestContext context;
    TestThing* const thing = TestThing::Create(&context, "thing");
    const FbxObjectHandle handle = thing, another = thing, none = nullptr;
    EXPECT_EQ(handle, thing);
    EXPECT_STREQ(another->GetName(), "thing");
    thing->Destroy();
    EXPECT_EQ(handle, nullptr);
    EXPECT_EQ(another, nullptr);
    EXPECT_EQ(none, nullptr);
}

class Mortal : public FbxObject {
    FBX_OBJECT_CLASS(Mortal, FbxObject)
public:
    static inline std::string endings;

protected:
    void Destruct(bool recursive) override {
        endings += GetName();
        FbxObject::Destruct(recursive);
    }
};

TEST(ObjectLife, WhatIsLeftEndsInTheOrderOfItsMaking) {
    {
        TestContext context;
        test::RegisterClass<Mortal>({"Mortal"}, FbxObject::ClassId());
        std::vector<Mortal*> objects;
        for (const char* name : {"a", "b", "c", "d", "e"}) objects.push_back(Mortal::Create(&context, name));
        objects[3]->Destroy();
        objects[0]->Destroy();
    }
    EXPECT_EQ(Mortal::endings, "dabce");
}

/// Everything belongs to everything: the policy under which cycles are most dangerous.
class GreedyContext : public TestContext {
public:
    bool CanDestroySourceWithOwner(const FbxObject*, const FbxObject*, bool) const override { return true; }
};

TEST(ObjectLife, DestroysCyclesAndDeepNests) {
    GreedyContext context;
    TestDocument* a = TestDocument::Create(&context, "a");
    TestDocument* b = TestDocument::Create(&context, "b");
    a->ConnectSrcObject(b);
    b->ConnectSrcObject(a);
    EXPECT_NE(a->FindRootDocument(), nullptr);
    a->Destroy();
    EXPECT_EQ(context.DocumentCount(), 0);

    FbxObject* top = FbxObject::Create(&context, "top");
    FbxObject* bottom = top;
    for (int i = 0; i < 100000; ++i) bottom = FbxObject::CreateInContainer(bottom, "");
    top->Destroy();
    EXPECT_EQ(context.FindClassDefaults(FbxObject::ClassId()), nullptr) << "some survived";
}

TEST(ObjectLife, SourcesGoOnlyWhenTheyBelongToTheObject) {
    TestContext context;
    TestThing* owner = TestThing::Create(&context, "owner");
    TestThing* source = TestThing::Create(&context, "source");
    owner->ConnectSrcObject(source);
    owner->Destroy();
    EXPECT_EQ(source->GetDstObjectCount(), 0);
    EXPECT_EQ(source->connectEvents.back(), FbxConnectEvent::kAfterDisconnect);

    owner = TestThing::Create(&context, "owner");
    owner->ConnectSrcObject(source);
    owner->Destroy(true);
    EXPECT_EQ(context.FindClassDefaults(TestThing::ClassId()), nullptr);
}

TEST(ObjectLife, WipeModeTellsNobodyAndLeavesNothingBehind) {
    GreedyContext context;
    TestThing* survivor = TestThing::Create(&context, "survivor");
    TestThing* wiped = TestThing::Create(&context, "wiped");
    TestThing* source = TestThing::Create(&context, "source");
    survivor->ConnectSrcObject(wiped);
    wiped->ConnectSrcObject(source);
    survivor->connectEvents.clear();
    context.SetWipeMode(true);
    wiped->Destroy();
    context.SetWipeMode(false);
    EXPECT_TRUE(survivor->connectEvents.empty());
    EXPECT_EQ(survivor->GetSrcObjectCount(), 0);
    EXPECT_EQ(source->GetDstObjectCount(), 0) << "the source outlives an owner that is wiped";
}

TEST(ObjectLife, ClonesCopyValuesOrFollowTheirOriginal) {
    TestContext context;
    TestDocument* document = TestDocument::Create(&context, "document");
    TestThing* original = TestThing::Create(&context, "original");
    original->Weight().Set(3);
    const auto clone = [&](FbxObject::CloneKind kind) {
        return original->Clone(kind, document)->As<TestThing>();
    };
    TestThing* copy = clone(FbxObject::kDeepClone);
    TestThing* reference = clone(FbxObject::kReferenceClone);
    EXPECT_EQ(original->Clone(static_cast<FbxObject::CloneKind>(2), document), nullptr);
    EXPECT_EQ(document->GetSrcObjects<TestThing>(), (std::vector{copy, reference}));
    EXPECT_STREQ(copy->GetName(), "original");
    EXPECT_TRUE(copy->CompareTo(*original));

    original->Weight().Set(4);
    EXPECT_EQ(copy->Weight().Get(), 3);
    EXPECT_EQ(reference->Weight().Get(), 4);
    EXPECT_FALSE(copy->CompareTo(*original));
    EXPECT_EQ(copy->GetPrototype(), nullptr);
    EXPECT_EQ(reference->GetPrototype(), original);
    EXPECT_EQ(original->GetDerivedObjects(), std::vector<FbxObject*>{reference});

    original->Destroy();
    EXPECT_EQ(reference->Weight().Get(), 4);
    EXPECT_FALSE(reference->HasPrototype());
}

class Child : public TestThing {
    FBX_OBJECT_CLASS(Child, TestThing)
};

TEST(ObjectLife, AnObjectOfAParentClassLendsItsValues) {
    TestContext context;
    test::RegisterClass<Child>({"Child"}, TestThing::ClassId());
    TestThing* parent = TestThing::Create(&context, "parent");
    parent->Weight().Set(9);
    FbxObject* child = context.CreateObjectOfClass(Child::ClassId(), "child", {.prototype = parent});
    EXPECT_EQ(child->As<TestThing>()->Weight().Get(), 9);
    EXPECT_TRUE(child->Is<Child>()) << "it lends nothing else";
}

TEST(ObjectLife, CopyTakesNamesAndValuesOfTheSameClass) {
    TestContext context;
    TestThing* from = TestThing::Create(&context, "from");
    from->SetNameSpace("space");
    from->Title().Set(FbxUtf8String("text"));
    FbxPropertyRef::FindOrCreateOnObject(from, kIntegerType, "Extra").Set(7);
    TestThing* to = TestThing::Create(&context, "to");
    to->Weight().Set(2);
    EXPECT_FALSE(to->CompareTo(*from));
    to->Copy(*from);
    EXPECT_STREQ(to->GetName(), "from");
    EXPECT_STREQ(to->GetNameSpace().GetText(), "space");
    EXPECT_EQ(to->Weight().Get(), 1.5);
    EXPECT_EQ(to->FindProperty("Extra").Get<int>(), 7);
    EXPECT_TRUE(to->CompareTo(*from));

    FbxObject* plain = FbxObject::Create(&context, "plain");
    plain->Copy(*from);
    EXPECT_STREQ(plain->GetName(), "plain");
    to->ResetPropertiesToClassDefaults();
    EXPECT_STREQ(to->Title().Get().GetText(), "untitled");
}

void LiveThroughEverything(TestContext& context) {
    TestDocument* document = TestDocument::Create(&context, "document");
    TestThing* first = TestThing::CreateInContainer(document, "first");
    for (int i = 0; i < 20; ++i) {  // enough for the lists and tables that remember more
        TestThing* thing = TestThing::CreateInContainer(document, "another thing");
        thing->Title().Set(FbxUtf8String("a text on the heap"));
        thing->Weight().ConnectSrcObject(first);
        FbxPropertyRef::FindOrCreateOnObject(first, kKStringType, FbxUtf8String(i), "label").Set("value");
    }
    document->GetSrcObjectCount<TestThing>();
    first->GetEventHandlers().Add<FbxObjectPropertyChanged>([](const FbxObjectPropertyChanged&) {});
    first->Clone(FbxObject::kReferenceClone, document)->Clone(FbxObject::kDeepClone, document);
    first->Destroy();
    document->Destroy(true);
}

TEST(ObjectLife, GoesOnAfterMemoryRanOut) {
    TestContext context;
    const auto check = [&] {
        TestThing* thing = TestThing::Create(&context, "thing");
        EXPECT_EQ(thing->Weight().Get(), 1.5);
        ASSERT_TRUE(FbxPropertyRef::FindOrCreateOnObject(thing, kIntegerType, "Count").Set(4));
        thing->Destroy();
    };
    EXPECT_GT(test::RunWithEachAllocationFailing([&] { LiveThroughEverything(context); }, check), 100);
}

}  // namespace
}  // namespace fbxkit
