// Node attributes other than geometry: cameras, skeletons and so on.

#include "fbxkit/attributes/camera_stereo.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/attributes/null.h"
#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/fileio/fbx/objects/model_fields.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/fileio/fbx/version7/object_readers.h"

namespace fbxkit {

bool ReadNull(FbxV7ReadEngine& engine, FbxNull& null) {
    ReadNullFields(engine.file, null);
    engine.ReadObjectProperties(null);
    return true;
}

bool ReadCamera(FbxV7ReadEngine& engine, FbxCamera& camera) {
    ReadCameraFields(engine.file, camera);
    engine.ReadObjectProperties(camera);
    return true;
}

bool ReadCameraStereo(FbxV7ReadEngine& engine, FbxCameraStereo& camera) {
    engine.ReadObjectProperties(camera);
    ExtractStereoFile(engine, camera);
    return true;
}

bool ReadCameraSwitcher(FbxV7ReadEngine& engine, FbxCameraSwitcher& switcher) {
    ReadCameraSwitcherFields(engine.file, switcher);
    engine.ReadObjectProperties(switcher);
    return true;
}

bool ReadMarker(FbxV7ReadEngine& engine, FbxMarker& marker, const FbxV7ObjectEntry& entry) {
    ReadMarkerFields(engine.file, marker, entry.subType);
    engine.ReadObjectProperties(marker);
    return true;
}

bool ReadSkeleton(FbxV7ReadEngine& engine, FbxSkeleton& skeleton, const FbxV7ObjectEntry& entry) {
    ReadSkeletonFields(engine.file, skeleton, entry.subType);
    engine.ReadObjectProperties(skeleton);
    return true;
}

}  // namespace fbxkit
