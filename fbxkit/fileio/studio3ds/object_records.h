// What a 3DS file says of its objects and materials, in the file's own axes (Z up).
#pragma once

#include <array>
#include <optional>
#include <string_view>

#include "fbxkit/fileio/studio3ds/chunk.h"

namespace fbxkit {

struct Fbx3dsPoint {
    float x = 0, y = 0, z = 0;
};
struct Fbx3dsColor {
    float red = 0, green = 0, blue = 0;
};

/// An image and how it lies on the surface.
struct Fbx3dsMapBlock {
    /// What the image changes. A mask says where the map before it counts.
    enum Use {
        kTexture,
        kTextureMask,
        kSecondTexture,
        kSecondTextureMask,
        kOpacity,
        kOpacityMask,
        kBump,
        kBumpMask,
        kSpecular,
        kSpecularMask,
        kShininess,
        kShininessMask,
        kSelfIllumination,
        kSelfIlluminationMask,
        kReflection,
        kReflectionMask,
        kUseCount
    };
    Use use = kTexture;

    enum class Tiling { kTiled = 1, kDecal = 2, kTwoSidedDecal = 3 };
    /// What of the image counts.
    enum class Source { kColor, kAlpha, kTintedColor, kTintedAlpha, kTintedChannels };

    std::string_view fileName;  // empty without a map
    float percent = 1;
    Tiling tiling = Tiling::kTiled;
    Source source = Source::kColor;
    bool isMirrored = false;
    bool isNegative = false;
    bool usesSummedAreas = false;  // to blur the image, which is slower and better
    bool ignoresAlpha = false;
    float blur = 0;
    float uScale = 1, vScale = 1;
    float uOffset = 0, vOffset = 0;
    float rotation = 0;  // degrees
    /// What black and white become in a tinted image.
    Fbx3dsColor darkTint, lightTint{1, 1, 1};
    /// What the channels become when each is tinted.
    Fbx3dsColor redTint{1, 0, 0}, greenTint{0, 1, 0}, blueTint{0, 0, 1};
    /// The settings of a plug-in that computes the image.
    std::span<const std::byte> procedureData;
};

/// A reflection that the renderer makes itself, from six views out of the object.
struct Fbx3dsCubicReflection {
    bool isOfFirstFrame = false;
    bool isFlatMirror = false;
    std::int32_t size = 100;
    std::int32_t frameStep = 1;
};

struct Fbx3dsMaterial {
    std::string_view name;
    Fbx3dsColor ambient, diffuse, specular;
    // Parts of 1.
    float shininess = 0;
    float shininessStrength = 0;
    float transparency = 0;
    float transparencyFalloff = 0;
    float selfIllumination = 0;
    float reflectionBlur = 0;

    bool usesTransparencyFalloff = false;
    bool isFalloffInward = false;
    bool usesReflectionBlur = false;
    bool isTwoSided = false;
    bool isSelfIlluminated = false;
    bool isAdditive = false;
    bool isFaceMapped = false;
    bool isSoft = false;
    enum Shading : std::int16_t { kWire, kFlat, kGouraud, kPhong, kMetal };
    std::int16_t shading = kPhong;
    float wireSize = 1;
    bool isWireSizeAbsolute = false;  // in units of the scene, not in pixels

    Vector<Fbx3dsMapBlock> maps;  // at most one for each use
    /// Null when the material has no such map.
    const Fbx3dsMapBlock* FindMap(Fbx3dsMapBlock::Use use) const;
    std::optional<Fbx3dsCubicReflection> cubicReflection;
};

/// The faces that have a material.
struct Fbx3dsMaterialGroup {
    std::string_view materialName;
    Vector<std::uint16_t> faces;
};

/// How texture coordinates were laid on a mesh, for an editor that lays them anew.
struct Fbx3dsMapping {
    std::uint16_t type = 0;
    float xTiling = 1, yTiling = 1;
    Fbx3dsPoint position;
    float scale = 1;
    std::array<Fbx3dsPoint, 4> matrix;
    float planeWidth = 1, planeHeight = 1, cylinderHeight = 1;
};

struct Fbx3dsMeshObject {
    struct TexVert {
        float u, v;
    };
    struct Face {
        std::uint16_t vertices[3];
        std::uint16_t flags;
    };

    std::string_view name;
    Vector<Fbx3dsPoint> vertices;           // in the space of the scene
    Vector<TexVert> texVerts;               // one for each vertex, or none
    Vector<Face> faces;                     // of vertices that exist
    Vector<std::uint32_t> smoothingGroups;  // a mask for each face, or none at all
    Vector<Fbx3dsMaterialGroup> materialGroups;
    /// The axes and the origin of the object's own space.
    std::optional<std::array<Fbx3dsPoint, 4>> localMatrix;

    struct Switches {
        bool isHidden = false;
        bool isFrozen = false;
        bool isVisibleInLofter = false;
        bool isMatte = false;
        bool castsNoShadows = false;
        bool receivesNoShadows = false;
        bool isShownAsBox = false;
        bool isProcedural = false;
    };
    Switches switches;
    Vector<std::uint16_t> vertexFlags;  // of the editor's selections
    std::optional<Fbx3dsMapping> mapping;
    /// The materials of the six sides of a box around the object.
    std::optional<std::array<std::string_view, 6>> boxMaterials;
    std::uint8_t editorColor = 0;
    /// The plug-in that computes the object, and its settings.
    std::string_view procedureName;
    std::span<const std::byte> procedureData;
};

struct Fbx3dsLight {
    std::string_view name;
    Fbx3dsPoint position;
    Fbx3dsColor color{0.708852F, 0.708852F, 0.708852F};
    float multiplier = 1;
    bool isOff = false;
    bool isAttenuated = false;  // from the inner to the outer range
    float innerRange = 10, outerRange = 100;
    Vector<std::string_view> excludedObjects;
    struct Spot {
        Fbx3dsPoint target;
        float hotspot = 44, falloff = 45;  // where the light begins to fade and where it ends, in degrees
        float roll = 0;
        float aspect = 1;
        std::string_view projectedFile;
        bool isRectangular = false;
        bool isConeShown = false;
        bool isOvershooting = false;  // lights what is outside the cone as well

        bool castsShadows = false;
        bool hasRayTracedShadows = false;
        float rayBias = 1;
        /// Whether the next three count instead of those of the scene.
        bool hasOwnShadows = false;
        float shadowBias = 1;
        float shadowFilter = 3;
        std::int16_t shadowMapSize = 512;
    };
    std::optional<Spot> spot;
};

struct Fbx3dsCamera {
    std::string_view name;
    Fbx3dsPoint position;
    Fbx3dsPoint target;
    float roll = 0;
    // They go together, in degrees and millimetres.
    float fieldOfView = 45;
    float focalLength = 2400 / 45.0F;
    float nearRange = 10, farRange = 1000;
    bool isConeShown = false;
};

/// What is behind everything.
struct Fbx3dsBackground {
    enum class Kind { kNone, kSolid, kGradient, kBitmap };
    Kind kind = Kind::kNone;
    Fbx3dsColor solid;
    std::string_view bitmap;
    float gradientMiddle = 0.5F;
    std::array<Fbx3dsColor, 3> gradient;  // from top to bottom
};

/// What holds for the whole scene.
struct Fbx3dsMeshSettings {
    float masterScale = 1;
    Fbx3dsColor ambientLight{100 / 255.0F, 100 / 255.0F, 100 / 255.0F};
    Fbx3dsBackground background;
    Fbx3dsPoint origin;
    float shadowBias = 1;
    float rayBias = 1;
    std::int16_t shadowMapSize = 512;
    float shadowFilter = 3;
};

struct Fbx3dsObjects {
    Fbx3dsMeshSettings settings;
    Vector<Fbx3dsMaterial> materials;
    Vector<Fbx3dsMeshObject> meshes;
    Vector<Fbx3dsLight> lights;
    Vector<Fbx3dsCamera> cameras;
};
/// Answers the colour that a chunk has in chunks of its own; black without any.
Fbx3dsColor Fbx3dsReadColor(Fbx3dsChunk parent);
/// Reads the section of the file that holds settings, materials and objects, and adds them.
void Fbx3dsReadObjects(Fbx3dsChunk section, Fbx3dsObjects& objects);

}  // namespace fbxkit
