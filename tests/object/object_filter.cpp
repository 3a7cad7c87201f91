#include "fbxkit/object/object_filter.h"

#include <gtest/gtest.h>

#include "tests/support/test_classes.h"

namespace fbxkit {
namespace {

using test::TestDocument;
using test::TestThing;

TEST(ObjectFilter, TellsEndsOfConnectionsApart) {
    test::TestContext context;
    FbxObjectFilterCache& filters = context.GetFilters();
    const FbxObject* plain = FbxObject::Create(&context, "plain");
    const TestThing* thing = TestThing::Create(&context, "thing");
    const TestDocument* document = TestDocument::Create(&context, "document");

    const FbxClassFilter& collections = filters.ForClass(FbxCollection::ClassId());
    const FbxClassFilter& things = filters.ForClass(TestThing::ClassId());
    struct Case {
        const char* name;
        const FbxClassFilter& filter;
        bool plain, thing, document, property, nothing;
    };
    const Case cases[] = {
        {"object", filters.ForClass(FbxObject::ClassId()), true, true, true, false, false},
        {"derived classes", collections, false, false, true, false, false},
        {"exactly the class", filters.ForExactClass(FbxObject::ClassId()), true, false, false, false, false},
        {"properties", filters.ForProperties(), false, false, false, true, true},
        {"and", filters.And(things, collections), false, false, false, false, false},
        {"or", filters.Or(things, collections), false, true, true, false, false},
        {"not", filters.Not(things), true, false, true, true, true},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(c.filter.Match(plain->RootProperty()), c.plain) << c.name;
        EXPECT_EQ(c.filter.Match(thing->RootProperty()), c.thing) << c.name;
        EXPECT_EQ(c.filter.Match(document->RootProperty()), c.document) << c.name;
        EXPECT_EQ(c.filter.Match(thing->Weight()), c.property) << c.name;
        EXPECT_EQ(c.filter.Match({}), c.nothing) << c.name;
    }
    EXPECT_EQ(&filters.ForClass(TestThing::ClassId()), &things) << "equal questions share what is remembered";
    EXPECT_NE(&filters.And(things, collections), &filters.And(collections, things));
    EXPECT_NE(&filters.ForClass(TestThing::ClassId()), &filters.ForExactClass(TestThing::ClassId()));
}

// Long lists answer without looking at the objects.
TEST(ObjectFilter, LongListsKnowClassesWhateverWasRemoved) {
    test::TestContext context;
    FbxObject* hub = FbxObject::Create(&context, "hub");
    std::vector<FbxObject*> sources;
    for (int i = 0; i < 300; ++i) {
        sources.push_back(i % 3 == 0 ? TestThing::Create(&context, "thing")
                                     : FbxObject::Create(&context, "plain"));
        hub->ConnectSrcObject(sources.back());
    }
    // The list has holes first, then it closes them.
    for (const std::size_t removed : {60u, 150u}) {
        for (std::size_t i = 0; i < removed; ++i) {
            hub->DisconnectSrcObject(sources.front());
            sources.erase(sources.begin());
        }
        std::vector<TestThing*> things;
        for (FbxObject* source : sources) {
            if (TestThing* thing = source->As<TestThing>()) things.push_back(thing);
        }
        EXPECT_EQ(hub->GetSrcObjects<TestThing>(), things);
        const FbxObjectFilter& plain = context.GetFilters().ForExactClass(FbxObject::ClassId());
        EXPECT_EQ(hub->RootProperty().GetSrcCount(&plain), std::ssize(sources) - std::ssize(things));
    }
}

}  // namespace
}  // namespace fbxkit
