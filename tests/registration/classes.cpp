#include "fbxkit/registration/classes.h"

#include <gtest/gtest.h>

#include "fbxkit/registration/kit.h"

namespace fbxkit {
namespace {

TEST(LibraryClasses, AreFoundByWhatFilesCallThem) {
    struct Case {
        const char *type, *subType, *expected;
    };
    const Case cases[] = {
        {"Geometry", "Mesh", "FbxMesh"},
        {"Geometry", "", "FbxGeometryBase"},
        {"Material", "", "FbxSurfaceMaterial"},
        {"AnimationCurve", "", "FbxAnimCurve"},
        {"Model", "", "FbxNode"},
        {"model", "", ""},
        {"NodeAttribute", "LimbNode", ""},
    };
    // The second manager is made while the first one lives.
    const auto first = FbxCreateKitManager();
    const auto second = FbxCreateKitManager();
    for (const Case& c : cases) {
        EXPECT_STREQ(first->FindClassByTypeName(c.type, c.subType).GetName(), c.expected) << c.type;
        EXPECT_STREQ(second->FindClassByTypeName(c.type, c.subType).GetName(), c.expected) << c.type;
    }
}

TEST(LibraryClasses, FormOneTree) {
    const FbxClassRegistry& classes = FbxGetLibraryClasses();
    const FbxClassHandle root = classes.FindByName("FbxObject");
    std::size_t count = 0;
    for (FbxClassHandle c = classes.FindAfter(""); c.IsValid(); c = classes.FindAfter(c.GetName()), ++count) {
        EXPECT_TRUE(c.IsSameOrDerivedFrom(root)) << c.GetName();
    }
    EXPECT_EQ(count, classes.GetCount());
    std::vector<std::string> ancestors;
    for (FbxClassHandle c = classes.FindByName("FbxMesh").GetParent(); c.IsValid(); c = c.GetParent()) {
        ancestors.push_back(c.GetName());
    }
    EXPECT_EQ(ancestors, (std::vector<std::string>{"FbxGeometry", "FbxGeometryBase", "FbxLayerContainer",
                                                   "FbxNodeAttribute", "FbxObject"}));
}

TEST(LibraryClasses, InheritNamePrefixes) {
    const std::pair<const char*, const char*> cases[] = {
        {"FbxMesh", "Geometry::"},       {"FbxSkin", "Deformer::"},
        {"FbxCluster", "SubDeformer::"}, {"FbxAnimCurveKFCurve", "AnimCurve::"},
        {"FbxDocumentInfo", ""},
    };
    for (const auto& [name, prefix] : cases) {
        EXPECT_STREQ(FbxGetLibraryClasses().FindByName(name).GetObjectNamePrefix(), prefix) << name;
    }
}

}  // namespace
}  // namespace fbxkit
