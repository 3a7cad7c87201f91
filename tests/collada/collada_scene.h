#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit::test {

/// The scene of a Collada file. The text is what the root element holds; unless it has an "asset", a unit is
/// a centimetre.
struct ColladaScene {
    explicit ColladaScene(const std::string& body, std::string_view version = "1.4.1",
                          const LoadedScene::Settings& changeSettings = {})
        : loaded(folder.Write("scene.dae", Document(body, version)), [&](FbxIOSettings& settings) {
              FbxNotificationLog::Create(*settings.GetManager());
              if (changeSettings) changeSettings(settings);
          }) {}

    static std::string Document(const std::string& body, std::string_view version = "1.4.1") {
        const std::string asset =
            body.find("<asset>") == std::string::npos ? "<asset><unit meter='0.01'/></asset>" : "";
        return "<?xml version='1.0'?><COLLADA version='" + std::string(version) + "'>" + asset + body +
               "</COLLADA>";
    }
    /// A visual scene of these nodes, and the element that chooses it.
    static std::string Scene(const std::string& nodes) {
        return "<library_visual_scenes><visual_scene id='main'>" + nodes +
               "</visual_scene></library_visual_scenes>"
               "<scene><instance_visual_scene url='#main'/></scene>";
    }

    template <class T>
    T* Find(std::string_view name) const {
        return loaded.Find<T>(name);
    }
    std::vector<std::string> Notices() const { return loaded.Notices(); }

    TemporaryFolder folder;
    LoadedScene loaded;
};

}  // namespace fbxkit::test
