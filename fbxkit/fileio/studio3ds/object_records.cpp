#include "fbxkit/fileio/studio3ds/object_records.h"

#include <algorithm>

namespace fbxkit {
namespace {

using enum Fbx3dsTag;

// Tables of what chunks with a single value fill

template <class Record, class Value>
struct Field {
    Fbx3dsTag tag;
    Value Record::*member;
};
/// Answers the value that a chunk fills; null for none of the table.
template <class Record, class Value, std::size_t count>
Value* FindValue(const Field<Record, Value> (&fields)[count], Fbx3dsTag tag, Record& record) {
    const auto found = std::ranges::find(fields, tag, &Field<Record, Value>::tag);
    return found == std::end(fields) ? nullptr : &(record.*found->member);
}
/// Reads a chunk if it is one of the table. One that sets a switch has no content.
template <class Record, class Value, std::size_t count>
bool ReadField(const Field<Record, Value> (&fields)[count], Fbx3dsChunk& chunk, Record& record) {
    Value* const value = FindValue(fields, chunk.GetTag(), record);
    if (!value) return false;
    if constexpr (std::same_as<Value, bool>) {
        *value = true;
    } else {
        chunk.ReadInto(*value);
    }
    return true;
}

// Values that chunks keep in chunks of their own

/// The colour that a chunk has in several forms.
struct ColorForms {
    std::optional<Fbx3dsColor> real, bytes, linearReal, linearBytes;
};

Fbx3dsColor ReadByteColor(Fbx3dsChunk& chunk, float whiteByte = 255) {
    std::array<std::uint8_t, 3> bytes = {};
    chunk.ReadInto(bytes);
    return {bytes[0] / whiteByte, bytes[1] / whiteByte, bytes[2] / whiteByte};
}

ColorForms ReadColorForms(Fbx3dsChunk& parent, float whiteByte = 255) {
    ColorForms forms;
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case COLOR_F:
                forms.real = chunk.Read<Fbx3dsColor>();
                break;
            case COLOR_24:
                forms.bytes = ReadByteColor(chunk, whiteByte);
                break;
            case LIN_COLOR_F:
                forms.linearReal = chunk.Read<Fbx3dsColor>();
                break;
            case LIN_COLOR_24:
                forms.linearBytes = ReadByteColor(chunk, whiteByte);
                break;
            default:
                break;
        }
    }
    return forms;
}

Fbx3dsColor FirstOf(std::initializer_list<std::optional<Fbx3dsColor>> forms) {
    for (const std::optional<Fbx3dsColor>& form : forms) {
        if (form) return *form;
    }
    return {};
}

/// Parts of 1.
std::optional<float> ReadPercentage(Fbx3dsChunk& chunk) {
    if (chunk.GetTag() == INT_PERCENTAGE) return static_cast<float>(chunk.Read<std::int16_t>()) / 100;
    if (chunk.GetTag() == FLOAT_PERCENTAGE) return chunk.Read<float>();
    return {};
}

float FindPercentage(Fbx3dsChunk& parent) {
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (const std::optional<float> percentage = ReadPercentage(chunk)) return *percentage;
    }
    return 0;
}

// Materials

void ReadMapFlags(std::uint16_t flags, Fbx3dsMapBlock& map) {
    enum {
        kIsDecal,
        kIsMirrored,
        kIsNegative = 3,
        kIsOneSided,
        kIsSummed,
        kIsAlpha,
        kIsTinted,
        kNoAlpha,
        kRGB
    };
    using enum Fbx3dsMapBlock::Tiling;
    using enum Fbx3dsMapBlock::Source;
    const auto has = [=](int bit) { return (flags >> bit & 1) != 0; };
    map.tiling = has(kIsOneSided) ? kDecal : has(kIsDecal) ? kTwoSidedDecal : kTiled;
    if (has(kIsTinted)) {
        map.source = has(kIsAlpha) ? kTintedAlpha : kTintedColor;
    } else {
        map.source = has(kRGB) ? kTintedChannels : has(kIsAlpha) ? kAlpha : kColor;
    }
    map.isMirrored = has(kIsMirrored);
    map.isNegative = has(kIsNegative);
    map.usesSummedAreas = has(kIsSummed);
    map.ignoresAlpha = has(kNoAlpha);
}

void ReadMapBlock(Fbx3dsChunk& parent, Fbx3dsMapBlock& map) {
    using Map = Fbx3dsMapBlock;
    constexpr Field<Map, float> kNumbers[] = {
        {MAT_MAP_TEXBLUR, &Map::blur},    {MAT_MAP_USCALE, &Map::uScale},   {MAT_MAP_VSCALE, &Map::vScale},
        {MAT_MAP_UOFFSET, &Map::uOffset}, {MAT_MAP_VOFFSET, &Map::vOffset}, {MAT_MAP_ANG, &Map::rotation}};
    constexpr Field<Map, Fbx3dsColor> kTints[] = {{MAT_MAP_COL1, &Map::darkTint},
                                                  {MAT_MAP_COL2, &Map::lightTint},
                                                  {MAT_MAP_RCOL, &Map::redTint},
                                                  {MAT_MAP_GCOL, &Map::greenTint},
                                                  {MAT_MAP_BCOL, &Map::blueTint}};
    std::optional<float> bumpPercent;
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (ReadField(kNumbers, chunk, map)) continue;
        if (Fbx3dsColor* const tint = FindValue(kTints, chunk.GetTag(), map)) {
            *tint = ReadByteColor(chunk);
        } else if (chunk.GetTag() == MAT_MAPNAME) {
            chunk.ReadInto(map.fileName);
        } else if (chunk.GetTag() == MAT_MAP_TILING) {
            ReadMapFlags(chunk.Read<std::uint16_t>(), map);
        } else if (chunk.GetTag() == MAT_BUMP_PERCENT) {
            std::int16_t percent = 100;
            chunk.ReadInto(percent);
            bumpPercent = static_cast<float>(percent) / 100;
        } else {
            map.percent = ReadPercentage(chunk).value_or(map.percent);
        }
    }
    map.percent = bumpPercent.value_or(map.percent);
}

Fbx3dsCubicReflection ReadCubicReflection(Fbx3dsChunk& chunk) {
    constexpr unsigned kFirstFrame = 0x9, kFlatMirror = 0x11;
    Fbx3dsCubicReflection reflection;
    std::uint16_t shading = 0, flags = 0;
    chunk.ReadInto(shading);
    chunk.ReadInto(flags);
    chunk.ReadInto(reflection.size);
    chunk.ReadInto(reflection.frameStep);
    reflection.isOfFirstFrame = (flags & kFirstFrame) == kFirstFrame;
    reflection.isFlatMirror = (flags & kFlatMirror) == kFlatMirror;
    return reflection;
}

Fbx3dsMaterial ReadMaterial(Fbx3dsChunk& entry) {
    using Material = Fbx3dsMaterial;
    constexpr Field<Material, Fbx3dsColor> kColors[] = {{MAT_AMBIENT, &Material::ambient},
                                                        {MAT_DIFFUSE, &Material::diffuse},
                                                        {MAT_SPECULAR, &Material::specular}};
    constexpr Field<Material, float> kPercentages[] = {
        {MAT_SHININESS, &Material::shininess},         {MAT_SHIN2PCT, &Material::shininessStrength},
        {MAT_TRANSPARENCY, &Material::transparency},   {MAT_XPFALL, &Material::transparencyFalloff},
        {MAT_SELF_ILPCT, &Material::selfIllumination}, {MAT_REFBLUR, &Material::reflectionBlur}};
    constexpr Field<Material, bool> kSwitches[] = {{MAT_USE_XPFALL, &Material::usesTransparencyFalloff},
                                                   {MAT_XPFALLIN, &Material::isFalloffInward},
                                                   {MAT_USE_REFBLUR, &Material::usesReflectionBlur},
                                                   {MAT_TWO_SIDE, &Material::isTwoSided},
                                                   {MAT_SELF_ILLUM, &Material::isSelfIlluminated},
                                                   {MAT_ADDITIVE, &Material::isAdditive},
                                                   {MAT_WIREABS, &Material::isWireSizeAbsolute},
                                                   {MAT_FACEMAP, &Material::isFaceMapped},
                                                   {MAT_PHONGSOFT, &Material::isSoft}};
    // By Fbx3dsMapBlock::Use.
    constexpr Fbx3dsTag kMaps[] = {MAT_TEXMAP,   MAT_TEXMASK,   MAT_TEX2MAP, MAT_TEX2MASK,
                                   MAT_OPACMAP,  MAT_OPACMASK,  MAT_BUMPMAP, MAT_BUMPMASK,
                                   MAT_SPECMAP,  MAT_SPECMASK,  MAT_SHINMAP, MAT_SHINMASK,
                                   MAT_SELFIMAP, MAT_SELFIMASK, MAT_REFLMAP, MAT_REFLMASK};
    constexpr Fbx3dsTag kMapData[] = {
        MAT_SXP_TEXT_DATA,  MAT_SXP_TEXT_MASKDATA,  MAT_SXP_TEXT2_DATA, MAT_SXP_TEXT2_MASKDATA,
        MAT_SXP_OPAC_DATA,  MAT_SXP_OPAC_MASKDATA,  MAT_SXP_BUMP_DATA,  MAT_SXP_BUMP_MASKDATA,
        MAT_SXP_SPEC_DATA,  MAT_SXP_SPEC_MASKDATA,  MAT_SXP_SHIN_DATA,  MAT_SXP_SHIN_MASKDATA,
        MAT_SXP_SELFI_DATA, MAT_SXP_SELFI_MASKDATA, NotChunk,           MAT_SXP_REFL_MASKDATA};

    Material material;
    // The map that a chunk is about, made when it is the first; null for other chunks.
    const auto findMap = [&](std::span<const Fbx3dsTag> tags, Fbx3dsTag tag) -> Fbx3dsMapBlock* {
        const auto use = Fbx3dsMapBlock::Use(std::ranges::find(tags, tag) - tags.begin());
        if (use == Fbx3dsMapBlock::kUseCount) return nullptr;
        const auto found = std::ranges::find(material.maps, use, &Fbx3dsMapBlock::use);
        if (found != material.maps.end()) return &*found;
        material.maps.emplace_back().use = use;
        return &material.maps.back();
    };
    for (Fbx3dsChunk chunk; entry.ReadChunk(chunk);) {
        const Fbx3dsTag tag = chunk.GetTag();
        if (ReadField(kSwitches, chunk, material)) continue;
        if (Fbx3dsColor* const color = FindValue(kColors, tag, material)) {
            *color = Fbx3dsReadColor(chunk);
        } else if (float* const percentage = FindValue(kPercentages, tag, material)) {
            *percentage = FindPercentage(chunk);
        } else if (Fbx3dsMapBlock* const map = findMap(kMaps, tag)) {
            ReadMapBlock(chunk, *map);
        } else if (Fbx3dsMapBlock* const computedMap = findMap(kMapData, tag)) {
            computedMap->procedureData = chunk.ReadBytes();
        } else if (tag == MAT_NAME) {
            material.name = chunk.ReadText();
        } else if (tag == MAT_SHADING) {
            chunk.ReadInto(material.shading);
        } else if (tag == MAT_WIRE) {
            material.shading = Material::kWire;
        } else if (tag == MAT_WIRESIZE) {
            chunk.ReadInto(material.wireSize);
        } else if (tag == MAT_ACUBIC) {
            material.cubicReflection = ReadCubicReflection(chunk);
        }
    }
    return material;
}

// Objects

Fbx3dsMaterialGroup ReadMaterialGroup(Fbx3dsChunk& chunk) {
    Fbx3dsMaterialGroup group{.materialName = chunk.ReadText(), .faces = {}};
    group.faces = chunk.ReadArray<std::uint16_t>(chunk.Read<std::uint16_t>());
    return group;
}

void ReadFaces(Fbx3dsChunk& parent, Fbx3dsMeshObject& mesh) {
    mesh.faces = parent.ReadArray<Fbx3dsMeshObject::Face>(parent.Read<std::uint16_t>());
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (chunk.GetTag() == MSH_MAT_GROUP) {
            mesh.materialGroups.push_back(ReadMaterialGroup(chunk));
        } else if (chunk.GetTag() == SMOOTH_GROUP) {
            mesh.smoothingGroups = chunk.ReadArray<std::uint32_t>(chunk.GetRest() / sizeof(std::uint32_t));
        } else if (chunk.GetTag() == MSH_BOXMAP) {
            for (std::string_view& material : mesh.boxMaterials.emplace()) chunk.ReadInto(material);
        }
    }
    if (!mesh.smoothingGroups.empty()) mesh.smoothingGroups.resize(mesh.faces.size());
}

void CheckFaces(const Fbx3dsMeshObject& mesh) {
    const auto isVertex = [&](std::uint16_t vertex) { return vertex < mesh.vertices.size(); };
    for (const Fbx3dsMeshObject::Face& face : mesh.faces) {
        if (std::ranges::all_of(face.vertices, isVertex)) continue;
        throw FbxReadError(
            "The 3DS file is damaged or cut off. 3DS-ERR_INVALID_DATA: The structure passed as an argument "
            "to the function has invalid or out of "
            "range data in its fields.",
            kStatusIndexOutOfRange);
    }
}

Fbx3dsMapping ReadMapping(Fbx3dsChunk& chunk) {
    Fbx3dsMapping mapping;
    chunk.ReadInto(mapping.type);
    chunk.ReadInto(mapping.xTiling);
    chunk.ReadInto(mapping.yTiling);
    chunk.ReadInto(mapping.position);
    chunk.ReadInto(mapping.scale);
    chunk.ReadInto(mapping.matrix);
    chunk.ReadInto(mapping.planeWidth);
    chunk.ReadInto(mapping.planeHeight);
    chunk.ReadInto(mapping.cylinderHeight);
    return mapping;
}

Fbx3dsMeshObject ReadMeshObject(std::string_view name, Fbx3dsChunk& parent) {
    Fbx3dsMeshObject mesh;
    mesh.name = name;
    std::uint16_t flagCount = 0;
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case POINT_ARRAY:
                mesh.vertices = chunk.ReadArray<Fbx3dsPoint>(chunk.Read<std::uint16_t>());
                break;
            case TEX_VERTS:
                mesh.texVerts = chunk.ReadArray<Fbx3dsMeshObject::TexVert>(chunk.Read<std::uint16_t>());
                break;
            case FACE_ARRAY:
                ReadFaces(chunk, mesh);
                break;
            case MESH_MATRIX:
                mesh.localMatrix = chunk.Read<std::array<Fbx3dsPoint, 4>>();
                break;
            case POINT_FLAG_ARRAY:
                chunk.ReadInto(flagCount);
                mesh.vertexFlags = chunk.ReadArray<std::uint16_t>(
                    std::min<std::size_t>(flagCount, chunk.GetRest() / sizeof(std::uint16_t)));
                break;
            case MESH_TEXTURE_INFO:
                mesh.mapping = ReadMapping(chunk);
                break;
            case MESH_COLOR:
                chunk.ReadInto(mesh.editorColor);
                break;
            case PROC_NAME:
                chunk.ReadInto(mesh.procedureName);
                break;
            case PROC_DATA:
                mesh.procedureData = chunk.ReadBytes();
                break;
            default:
                break;
        }
    }
    CheckFaces(mesh);
    if (!mesh.texVerts.empty()) mesh.texVerts.resize(mesh.vertices.size());
    return mesh;
}

Fbx3dsLight::Spot ReadSpot(Fbx3dsChunk& parent) {
    using Spot = Fbx3dsLight::Spot;
    constexpr Field<Spot, float> kNumbers[] = {
        {DL_SPOT_ROLL, &Spot::roll}, {DL_SPOT_ASPECT, &Spot::aspect}, {DL_RAY_BIAS, &Spot::rayBias}};
    constexpr Field<Spot, bool> kSwitches[] = {
        {DL_SHADOWED, &Spot::castsShadows},         {DL_LOCAL_SHADOW, &Spot::castsShadows},
        {DL_RAYSHAD, &Spot::hasRayTracedShadows},   {DL_SPOT_RECTANGULAR, &Spot::isRectangular},
        {DL_SPOT_OVERSHOOT, &Spot::isOvershooting}, {DL_SEE_CONE, &Spot::isConeShown}};
    Spot spot;
    spot.target = parent.Read<Fbx3dsPoint>();
    spot.hotspot = parent.Read<float>();
    spot.falloff = parent.Read<float>();
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (ReadField(kNumbers, chunk, spot) || ReadField(kSwitches, chunk, spot)) continue;
        if (chunk.GetTag() == DL_SPOT_PROJECTOR) spot.projectedFile = chunk.ReadText();
        if (chunk.GetTag() == DL_LOCAL_SHADOW2) {
            spot.hasOwnShadows = true;
            chunk.ReadInto(spot.shadowBias);
            chunk.ReadInto(spot.shadowFilter);
            chunk.ReadInto(spot.shadowMapSize);
        }
    }
    return spot;
}

Fbx3dsLight ReadLight(std::string_view name, Fbx3dsChunk& parent) {
    using Light = Fbx3dsLight;
    constexpr Field<Light, float> kNumbers[] = {{DL_MULTIPLIER, &Light::multiplier},
                                                {DL_INNER_RANGE, &Light::innerRange},
                                                {DL_OUTER_RANGE, &Light::outerRange}};
    constexpr Field<Light, bool> kSwitches[] = {{DL_OFF, &Light::isOff},
                                                {DL_ATTENUATE, &Light::isAttenuated}};
    Light light;
    light.name = name;
    light.position = parent.Read<Fbx3dsPoint>();
    Fbx3dsChunk colors = parent;
    const ColorForms forms = ReadColorForms(colors);
    if (forms.real || forms.bytes) light.color = FirstOf({forms.real, forms.bytes});
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (ReadField(kNumbers, chunk, light) || ReadField(kSwitches, chunk, light)) continue;
        if (chunk.GetTag() == DL_EXCLUDE) chunk.ReadInto(light.excludedObjects.emplace_back());
        if (chunk.GetTag() == DL_SPOTLIGHT) light.spot = ReadSpot(chunk);
    }
    return light;
}

Fbx3dsCamera ReadCamera(std::string_view name, Fbx3dsChunk& parent) {
    constexpr float kDegreesTimesMillimetres = 2400;
    Fbx3dsCamera camera;
    camera.name = name;
    camera.position = parent.Read<Fbx3dsPoint>();
    camera.target = parent.Read<Fbx3dsPoint>();
    camera.roll = parent.Read<float>();
    const float lens = parent.Read<float>();
    if (lens > 0) {
        camera.focalLength = lens;
        camera.fieldOfView = kDegreesTimesMillimetres / lens;
    }
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (chunk.GetTag() == CAM_SEE_CONE) camera.isConeShown = true;
        if (chunk.GetTag() != CAM_RANGES) continue;
        camera.nearRange = chunk.Read<float>();
        camera.farRange = chunk.Read<float>();
    }
    return camera;
}

/// Reads the switches of a mesh, which stand beside the mesh in the chunk of a named object.
Fbx3dsMeshObject::Switches ReadSwitches(Fbx3dsChunk parent) {
    using Switches = Fbx3dsMeshObject::Switches;
    constexpr Field<Switches, bool> kSwitches[] = {{OBJ_HIDDEN, &Switches::isHidden},
                                                   {OBJ_FROZEN, &Switches::isFrozen},
                                                   {OBJ_VIS_LOFTER, &Switches::isVisibleInLofter},
                                                   {OBJ_MATTE, &Switches::isMatte},
                                                   {OBJ_DOESNT_CAST, &Switches::castsNoShadows},
                                                   {OBJ_DONT_RCVSHADOW, &Switches::receivesNoShadows},
                                                   {OBJ_FAST, &Switches::isShownAsBox},
                                                   {OBJ_PROCEDURAL, &Switches::isProcedural}};
    Switches switches;
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) ReadField(kSwitches, chunk, switches);
    return switches;
}

void ReadNamedObject(Fbx3dsChunk& parent, Fbx3dsObjects& objects) {
    const std::string_view name = parent.ReadText();
    const Fbx3dsMeshObject::Switches switches = ReadSwitches(parent);
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        switch (chunk.GetTag()) {
            case N_TRI_OBJECT:
                objects.meshes.push_back(ReadMeshObject(name, chunk));
                objects.meshes.back().switches = switches;
                break;
            case N_DIRECT_LIGHT:
                objects.lights.push_back(ReadLight(name, chunk));
                break;
            case N_CAMERA:
                objects.cameras.push_back(ReadCamera(name, chunk));
                break;
            default:
                break;
        }
    }
}

// The scene

/// Reads three colours, each of them in one form or in both.
void ReadGradient(Fbx3dsChunk& parent, Fbx3dsBackground& background) {
    parent.ReadInto(background.gradientMiddle);
    std::array<Fbx3dsColor, 3> linear;
    std::size_t count = 0, linearCount = 0;
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (chunk.GetTag() == COLOR_F && count < 3) chunk.ReadInto(background.gradient[count++]);
        if (chunk.GetTag() == LIN_COLOR_F && linearCount < 3) chunk.ReadInto(linear[linearCount++]);
    }
    std::copy_n(linear.begin(), linearCount, background.gradient.begin());
}

/// Reads one of the chunks that say what the background is.
void ReadBackground(Fbx3dsChunk& chunk, Fbx3dsBackground& background) {
    using enum Fbx3dsBackground::Kind;
    switch (chunk.GetTag()) {
        case BIT_MAP:
            chunk.ReadInto(background.bitmap);
            break;
        case SOLID_BGND: {
            const ColorForms forms = ReadColorForms(chunk);
            background.solid = FirstOf({forms.linearReal, forms.real});
            break;
        }
        case V_GRADIENT:
            ReadGradient(chunk, background);
            break;
        case USE_BIT_MAP:
            background.kind = kBitmap;
            break;
        case USE_SOLID_BGND:
            if (background.kind != kBitmap) background.kind = kSolid;
            break;
        case USE_V_GRADIENT:
            if (background.kind == kNone) background.kind = kGradient;
            break;
        default:
            break;
    }
}

}  // namespace

const Fbx3dsMapBlock* Fbx3dsMaterial::FindMap(Fbx3dsMapBlock::Use use) const {
    const auto found = std::ranges::find(maps, use, &Fbx3dsMapBlock::use);
    return found == maps.end() ? nullptr : &*found;
}

Fbx3dsColor Fbx3dsReadColor(Fbx3dsChunk parent) {
    const ColorForms forms = ReadColorForms(parent);
    return FirstOf({forms.linearBytes, forms.bytes, forms.real, forms.linearReal});
}

void Fbx3dsReadObjects(Fbx3dsChunk section, Fbx3dsObjects& objects) {
    using Settings = Fbx3dsMeshSettings;
    constexpr Field<Settings, float> kNumbers[] = {{MASTER_SCALE, &Settings::masterScale},
                                                   {LO_SHADOW_BIAS, &Settings::shadowBias},
                                                   {RAY_BIAS, &Settings::rayBias},
                                                   {SHADOW_FILTER, &Settings::shadowFilter}};
    Settings& settings = objects.settings;
    for (Fbx3dsChunk chunk; section.ReadChunk(chunk);) {
        if (ReadField(kNumbers, chunk, settings)) continue;
        switch (chunk.GetTag()) {
            case SHADOW_MAP_SIZE:
                chunk.ReadInto(settings.shadowMapSize);
                break;
            case O_CONSTS:
                chunk.ReadInto(settings.origin);
                break;
            case AMBIENT_LIGHT: {
                const ColorForms forms = ReadColorForms(chunk, 256);  // a full byte is not quite white here
                settings.ambientLight =
                    FirstOf({forms.linearReal, forms.linearBytes, forms.real, forms.bytes});
                break;
            }
            case MAT_ENTRY:
                objects.materials.push_back(ReadMaterial(chunk));
                break;
            case NAMED_OBJECT:
                ReadNamedObject(chunk, objects);
                break;
            default:
                ReadBackground(chunk, settings.background);
                break;
        }
    }
}

}  // namespace fbxkit
