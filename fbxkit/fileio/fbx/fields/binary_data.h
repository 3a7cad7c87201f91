#pragma once

#include <cstddef>
#include <functional>
#include <span>

namespace fbxkit {

class FbxFieldFile;
class FbxResultStatus;

/// Takes the next piece. False ends the reading as a failure.
using FbxBinaryDataSink = std::function<bool(std::span<const std::byte> piece)>;

/// Reads bytes that a file stores in pieces: their number is the next value of the open field, the pieces are
/// in its block. Never more than that number reach the sink. False, with a message, for damaged data.
bool DecodeBinaryData(FbxFieldFile& file, FbxResultStatus& status, const FbxBinaryDataSink& sink);

}  // namespace fbxkit
