#include "components/cache/iff_writer.h"

#include <limits>

#include "components/cache/big_endian.h"

namespace fbxkit {
namespace {

template <class T>
std::span<const char> BytesOf(const T& value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

}  // namespace

bool awIffWriter::Open(std::string_view path, bool useWideSizes, bool append) {
    Close();
    hasWideSizes = useWideSizes;
    hasFailed = !file.OpenPath(path, append ? kFileAppend : kFileWrite);
    return !hasFailed;
}

bool awIffWriter::Close() {
    while (!open.empty()) End();
    return file.Close() && !hasFailed;
}

void awIffWriter::Write(std::span<const char> data) {
    bytes.insert(bytes.end(), data.begin(), data.end());
}

void awIffWriter::WriteTag(awIffTag tag) {
    Write(BytesOf(awBigEndian(tag.value)));
}

/// Writes a header without its size, which follows at the end.
void awIffWriter::Begin(awIffTag tag) {
    WriteTag(tag);
    bytes.resize(bytes.size() + (hasWideSizes ? 12 : 4));
    open.push_back(bytes.size());
}

void awIffWriter::End() {
    const std::size_t start = open.back();
    const std::size_t size = bytes.size() - start;
    open.pop_back();
    hasFailed |= !hasWideSizes && size > std::numeric_limits<std::int32_t>::max();
    for (std::size_t i = 0; i < GetSizeWidth(); ++i) bytes[start - 1 - i] = static_cast<char>(size >> 8 * i);
    if (!open.empty()) return;
    hasFailed = hasFailed || file.Write(bytes.data(), std::ssize(bytes)) != std::ssize(bytes);
    bytes.clear();
}

void awIffWriter::BeginGroup(awIffTag type, GroupKind kind) {
    constexpr awIffTag kTags[][2] = {{"FOR4", "FOR8"}, {"CAT4", "CAT8"}, {"LIS4", "LIS8"}, {"PRO4", "PRO8"}};
    Begin(kTags[static_cast<std::size_t>(kind)][hasWideSizes]);
    WriteTag(type);
}

void awIffWriter::EndGroup() {
    End();
}

void awIffWriter::BeginChunk(awIffTag tag) {
    Begin(tag);
}

void awIffWriter::EndChunk() {
    const std::size_t size = bytes.size() - open.back(), width = GetSizeWidth();
    End();
    bytes.resize(bytes.size() + (width - size % width) % width);
}

void awIffWriter::WriteChunk(awIffTag tag, std::span<const char> data) {
    BeginChunk(tag);
    Write(data);
    EndChunk();
}

void awIffWriter::WriteNumber(awIffTag tag, std::int32_t number) {
    WriteChunk(tag, BytesOf(awBigEndian(number)));
}

void awIffWriter::WriteText(awIffTag tag, std::string_view text) {
    BeginChunk(tag);
    Write(text);
    Write(std::string_view("", 1));
    EndChunk();
}

}  // namespace fbxkit
