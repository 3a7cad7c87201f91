#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "fbxkit/fileio/fbx/fields/memory_stream.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "tests/support/fbx_file_writer.h"

/// Scenes as the sections of an FBX 7 file state them:
///
///     const LoadedScene loaded(SceneFields(
///         {SceneObject("Model", 1, "Cube", "Mesh", {Properties({{"P", {"Size", "double", "", "", 2.0}}})})},
///         {Link("OO", 1, 0)}));
///     EXPECT_EQ(loaded.Find<FbxNode>("Cube")->GetParentNode(), loaded.scene->GetRootNode());
namespace fbxkit::test {

inline FbxField SceneObject(const std::string& type, std::int64_t id, const std::string& name,
                            const std::string& subType = "", std::vector<FbxField> block = {}) {
    return {.name = type,
            .values = {id, type + "::" + name, subType},
            .block = std::move(block),
            .hasEmptyBlock = true};
}

/// Of "P" fields.
inline FbxField Properties(std::vector<FbxField> properties) {
    return {.name = "Properties70", .block = std::move(properties)};
}

inline FbxField Link(const std::string& kind, std::int64_t source, std::int64_t destination,
                     const std::string& property = "") {
    FbxField link{"C", {kind, source, destination}};
    if (!property.empty()) link.values.push_back(property);
    return link;
}

/// All sections that a scene needs. The type names are those of the objects.
inline std::vector<FbxField> SceneFields(std::vector<FbxField> objects, std::vector<FbxField> links = {},
                                         std::vector<FbxField> others = {}) {
    std::set<std::string> types;
    FbxField definitions{"Definitions"};
    for (const FbxField& object : objects) {
        if (types.insert(object.name).second) definitions.block.push_back({"ObjectType", {object.name}});
    }
    std::vector<FbxField> fields = std::move(others);
    fields.push_back(std::move(definitions));
    fields.push_back({"Objects", {}, std::move(objects)});
    fields.push_back({"Connections", {}, std::move(links)});
    return fields;
}

inline std::vector<double> Numbers(const FbxVec3& vector) {
    return {vector.x, vector.y, vector.z};
}

/// A file in memory and the scene that an importer makes of it.
struct LoadedScene {
    using Settings = std::function<void(FbxIOSettings&)>;

    explicit LoadedScene(const std::vector<FbxField>& fields, const FbxWriteOptions& options = {},
                         const Settings& changeSettings = {})
        : LoadedScene(WriteFbxFile(fields, options), changeSettings) {}
    explicit LoadedScene(std::vector<std::byte> fileBytes, const Settings& changeSettings = {})
        : bytes(std::move(fileBytes)) {
        Owned<FbxMemoryStream> file = MakeOwned<FbxMemoryStream>();
        file->Open(bytes);
        if (changeSettings) changeSettings(importer->GetIOSettings());
        isRead = importer->InitializeFromFileObject(std::move(file), &importer->GetIOSettings()) &&
                 importer->Import(scene);
    }
    /// A file on disk.
    explicit LoadedScene(const std::string& path, const Settings& changeSettings = {}) {
        if (changeSettings) changeSettings(importer->GetIOSettings());
        isRead = importer->Initialize(path, -1, &importer->GetIOSettings()) && importer->Import(scene);
    }
    LoadedScene(const LoadedScene&) = delete;
    LoadedScene& operator=(const LoadedScene&) = delete;

    template <class T>
    T* Find(std::string_view name) const {
        return scene->FindSrcObject<T>(name);
    }
    const FbxResultStatus& Status() const { return importer->GetStatus(); }
    std::string Message() const { return Status().GetMessage().GetText(); }
    /// What readers told the user of the file.
    std::vector<std::string> Notices() const {
        std::vector<std::string> notices;
        const auto* entry = manager->GetNotificationLog()->GetEntry(FbxNotificationLog::kFileProblems);
        for (const FbxUtf8String& detail : entry->details) notices.emplace_back(detail.GetText());
        return notices;
    }

    std::vector<std::byte> bytes;
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxImporter* importer = FbxImporter::Create(manager.get(), "");
    FbxScene* scene = FbxScene::Create(manager.get(), "");
    bool isRead = false;
};

/// Settings of a load that can afford no more than the size of its file allows.
inline void SpendReserve(FbxIOSettings& settings) {
    FbxKitManager& manager = *settings.GetManager();
    manager.GetService<FbxLoadBudget::Scope>();  // which lasts as long as the manager
    manager.GetService<FbxLoadBudget>().Spend(FbxLoadBudget::kReserve, "");
}

}  // namespace fbxkit::test
