#include "fbxkit/fileio/fbx/fields/arrays_ahead.h"

#include <optional>

#include "fbxkit/foundation/parallel.h"

namespace fbxkit {

void FbxArraysAhead::Read() {
    std::size_t bytes = 0;
    for (const Entry& entry : entries) bytes += static_cast<std::size_t>(entry.array.GetUnpackedSize());
    FbxShareWork(entries.size(), bytes, [&](FbxSharedNumbers& numbers) {
        FbxInflater inflater;
        while (const std::optional<std::size_t> i = numbers.Take()) entries[*i].read(entries[*i], inflater);
    });
}

void FbxArraysAhead::Clear() {
    entries = {};
    positions.clear();
}

}  // namespace fbxkit
