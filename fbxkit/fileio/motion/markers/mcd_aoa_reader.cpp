#include "fbxkit/fileio/motion/markers/mcd_aoa_reader.h"

#include "fbxkit/fileio/motion/options.h"
#include "fbxkit/manager/io_settings.h"

namespace fbxkit {

void FbxMcdAoaReader::PrepareReadOptions() {
    FbxOpticalMarkerReader::PrepareReadOptions();
    GetSettings().WriteBool(motion_options::kZeroAsOccluded, true);
}

}  // namespace fbxkit
