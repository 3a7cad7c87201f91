#include "fbxkit/fileio/collada/restored_name.h"

#include "fbxkit/fileio/clash_codes.h"

namespace fbxkit {

FbxUtf8String FbxColladaRestoreName(std::string_view name) {
    return FbxStripClashCodes(FbxDecodeNameCharacters(name));
}

}  // namespace fbxkit
