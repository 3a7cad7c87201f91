#pragma once

namespace fbxkit {

class FbxLegacyReadEngine;
struct FbxLegacyObjectEntry;

/// Turns an entry of the "Objects" section, whose block is the current one, into an object. Those of unknown
/// types make objects with nothing but their properties.
void ReadObject(FbxLegacyReadEngine& engine, const FbxLegacyObjectEntry& entry);

}  // namespace fbxkit
