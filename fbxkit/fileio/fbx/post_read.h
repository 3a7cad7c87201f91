/// Parts of the work on documents that have just been read; see FbxReadEngine::FinishScene.
#pragma once

namespace fbxkit {

class FbxAnimStack;
class FbxDocument;
class FbxReadEngine;
class FbxScene;
struct FbxTakeRecord;

/// Moves the producer cameras and the camera switcher from the nodes, where files have them, to the camera
/// settings of the scene.
void TakeOverViewers(FbxReadEngine& engine);

/// Makes camera switchers count the cameras of the scene. In files they count those that they name.
void RenumberSwitchedCameras(FbxScene& scene);

/// Shifts all keys and the time span of a take by the offset that the import asks for.
void MoveTake(FbxAnimStack& stack, const FbxTakeRecord& take);

/// Gives layered textures the alphas of their layers, which files before version 7.2 have with each texture.
void MoveTextureAlphas(FbxScene& scene);

/// Sets those angles of lights that have no value of their own from the properties that files before
/// version 7.3 have for them.
void RenameLightAngles(FbxScene& scene);

/// Gives textures the file of their video where theirs is missing, or is a copy under the same name: the
/// video's may have been embedded in the scene file and lie elsewhere now. A texture that has no video, and
/// whose file is missing, gets that of a video of the same path or else the same file name.
void FindFilesOfTextures(FbxDocument& document);

/// Takes the names of nested documents away from their members, which files call "Document::Name".
void StripDocumentPrefixes(FbxDocument& document);

}  // namespace fbxkit
