#pragma once

#include <span>

namespace fbxkit {

class FbxLegacyReadEngine;
struct FbxTakeRecord;

/// Makes an animation stack of each take of an FBX 5 or 6 file that the import wants. The objects are there
/// and connected by now. False when a take can't be read; the others are read nevertheless.
bool ReadTakes(FbxLegacyReadEngine& engine, std::span<const FbxTakeRecord> records);

}  // namespace fbxkit
