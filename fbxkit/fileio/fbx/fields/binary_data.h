#pragma once

#include <cstddef>
#include <functional>
#include <span>

namespace fbxkit {

class FbxFieldFile;
class FbxResultStatus;

/// Called with each piece of binary data in turn. False ends the reading as a failure.
using FbxBinaryDataSink = std::function<bool(std::span<const std::byte> piece)>;

/// Reads bytes that a file stores in pieces: the next value of the open field is their number, and the block
/// of the field has the pieces. Never more bytes than that number reach the sink, and fewer only if that is
/// allowed. False for damaged data, with the reason in the status.
bool DecodeBinaryData(FbxFieldFile& file, FbxResultStatus& status, const FbxBinaryDataSink& sink,
                      bool mayBeShort = false);

}  // namespace fbxkit
