#include "fbxkit/fileio/studio3ds/read_options.h"

#include "fbxkit/fileio/option_switches.h"

namespace fbxkit {
namespace {

#define FBX_OPTION(name) "Import|AdvOptGrp|FileFormat|Max_3ds|" name

constexpr FbxOptionSwitch<Fbx3dsReadOptions> kSwitches[] = {
    {&Fbx3dsReadOptions::meshes, FBX_OPTION("Mesh")},
    {&Fbx3dsReadOptions::materials, FBX_OPTION("Material")},
    {&Fbx3dsReadOptions::textures, FBX_OPTION("Texture")},
    {&Fbx3dsReadOptions::lights, FBX_OPTION("Light")},
    {&Fbx3dsReadOptions::cameras, FBX_OPTION("Camera")},
    {&Fbx3dsReadOptions::ambientLight, FBX_OPTION("AmbientLight")},
    {&Fbx3dsReadOptions::animation, FBX_OPTION("Animation")},
    {&Fbx3dsReadOptions::reduceKeys, FBX_OPTION("Filter")},
    {&Fbx3dsReadOptions::smoothingGroups, FBX_OPTION("Smoothgroup")},
    {&Fbx3dsReadOptions::referenceNode, FBX_OPTION("ReferenceNode")},
    {&Fbx3dsReadOptions::rescaling, FBX_OPTION("Rescaling")},
};

#undef FBX_OPTION

}  // namespace

Fbx3dsReadOptions::Fbx3dsReadOptions(const FbxIOSettings& settings) {
    FbxReadSwitches<Fbx3dsReadOptions>(settings, kSwitches, *this);
}

}  // namespace fbxkit
