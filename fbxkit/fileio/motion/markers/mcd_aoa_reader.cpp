#include "fbxkit/fileio/motion/markers/mcd_aoa_reader.h"

#include "fbxkit/fileio/motion/motion_options.h"
#include "fbxkit/manager/io_settings.h"

namespace fbxkit {

bool FbxMcdAoaReader::PrepareReadOptions() {
    if (!FbxOpticalMarkerReader::PrepareReadOptions()) return false;
    GetSettings().WriteBool(kMotionZeroAsOccludedOption, true);
    return true;
}

}  // namespace fbxkit
