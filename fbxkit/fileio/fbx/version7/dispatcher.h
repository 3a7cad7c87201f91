#pragma once

namespace fbxkit {

class FbxV7ReadEngine;
struct FbxV7ObjectEntry;

/// Turns an entry of the "Objects" section, whose block is the current one, into an object. Entries that the
/// import doesn't want make none; those of unknown types make objects with nothing but their properties.
void ReadObject(FbxV7ReadEngine& engine, const FbxV7ObjectEntry& entry);

}  // namespace fbxkit
