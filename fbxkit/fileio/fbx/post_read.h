/// Parts of the work on documents that have just been read; see FbxReadEngine::FinishScene.
#pragma once

namespace fbxkit {

class FbxDocument;
class FbxReadEngine;
class FbxScene;

/// Files have the producer cameras and the camera switcher as nodes. The scene keeps them with its camera
/// settings.
void TakeOverViewers(FbxReadEngine& engine);

/// Camera switchers count the cameras that they name; from here on they count those of the scene.
void RenumberSwitchedCameras(FbxScene& scene);

/// Before version 7.2 each texture said how much of it shows.
void MoveTextureAlphas(FbxScene& scene);

/// Before version 7.3 the angles of lights had other names. `isNewer` when these count more than what a light
/// has by now.
void RenameLightAngles(FbxScene& scene, bool isNewer);

/// Members of nested documents are stored as "Document::Name"; takes the names of the documents away.
void StripDocumentPrefixes(FbxDocument& document);

}  // namespace fbxkit
