#pragma once

#include <cstdint>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/object/object_name.h"

namespace fbxkit {

/// Tells objects apart that a file gives the same name: the first one keeps it, the next ones get 1, 2, ...
/// behind it. A name made so can still meet the same one from the file.
class FbxNameUniquifier {
public:
    /// Changes the name if it was there before. Answers whether it did.
    bool MakeUnique(FbxObjectName& name);
    void Clear() { counts.clear(); }

private:
    HashMap<FbxUtf8String, std::int32_t> counts;
};

}  // namespace fbxkit
