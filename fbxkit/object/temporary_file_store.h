#pragma once

#include <cstdint>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/stream.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

/// What a class of objects derives from as well, to have bulk content that a file can hold for it.
/// FbxObject::ContentClear lets go of the content once it is written.
class FbxStoredContent {
public:
    /// Both answer whether they succeeded.
    virtual bool ContentWriteTo(FbxStreamBase& stream) const = 0;
    virtual bool ContentReadFrom(FbxStreamBase& stream) = 0;

protected:
    ~FbxStoredContent() = default;
};

/// Keeps the content of objects in a temporary file, which goes with the store:
///
///     document.SetOffloadPeripheral(&store);
///     document.OffloadMembers();
class FbxTempFileObjectStore final : public FbxContentStore {
public:
    /// Both refuse objects without stored content.
    bool UnloadContent(FbxObject& object) override;
    bool LoadContent(FbxObject& object) override;
    /// Forgets all content.
    void Reset();

private:
    FbxStdioStream stream;
    HashMap<std::int64_t, std::int64_t> places;  // by the ids of the objects
};

}  // namespace fbxkit
