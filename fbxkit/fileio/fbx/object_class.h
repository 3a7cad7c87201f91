#pragma once

#include <string_view>

#include "fbxkit/foundation/fixed_texts.h"
#include "fbxkit/object/class_handle.h"

namespace fbxkit {

class FbxFileTexture;
class FbxKitManager;
class FbxLight;

/// The class that files mean by a type and subtype. For a pair without a class a new one is declared, derived
/// from the parent class.
FbxClassHandle FbxResolveObjectClass(FbxKitManager& manager, std::string_view typeName,
                                     std::string_view subType, FbxClassHandle parentClass);

/// The class of a plug-in that objects of type T get when the manager has such a class. Empty for most types.
template <class T>
constexpr std::string_view kPluginClass = {};
template <>
inline constexpr std::string_view kPluginClass<FbxFileTexture> = kTextureDefinitionClass;
template <>
inline constexpr std::string_view kPluginClass<FbxLight> = kLightDefinitionClass;

}  // namespace fbxkit
