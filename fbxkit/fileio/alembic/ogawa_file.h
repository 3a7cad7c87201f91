#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/read_error.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/file.h"

namespace fbxkit {

/// All that an Ogawa file consists of: groups, which list places in the file, and blocks of data. A place is
/// that of a further group or of a block. Empty ones take no room.
struct FbxOgawaGroup {
    std::uint64_t position = 0;  // of the list
    std::uint64_t count = 0;
};
struct FbxOgawaData {
    std::uint64_t position = 0;
    std::uint64_t size = 0;
};

/// The container of Alembic archives. What it answers lies inside the file.
///
/// Archives may be far larger than memory, with frames that nobody asks for: only what is asked for is read.
class FbxOgawaFile {
public:
    enum class Format { kHdf5 /* the former container */, kOgawa, kUnknown };

    /// Opens the file. False, with the format that was found, when it is no Ogawa file or was never finished.
    bool Open(std::string_view path, Format& format);
    std::uint64_t GetSize() const { return size; }

    // All of these throw FbxReadError where the file has no such thing.

    FbxOgawaGroup GetRoot();
    FbxOgawaGroup GetGroup(const FbxOgawaGroup& parent, std::uint64_t child);
    FbxOgawaData GetData(const FbxOgawaGroup& parent, std::uint64_t child);
    void Read(std::uint64_t position, void* bytes, std::uint64_t byteCount);
    Vector<char> ReadBlock(const FbxOgawaData& data);

private:
    static constexpr std::uint64_t kPageSize = 4 * 1024;
    static constexpr std::uint64_t kPageCount = 1024;
    struct Page {
        std::uint64_t number = 0;
        Vector<char> bytes = {};
    };

    template <class T>
    T ReadNumber(std::uint64_t position) {
        T number;
        Read(position, &number, sizeof number);
        return number;
    }
    FbxOgawaGroup OpenGroup(std::uint64_t position);
    const Page& GetPage(std::uint64_t number);
    void ReadFromFile(std::uint64_t position, void* bytes, std::uint64_t byteCount);

    FbxFile file;
    std::uint64_t size = 0;
    // Groups and headers are small and lie close together. Each page has one place here.
    Vector<Page> pages = Vector<Page>(kPageCount);
};

}  // namespace fbxkit
