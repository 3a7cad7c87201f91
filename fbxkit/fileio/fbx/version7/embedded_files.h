#pragma once

namespace fbxkit {

class FbxV7ReadEngine;

/// Writes the files in the "Embedding" section into the media folder, and changes the properties that name
/// them. False, with a message, when a file can't be written or an earlier part of the read has failed.
bool ReadEmbeddedFiles(FbxV7ReadEngine& engine);

}  // namespace fbxkit
