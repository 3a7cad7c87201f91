#pragma once

#include <string_view>

#include "fbxkit/object/class_handle.h"

namespace fbxkit {

class FbxKitManager;

/// The class that files mean by a type and subtype. A pair that nobody knows gets a class of its own, derived
/// from the given one.
FbxClassHandle FbxResolveObjectClass(FbxKitManager& manager, std::string_view typeName,
                                     std::string_view subType, FbxClassHandle parentClass);

}  // namespace fbxkit
