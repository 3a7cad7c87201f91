#pragma once

#include <cstdint>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// What a file says about one of its takes, that is, of its named animations.
struct FbxTakeRecord {
    FbxUtf8String name;
    FbxUtf8String importName;
    FbxUtf8String comments;
    bool isSelected = true;
    FbxTimeRange localTimeSpan;
    FbxTimeRange referenceTimeSpan;

    FbxTimeValue importOffset;
    enum class OffsetMode : std::int32_t { kRelative = 0, kAbsolute = 1 };
    OffsetMode importOffsetMode = OffsetMode::kAbsolute;

    struct Layer {
        FbxUtf8String name;
        std::int32_t id = 0;
    };
    Vector<Layer> layers;
    std::int32_t currentLayer = -1;
};

}  // namespace fbxkit
