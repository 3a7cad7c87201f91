#include "fbxkit/object/quiet_end.h"

#include <new>

#include "fbxkit/object/object.h"

namespace fbxkit {

void FbxDestroyQuietly(FbxObject* object) noexcept {
    try {
        if (object) object->Destroy();
    } catch (const std::bad_alloc&) {
        // Nobody is left to be told.
    }
}

}  // namespace fbxkit
