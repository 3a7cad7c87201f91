#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "fbxkit/geometry/mesh.h"
#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit::test {

struct ObjFile {
    std::string_view name;
    std::string_view text;
};

/// The scene of an OBJ file that lies in a folder with others.
struct ObjScene {
    explicit ObjScene(std::string_view text, const std::vector<ObjFile>& others = {},
                      bool withReferenceNode = false)
        : loaded(Write(text, others), [=](FbxIOSettings& settings) {
              settings.WriteBool("Import|AdvOptGrp|FileFormat|Obj|ReferenceNode", withReferenceNode);
              FbxNotificationLog::Create(*settings.GetManager());
          }) {}

    std::vector<std::string> NodeNames() const {
        std::vector<std::string> names;
        for (const FbxNode* node : loaded.scene->GetRootNode()->GetSrcObjects<FbxNode>())
            names.emplace_back(node->GetName());
        return names;
    }
    FbxMesh& Mesh(std::string_view node = "default") const {
        return *loaded.Find<FbxNode>(node)->GetNodeAttribute()->As<FbxMesh>();
    }
    std::vector<std::string> Notices() const { return loaded.Notices(); }

    TemporaryFolder folder;
    LoadedScene loaded;

private:
    std::string Write(std::string_view text, const std::vector<ObjFile>& others) {
        for (const ObjFile& other : others) folder.Write(other.name, other.text);
        return folder.Write("scene.obj", text);
    }
};

}  // namespace fbxkit::test
