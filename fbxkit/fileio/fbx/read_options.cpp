#include "fbxkit/fileio/fbx/read_options.h"

#include "fbxkit/fileio/option_switches.h"

namespace fbxkit {
namespace {

#define FBX_OPTION(name) "Import|AdvOptGrp|FileFormat|Fbx|" name

constexpr FbxOptionSwitch<FbxReadOptions> kSwitches[] = {
    {&FbxReadOptions::materials, FBX_OPTION("Material")},
    {&FbxReadOptions::textures, FBX_OPTION("Texture")},
    {&FbxReadOptions::animation, FBX_OPTION("Animation")},
    {&FbxReadOptions::audio, FBX_OPTION("Audio")},
    {&FbxReadOptions::shapes, FBX_OPTION("Shape")},
    {&FbxReadOptions::links, FBX_OPTION("Link")},
    {&FbxReadOptions::constraints, FBX_OPTION("Constraint")},
    {&FbxReadOptions::characters, FBX_OPTION("Character")},
    {&FbxReadOptions::pivots, FBX_OPTION("Pivot")},
    {&FbxReadOptions::gobos, FBX_OPTION("Gobo")},
    {&FbxReadOptions::globalSettings, FBX_OPTION("Global_Settings")},
    {&FbxReadOptions::normals, FBX_OPTION("LayerElementNormal")},
    {&FbxReadOptions::binormals, FBX_OPTION("LayerElementBinormal")},
    {&FbxReadOptions::tangents, FBX_OPTION("LayerElementTangent")},
    {&FbxReadOptions::vertexColors, FBX_OPTION("LayerElementVertexColor")},
    {&FbxReadOptions::polygonGroups, FBX_OPTION("LayerElementPolygroup")},
    {&FbxReadOptions::smoothing, FBX_OPTION("LayerElementSmoothing")},
    {&FbxReadOptions::userData, FBX_OPTION("LayerElementUserData")},
    {&FbxReadOptions::visibility, FBX_OPTION("LayerElementVisibility")},
    {&FbxReadOptions::edgeCreases, FBX_OPTION("LayerElementEdgeCrease")},
    {&FbxReadOptions::vertexCreases, FBX_OPTION("LayerElementVertexCrease")},
    {&FbxReadOptions::holes, FBX_OPTION("LayerElementHole")},
    {&FbxReadOptions::keepProducerCameraSources, FBX_OPTION("KeepProducerCamSrcObj")},
    {&FbxReadOptions::extractEmbeddedData, FBX_OPTION("ExtractEmbeddedData")},
};

}  // namespace

FbxReadOptions::FbxReadOptions(const FbxIOSettings& settings)
    : isStrict(!settings.ReadBool(FBX_OPTION("RelaxedFbxCheck"), false)),
      extractFolder(settings.ReadString("Import|IncludeGrp|EmbedTexture|ExtractFolder", "")),
      password(settings.ReadString(FBX_OPTION("Password"), "")) {
    FbxReadSwitches<FbxReadOptions>(settings, kSwitches, *this);
}

#undef FBX_OPTION

}  // namespace fbxkit
