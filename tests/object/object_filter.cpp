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

    const FbxObjectFilter& collections = filters.ForClass(FbxCollection::ClassId());
    const FbxObjectFilter& things = filters.ForClass(TestThing::ClassId());
    struct Case {
        const char* name;
        const FbxObjectFilter& filter;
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

}  // namespace
}  // namespace fbxkit
