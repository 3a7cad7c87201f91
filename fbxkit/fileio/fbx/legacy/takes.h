#pragma once

#include <span>

namespace fbxkit {

class FbxLegacyReadEngine;
struct FbxTakeRecord;

/// Makes an animation stack of each take that the records select. The objects must be there and connected.
/// False when a take can't be read; the others are read nevertheless. Leaves out what the import doesn't
/// want.
bool ReadTakes(FbxLegacyReadEngine& engine, std::span<const FbxTakeRecord> records);

}  // namespace fbxkit
