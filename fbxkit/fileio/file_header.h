/// What an FBX file says of itself before its content.
#pragma once

#include <cstdint>

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxFieldFile;

/// The camera resolution that the file was made for.
struct FbxHeaderExtras {
    bool isValid = false;
    FbxUtf8String cameraName;
    FbxUtf8String resolutionMode;
    double width = 0;
    double height = 0;

    void Reset() { *this = {}; }
};

/// Filled while a file opens. A reader that wants more of the header derives from
/// it and reads the rest in OnHeaderExtension.
class FbxFileHeaderRecord {
public:
    FbxHeaderExtras extras;
    std::int32_t fileVersion = 0;
    bool hasTimeStamp = false;
    FbxTimeStampFields timeStamp;
    FbxUtf8String creator;
    bool flagIOPlugin = false;
    bool flagPLE = false;

    virtual ~FbxFileHeaderRecord() = default;
    virtual void Reset() { *this = FbxFileHeaderRecord(); }

    /// Called with the header extension as the current block. False refuses the file.
    virtual bool OnHeaderExtension(FbxFieldFile&) { return true; }
};

/// 7400 into 7, 4 and 0.
struct FbxFileVersionParts {
    int major;
    int minor;
    int revision;
};
constexpr FbxFileVersionParts FbxSplitFileVersion(int version) {
    return {version / 1000, version % 1000 / 100, version % 100};
}

}  // namespace fbxkit
