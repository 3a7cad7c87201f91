#pragma once

#include <gtest/gtest.h>
#include <minizip/zip.h>
#include <zlib.h>

#include <filesystem>
#include <span>
#include <string>
#include <vector>

#include "tests/support/fbx_file_writer.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit::test {

struct ArchiveEntry {
    std::string name;
    std::string content;
    const char* password = nullptr;
};

/// Answers the archive's path.
inline std::string WriteArchive(const std::string& path, const std::vector<ArchiveEntry>& entries) {
    const zipFile archive = zipOpen(path.c_str(), APPEND_STATUS_CREATE);
    for (const auto& [name, content, password] : entries) {
        const auto size = static_cast<unsigned>(content.size());
        const uLong crc = crc32(0, reinterpret_cast<const Bytef*>(content.data()), size);
        zipOpenNewFileInZip3(archive, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, 9,
                             0, -MAX_WBITS, DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY, password, crc);
        zipWriteInFileInZip(archive, content.data(), size);
        zipCloseFileInZip(archive);
    }
    zipClose(archive, nullptr);
    return path;
}

/// The content of an FBX file with a node of that name.
inline std::string SceneText(const std::string& nodeName, std::vector<FbxField> others = {}) {
    std::vector<FbxField> objects = {{"Model", {std::int64_t{1}, "Model::" + nodeName, "Null"}, {}, true}};
    objects.insert(objects.end(), others.begin(), others.end());
    const std::vector<std::byte> bytes =
        WriteFbxFile({{"Definitions", {}, {{"ObjectType", {"Model"}}, {"ObjectType", {"Texture"}}}},
                      {"Objects", {}, objects}});
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

class PackageTest : public testing::Test {
protected:
    static std::vector<std::string> List(const TemporaryFolder& folder) {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.Path())) {
            if (entry.is_regular_file())
                names.push_back(std::filesystem::relative(entry.path(), folder.Path()).generic_string());
        }
        std::ranges::sort(names);
        return names;
    }
    bool HasTemporaryFiles() const { return !std::filesystem::is_empty(temporaryFiles.Path()); }

    TemporaryFolder folder;
    TemporaryFolder target;
    TemporaryFiles temporaryFiles;
};

}  // namespace fbxkit::test
