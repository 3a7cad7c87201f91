#pragma once

#include <cstdint>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/stream.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

/// A second base for classes of objects whose bulk content can be written to a file and read back.
/// FbxObject::ContentClear frees the content once it is written.
class FbxStoredContent {
public:
    /// Writes the content to the stream. False when that failed.
    virtual bool ContentWriteTo(FbxStreamBase& stream) const = 0;
    /// Reads the content back from the stream. False when that failed.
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
    /// Writes the object's content to the file. False for a class without stored content.
    bool UnloadContent(FbxObject& object) override;
    /// Reads the object's content back. False for a class without stored content.
    bool LoadContent(FbxObject& object) override;
    /// Forgets all content.
    void Reset();

private:
    FbxStdioStream stream;
    HashMap<std::int64_t, std::int64_t> places;  // by the ids of the objects
};

}  // namespace fbxkit
