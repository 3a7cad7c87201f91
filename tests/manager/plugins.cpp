#include "fbxkit/manager/plugin.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "fbxkit/manager/manager.h"
#include "tests/support/plugin_counts.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using test::PluginCounts;

constexpr FbxClassRow kClasses[] = {
    {"FbxObject", "", "Object", "", "", FbxImplementedBy<FbxObject>()},
};

std::unique_ptr<FbxKitManager> MakeManager() {
    static const FbxClassRegistry classes(kClasses);
    static const FbxKitRegistration registration{classes, {}};
    return FbxKitManager::Create(registration);
}

class Announcement final : public FbxEvent<Announcement> {
public:
    static constexpr const char* kTypeName = "Announcement";
};

TEST(Plugins, ComeWithTheirLibraryAndGoWithTheManager) {
    PluginCounts counts;
    auto manager = MakeManager();
    EXPECT_EQ(manager->LoadPlugins(MakeOwned<FbxPluginLibraryModule>(MESHLOOM_TEST_PLUGIN), &counts),
              FbxPluginState::kSomeFailed)
        << "one of the two can't be initialised";
    ASSERT_EQ(manager->CollectPlugins().size(), 1U);
    FbxPlugin* plugin = manager->FindPlugin("Hair", "2.1");
    ASSERT_NE(plugin, nullptr);
    EXPECT_EQ(manager->FindPlugin("Hair", "2.0"), nullptr);
    EXPECT_STREQ(plugin->GetSettings()->GetName(), "PluginSettings");
    EXPECT_EQ(plugin->GetData().manager, manager.get());
    EXPECT_EQ(counts.started, 1);
    manager.reset();
    EXPECT_EQ(counts.ended, 1);
}

TEST(Plugins, AreFoundInAFolder) {
    const TemporaryFolder folder;
    const std::string extension(platform::kLibraryExtension);
    folder.Write("no_library." + extension, "text");
    const auto load = [&](FbxKitManager& manager, PluginCounts& counts) {
        return manager.LoadPlugins(MakeOwned<FbxPluginFolderModule>(folder.Path()), &counts);
    };
    PluginCounts counts;
    const auto manager = MakeManager();
    EXPECT_EQ(load(*manager, counts), FbxPluginState::kNone);
    std::filesystem::copy_file(MESHLOOM_TEST_PLUGIN, folder.Path("hair." + extension));
    std::filesystem::copy_file(MESHLOOM_TEST_PLUGIN, folder.Path("hair.other"));
    EXPECT_EQ(load(*manager, counts), FbxPluginState::kSomeFailed);
    EXPECT_EQ(counts.started, 1);
}

TEST(Plugins, ModulesCanBeRegisteredAgain) {
    PluginCounts counts;
    const auto manager = MakeManager();
    FbxPluginLibraryModule module(MESHLOOM_TEST_PLUGIN);
    for (int round = 1; round <= 2; ++round) {
        module.Register(*manager, &counts);
        EXPECT_EQ(module.GetPlugins().size(), 1U);
        module.Unregister();
        EXPECT_EQ(module.GetState(), FbxPluginState::kNone);
        EXPECT_TRUE(module.GetPlugins().empty());
        EXPECT_EQ(counts.started, round);
        EXPECT_EQ(counts.ended, round);
    }
}

TEST(Plugins, ManagersShareNone) {
    PluginCounts counts[2];
    std::unique_ptr<FbxKitManager> managers[2];
    for (int i : {0, 1}) {
        managers[i] = MakeManager();
        managers[i]->LoadPlugins(MakeOwned<FbxPluginLibraryModule>(MESHLOOM_TEST_PLUGIN), &counts[i]);
    }
    EXPECT_NE(managers[0]->FindPlugin("Hair", "2.1"), managers[1]->FindPlugin("Hair", "2.1"));
    managers[0].reset();
    EXPECT_EQ(counts[1].started, 1);
    EXPECT_EQ(counts[1].ended, 0);
}

TEST(Plugins, HandlersOfModulesHearTheReaders) {
    PluginCounts counts;
    int heard = 0;
    const auto manager = MakeManager();
    Owned<FbxPluginLibraryModule> module = MakeOwned<FbxPluginLibraryModule>(MESHLOOM_TEST_PLUGIN);
    module->GetEventHandlers().Add<Announcement>([&](const Announcement&) { ++heard; });
    manager->LoadPlugins(std::move(module), &counts);
    manager->NotifyPlugins(Announcement());
    EXPECT_EQ(heard, 1);
}

}  // namespace
}  // namespace fbxkit
