/// The plain fields of models and node attributes, as old as the format. All functions read them from the
/// current block. Properties say the same in later files and overrule the fields, so read them afterwards.
#pragma once

#include <string_view>

namespace fbxkit {

class FbxCamera;
class FbxCameraStereo;
class FbxCameraSwitcher;
class FbxFieldFile;
class FbxMarker;
class FbxNode;
class FbxNull;
class FbxReadEngine;
class FbxSkeleton;

/// Reads how a node is shown and aimed.
void ReadModelFields(FbxFieldFile& file, FbxNode& node);

void ReadNullFields(FbxFieldFile& file, FbxNull& null);
void ReadCameraFields(FbxFieldFile& file, FbxCamera& camera);
/// Reads only where a camera is and where it looks.
void ReadCameraPlace(FbxFieldFile& file, const FbxCamera& camera);
void ReadCameraSwitcherFields(FbxFieldFile& file, FbxCameraSwitcher& switcher);
/// Reads a marker. The subtype, such as "IKEffector", tells its type.
void ReadMarkerFields(FbxFieldFile& file, FbxMarker& marker, std::string_view subType);
/// Reads a skeleton. The subtype, such as "LimbNode", tells its type.
void ReadSkeletonFields(FbxFieldFile& file, FbxSkeleton& skeleton, std::string_view subType);

/// Writes the file that is embedded with a stereo camera into the media folder, and gives the camera its
/// path. The properties of the camera must have been read, since they name the file.
void ExtractStereoFile(FbxReadEngine& engine, FbxCameraStereo& camera);

}  // namespace fbxkit
