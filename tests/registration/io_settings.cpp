#include "fbxkit/manager/io_settings.h"

#include <gtest/gtest.h>

#include "fbxkit/registration/kit.h"

namespace fbxkit {
namespace {

class LibraryIOSettings : public testing::Test {
protected:
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxIOSettings& settings = *FbxIOSettings::Create(manager.get(), "IOSRoot");
};

TEST_F(LibraryIOSettings, EveryOptionIsFoundByItsPath) {
    const FbxPropertyRef root = settings.RootProperty();
    for (FbxPropertyRef o = root.GetFirstDescendent(); o.IsValid(); o = root.GetNextDescendent(o)) {
        EXPECT_EQ(settings.FindProperty(o.GetHierarchicalName()), o) << o.GetHierarchicalName().GetText();
    }
}

TEST_F(LibraryIOSettings, HaveWhatTheLibraryReadsByPath) {
    for (const std::string_view path :
         {std::string_view(kImportExtractFolderOption), std::string_view(kImportUnitOption),
          std::string_view(kImportCacheSizeOption)})
        EXPECT_TRUE(settings.FindProperty(path).IsValid()) << path;
}

TEST_F(LibraryIOSettings, HaveTheOptionsOfEveryFormat) {
    const auto listNames = [&](const char* path) {
        std::string names;
        FbxPropertyRef child = settings.FindProperty(path).GetFirstChild();
        for (; child.IsValid(); child = child.GetNextSibling()) names += std::string(child.GetName()) + ' ';
        return names;
    };
    EXPECT_EQ(listNames("Import|AdvOptGrp"), "UnitsGrp AxisConvGrp UI Cache FileFormat Dxf ");
    EXPECT_EQ(listNames("Import|AdvOptGrp|FileFormat"),
              "Fbx Obj Max_3ds Motion_Base Biovision_BVH MotionAnalysis_HTR MotionAnalysis_TRC Acclaim_ASF "
              "Acclaim_AMC ");
    EXPECT_EQ(listNames("Import|AdvOptGrp|FileFormat|Acclaim_AMC"),
              "MotionCreateReferenceNode MotionDummyNodes MotionLimits MotionBaseTInOffset "
              "MotionBaseRInPrerotation ");
    EXPECT_EQ(listNames("Import|AdvOptGrp|FileFormat|MotionAnalysis_TRC"), "");

    const std::string fbx = "Import|AdvOptGrp|FileFormat|Fbx|";
    for (const char* on :
         {"Link", "Material", "Texture", "Animation", "Global_Settings", "ExtractEmbeddedData"})
        EXPECT_TRUE(settings.ReadBool(fbx + on, false)) << on;
    for (const char* off : {"Template", "Password_Enable", "RelaxedFbxCheck", "Merge_Layer_and_Timewarp"})
        EXPECT_FALSE(settings.ReadBool(fbx + off, true)) << off;
    EXPECT_EQ(settings.ReadString(fbx + "Password", "none"), "");
    EXPECT_EQ(settings.ReadInt("Import|AdvOptGrp|FileFormat|Motion_Base|MotionUpAxisUsedInFile", 0), 3);
    EXPECT_EQ(settings.ReadEnumText("Import|AdvOptGrp|Dxf|ObjectDerivation", ""), "By layer");
}

}  // namespace
}  // namespace fbxkit
