#include "fbxkit/fileio/alembic/ogawa_file.h"

#include <algorithm>
#include <cstring>

namespace fbxkit {
namespace {

constexpr std::string_view kSignature = "Ogawa";
constexpr std::string_view kHdf5Signature = "\x89HDF\r\n\x1a\n";

struct Header {
    char signature[5];
    std::uint8_t isFinished;  // 0xff, or 0 as long as somebody writes
    std::uint8_t version[2];  // big-endian
    std::uint64_t root;
};
static_assert(sizeof(Header) == 16);

constexpr std::uint64_t kDataMark = std::uint64_t{1} << 63;

}  // namespace

bool FbxOgawaFile::Open(std::string_view path, Format& format) {
    format = Format::kUnknown;
    if (!file.OpenPath(path, kFileRead)) return false;
    size = static_cast<std::uint64_t>(std::max<std::int64_t>(file.GetSize(), 0));
    if (size < sizeof(Header)) return false;
    const auto header = ReadNumber<Header>(0);
    const std::string_view start(header.signature, sizeof header);
    if (start.starts_with(kHdf5Signature)) format = Format::kHdf5;
    if (!start.starts_with(kSignature)) return false;
    format = Format::kOgawa;
    return header.isFinished == 0xff && header.version[0] == 0 && header.version[1] == 1;
}

FbxOgawaGroup FbxOgawaFile::GetRoot() {
    return OpenGroup(ReadNumber<Header>(0).root);
}

FbxOgawaGroup FbxOgawaFile::OpenGroup(std::uint64_t position) {
    if (position == 0) return {};
    const auto count = ReadNumber<std::uint64_t>(position);
    const std::uint64_t first = position + sizeof count;
    if (count > (size - first) / sizeof(std::uint64_t)) throw FbxReadError("A group is longer than the file");
    return {first, count};
}

FbxOgawaGroup FbxOgawaFile::GetGroup(const FbxOgawaGroup& parent, std::uint64_t child) {
    if (child >= parent.count) throw FbxReadError("A group is missing");
    const auto place = ReadNumber<std::uint64_t>(parent.position + child * sizeof(std::uint64_t));
    if (place & kDataMark) throw FbxReadError("There is data in place of a group");
    return OpenGroup(place);
}

FbxOgawaData FbxOgawaFile::GetData(const FbxOgawaGroup& parent, std::uint64_t child) {
    if (child >= parent.count) throw FbxReadError("Data is missing");
    const auto place = ReadNumber<std::uint64_t>(parent.position + child * sizeof(std::uint64_t));
    if (!(place & kDataMark)) throw FbxReadError("There is a group in place of data");
    const std::uint64_t position = place & ~kDataMark;
    if (position == 0) return {};
    const auto byteCount = ReadNumber<std::uint64_t>(position);
    const std::uint64_t first = position + sizeof byteCount;
    if (byteCount > size - first) throw FbxReadError("Data is longer than the file");
    return {first, byteCount};
}

Vector<char> FbxOgawaFile::ReadBlock(const FbxOgawaData& data) {
    Vector<char> bytes(data.size);
    Read(data.position, bytes.data(), data.size);
    return bytes;
}

void FbxOgawaFile::Read(std::uint64_t position, void* bytes, std::uint64_t byteCount) {
    if (position > size || byteCount > size - position) throw FbxReadError("The file ends too early");
    if (byteCount >= kPageSize) return ReadFromFile(position, bytes, byteCount);
    for (char* out = static_cast<char*>(bytes); byteCount > 0;) {
        const Page& page = GetPage(position / kPageSize);
        const std::uint64_t start = position % kPageSize;
        const std::uint64_t part = std::min(byteCount, page.bytes.size() - start);
        std::memcpy(out, page.bytes.data() + start, part);
        out += part;
        position += part;
        byteCount -= part;
    }
}

const FbxOgawaFile::Page& FbxOgawaFile::GetPage(std::uint64_t number) {
    Page& page = pages[number % kPageCount];
    if (page.number != number || page.bytes.empty()) {
        const std::uint64_t start = number * kPageSize;
        Vector<char> bytes(std::min(kPageSize, size - start));
        ReadFromFile(start, bytes.data(), bytes.size());
        page = {number, std::move(bytes)};
    }
    return page;
}

void FbxOgawaFile::ReadFromFile(std::uint64_t position, void* bytes, std::uint64_t byteCount) {
    file.Seek(static_cast<std::int64_t>(position));
    const auto wanted = static_cast<std::int64_t>(byteCount);
    if (file.Read(bytes, wanted) != wanted) throw FbxReadError("The file can't be read");
}

}  // namespace fbxkit
