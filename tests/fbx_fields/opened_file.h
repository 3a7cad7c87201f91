#pragma once

#include <memory>
#include <string>
#include <vector>

#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/fields/memory_stream.h"
#include "fbxkit/foundation/result_status.h"
#include "tests/support/fbx_file_writer.h"

namespace fbxkit::test {

/// A file in memory and a field file that reads it.
struct OpenedFile {
    explicit OpenedFile(std::vector<std::byte> bytes,
                        const FbxFieldOpenOptions& options = {.selectFirstSection = true})
        : bytes(std::move(bytes)), file(status) {
        file.AllowVersion7(true);
        memory.Open(this->bytes);
        isOpen = file.OpenFileObject(memory, options);
    }
    OpenedFile(const std::vector<FbxField>& fields, const FbxWriteOptions& options,
               const FbxFieldOpenOptions& openOptions = {.selectFirstSection = true})
        : OpenedFile(WriteFbxFile(fields, options), openOptions) {}

    FbxFieldFile* operator->() { return &file; }
    std::string Message() const { return status.GetMessage().GetText(); }

    std::vector<std::byte> bytes;
    FbxResultStatus status;
    FbxMemoryStream memory;
    FbxFieldFile file;
    bool isOpen = false;
};

inline std::vector<std::byte> BytesOf(std::string_view text) {
    const auto bytes = std::as_bytes(std::span(text));
    return {bytes.begin(), bytes.end()};
}

}  // namespace fbxkit::test
