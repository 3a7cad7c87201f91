#pragma once

#include "tests/studio3ds/chunk_writer.h"
#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit::test {

/// The options of 3DS files that a load switches off.
using Off = std::vector<std::string>;

/// A file of these sections, and the scene that it gives.
struct Loaded3ds {
    explicit Loaded3ds(const std::string& sections, const Off& off = {},
                       const LoadedScene::Settings& changeSettings = {})
        : loaded(folder.Write("scene.3ds", Chunk(Fbx3dsTag::M3DMAGIC, sections)),
                 [&](FbxIOSettings& settings) {
                     if (changeSettings) changeSettings(settings);
                     FbxNotificationLog::Create(*settings.GetManager());
                     for (const std::string& name : off)
                         settings.WriteBool("Import|AdvOptGrp|FileFormat|Max_3ds|" + name, false);
                 }) {}

    FbxNode* Node(std::string_view name) const { return loaded.scene->FindNodeMemberByName(name); }

    TemporaryFolder folder;
    LoadedScene loaded;
};

}  // namespace fbxkit::test
