#pragma once

namespace fbxkit {

class FbxV7ReadEngine;

/// Writes the files in the "Embedding" section into the media folder, and changes the properties that name
/// them. A file that can't be written is left out, with a message in the status.
void ReadEmbeddedFiles(FbxV7ReadEngine& engine);

}  // namespace fbxkit
