/// The plain fields of models and node attributes. They are as old as the format; properties that are read
/// after them overrule them.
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

/// How the node is shown and aimed.
void ReadModelFields(FbxFieldFile& file, FbxNode& node);

void ReadNullFields(FbxFieldFile& file, FbxNull& null);
void ReadCameraFields(FbxFieldFile& file, FbxCamera& camera);
/// The part of them that says where the camera is and looks.
void ReadCameraPlace(FbxFieldFile& file, const FbxCamera& camera);
void ReadCameraSwitcherFields(FbxFieldFile& file, FbxCameraSwitcher& switcher);
/// The subtype tells what markers and skeletons are.
void ReadMarkerFields(FbxFieldFile& file, FbxMarker& marker, std::string_view subType);
void ReadSkeletonFields(FbxFieldFile& file, FbxSkeleton& skeleton, std::string_view subType);

/// The file that comes with a stereo camera. Its names are properties, so these must be known.
void ExtractStereoFile(FbxReadEngine& engine, FbxCameraStereo& camera);

}  // namespace fbxkit
