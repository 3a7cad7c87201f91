#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// One channel of a cache: values that change over time. Times are in ticks, of which a second has 6000.
struct awCacheChannel {
    enum class DataType : std::uint8_t {
        kUnknown,
        kDouble,
        kDoubleArray,
        kDoubleVectorArray,
        kInt32Array,
        kFloatArray,
        kFloatVectorArray,
    };

    FbxUtf8String name;
    FbxUtf8String interpretation;  // what the values mean, such as "positions"
    DataType dataType = DataType::kUnknown;
    bool isRegular = false;  // a sample at the start and then one each `rate` ticks, up to the end
    std::int32_t rate = 0;
    std::int32_t start = 0;
    std::int32_t end = 0;
};

/// The XML file that says how a channel cache is stored and what is in it.
struct FbxAwCacheXmlDescription {
    enum class CacheType : std::uint8_t { kOneFile, kOneFilePerFrame };

    /// Reads the XML file at the path. False when a part of it is missing or isn't known.
    bool Read(std::string_view path);

    CacheType type = CacheType::kOneFilePerFrame;
    FbxUtf8String format = "mcc";  // of the files with samples
    std::int32_t ticksPerFrame = 250;
    Vector<awCacheChannel> channels;
};

}  // namespace fbxkit
