#pragma once

#include <functional>
#include <memory>
#include <string>

#include "fbxkit/documents/document.h"
#include "fbxkit/fileio/format_registry.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"

namespace fbxkit::test {

/// Reads lists of node names, a line each, and does whatever else a test wants.
class ListReader final : public FbxFormatReader {
public:
    using Step = std::function<bool(ListReader&)>;
    struct Steps {
        Step open;
        Step prepare;
        Step read;
    };
    static inline Steps steps;

    explicit ListReader(FbxImporter& importer) : FbxFormatReader(importer) { ++count; }
    ~ListReader() override { --count; }

    void OpenPath(std::string_view path) override {
        openedPath = path;
        FbxFile file;
        if (!file.OpenPath(path, kFileRead)) throw FbxReadError("No list at " + openedPath);
        char line[100];
        while (file.ReadToken(line, sizeof line, true)) names.push_back(line);
        Run(steps.open);
    }
    void PrepareReadOptions() override { Run(steps.prepare); }
    void ReadDocument(FbxDocument& document) override {
        for (const std::string& name : names) FbxNode::CreateInContainer(&document, name);
        Run(steps.read);
    }

    static inline int count = 0;  // of readers alive
    std::vector<std::string> names;
    std::string openedPath;
    using FbxFormatReader::AppendCollectedNames;
    using FbxFormatReader::facts;
    using FbxFormatReader::importer;
    using FbxFormatReader::SetFileDocumentInfo;
    using FbxFormatReader::status;

private:
    void Run(const Step& step) {
        if (step && !step(*this)) throw FbxReadError(status);
    }
};

/// A manager that knows "list" files, and "nlist" files that it treats like FBX.
inline std::unique_ptr<FbxKitManager> MakeManagerWithLists() {
    ListReader::steps = {};
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxFormatRegistry& registry = manager->GetFormatRegistry();
    registry.RegisterReader(
        {.extension = "list", .description = "List", .create = &FbxCreateReader<ListReader>});
    registry.RegisterReader({.extension = "nlist",
                             .description = "Native list",
                             .create = &FbxCreateReader<ListReader>,
                             .isNative = true});
    return manager;
}

}  // namespace fbxkit::test
