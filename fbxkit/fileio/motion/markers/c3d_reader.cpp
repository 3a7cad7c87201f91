#include "fbxkit/fileio/motion/markers/c3d_reader.h"

#include "fbxkit/fileio/motion/motion_options.h"
#include "fbxkit/manager/io_settings.h"

namespace fbxkit {

bool FbxC3dReader::PrepareReadOptions() {
    if (!FbxOpticalMarkerReader::PrepareReadOptions()) return false;
    FbxIOSettings& settings = GetSettings();
    settings.WriteBool(kMotionActorPrefixOption, true);
    settings.WriteInt(kMotionUpAxisOption, 3);
    settings.GetImportMotionInfo().TellStart(settings.ReadTime(kMotionStartOption, {}) +
                                             c3dFile.ReadTimeCode());
    return true;
}

}  // namespace fbxkit
