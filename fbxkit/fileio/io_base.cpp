#include "fbxkit/fileio/io_base.h"

namespace fbxkit {

bool FbxIOBase::Initialize(std::string_view path, int, FbxIOSettings*) {
    fileName = path;
    status.Clear();
    return true;
}

void FbxIOBase::Construct(FbxObject* prototype) {
    FbxObject::Construct(prototype);
    SetObjectFlags(kSavable, false);
}

}  // namespace fbxkit
