// What new attributes are like, and what they are to their nodes and to files.
#include <gtest/gtest.h>

#include "fbxkit/attributes/light.h"
#include "fbxkit/registration/classes.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/generic_node.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

class AttributeDefaults : public testing::Test {
protected:
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();

    template <class T = FbxObject>
    T* Make(const char* className) {
        const FbxClassHandle handle = FbxGetLibraryClasses().FindByName(className);
        return static_cast<T*>(manager->CreateObjectOfClass(handle, className));
    }
};

TEST_F(AttributeDefaults, NodesAndFilesKnowTheKind) {
    using Type = FbxNodeAttributeType;
    struct Row {
        const char* className;
        Type type;
        const char* typeName;
        const char* typeFlag;
    };
    constexpr Row kRows[] = {
        {"FbxNull", Type::kNull, "Null", "Null"},
        {"FbxMarker", Type::kMarker, "Marker", "Marker"},
        {"FbxSkeleton", Type::kSkeleton, "Root", "Null"},
        {"FbxLight", Type::kLight, "Light", "Light"},
        {"FbxOpticalReference", Type::kOpticalReference, "Optical", "Marker"},
        {"FbxLODGroup", Type::kLodGroup, "LodGroup", "LodGroup"},
        {"FbxCachedEffect", Type::kCachedEffect, "CachedEffect", "Cached_Effect"},
    };
    for (const Row& row : kRows) {
        auto* attribute = Make<FbxNodeAttribute>(row.className);
        ASSERT_TRUE(attribute) << row.className;
        EXPECT_EQ(attribute->GetAttributeType(), row.type) << row.className;
        EXPECT_STREQ(attribute->GetTypeName(), row.typeName) << row.className;
        EXPECT_EQ(attribute->GetTypeFlags().GetStringAt(0), row.typeFlag) << row.className;
    }
}

TEST_F(AttributeDefaults, PropertiesReadTheirDefaults) {
    struct Row {
        const char* className;
        const char* property;
        double value;
        bool isAnimatable = false;
    };
    constexpr Row kRows[] = {
        {"FbxNull", "Size", 100},
        {"FbxNull", "Look", 1},
        {"FbxMarker", "Look", 0},
        {"FbxMarker", "DrawLink", 1},
        {"FbxMarker", "Size", 100},
        {"FbxMarker", "ShowLabel", 0},
        {"FbxSkeleton", "Size", 100},
        {"FbxSkeleton", "LimbLength", 1},
        {"FbxCachedEffect", "Category", 3},
        {"FbxLODGroup", "ThresholdsUsedAsPercentage", 0},
        {"FbxLODGroup", "MinMaxDistance", 0},
        {"FbxLODGroup", "MinDistance", -100},
        {"FbxLODGroup", "MaxDistance", 100},
        {"FbxLight", "LightType", 0},
        {"FbxLight", "CastLightOnObject", 1},
        {"FbxLight", "DrawFrontFacingVolumetricLight", 0},
        {"FbxLight", "Intensity", 100, true},
        {"FbxLight", "InnerAngle", 0, true},
        {"FbxLight", "OuterAngle", 45, true},
        {"FbxLight", "Fog", 50, true},
        {"FbxLight", "DecayType", 0},
        {"FbxLight", "CastShadows", 0},
        {"FbxLight", "LeftBarnDoor", 20, true},
        {"FbxLight", "EnableBarnDoor", 0, true},
    };
    for (const Row& row : kRows) {
        const FbxPropertyRef property = Make(row.className)->FindProperty(row.property);
        ASSERT_TRUE(property.IsValid()) << row.className << ' ' << row.property;
        EXPECT_EQ(property.Get<double>(), row.value) << row.className << ' ' << row.property;
        EXPECT_EQ(property.HasFlag(FbxPropertyFlag::kAnimatable), row.isAnimatable) << row.property;
        EXPECT_EQ(property.GetValueInheritance(), FbxInheritance::kInherit) << row.property;
    }
}

// Lights and markers change a property that all attributes have, each for its own class.
TEST_F(AttributeDefaults, ColorsDifferByClass) {
    struct Row {
        const char* className;
        FbxVec3 color;
        bool isAnimatable = false;
    };
    const Row kRows[] = {
        {"FbxLight", {1, 1, 1}, true},
        {"FbxMarker", {1, 0, 0}},
        {"FbxSkeleton", {0.8, 0.8, 0.8}},
        {"FbxNodeAttribute", {0.8, 0.8, 0.8}},
    };
    for (const Row& row : kRows) {
        const FbxPropertyT<FbxVec3> color = Make<FbxNodeAttribute>(row.className)->Color();
        EXPECT_EQ(FbxVec3CompareWithin(color.Get(), row.color, 0), 0) << row.className;
        EXPECT_EQ(color.HasFlag(FbxPropertyFlag::kAnimatable), row.isAnimatable) << row.className;
    }
}

TEST_F(AttributeDefaults, OnlyBarnDoorsOfALightHaveLimits) {
    const FbxLight* light = FbxLight::Create(manager.get(), "light");
    EXPECT_EQ(light->BottomBarnDoor().GetMinLimit(), -90);
    EXPECT_EQ(light->BottomBarnDoor().GetMaxLimit(), 90);
    EXPECT_FALSE(light->Intensity().HasMinLimit());
}

TEST_F(AttributeDefaults, GenericNodesAreNoAttributes) {
    const auto* object = FbxGenericNode::Create(manager.get(), "generic");
    EXPECT_FALSE(object->Is<FbxNodeAttribute>());
    EXPECT_EQ(object->GetTypeFlags().GetStringAt(0), "GenericNode");
}

}  // namespace
}  // namespace fbxkit
