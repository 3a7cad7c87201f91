#include "fbxkit/fileio/motion/markers/c3d_reader.h"

#include "fbxkit/fileio/motion/options.h"
#include "fbxkit/manager/io_settings.h"

namespace fbxkit {

void FbxC3dReader::PrepareReadOptions() {
    FbxOpticalMarkerReader::PrepareReadOptions();
    FbxIOSettings& settings = GetSettings();
    settings.WriteBool(motion_options::kActorPrefix, true);
    settings.WriteInt(motion_options::kUpAxis, 3);
    settings.GetImportMotionInfo().TellStart(settings.ReadTime(motion_options::kStart, {}) +
                                             c3dFile.ReadTimeCode());
}

}  // namespace fbxkit
