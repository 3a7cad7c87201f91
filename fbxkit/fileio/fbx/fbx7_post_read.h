#pragma once

namespace fbxkit {

class FbxDocument;
class FbxV7ReadEngine;

/// Completes a scene that has just been read, and brings what older files state differently up to date.
void FinishScene(FbxV7ReadEngine& engine);

/// The part of it that is about cameras.
void FinishCameras(FbxV7ReadEngine& engine);

/// Members of nested documents are stored as "Document::Name"; takes the names of the documents away.
void StripDocumentPrefixes(FbxDocument& document);

}  // namespace fbxkit
