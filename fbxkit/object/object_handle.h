#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// Names an object and is null once the object has ended, for lists that outlive their objects:
///
///     FbxObjectHandle shown = material;
///     material->Destroy();
///     if (!shown) ChooseAnother();
///
/// A handle is a plain word, which holds for as long as the context of its object.
class FbxObjectHandle {
public:
    constexpr FbxObjectHandle() = default;
    FbxObjectHandle(FbxObject* object) : place(object ? &object->GetPlace() : nullptr) {}

    operator FbxObject*() const { return place ? *place : nullptr; }
    FbxObject* operator->() const { return *this; }

private:
    FbxObject* const* place = nullptr;
};

}  // namespace fbxkit
