#pragma once

namespace fbxkit {

class FbxV7ReadEngine;

/// Reads the "Documents" section: names the document that is being read, and makes those within it. False for
/// a damaged section.
bool ReadDocuments(FbxV7ReadEngine& engine);

}  // namespace fbxkit
