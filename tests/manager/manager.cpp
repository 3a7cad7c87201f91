#include "fbxkit/manager/manager.h"

#include <gtest/gtest.h>

#include <thread>

#include "tests/support/failing_allocator.h"
#include "tests/support/test_classes.h"

namespace fbxkit {
namespace {

using test::TestDocument;
using test::TestThing;

constexpr FbxClassRow kClasses[] = {
    {"FbxObject", "", "Object", "", "", FbxImplementedBy<FbxObject>()},
    {"FbxCollection", "FbxObject", "Collection", "", "Collection::", FbxImplementedBy<FbxCollection>()},
    {"FbxDocument", "FbxCollection", "Document", "", "", FbxImplementedBy<TestDocument>()},
    {"FbxLibrary", "FbxDocument", "", "", "", {nullptr, nullptr, &FbxObjectClass<TestDocument>::Allocate}},
    {"TestThing", "FbxObject", "Thing", "", "Thing::", FbxImplementedBy<TestThing>()},
    {"FbxAnimEvalClassic", "FbxObject", "", "", "", {nullptr, nullptr, &FbxObjectClass<FbxObject>::Allocate}},
    {"Later", "FbxObject", "Thing", "Later"},
    {"SecondOfItsKind", "TestThing", "Thing"},
};

const FbxKitRegistration& Registration() {
    static const FbxClassRegistry classes(kClasses);
    static const FbxOwnershipRule ownership[] = {
        {classes.FindByName("FbxDocument"), classes.FindByName("FbxObject")},
        {classes.FindByName("TestThing"), classes.FindByName("FbxCollection"),
         classes.FindByName("TestThing")},
    };
    static const FbxKitRegistration registration{classes, ownership};
    return registration;
}

std::unique_ptr<FbxKitManager> MakeManager() {
    return FbxKitManager::Create(Registration());
}

TEST(Manager, StartsWithItsLibraries) {
    const auto manager = MakeManager();
    ASSERT_EQ(manager->DocumentCount(), 3);
    FbxObject* root = manager->GetRootLibrary<FbxObject>();
    EXPECT_STREQ(root->GetName(), "Fbx Libraries");
    EXPECT_STREQ(root->GetSrcObject(0)->GetName(), "Fbx System Libraries");
    EXPECT_STREQ(root->GetSrcObject(1)->GetName(), "Fbx User   Libraries");
    EXPECT_TRUE(root->GetObjectFlags(FbxObject::kSystem));
    EXPECT_EQ(root->GetManager(), manager.get());
    FbxObject* thing = TestThing::Create(manager.get(), "thing");
    EXPECT_EQ(manager->DocumentCount(), 3);
    EXPECT_EQ(manager->AddReference(*root), 0);
    EXPECT_EQ(manager->AddReference(*thing), 1);
    EXPECT_EQ(manager->GetReferences()[1], thing);
    EXPECT_TRUE(thing->GetObjectFlags(FbxObject::kSystem));
    thing->Destroy();
    EXPECT_EQ(manager->GetReferences()[1], nullptr);

    FbxObject* evaluator = manager->GetDefaultEvaluator<FbxObject>();
    EXPECT_TRUE(evaluator->GetObjectFlags(FbxObject::kSystem));
    EXPECT_EQ(manager->GetDefaultEvaluator<FbxObject>(), evaluator);
}

TEST(Manager, FindsClassesByEitherName) {
    const auto manager = MakeManager();
    struct Case {
        const char *type, *subType, *expected;
    };
    const Case cases[] = {
        {"Thing", "", "TestThing"},
        {"Thing", "Later", "Later"},
        {"thing", "", ""},
        {"Thing", "Other", ""},
        {"", "", ""},
    };
    for (const Case& c : cases)
        EXPECT_STREQ(manager->FindClassByTypeName(c.type, c.subType).GetName(), c.expected);
    EXPECT_EQ(manager->FindClassByName("TestThing"), TestThing::ClassId());
    EXPECT_FALSE(manager->FindClassByName("testthing").IsValid());
    EXPECT_EQ(manager->CreateObjectOfClass(manager->FindClassByName("Later"), "x"), nullptr)
        << "it has no objects";
}

TEST(Manager, FilesDeclareClassesForOneManagerOnly) {
    const auto manager = MakeManager();
    const auto other = MakeManager();
    const FbxClassHandle declared =
        manager->DeclareClass({"Thing_New", "Thing", "New"}, TestThing::ClassId());
    FbxObject* object = manager->CreateObjectOfClass(declared, "object");
    EXPECT_EQ(object->GetClassId(), TestThing::ClassId());
    EXPECT_EQ(object->GetRuntimeClassId(), declared);
    EXPECT_STREQ(object->GetNameWithTypePrefix().GetText(), "Thing::object");
    EXPECT_EQ(object->Clone(FbxObject::kDeepClone, nullptr)->GetRuntimeClassId(), declared);
    EXPECT_EQ(manager->FindClassByName("Thing_New"), declared);
    EXPECT_EQ(manager->FindClassByTypeName("Thing", "New"), declared);
    EXPECT_FALSE(other->FindClassByName("Thing_New").IsValid());

    manager->DeclareClass({"TestThing"}, FbxObject::ClassId());
    EXPECT_EQ(manager->FindClassByName("TestThing"), TestThing::ClassId()) << "a class keeps its name";

    std::vector<std::string> names;
    for (FbxClassHandle c = manager->NextClass({}); c.IsValid(); c = manager->NextClass(c))
        names.push_back(c.GetName());
    EXPECT_EQ(names,
              (std::vector<std::string>{"FbxAnimEvalClassic", "FbxCollection", "FbxDocument", "FbxLibrary",
                                        "FbxObject", "Later", "SecondOfItsKind", "TestThing", "Thing_New"}));
}

TEST(Manager, OwnershipDecidesWhatGoesTogether) {
    const auto manager = MakeManager();
    TestThing* a = TestThing::Create(manager.get(), "a");
    TestThing* b = TestThing::Create(manager.get(), "b");
    FbxCollection* part = FbxCollection::Create(manager.get(), "part");
    a->ConnectSrcObject(part);
    a->ConnectSrcObject(b);
    b->ConnectSrcObject(part);
    EXPECT_FALSE(manager->CanDestroySourceWithOwner(a, part, false)) << "b uses it as well";
    EXPECT_FALSE(manager->CanDestroySourceWithOwner(a, b, false));
    EXPECT_TRUE(manager->CanDestroySourceWithOwner(a, b, true));
    EXPECT_FALSE(manager->CanDestroySourceWithOwner(nullptr, b, true));
    a->Destroy();
    EXPECT_EQ(b->GetSrcObject(), part);
    EXPECT_TRUE(manager->CanDestroySourceWithOwner(b, part, false));
}

TEST(Manager, ManagersLiveSideBySide) {
    for (const bool olderFirst : {true, false}) {
        auto older = MakeManager();
        auto newer = MakeManager();
        TestThing::Create(older.get(), "in older")->Weight().Set(5);
        TestThing::Create(newer.get(), "in newer");
        (olderFirst ? older : newer).reset();
        FbxKitManager& left = *(olderFirst ? newer : older);
        EXPECT_EQ(left.FindClassByTypeName("Thing", ""), TestThing::ClassId());
        EXPECT_EQ(TestThing::Create(&left, "another")->Weight().Get(), 1.5);
    }
}

TEST(Manager, ManagersWorkOnSeveralThreads) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([] {
            for (int round = 0; round < 20; ++round) {
                const auto manager = MakeManager();
                FbxObject* document = manager->GetUserLibrary<FbxObject>();
                for (int n = 0; n < 50; ++n) TestThing::CreateInContainer(document, "thing")->Weight().Set(n);
                ASSERT_EQ(document->GetSrcObjectCount<TestThing>(), 50);
                ASSERT_EQ(document->GetSrcObject<TestThing>(49)->Weight().Get(), 49);
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
}

TEST(Manager, StartsOrLeavesNothingBehind) {
    MakeManager();  // the classes stay
    EXPECT_GT(test::RunWithEachAllocationFailing([] { MakeManager()->GetDefaultEvaluator<FbxObject>(); }),
              20);
}

TEST(Manager, ServicesEndAfterTheObjects) {
    static std::vector<std::string> endings;
    struct Service {
        explicit Service(FbxKitManager& manager) : manager(manager) {}
        ~Service() { endings.push_back(manager.DocumentCount() == 0 ? "after objects" : "too early"); }
        FbxKitManager& manager;
    };
    auto manager = MakeManager();
    Service& service = manager->GetService<Service>();
    EXPECT_EQ(&manager->GetService<Service>(), &service);
    EXPECT_EQ(&service.manager, manager.get());
    manager.reset();
    EXPECT_EQ(endings, std::vector<std::string>{"after objects"});
}

}  // namespace
}  // namespace fbxkit
