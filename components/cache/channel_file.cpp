#include "components/cache/channel_file.h"

#include <span>

#include "components/cache/big_endian.h"

namespace fbxkit {
namespace {

using DataType = awCacheChannel::DataType;

/// How files store the samples of a type.
struct SampleFormat {
    DataType type;
    awIffTag tag;
    std::size_t numbers;  // of one value
    std::size_t kind;     // of its numbers, an index of awCacheValues
};
constexpr SampleFormat kFormats[] = {
    {DataType::kDoubleArray, "DBLA", 1, 0},      {DataType::kDoubleVectorArray, "DVCA", 3, 0},
    {DataType::kInt32Array, "INTA", 1, 1},       {DataType::kFloatArray, "FBCA", 1, 2},
    {DataType::kFloatVectorArray, "FVCA", 3, 2},
};

const SampleFormat* FindFormat(DataType type) {
    const auto* const found = std::ranges::find(kFormats, type, &SampleFormat::type);
    return found == std::end(kFormats) ? nullptr : found;
}

awCacheValues MakeValues(const SampleFormat& format) {
    if (format.kind == 0) return Vector<double>();
    if (format.kind == 1) return Vector<std::int32_t>();
    return Vector<float>();
}

}  // namespace

// Reading

bool awCacheFileIffIO::Open(std::string_view path) {
    firstTimeGroup = 0;
    if (!file.Open(path) || file.EnterGroup() != "CACH") return false;
    header.version = file.NextChunk() == "VRSN" ? file.ReadText() : FbxUtf8String();
    if (file.NextChunk() != "STIM" || !file.ReadNumber(header.start)) return false;
    if (file.NextChunk() != "ETIM" || !file.ReadNumber(header.end)) return false;
    file.LeaveGroup();
    firstTimeGroup = file.GetPosition();
    return true;
}

bool awCacheFileIffIO::FindNextTimeGroup() {
    awIffTag type;
    do {
        file.LeaveGroup();
        type = file.EnterGroup();
    } while (type && type != "MYCH");
    return type == "MYCH";
}

bool awCacheFileIffIO::FindTimeGroup(std::int32_t time) {
    // Most callers go on in time, so the group is looked for from here first.
    for (const bool isFromStart : {false, true}) {
        if (isFromStart) {
            file.LeaveGroup();
            file.Seek(firstTimeGroup);
        }
        std::int32_t found;
        while (FindNextTimeGroup()) {
            if (ReadTime(found) && found == time) return true;
        }
    }
    return false;
}

bool awCacheFileIffIO::ReadTime(std::int32_t& time) {
    return file.NextChunk() == "TIME" && file.ReadNumber(time);
}

bool awCacheFileIffIO::ReadChannelName(FbxUtf8String& name) {
    awIffTag tag;
    do {
        tag = file.NextChunk();
    } while (tag && tag != "CHNM");
    if (tag) name = file.ReadText();
    return static_cast<bool>(tag);
}

bool awCacheFileIffIO::FindChannel(std::string_view name) {
    FbxUtf8String found;
    while (ReadChannelName(found)) {
        if (found == name) return true;
    }
    return false;
}

bool awCacheFileIffIO::ReadValues(DataType type, awCacheValues& values) {
    const SampleFormat* const format = FindFormat(type);
    std::int32_t count = 0;
    if (!format || file.NextChunk() != "SIZE" || !file.ReadNumber(count)) return false;
    if (file.NextChunk() != format->tag) return false;
    awCacheValues read = MakeValues(*format);
    const bool isRead = std::visit(
        [&](auto& numbers) {
            const std::size_t length = static_cast<std::uint32_t>(count) * format->numbers;
            const auto size = static_cast<std::int64_t>(length * sizeof numbers[0]);
            if (file.GetSize() != size) return false;
            numbers.resize(length);
            if (file.Read(numbers.data(), size) != size) return false;
            awSwapBigEndian(std::span(numbers));
            return true;
        },
        read);
    if (isRead) values = std::move(read);
    return isRead;
}

// Writing

bool awCacheFileWriter::Open(std::string_view path, std::string_view format,
                             const awCacheFileHeader& header) {
    if (!file.Open(path, format == "mcx")) return false;
    file.BeginGroup("CACH");
    file.WriteText("VRSN", header.version);
    file.WriteNumber("STIM", header.start);
    file.WriteNumber("ETIM", header.end);
    file.EndGroup();
    return true;
}

bool awCacheFileWriter::OpenToAppend(std::string_view path) {
    awCacheFileIffIO written;
    return written.Open(path) && file.Open(path, written.HasWideSizes(), true);
}

bool awCacheFileWriter::WriteValues(std::string_view channel, DataType type, const awCacheValues& values) {
    const SampleFormat* const format = FindFormat(type);
    if (!format || values.index() != format->kind) return false;
    std::visit(
        [&](auto numbers) {
            const std::size_t count = numbers.size() / format->numbers;
            file.WriteText("CHNM", channel);
            file.WriteNumber("SIZE", static_cast<std::int32_t>(count));
            numbers.resize(count * format->numbers);
            awSwapBigEndian(std::span(numbers));
            file.WriteChunk(format->tag, {reinterpret_cast<const char*>(numbers.data()),
                                          numbers.size() * sizeof numbers[0]});
        },
        values);
    return true;
}

}  // namespace fbxkit
