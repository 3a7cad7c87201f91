#pragma once

#include <string_view>

#include "fbxkit/object/class_handle.h"

namespace fbxkit {

class FbxFileTexture;
class FbxKitManager;
class FbxLight;

/// The class that files mean by a type and subtype. A pair that nobody knows gets a class of its own, derived
/// from the given one.
FbxClassHandle FbxResolveObjectClass(FbxKitManager& manager, std::string_view typeName,
                                     std::string_view subType, FbxClassHandle parentClass);

/// A plug-in can have a class of its own for these objects.
template <class T>
constexpr std::string_view kPluginClass = {};
template <>
inline constexpr std::string_view kPluginClass<FbxFileTexture> = "\101\104\123\113TextureDefinition";
template <>
inline constexpr std::string_view kPluginClass<FbxLight> = "\101\104\123\113LightDefinition";

}  // namespace fbxkit
