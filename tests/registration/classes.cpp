#include "fbxkit/registration/classes.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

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

std::string ReadText(const std::filesystem::path& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

/// Objects of a class without a complete row would be missing in every scene, and nothing would say so.
TEST(LibraryClasses, HaveRowsThatNameThem) {
    const std::filesystem::path sources = MESHLOOM_CLASSES;
    const std::string rows = ReadText(sources / "registration/classes.cpp"), begin = "FBX_OBJECT_CLASS(Fbx";
    std::size_t count = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(sources)) {
        if (file.path().extension() != ".h") continue;
        const std::string text = ReadText(file.path());
        for (std::size_t at = 0; (at = text.find(begin, at)) != text.npos; ++count) {
            at = text.find("Fbx", at);
            const std::string name = text.substr(at, text.find(',', at) - at);
            EXPECT_NE(rows.find('<' + name + ">()"), rows.npos) << name << ", " << file.path();
        }
    }
    EXPECT_GT(count, 50) << "classes are declared in another way";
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
