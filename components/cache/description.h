#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "components/cache/channel.h"

namespace fbxkit {

/// The XML file that says how a channel cache is stored and what is in it.
struct FbxAwCacheXmlDescription {
    enum class CacheType : std::uint8_t { kOneFile, kOneFilePerFrame };

    /// Reads the XML file at the path. False when a part of it is missing or isn't known.
    bool Read(std::string_view path);
    /// Writes the XML file at the path. False when a part of it isn't in the file.
    bool Write(std::string_view path) const;

    CacheType type = CacheType::kOneFilePerFrame;
    FbxUtf8String format = "mcc";  // of the files with samples
    std::int32_t ticksPerFrame = 250;
    FbxUtf8String version;
    struct Range {
        std::int32_t start;
        std::int32_t end;
    };
    std::optional<Range> times;    // in ticks
    Vector<FbxUtf8String> extras;  // what the program that wrote the cache had to say
    Vector<awCacheChannel> channels;
};

}  // namespace fbxkit
