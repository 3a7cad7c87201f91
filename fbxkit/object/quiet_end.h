#pragma once

namespace fbxkit {

class FbxObject;

/// Destroys an object, or null, in destructors, which must not throw. When memory runs out the object stays
/// with its manager and ends with it.
void FbxDestroyQuietly(FbxObject* object) noexcept;

}  // namespace fbxkit
