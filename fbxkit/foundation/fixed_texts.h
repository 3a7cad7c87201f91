/// Texts that the FBX format fixes. They are written in octal escapes because they are data that is compared
/// byte by byte and not names of this library: renaming and spell checking must pass them by.
#pragma once

namespace fbxkit {

/// The first bytes of a binary FBX file, without the zero byte that ends them.
inline constexpr char kBinaryFileMagic[] = "\113\141\171\144\141\162\141 FBX Binary  ";
/// What the first line of old text files has in place of "FBX". Their version numbers count differently.
inline constexpr char kOldFileProduct[] = "\106\151\154\155\142\157\170";

// Classes that a plug-in can have for objects of these kinds. They go before the library's own.
inline constexpr char kTextureDefinitionClass[] = "\101\104\123\113TextureDefinition";
inline constexpr char kLightDefinitionClass[] = "\101\104\123\113LightDefinition";
inline constexpr char kMaterialDefinitionClass[] = "\101\104\123\113SurfaceMaterialDefinition";
inline constexpr char kGeometryDefinitionClass[] = "\101\104\123\113ProceduralGeometryDefinition";
inline constexpr char kEnvironmentDefinitionClass[] = "\101\104\123\113EnvironmentDefinition";
inline constexpr char kSwatchDefinitionClass[] = "\101\104\123\113SwatchSceneDefinition";

/// The property by which a material refers to an asset outside of the file.
inline constexpr char kAssetReferenceProperty[] = "\101\104\123\113AssetReferenceID";

}  // namespace fbxkit
