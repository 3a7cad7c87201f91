#include "fbxkit/fileio/fbx/fields/binary_data.h"

#include <algorithm>

#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/foundation/result_status.h"

namespace fbxkit {

bool DecodeBinaryData(FbxFieldFile& file, FbxResultStatus& status, const FbxBinaryDataSink& sink,
                      bool mayBeShort) {
    const std::int32_t total = file.NextInt();
    if (total < 0) {
        status.SetCodeFormatted(kStatusFailure, "Error decoding binary data chunk. Cannot write data.");
        return false;
    }
    const FbxFieldBlock block(file);
    if (!block) return false;

    auto missing = static_cast<std::size_t>(total);
    const bool isRead = file.ForEachField("BinaryData", [&] {
        while (missing > 0 && file.RemainingValueCount() > 0) {
            const std::span<const std::byte> chunk = file.NextBlob();
            const std::span<const std::byte> piece = chunk.first(std::min(chunk.size(), missing));
            if (piece.empty() || !sink(piece)) return false;
            missing -= piece.size();
        }
        return true;
    });
    const bool isDecoded = isRead && (missing == 0 || mayBeShort);
    if (!isDecoded) {
        status.SetCodeFormatted(kStatusFailure,
                                "Error decoding binary data chunk. The file may be corrupted.");
    }
    return isDecoded;
}

}  // namespace fbxkit
