#include "components/cache/iff_file.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <iterator>

#include "components/cache/big_endian.h"
#include "fbxkit/foundation/folder.h"

namespace fbxkit {
namespace {

constexpr std::int64_t kTypeSize = 4;
constexpr awIffTag kTerminator = "EOVC";  // may follow what has no size

template <class T>
T LoadBigEndian(const unsigned char* bytes) {
    T number;
    std::memcpy(&number, bytes, sizeof number);
    return awBigEndian(number);
}

/// Whether a tag names a group of a variant that there isn't, such as "FOR2".
bool IsUnknownGroup(awIffTag tag) {
    static constexpr awIffTag kFamilies[] = {"FOR0", "CAT0", "LIS0", "PRO0"};
    const std::uint32_t variant = tag.value & 0xFF;
    return variant >= '0' && variant <= '9' &&
           std::ranges::find(kFamilies, awIffTag(tag.value - variant + '0')) != std::end(kFamilies);
}

/// Whether old programs wrote a wrong size for a chunk.
bool HasWrongSize(awIffTag tag) {
    return tag == "FRAM" || tag == "GRUP" || tag == "SHAP";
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
    taken = 0;
    reason = awIffReason::kNone;
    if (!file.OpenPath(path, kFileRead)) {
        reason = FbxFolderExists(path) ? awIffReason::kNotAFile : awIffReason::kNotOpened;
        return false;
    }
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
    const std::int64_t room = groups.empty() ? 0 : groups.back().end - from;
    reason = room <= 0 ? awIffReason::kEndOfGroup : awIffReason::kNoRoomForHeader;
    if (room < headerSize) return {};
    reason = awIffReason::kReadFailed;
    if (!ReadBytes(from, bytes, headerSize)) return {};
    reason = awIffReason::kNone;
    size = hasWideSizes ? LoadBigEndian<std::int64_t>(bytes + 8) : LoadBigEndian<std::int32_t>(bytes + 4);
    return awIffTag(LoadBigEndian<std::uint32_t>(bytes));
}

awIffFile::Chunk awIffFile::Fail(awIffReason newReason) {
    reason = newReason;
    return {};
}

/// Why a chunk has no place in the current group.
awIffReason awIffFile::FindFault(const Chunk& chunk) const {
    using enum awIffReason;
    const Group& around = groups.back();
    const bool isGroup =
        chunk.kind == Kind::kGroup || chunk.kind == Kind::kList || chunk.kind == Kind::kProperties;
    if (IsUnknownGroup(chunk.tag) && !isGroup) return kUnknownGroup;
    if (chunk.kind == Kind::kUnsupported) return kUnsupportedChunk;
    if (groups.size() == 1 && !isGroup) return kMisplacedChunk;
    if (chunk.kind == Kind::kProperties && around.kind != Kind::kList) return kMisplacedProperty;
    if (chunk.kind == Kind::kGroupEnd && around.hasSize && chunk.start != around.end) return kWrongEnd;
    return kNone;
}

/// The chunk that comes next. It has no tag at the end of the group and for what has no place in the group.
awIffFile::Chunk awIffFile::PeekChunk() {
    Chunk chunk;
    chunk.tag = ReadHeader(position, chunk.size);
    if (chunk.tag == kTerminator) chunk.tag = ReadHeader(position += headerSize, chunk.size);
    // Some writers fill up groups as well as data, so that the next chunk begins at a multiple of eight.
    if (!chunk.tag && hasWideSizes && reason == awIffReason::kNone) {
        chunk.tag = ReadHeader(position + kTypeSize, chunk.size);
        if (chunk.tag) position += kTypeSize;
    }
    if (!chunk.tag) return {};
    chunk.start = position + headerSize;

    const KindRow& row = FindKind(chunk.tag);
    chunk.kind = row.kind;
    chunk.alignment = std::max(row.alignment, groups.back().alignment);
    if (const awIffReason fault = FindFault(chunk); fault != awIffReason::kNone) return Fail(fault);
    if (chunk.kind == Kind::kGroup || chunk.kind == Kind::kList || chunk.kind == Kind::kProperties) {
        unsigned char type[kTypeSize];
        if (!ReadBytes(chunk.start, type, kTypeSize)) return Fail(awIffReason::kReadFailed);
        chunk.type = awIffTag(LoadBigEndian<std::uint32_t>(type));
        if (!chunk.IsGroup()) return Fail(awIffReason::kUnknownGroup);
    } else if (HasWrongSize(chunk.tag)) {
        chunk.size = MeasureOldChunk(chunk.start);
    }
    return CheckSize(chunk) ? chunk : Fail(awIffReason::kWrongSize);
}

/// The size of a chunk that states a wrong one: up to the next such chunk, or else all that is searched.
std::int64_t awIffFile::MeasureOldChunk(std::int64_t start) {
    std::array<unsigned char, 4096> bytes;
    file.Seek(start);
    const std::int64_t room = std::min<std::int64_t>(groups.back().end - start, std::ssize(bytes));
    const std::int64_t count = file.Read(bytes.data(), room);
    for (std::int64_t i = 0; i + kTypeSize <= count; i += 2) {
        if (HasWrongSize(awIffTag(LoadBigEndian<std::uint32_t>(&bytes[i])))) return i;
    }
    return count;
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
    // Only data is padded; a group ends with the padding of its last chunk.
    const std::int64_t padding =
        chunk.IsGroup() ? 0 : (chunk.alignment - chunk.size % chunk.alignment) % chunk.alignment;
    position = chunk.hasSize ? std::min(chunk.start + chunk.size + padding, groups.back().end)
                             : chunk.start + kTypeSize;
}

awIffTag awIffFile::EnterGroup() {
    const Chunk chunk = PeekChunk();
    if (chunk.tag && !chunk.IsGroup()) reason = awIffReason::kNotAGroup;
    if (!chunk.IsGroup()) return {};
    const std::int64_t end = chunk.hasSize ? chunk.start + chunk.size : groups.back().end;
    groups.push_back({end, chunk.alignment, chunk.kind, chunk.hasSize, chunk.type, chunk.start + kTypeSize});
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
    taken = 0;
    if (current.IsGroup() || current.kind == Kind::kGroupEnd) current = Fail(awIffReason::kEndOfGroup);
    if (current.tag) StepOver(current);
    return current.tag;
}

bool awIffFile::Seek(std::int64_t newPosition) {
    if (groups.empty() || newPosition < groups.back().start || newPosition > groups.back().end) return false;
    position = newPosition;
    return true;
}

void awIffFile::Walk(const Visitor& visit) {
    const std::size_t depth = groups.size();
    while (true) {
        const Chunk next = PeekChunk();
        if (next.IsGroup()) {
            EnterGroup();
            if (!visit(next.type, {})) LeaveGroup();
        } else if (next.tag && next.kind != Kind::kGroupEnd) {
            current = next;
            taken = 0;
            StepOver(next);
            visit(groups.back().type, next.tag);
        } else if (groups.size() > depth) {
            LeaveGroup();
        } else {
            return;
        }
    }
}

std::int64_t awIffFile::Peek(void* bytes, std::int64_t size) {
    const std::int64_t count = std::clamp<std::int64_t>(size, 0, current.size - taken);
    file.Seek(current.start + taken);
    const std::int64_t read = file.Read(bytes, count);
    reason = read < count  ? awIffReason::kReadFailed
             : read < size ? awIffReason::kChunkEnded
                           : awIffReason::kNone;
    return read;
}

std::int64_t awIffFile::Read(void* bytes, std::int64_t size) {
    const std::int64_t count = Peek(bytes, size);
    taken += count;
    return count;
}

bool awIffFile::Unread(std::int64_t size) {
    if (size < 0 || size > taken) return false;
    taken -= size;
    return true;
}

bool awIffFile::TakeNumber(std::int32_t& number) {
    std::int32_t bytes;
    if (Peek(&bytes, sizeof bytes) != sizeof bytes) return false;
    taken += sizeof bytes;
    number = awBigEndian(bytes);
    return true;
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
    taken = 0;
    return current.size == sizeof number && TakeNumber(number);
}

}  // namespace fbxkit
