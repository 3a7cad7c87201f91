#pragma once

#include "fbxkit/foundation/result_status.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxIOSettings;

/// What importers are: an object with a file and the status of what was last done with it. It isn't part of
/// what a scene saves. A host that writes files makes one as the owner of its writers
/// (FbxFormatRegistry::CreateWriter).
class FbxIOBase : public FbxObject {
    FBX_OBJECT_CLASS(FbxIOBase, FbxObject)

public:
    /// Takes the file name and clears the status. Format and settings are for derived
    /// classes, as is a false answer.
    virtual bool Initialize(std::string_view path, int format = -1, FbxIOSettings* settings = nullptr);
    virtual FbxUtf8String GetFileName() const { return fileName; }

    FbxResultStatus& GetStatus() { return status; }
    const FbxResultStatus& GetStatus() const { return status; }

protected:
    void Construct(FbxObject* prototype) override;

private:
    FbxResultStatus status;
    FbxUtf8String fileName;
};

}  // namespace fbxkit
