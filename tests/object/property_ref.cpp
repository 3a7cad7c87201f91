// Properties of objects through their handles.
#include "fbxkit/object/property_ref.h"

#include <gtest/gtest.h>

#include "tests/support/test_classes.h"

namespace fbxkit {
namespace {

using test::TestThing;

class PropertyRef : public testing::Test {
protected:
    static FbxPropertyRef Add(FbxPropertyRef parent, const char* name, FbxValueType type) {
        return FbxPropertyRef::FindOrCreateChild(parent, type, name);
    }

    test::TestContext context;
    TestThing* thing = TestThing::Create(&context, "thing");
    TestThing* other = TestThing::Create(&context, "other");
};

TEST_F(PropertyRef, ValuesConvertBothWays) {
    EXPECT_EQ(thing->Weight().Get(), 1.5);
    EXPECT_TRUE(thing->FindProperty("Weight").Set(3));
    EXPECT_EQ(thing->FindProperty("Weight").Get<float>(), 3.0f);
    EXPECT_TRUE(thing->Place().Set({1, 2, 3}));
    EXPECT_EQ(thing->FindProperty("Place").Get<double>(), 1.0);
    EXPECT_TRUE(thing->FindProperty("Title").Set("cube"));
    EXPECT_EQ(thing->Title().Get(), "cube");
    EXPECT_EQ(other->Title().Get(), "untitled");
}

TEST_F(PropertyRef, MissingPropertyReadsZeroAndRefusesAll) {
    FbxPropertyRef missing = thing->FindProperty("Nothing");
    EXPECT_FALSE(missing.IsValid());
    EXPECT_EQ(missing.Get<int>(), 0);
    EXPECT_EQ(missing.Get<FbxColorValue>().GetAlpha(), 0.0);
    EXPECT_STREQ(missing.GetName(), "");
    EXPECT_FALSE(missing.Set(1.0));
    EXPECT_FALSE(missing.ConnectSrcObject(other));
    EXPECT_FALSE(missing.Find("x").IsValid());
    EXPECT_FALSE(missing.GetFirstChild().GetParent().IsValid());
    EXPECT_FALSE(missing.Destroy());
}

TEST_F(PropertyRef, OwnerRefusesWrite) {
    thing->refusesWrites = true;
    EXPECT_FALSE(thing->Weight().Set(9));
    EXPECT_FALSE(thing->Weight().CopyValue(other->Weight()));
    EXPECT_EQ(thing->Weight().Get(), 1.5);
}

TEST_F(PropertyRef, NamesAndPaths) {
    FbxPropertyRef a = Add(thing->RootProperty(), "A", kCompoundType);
    FbxPropertyRef b = Add(a, "B", kNumberType);
    EXPECT_STREQ(thing->RootProperty().GetName(), "thing");
    EXPECT_EQ(b.GetHierarchicalName(), "A|B");
    EXPECT_EQ(thing->FindPropertyHierarchical("A|B"), b);
    EXPECT_EQ(thing->RootProperty().FindHierarchical("a|b", false), b);
    EXPECT_FALSE(thing->FindPropertyHierarchical("A|C|B").IsValid());
    EXPECT_EQ(b.GetLabel(), "B");
    EXPECT_TRUE(b.SetLabel("Size"));
    EXPECT_EQ(b.GetLabel(), "Size");

    bool found = false;
    EXPECT_EQ(FbxPropertyRef::FindOrCreateChild(a, kKStringType, "B", "", true, &found), b);
    EXPECT_TRUE(found) << "whatever its type";
}

TEST_F(PropertyRef, EnumerationNames) {
    FbxPropertyRef color = Add(thing->RootProperty(), "Color", kEnumType);
    EXPECT_EQ(color.AddEnumValue("Red"), 0);
    EXPECT_EQ(color.AddEnumValue("Red"), -1);
    for (int i = 1; i < 40; ++i) EXPECT_EQ(color.AddEnumValue(FbxUtf8String(i)), i);
    EXPECT_EQ(color.AddEnumValue("30"), -1) << "in a long list too";
    color.RemoveEnumValue(30);
    color.RemoveEnumValue(99);
    EXPECT_EQ(color.AddEnumValue("30"), 39);
    EXPECT_STREQ(color.GetEnumValue(30), "31");
    EXPECT_EQ(color.GetEnumValue(40), nullptr);

    FbxPropertyRef list = Add(thing->RootProperty(), "List", kStringListType);
    EXPECT_EQ(list.AddEnumValue("Red"), 0);
    EXPECT_EQ(list.AddEnumValue("Red"), 1);
    EXPECT_EQ(thing->Weight().AddEnumValue("Red"), -1);
}

TEST_F(PropertyRef, LimitsAreSharedByTheClass) {
    EXPECT_TRUE(thing->Weight().SetLimits(1, 5));
    EXPECT_EQ(other->Weight().GetMaxLimit(), 5);
    EXPECT_TRUE(other->Weight().HasMinLimit());
    EXPECT_FALSE(thing->Title().SetMinLimit(1));
    EXPECT_FALSE(thing->Title().HasMinLimit());
}

TEST_F(PropertyRef, CompareAndCopyValue) {
    other->Weight().Set(4);
    EXPECT_FALSE(thing->Weight().CompareValue(other->Weight()));
    EXPECT_TRUE(thing->Weight().CopyValue(other->Weight()));
    EXPECT_TRUE(thing->Weight().CompareValue(other->Weight()));
    EXPECT_FALSE(thing->Weight().CopyValue(other->Place())) << "of another type";
    FbxPropertyRef reference = Add(thing->RootProperty(), "R", kReferenceType);
    EXPECT_FALSE(reference.CompareValue(reference));
}

TEST_F(PropertyRef, CreateFromTemplateTakesTheDescription) {
    FbxPropertyRef original = Add(thing->RootProperty(), "Speed", kNumberType);
    original.SetLabel("How fast");
    original.SetLimits(0, 9);
    original.ModifyFlag(FbxPropertyFlag::kUserDefined | FbxPropertyFlag::kAnimatable, true);
    original.Set(5.0);
    const FbxPropertyRef copy = FbxPropertyRef::CreateFromTemplate(other->RootProperty(), original);
    EXPECT_EQ(copy.GetValueType(), kNumberType);
    EXPECT_EQ(copy.GetLabel(), "How fast");
    EXPECT_EQ(copy.GetMaxLimit(), 9);
    EXPECT_EQ(copy.GetFlags(), FbxPropertyFlag::kUserDefined | FbxPropertyFlag::kAnimatable);
    EXPECT_EQ(copy.Get<double>(), 0);
}

TEST_F(PropertyRef, CopyTreeBringsValuesAndNewProperties) {
    thing->Weight().Set(7);
    other->Title().Set("to be reset");
    FbxPropertyRef group = Add(thing->RootProperty(), "Group", kCompoundType);
    Add(Add(group, "Inner", kCompoundType), "Value", kNumberType).Set(3.0);
    Add(Add(thing->RootProperty(), "Link", kReferenceType), "Value", kNumberType).Set(3.0);
    Add(other->RootProperty(), "Stays", kNumberType).Set(8.0);  // takes the id that differs between them

    FbxPropertyRef::CopyTree(other->RootProperty(), thing->RootProperty());
    EXPECT_EQ(other->Weight().Get(), 7);
    EXPECT_EQ(other->Title().Get(), "untitled");
    EXPECT_EQ(other->FindPropertyHierarchical("Group|Inner|Value").Get<double>(), 3);
    EXPECT_FALSE(other->FindProperty("Link").IsValid());
    EXPECT_EQ(other->FindProperty("Stays").Get<double>(), 8);
}

// As a reader does for each object of a class that the file has a template for.
TEST_F(PropertyRef, FileTemplateFillsWhatTheObjectLeftOpen) {
    TestThing* fileTemplate = TestThing::Create(&context, "template");
    fileTemplate->Weight().Set(10);
    fileTemplate->Title().Set("from template");
    fileTemplate->Place().ModifyFlag(FbxPropertyFlag::kHidden, true);
    FbxPropertyRef group = Add(fileTemplate->RootProperty(), "Group", kCompoundType);
    Add(group, "Value", kNumberType).Set(3.0);
    Add(group, "Taken", kNumberType).Set(3.0);

    thing->Title().Set("mine");
    Add(Add(thing->RootProperty(), "Group", kCompoundType), "Taken", kNumberType).Set(1.0);
    FbxPropertyRef::ApplyTemplate(thing->RootProperty(), fileTemplate->RootProperty());

    EXPECT_EQ(thing->Weight().Get(), 10);
    EXPECT_EQ(thing->Title().Get(), "mine");
    EXPECT_TRUE(thing->Place().HasFlag(FbxPropertyFlag::kHidden));
    EXPECT_EQ(thing->FindPropertyHierarchical("Group|Value").Get<double>(), 3);
    EXPECT_EQ(thing->FindPropertyHierarchical("Group|Taken").Get<double>(), 1);
    EXPECT_EQ(other->Weight().Get(), 1.5);
}

TEST_F(PropertyRef, DestroyRecursivelyLeavesTheRest) {
    FbxPropertyRef group = Add(thing->RootProperty(), "Group", kCompoundType);
    FbxPropertyRef level = group;
    for (int depth = 0; depth < 2000; ++depth) level = Add(level, "Deeper", kNumberType);
    level.ConnectSrcObject(other);
    EXPECT_TRUE(group.DestroyRecursively());
    EXPECT_FALSE(group.IsValid());
    EXPECT_EQ(other->RootProperty().GetDstCount(), 0);
    EXPECT_FALSE(thing->FindProperty("Group").IsValid());
    EXPECT_EQ(thing->Weight().Get(), 1.5);
}

TEST_F(PropertyRef, ConnectionsAnnounceAndStoreTheirType) {
    EXPECT_TRUE(thing->Weight().ConnectSrcObject(other));
    EXPECT_EQ(other->connectEvents, (std::vector<int>{0, 1, 2}));
    EXPECT_EQ(thing->connectEvents, other->connectEvents);
    EXPECT_TRUE(thing->Weight().ConnectSrc(other->Weight(), 1));
    const FbxLinkList& sources =
        thing->RootProperty().GetTable()->FindLinkPoint(TestThing::kWeight)->GetSources();
    EXPECT_EQ(sources.GetTypeAt(0), 0x6u);
    EXPECT_EQ(sources.GetTypeAt(1), 0x5u);

    EXPECT_EQ(thing->Weight().GetSrcCount(), 2);
    EXPECT_EQ(thing->Weight().GetSrcObject<TestThing>(), other);
    EXPECT_EQ(thing->Weight().GetSrcObjectCount(), 1);
    EXPECT_EQ(thing->Weight().GetSrcProperty(), other->Weight());
    EXPECT_EQ(thing->Weight().FindSrcObject("other"), other);
    EXPECT_EQ(thing->Weight().FindSrcObject("thing"), nullptr);
    EXPECT_EQ(other->RootProperty().GetDstProperty(), thing->Weight());

    EXPECT_TRUE(thing->Weight().DisconnectAllSrcObjects());
    EXPECT_TRUE(thing->Weight().IsConnectedSrc(other->Weight()));
    EXPECT_FALSE(thing->Weight().DisconnectSrcObject(other));
}

TEST_F(PropertyRef, RefusedConnectionLeavesNoTrace) {
    thing->refusesConnections = true;
    EXPECT_FALSE(thing->ConnectSrcObject(other));
    EXPECT_EQ(other->connectEvents, std::vector<int>{FbxConnectEvent::kConnectRequest});
    EXPECT_EQ(other->GetDstObjectCount(), 0);
    EXPECT_FALSE(thing->ConnectSrcObject(nullptr));
}

}  // namespace
}  // namespace fbxkit
