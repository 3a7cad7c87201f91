#pragma once

#include <cstdint>

namespace fbxkit {

class FbxFieldStream;

/// What the first bytes of a file tell. A file without an FBX header counts as text of version 1000.
struct FbxFileStart {
    bool hasHeader = false;
    bool isBinary = false;
    bool isBigEndian = false;
    int version = 1000;
    std::int64_t end = 0;  // where the fields begin
};
FbxFileStart FbxReadFileStart(FbxFieldStream& stream);

}  // namespace fbxkit
