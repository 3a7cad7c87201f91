#include "fuzz/targets.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string_view>

#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/fixed_texts.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/scene.h"
#include "fuzz/memory_limit.h"
#include "fuzz/seeds.h"
#include "loader/meshloom.h"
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
    test::OpenedFile file(bytes);
    if (file.isOpen) test::ReadEverything(file.file);
}

void Require(bool isSound, const char* what) {
    if (isSound) return;
    std::fprintf(stderr, "The image has %s.\n", what);
    std::abort();
}

/// Reads all that there is, so that the sanitizers see it.
void CheckNode(const FbxMemoryNode& node, const FbxMemoryScene& scene) {
    Require(std::memchr(node.name, 0, sizeof node.name), "a name without an end");
    double sum = 0;
    for (int i = 0; i < node.vertexCount; ++i)
        sum += node.vertices[i].position[0] + node.vertices[i].colour[3];
    static volatile double sink;  // keeps the reads alive
    sink = sum;
    (void)sink;
    for (int g = 0; g < node.indexGroupCount; ++g) {
        const FbxMemoryIndexGroup& group = node.indexGroups[g];
        for (int i = 0; i < 3 * group.triangleCount; ++i) {
            Require(group.indices[i] >= 0 && group.indices[i] < node.vertexCount, "an index without vertex");
        }
        const auto hasId = [&](const FbxMemoryMaterial& material) { return material.id == group.materialId; };
        const bool isKnown = group.materialId == -1 ||
                             std::any_of(scene.materials, scene.materials + scene.materialCount, hasId);
        Require(isKnown, "triangles of an unknown material");
    }
}

void CheckImage(const FbxMemoryScene& scene) {
    Require(scene.materialCount <= scene.materialCapacity, "more materials than places for them");
    std::vector<const FbxMemoryNode*> nodes(scene.children, scene.children + scene.childCount);
    while (!nodes.empty()) {
        const FbxMemoryNode& node = *nodes.back();
        nodes.pop_back();
        CheckNode(node, scene);
        nodes.insert(nodes.end(), node.children, node.children + node.childCount);
    }
}

}  // namespace

void ReadBinaryFields(Bytes file) {
    ReadFields(WithHeader(file, std::string(kBinaryFileMagic) + '\0' + '\x1A'));
}

void ReadAsciiFields(Bytes file) {
    ReadFields(WithHeader(file, "; FBX 7.4.0 project file\n"));
}

namespace {

/// The extension behind the content of a file that isn't FBX; "" without one.
std::string FindExtension(Bytes file) {
    constexpr std::size_t kSize = 4;
    if (file.size() < kSize) return "";
    const Bytes end = file.last(kSize);
    const std::string extension(reinterpret_cast<const char*>(end.data()), kSize);
    const bool isOne = extension[0] == '.' && std::all_of(extension.begin() + 1, extension.end(), [](char c) {
                           return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9');
                       });
    return isOne ? extension : "";
}

void LoadSceneOf(Bytes file, const std::string& extension) {
    const TemporaryFolder folder;
    const std::string path = folder.Write("scene" + extension, file);
    const std::string skeleton = folder.Write("skeleton.asf", kSkeletonSeed);
    const MemoryLimit limit(file.size() + kSkeletonSeed.size());
    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxIOSettings* const settings = FbxIOSettings::Create(manager.get(), "");
    FbxScene* const scene = FbxScene::Create(manager.get(), "");
    const auto import = [&](const std::string& name) {
        FbxImporter* const importer = FbxImporter::Create(manager.get(), "");
        if (importer->Initialize(name, -1, settings)) importer->Import(scene);
        importer->Destroy();
    };
    if (extension == ".amc") import(skeleton);
    import(path);
}

}  // namespace

void LoadScene(Bytes file) {
    const std::string extension = FindExtension(file);
    if (!extension.empty()) return LoadSceneOf(file.first(file.size() - extension.size()), extension);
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

void LoadImage(Bytes file) {
    const std::string extension = FindExtension(file);
    LoadImageOf(file.first(file.size() - extension.size()),
                extension.empty() ? "scene.fbx" : "scene" + extension);
}

void LoadImageOf(Bytes file, const std::string& fileName) {
    const TemporaryFolder folder;
    const std::string path = folder.Write(fileName, file);
    FbxIOSetting settings;
    settings.axes = static_cast<std::int32_t>(file.size() % 7);
    const MemoryLimit limit(file.size());
    FbxMemoryScene* scene = nullptr;
    loadFbxMemory(path.c_str(), &scene, &settings);
    Require(scene, "no place at all");
    CheckImage(*scene);
    freeFbxMemory(&scene);
}

}  // namespace fbxkit::fuzz
