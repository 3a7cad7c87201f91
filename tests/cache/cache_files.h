#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// Writes the files of caches:
///
///     folder.Write("body.mc", Header() + Group("MYCH", {Number("TIME", 250), Text("CHNM", "points")}));
namespace fbxkit::test {

template <class T>
std::string BigEndian(T number) {
    std::string bytes;
    for (int shift = 8 * (sizeof number - 1); shift >= 0; shift -= 8)
        bytes += static_cast<char>(static_cast<std::uint64_t>(number) >> shift);
    return bytes;
}

/// Files with 32-bit sizes, or with 64-bit sizes.
struct IffWriter {
    bool isWide = false;

    std::string ChunkHeader(const std::string& tag, std::int64_t size) const {
        return isWide ? tag + BigEndian(0) + BigEndian(size)
                      : tag + BigEndian(static_cast<std::int32_t>(size));
    }
    std::string Chunk(const std::string& tag, const std::string& data) const {
        const std::size_t alignment = isWide ? 8 : 4;
        const std::size_t padding = (alignment - data.size() % alignment) % alignment;
        return ChunkHeader(tag, std::ssize(data)) + data + std::string(padding, '\0');
    }
    std::string Number(const std::string& tag, std::int32_t number) const {
        return Chunk(tag, BigEndian(number));
    }
    std::string Text(const std::string& tag, const std::string& text) const {
        return Chunk(tag, text + '\0');
    }
    std::string Group(const std::string& type, const std::string& chunks) const {
        return ChunkHeader(isWide ? "FOR8" : "FOR4", std::ssize(type + chunks)) + type + chunks;
    }

    // Of channel caches.

    std::string Header() const {
        return Group("CACH", Text("VRSN", "0.1") + Number("STIM", 0) + Number("ETIM", 1));
    }
    std::string Sample(const std::string& channel) const {
        return Text("CHNM", channel) + Number("SIZE", 1) + Chunk("FVCA", std::string(12, 'x'));
    }
};

inline std::string Channel(const std::string& name, const std::string& interpretation,
                           const std::string& sampling = "Irregular", int end = 1000) {
    return "<channel ChannelName=\"" + name + "\" ChannelInterpretation=\"" + interpretation +
           "\" SamplingType=\"" + sampling + "\" ChannelType=\"FloatVectorArray\" SamplingRate=\"250\"" +
           " StartTime=\"0\" EndTime=\"" + std::to_string(end) + "\"/>";
}
inline std::string Description(const std::string& type, const std::string& channels,
                               const std::string& format = "mcc") {
    return "<?xml version=\"1.0\"?>\n<Vorarevi_Cache_File>\n<cacheType Type=\"" + type + "\" Format=\"" +
           format + "\"/>\n<time Range=\"0-1000\"/>\n<Channels>" + channels +
           "</Channels>\n</Vorarevi_Cache_File>";
}

}  // namespace fbxkit::test
