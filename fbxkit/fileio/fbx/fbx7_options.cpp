#include "fbxkit/fileio/fbx/fbx7_options.h"

#include "fbxkit/fileio/option_switches.h"

namespace fbxkit {
namespace {

#define FBX_OPTION(name) "Import|AdvOptGrp|FileFormat|Fbx|" name

constexpr FbxOptionSwitch<FbxV7ReadOptions> kSwitches[] = {
    {&FbxV7ReadOptions::materials, FBX_OPTION("Material")},
    {&FbxV7ReadOptions::textures, FBX_OPTION("Texture")},
    {&FbxV7ReadOptions::animation, FBX_OPTION("Animation")},
    {&FbxV7ReadOptions::audio, FBX_OPTION("Audio")},
    {&FbxV7ReadOptions::shapes, FBX_OPTION("Shape")},
    {&FbxV7ReadOptions::links, FBX_OPTION("Link")},
    {&FbxV7ReadOptions::constraints, FBX_OPTION("Constraint")},
    {&FbxV7ReadOptions::normals, FBX_OPTION("LayerElementNormal")},
    {&FbxV7ReadOptions::binormals, FBX_OPTION("LayerElementBinormal")},
    {&FbxV7ReadOptions::tangents, FBX_OPTION("LayerElementTangent")},
    {&FbxV7ReadOptions::vertexColors, FBX_OPTION("LayerElementVertexColor")},
    {&FbxV7ReadOptions::polygonGroups, FBX_OPTION("LayerElementPolygroup")},
    {&FbxV7ReadOptions::smoothing, FBX_OPTION("LayerElementSmoothing")},
    {&FbxV7ReadOptions::userData, FBX_OPTION("LayerElementUserData")},
    {&FbxV7ReadOptions::visibility, FBX_OPTION("LayerElementVisibility")},
    {&FbxV7ReadOptions::edgeCreases, FBX_OPTION("LayerElementEdgeCrease")},
    {&FbxV7ReadOptions::vertexCreases, FBX_OPTION("LayerElementVertexCrease")},
    {&FbxV7ReadOptions::holes, FBX_OPTION("LayerElementHole")},
    {&FbxV7ReadOptions::keepProducerCameraSources, FBX_OPTION("KeepProducerCamSrcObj")},
    {&FbxV7ReadOptions::extractEmbeddedData, FBX_OPTION("ExtractEmbeddedData")},
};

}  // namespace

FbxV7ReadOptions::FbxV7ReadOptions(const FbxIOSettings& settings)
    : isStrict(!settings.ReadBool(FBX_OPTION("RelaxedFbxCheck"), false)),
      extractFolder(settings.ReadString("Import|IncludeGrp|EmbedTexture|ExtractFolder", "")),
      password(settings.ReadString(FBX_OPTION("Password"), "")) {
    FbxReadSwitches<FbxV7ReadOptions>(settings, kSwitches, *this);
}

#undef FBX_OPTION

}  // namespace fbxkit
