#pragma once

#include <cstdint>

namespace fbxkit {

/// The chunks that say something about a scene, by the names under which the format is known.
enum class Fbx3dsTag : std::uint16_t {
    // Files.
    M3DMAGIC = 0x4D4D,  // a scene
    CMAGIC = 0xC23D,    // a project: a scene with the state of the editor

    // Values that stand below other chunks.
    COLOR_F = 0x0010,
    COLOR_24 = 0x0011,
    LIN_COLOR_24 = 0x0012,
    LIN_COLOR_F = 0x0013,
    INT_PERCENTAGE = 0x0030,
    FLOAT_PERCENTAGE = 0x0031,

    // What there is.
    MDATA = 0x3D3D,
    MASTER_SCALE = 0x0100,
    SOLID_BGND = 0x1200,
    AMBIENT_LIGHT = 0x2100,

    MAT_ENTRY = 0xAFFF,
    MAT_NAME = 0xA000,
    MAT_AMBIENT = 0xA010,
    MAT_DIFFUSE = 0xA020,
    MAT_SPECULAR = 0xA030,
    MAT_SHININESS = 0xA040,
    MAT_SHIN2PCT = 0xA041,
    MAT_TRANSPARENCY = 0xA050,
    MAT_SELF_ILPCT = 0xA084,
    MAT_TEXMAP = 0xA200,
    MAT_TEX2MAP = 0xA33A,
    MAT_MAPNAME = 0xA300,
    MAT_MAP_TILING = 0xA351,
    MAT_MAP_USCALE = 0xA354,
    MAT_MAP_VSCALE = 0xA356,
    MAT_MAP_UOFFSET = 0xA358,
    MAT_MAP_VOFFSET = 0xA35A,
    MAT_MAP_ANG = 0xA35C,

    NAMED_OBJECT = 0x4000,
    N_TRI_OBJECT = 0x4100,
    POINT_ARRAY = 0x4110,
    FACE_ARRAY = 0x4120,
    MSH_MAT_GROUP = 0x4130,
    TEX_VERTS = 0x4140,
    SMOOTH_GROUP = 0x4150,
    MESH_MATRIX = 0x4160,
    N_DIRECT_LIGHT = 0x4600,
    DL_SPOTLIGHT = 0x4610,
    DL_SPOT_PROJECTOR = 0x4653,
    DL_MULTIPLIER = 0x465B,
    N_CAMERA = 0x4700,
    CAM_RANGES = 0x4720,

    // Where it is, and how it moves.
    KFDATA = 0xB000,
    OBJECT_NODE_TAG = 0xB002,
    CAMERA_NODE_TAG = 0xB003,
    TARGET_NODE_TAG = 0xB004,
    LIGHT_NODE_TAG = 0xB005,
    L_TARGET_NODE_TAG = 0xB006,
    SPOTLIGHT_NODE_TAG = 0xB007,
    NODE_HDR = 0xB010,
    INSTANCE_NAME = 0xB011,
    PIVOT = 0xB013,
    POS_TRACK_TAG = 0xB020,
    ROT_TRACK_TAG = 0xB021,
    SCL_TRACK_TAG = 0xB022,
    FOV_TRACK_TAG = 0xB023,
    ROLL_TRACK_TAG = 0xB024,
    COL_TRACK_TAG = 0xB025,
    HOT_TRACK_TAG = 0xB027,
    NODE_ID = 0xB030,
};

}  // namespace fbxkit
