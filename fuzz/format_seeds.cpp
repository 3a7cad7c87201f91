// Seeds of all formats but FBX. Each has its extension behind it, which the targets take off again.
#include <algorithm>
#include <span>

#include "fuzz/seeds.h"
#include "tests/alembic/archive.h"
#include "tests/studio3ds/chunk_writer.h"

namespace fbxkit::fuzz {
namespace {

using test::Chunk;
using test::Floats;
using test::Raw;
using test::Shorts;
using enum Fbx3dsTag;

const std::string kCollada = R"(<?xml version="1.0"?>
<COLLADA version="1.4.1"><asset><unit meter="0.01"/><up_axis>Z_UP</up_axis></asset>
<library_images><image id="i"><init_from>a.png</init_from></image></library_images>
<library_effects><effect id="e"><profile_COMMON>
<newparam sid="s"><surface type="2D"><init_from>i</init_from></surface></newparam>
<newparam sid="t"><sampler2D><source>s</source></sampler2D></newparam>
<technique sid="c"><phong><diffuse><texture texture="t" texcoord="UV"/></diffuse>
<transparency><float>0.5</float></transparency></phong></technique></profile_COMMON></effect></library_effects>
<library_materials><material id="m"><instance_effect url="#e"/></material></library_materials>
<library_geometries><geometry id="g"><mesh>
<source id="p"><float_array>0 0 0 1 0 0 1 1 0 0 1 0</float_array>
<technique_common><accessor count="4" stride="3"/></technique_common></source>
<vertices id="v"><input semantic="POSITION" source="#p"/></vertices>
<polylist material="M"><input semantic="VERTEX" source="#v" offset="0"/>
<input semantic="NORMAL" source="#p" offset="1"/><vcount>4</vcount><p>0 0 1 0 2 0 3 0</p></polylist>
</mesh></geometry></library_geometries>
<library_controllers><controller id="c"><skin source="#g">
<source id="j"><Name_array>bone</Name_array><technique_common><accessor count="1"/></technique_common></source>
<source id="b"><float_array>1 0 0 0 0 1 0 0 0 0 1 0 0 0 0 1</float_array>
<technique_common><accessor count="1" stride="16"/></technique_common></source>
<source id="w"><float_array>1 0.5</float_array><technique_common><accessor count="2"/></technique_common></source>
<joints><input semantic="JOINT" source="#j"/><input semantic="INV_BIND_MATRIX" source="#b"/></joints>
<vertex_weights><input semantic="JOINT" source="#j" offset="0"/><input semantic="WEIGHT" source="#w" offset="1"/>
<vcount>1 1</vcount><v>0 0 0 1</v></vertex_weights></skin></controller></library_controllers>
<library_animations><animation><source id="a"><float_array>0 1</float_array>
<technique_common><accessor count="2"/></technique_common></source>
<sampler id="k"><input semantic="INPUT" source="#a"/><input semantic="OUTPUT" source="#a"/></sampler>
<channel source="#k" target="n/move.X"/></animation></library_animations>
<library_nodes><node id="l"><instance_geometry url="#g"/></node></library_nodes>
<library_visual_scenes><visual_scene id="x"><node id="n" sid="bone" type="JOINT"><translate sid="move">1 2 3</translate>
<rotate>0 0 1 90</rotate><instance_node url="#l"/></node><node id="o"><instance_controller url="#c">
<skeleton>#n</skeleton><bind_material><technique_common><instance_material symbol="M" target="#m"/>
</technique_common></bind_material></instance_controller></node></visual_scene></library_visual_scenes>
<scene><instance_visual_scene url="#x"/></scene></COLLADA>)";

const std::string kObj = R"(mtllib a.mtl
v 0 0 0
v 1 0 0 1
v 1 1 0 1 0 0
v 0 1 0
vt 0 0
vt 1 1
vn 0 0 1
g left side
usemtl red
s 1
f 1/1/1 2/2/1 3/1/1 -1/2/1
f 1//1 2//1 3//1
g right
s off
f 1 2 \
3
cstype rat bspline
deg 1 1
surf 0 1 0 1 1 2 4 3
parm u 0 0 1 1
parm v 0 0 1 1
end
)";

/// Code and value are lines of their own.
std::string Dxf(std::string text) {
    std::ranges::replace(text, ' ', '\n');
    return text;
}
const std::string kFace = "0 3DFACE 8 L 62 1 10 0 20 0 30 0 11 1 21 0 31 0 12 1 22 1 32 0 13 0 23 1 33 0 ";
const std::string kPolyline =
    "0 POLYLINE 8 M 70 64 0 VERTEX 70 192 10 0 20 0 30 0 0 VERTEX 70 192 10 1 20 0 30 0 "
    "0 VERTEX 70 192 10 1 20 1 30 0 0 VERTEX 70 128 71 1 72 2 73 -3 0 SEQEND ";
const std::string kDxf =
    Dxf("0 SECTION 2 TABLES 0 TABLE 2 LAYER 0 LAYER 2 L 62 -3 0 ENDTAB 0 ENDSEC "
        "0 SECTION 2 BLOCKS 0 BLOCK 2 A 10 1 " +
        kFace + "0 ENDBLK 0 BLOCK 2 B 0 INSERT 2 A 41 2 50 90 0 ENDBLK 0 ENDSEC 0 SECTION 2 ENTITIES " +
        kFace + kPolyline + "0 INSERT 2 B 10 5 0 ENDSEC 0 EOF ");

const std::string k3ds = Chunk(
    M3DMAGIC,
    Chunk(MDATA, Chunk(MAT_ENTRY, Chunk(MAT_NAME, test::Text("Red"))),
          Chunk(NAMED_OBJECT, test::Text("Roof"),
                Chunk(N_TRI_OBJECT, Chunk(POINT_ARRAY, Shorts({3}), Floats({0, 0, 0, 1, 0, 0, 0, 1, 0})),
                      Chunk(FACE_ARRAY, Shorts({1, 0, 1, 2, 7}),
                            Chunk(MSH_MAT_GROUP, test::Text("Red"), Shorts({1, 0})),
                            Chunk(SMOOTH_GROUP, Raw(std::uint32_t{1})))))),
    Chunk(KFDATA, test::Node(OBJECT_NODE_TAG, 0, -1, "Roof",
                             test::Track(POS_TRACK_TAG, {{0, {0, 0, 0}}, {10, {1, 2, 3}}}))));

const std::string kBvh = R"(HIERARCHY
ROOT Hip
{
OFFSET 0 0 0
CHANNELS 6 Xposition Yposition Zposition Zrotation Xrotation Yrotation
JOINT Knee
{
OFFSET 0 5 0
CHANNELS 3 Zrotation Xrotation Yrotation
End Site
{
OFFSET 0 5 0
}
}
}
MOTION
Frames: 2
Frame Time: 0.04
0 0 0 0 0 0 0 0 0
1 2 3 90 0 0 0 45 0
)";

const std::string kHtr = R"([Header]
FileType htr
DataType HTRS
FileVersion 1
NumSegments 2
NumFrames 2
DataFrameRate 60
EulerRotationOrder ZYX
CalibrationUnits in
RotationUnits Degrees
GlobalAxisofGravity Y
BoneLengthAxis Y
ScaleFactor 1
[SegmentNames&Hierarchy]
Hip GLOBAL
Arm Hip
[BasePosition]
Hip 0 20 0 0 0 0 5
Arm 10 0 0 0 0 90 5
[Hip]
1 0 0 0 0 0 0 1
2 0 1 0 0 0 0 1
[Arm]
1 0 0 0 0 0 0 1
2 0 0 0 0 0 90 7
[EndOfFile]
)";

const std::string kTrc =
    "PathFileType\t4\t(X/Y/Z)\ta.trc\n"
    "DataRate\tCameraRate\tNumFrames\tNumMarkers\tUnits\tOrigDataRate\tOrigDataStartFrame\tOrigNumFrames\n"
    "50\t50\t2\t2\tM\t50\t1\t2\nFrame#\tTime\tKnee\t\t\tKnee\t\t\n\t\tX1\tY1\tZ1\tX2\tY2\tZ2\n\n"
    "1\t0\t1\t2\t3\t4\t5\t6\n2\t0.02\t1\t2\t3\t\t\t\n";

const std::string kMarkers = "walk\nframes = 2 markers = 2 Hz = 60\n1 2 3\n4 5 6\n0 0 0\n7 8 9\n";

/// Two frames of a marker "Knee".
std::string WriteC3d() {
    constexpr char kIntel = 84;
    constexpr std::size_t kBlock = 512;
    std::string file = "\2\x50" + Shorts({1, 0, 1, 2, 0}) + Floats({-1}) + Shorts({5, 0}) + Floats({50});
    file.resize(kBlock);
    file += std::string{0, 0, 2, kIntel} + "\5\xffPOINT" + Shorts({3}) + test::Text("") + "\6\1LABELS" +
            Shorts({0}) + test::Text("\xff\2\4\1Knee");
    file.resize(4 * kBlock);
    return file + Floats({1, 2, 3, 0, 4, 5, 6, -1});
}

std::string WriteAlembic() {
    return test::ArchiveWriter().Write(
        {test::Xform("group", {{test::kTranslate, test::kRotateY}, {{1, 2, 3, 0}, {4, 5, 6, 90}}},
                     {test::Mesh("mesh", test::Quad())})});
}

/// An archive with one file, which isn't compressed.
std::string WriteZip(std::string_view name, std::string_view content) {
    std::uint32_t check = ~0U;
    for (const char c : content) {
        check ^= static_cast<unsigned char>(c);
        for (int bit = 0; bit < 8; ++bit) check = check >> 1 ^ (check & 1 ? 0xedb88320U : 0);
    }
    const auto size = static_cast<std::uint32_t>(content.size());
    const std::string facts = Shorts({10, 0, 0, 0, 0}) + Raw(~check) + Raw(size) + Raw(size) +
                              Shorts({static_cast<int>(name.size()), 0});
    const std::string file = "PK\3\4" + facts + std::string(name) + std::string(content);
    const std::string entry =
        "PK\1\2" + Shorts({10}) + facts + Shorts({0, 0, 0, 0, 0}) + Raw(std::uint32_t{0}) + std::string(name);
    return file + entry + "PK\5\6" + Shorts({0, 0, 1, 1}) + Raw(static_cast<std::uint32_t>(entry.size())) +
           Raw(static_cast<std::uint32_t>(file.size())) + Shorts({0});
}

}  // namespace

const std::string kSkeletonSeed = R"(:version 1.10
:name Arm
:units
length 2.54
angle deg
:root
order TX TY TZ RX RY RZ
axis XYZ
position 0 0 0
orientation 0 0 0
:bonedata
begin
id 1
name upper
direction 1 0 0
length 10
axis 0 0 0 XYZ
dof ry rz
limits (-90 inf)
(-inf 45)
end
:hierarchy
begin
root upper
end
)";

std::vector<Seed> WriteSeedsOfOtherFormats() {
    const std::pair<const char*, std::string> files[] = {
        {".dae", kCollada},
        {".obj", kObj},
        {".dxf", kDxf},
        {".3ds", k3ds},
        {".abc", WriteAlembic()},
        {".zip", WriteZip("scene.obj", kObj)},
        {".bvh", kBvh},
        {".htr", kHtr},
        {".trc", kTrc},
        {".asf", kSkeletonSeed},
        {".amc",
         ":FULLY-SPECIFIED\n:DEGREES\n1\nroot 0 0 0 0 0 0\nupper 10 20\n2\nroot 1 2 3 0 0 0\nupper 0 50\n"},
        {".c3d", WriteC3d()},
        {".aoa", kMarkers},
        {".mcd", kMarkers},
    };
    std::vector<Seed> seeds;
    for (const auto& [extension, content] : files) {
        const std::span bytes = std::as_bytes(std::span(content));
        Seed seed{extension + 1, {bytes.begin(), bytes.end()}};
        const std::span end = std::as_bytes(std::span(extension, 4));
        seed.file.insert(seed.file.end(), end.begin(), end.end());
        seeds.push_back(std::move(seed));
    }
    return seeds;
}

}  // namespace fbxkit::fuzz
