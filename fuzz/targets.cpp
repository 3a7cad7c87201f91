#include "fuzz/targets.h"

#include <algorithm>
#include <string_view>

#include "fbxkit/fileio/importer.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/scene.h"
#include "fuzz/memory_limit.h"
#include "tests/fbx_fields/opened_file.h"
#include "tests/support/read_everything.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit::fuzz {
namespace {

/// The file with a first line that lets it through, whatever became of its own.
std::vector<std::byte> WithHeader(Bytes file, std::string_view header) {
    std::vector<std::byte> bytes(file.begin(), file.end());
    bytes.resize(std::max(bytes.size(), header.size()));
    std::ranges::copy(std::as_bytes(std::span(header)), bytes.begin());
    return bytes;
}

void ReadFields(const std::vector<std::byte>& bytes) {
    const MemoryLimit limit(bytes.size());
    for (const bool hasWideOffsets : {false, true}) {
        test::OpenedFile file(bytes, hasWideOffsets);
        if (file.isOpen) test::ReadEverything(file.file);
    }
}

}  // namespace

void ReadBinaryFields(Bytes file) {
    ReadFields(WithHeader(file, std::string_view("\113\141\171\144\141\162\141 FBX Binary  \0\x1A", 22)));
}

void ReadAsciiFields(Bytes file) {
    ReadFields(WithHeader(file, "; FBX 7.4.0 project file\n"));
}

void LoadScene(Bytes file) {
    // They take longer to make than a small file to load.
    static const std::unique_ptr<FbxKitManager> settingsManager = FbxCreateKitManager();
    static FbxIOSettings* const settings = FbxIOSettings::Create(settingsManager.get(), "");
    const TemporaryFolder folder;
    settings->WriteString("Import|IncludeGrp|EmbedTexture|ExtractFolder", folder.Path().c_str());
    // Without these checks more gets through.
    settings->WriteBool("Import|AdvOptGrp|FileFormat|Fbx|RelaxedFbxCheck", file.size() % 2 != 0);

    const MemoryLimit limit(file.size());
    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxImporter* const importer = FbxImporter::Create(manager.get(), "");
    Owned<FbxMemoryStream> memory = MakeOwned<FbxMemoryStream>();
    memory->Open(file);
    if (importer->InitializeFromFileObject(std::move(memory), settings)) {
        importer->Import(FbxScene::Create(manager.get(), ""));
    }
    importer->Destroy();
}

}  // namespace fbxkit::fuzz
