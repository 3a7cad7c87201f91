#include "components/cache/iff_file.h"

#include <algorithm>

namespace fbxkit {
namespace {

constexpr std::int64_t kTypeSize = 4;
constexpr awIffTag kTerminator = "EOVC";  // may follow what has no size

template <class T>
T LoadBigEndian(const unsigned char* bytes) {
    std::make_unsigned_t<T> number = 0;
    for (std::size_t i = 0; i < sizeof(T); ++i)
        number = static_cast<std::make_unsigned_t<T>>(number << 8 | bytes[i]);
    return static_cast<T>(number);
}

}  // namespace

struct awIffFile::KindRow {
    awIffTag tag;
    Kind kind;
    std::int64_t alignment;
};

const awIffFile::KindRow& awIffFile::FindKind(awIffTag tag) {
    using enum Kind;
    static constexpr KindRow kKinds[] = {
        {"FOR4", kGroup, 4},      {"FORM", kGroup, 2},       {"FOR8", kGroup, 8},
        {"CAT4", kGroup, 4},      {"CAT ", kGroup, 2},       {"CAT8", kGroup, 8},
        {"LIS4", kList, 4},       {"LIST", kList, 2},        {"LIS8", kList, 8},
        {"PRO4", kProperties, 4}, {"PROP", kProperties, 2},  {"PRO8", kProperties, 8},
        {"GEND", kGroupEnd, 4},   {"PATH", kUnsupported, 4}, {"INCL", kUnsupported, 4},
    };
    static constexpr KindRow kOther = {{}, kData, 1};
    const auto* const found = std::ranges::find(kKinds, tag, &KindRow::tag);
    return found == std::end(kKinds) ? kOther : *found;
}

bool awIffFile::Open(std::string_view path) {
    groups.clear();
    position = 0;
    current = {};
    if (!file.OpenPath(path, kFileRead)) return false;
    char tag[4] = {};
    file.Read(tag, sizeof tag);
    hasWideSizes = tag[3] == '8';
    headerSize = hasWideSizes ? 16 : 8;
    groups.push_back({file.GetSize(), 2, Kind::kGroup, true});
    return true;
}

bool awIffFile::ReadBytes(std::int64_t from, void* bytes, std::int64_t size) {
    file.Seek(from);
    return file.Read(bytes, size) == size;
}

/// Reads the header of a chunk and answers its tag; no tag where there can't be a header.
awIffTag awIffFile::ReadHeader(std::int64_t from, std::int64_t& size) {
    unsigned char bytes[16];
    if (groups.empty() || groups.back().end - from < headerSize || !ReadBytes(from, bytes, headerSize))
        return {};
    size = hasWideSizes ? LoadBigEndian<std::int64_t>(bytes + 8) : LoadBigEndian<std::int32_t>(bytes + 4);
    return awIffTag(LoadBigEndian<std::uint32_t>(bytes));
}

/// The chunk that comes next. It has no tag at the end of the group and for what has no place in the group.
awIffFile::Chunk awIffFile::PeekChunk() {
    Chunk chunk;
    chunk.tag = ReadHeader(position, chunk.size);
    if (chunk.tag == kTerminator) chunk.tag = ReadHeader(position += headerSize, chunk.size);
    if (!chunk.tag) return {};
    chunk.start = position + headerSize;

    const Group& around = groups.back();
    const KindRow& row = FindKind(chunk.tag);
    chunk.kind = row.kind;
    chunk.alignment = std::max(row.alignment, around.alignment);
    const bool isGroup = row.kind == Kind::kGroup || row.kind == Kind::kList || row.kind == Kind::kProperties;
    const bool isMisplaced = (groups.size() == 1 && !isGroup) || row.kind == Kind::kUnsupported ||
                             (row.kind == Kind::kProperties && around.kind != Kind::kList);
    if (isMisplaced) return {};
    if (isGroup) {
        unsigned char type[kTypeSize];
        if (!ReadBytes(chunk.start, type, kTypeSize)) return {};
        chunk.type = awIffTag(LoadBigEndian<std::uint32_t>(type));
        if (!chunk.IsGroup()) return {};
    }
    return CheckSize(chunk) ? chunk : Chunk();
}

bool awIffFile::CheckSize(Chunk& chunk) {
    const std::int64_t room = groups.back().end - chunk.start;
    // Those who couldn't go back to a header left the size out or wrote why it is missing.
    const std::int64_t smallest = GetSmallestSize();
    if (!chunk.IsGroup() && chunk.size == smallest + 2) return FindEnd(chunk);
    chunk.hasSize = !chunk.IsGroup() || (chunk.size != 0 && chunk.size > smallest + 3);
    if (!chunk.hasSize) return true;
    // The last group of a file that was cut off has whole chunks in front.
    if (groups.size() == 1) chunk.size = std::min(chunk.size, room);
    return chunk.size <= room && chunk.size >= (chunk.IsGroup() ? kTypeSize : 0);
}

/// Finds the mark behind a chunk of data without size, which then has the size of all before the mark.
bool awIffFile::FindEnd(Chunk& chunk) {
    constexpr std::int64_t kStep = 4;
    for (std::int64_t end = chunk.start; groups.back().end - end >= headerSize; end += kStep) {
        std::int64_t size = 0;
        if (ReadHeader(end, size) != kTerminator || size != GetSmallestSize()) continue;
        chunk.size = end - chunk.start;
        chunk.alignment = 1;  // the padding lies before the mark
        return true;
    }
    return false;
}

/// Moves behind a chunk, or into a group that has no size.
void awIffFile::StepOver(const Chunk& chunk) {
    const std::int64_t padding = (chunk.alignment - chunk.size % chunk.alignment) % chunk.alignment;
    position = chunk.hasSize ? std::min(chunk.start + chunk.size + padding, groups.back().end)
                             : chunk.start + kTypeSize;
}

awIffTag awIffFile::EnterGroup() {
    const Chunk chunk = PeekChunk();
    if (!chunk.IsGroup()) return {};
    const std::int64_t end = chunk.hasSize ? chunk.start + chunk.size : groups.back().end;
    groups.push_back({end, chunk.alignment, chunk.kind, chunk.hasSize});
    position = chunk.start + kTypeSize;
    return chunk.type;
}

void awIffFile::LeaveGroup() {
    if (groups.size() < 2) return;
    if (groups.back().hasSize) {
        position = groups.back().end;
    } else {
        SkipToGroupEnd();
    }
    groups.pop_back();
}

/// Moves to the mark that ends a group without size. Groups in it that have no size end with such marks as
/// well.
void awIffFile::SkipToGroupEnd() {
    for (int openCount = 1; openCount > 0;) {
        const Chunk chunk = PeekChunk();
        if (!chunk.tag) {  // it was never finished
            position = groups.back().end;
            return;
        }
        if (chunk.kind == Kind::kGroupEnd) --openCount;
        if (chunk.IsGroup() && !chunk.hasSize) ++openCount;
        StepOver(chunk);
    }
}

awIffTag awIffFile::NextChunk() {
    constexpr int kDeepest = 64;
    current = PeekChunk();
    for (int depth = 0; current.IsGroup() && depth < kDeepest; ++depth) {
        position = current.start + kTypeSize;
        current = PeekChunk();
    }
    if (current.IsGroup() || current.kind == Kind::kGroupEnd) current = {};
    if (current.tag) StepOver(current);
    return current.tag;
}

FbxUtf8String awIffFile::ReadText() {
    constexpr std::int64_t kLongestText = 64 * 1024;
    Vector<char> bytes(std::clamp<std::int64_t>(current.size - 1, 0, kLongestText));
    if (!ReadBytes(current.start, bytes.data(), std::ssize(bytes))) return {};
    std::string_view text(bytes.data(), bytes.size());
    text = text.substr(0, text.find('\0'));
    const std::size_t lineEnd = text.find_first_of("\r\n");
    return text.substr(0, lineEnd == text.npos ? lineEnd : lineEnd + 1);
}

bool awIffFile::ReadNumber(std::int32_t& number) {
    unsigned char bytes[4];
    if (!current.tag || current.size != sizeof bytes || !ReadBytes(current.start, bytes, sizeof bytes))
        return false;
    number = LoadBigEndian<std::int32_t>(bytes);
    return true;
}

}  // namespace fbxkit
