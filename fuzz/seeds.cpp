#include "fuzz/seeds.h"

#include "tests/support/loaded_scene.h"

namespace fbxkit::fuzz {
namespace {

using test::FbxBlob;
using test::FbxField;
using test::Link;
using test::Properties;
using test::SceneObject;
using Doubles = std::vector<double>;
using Floats = std::vector<float>;
using Ints = std::vector<std::int32_t>;
using Int64s = std::vector<std::int64_t>;

FbxField Element(const char* type, const char* mapping, std::vector<FbxField> arrays) {
    FbxField element{type, {0}, std::move(arrays)};
    element.block.push_back({"Version", {102}});
    element.block.push_back({"MappingInformationType", {mapping}});
    element.block.push_back({"ReferenceInformationType", {"IndexToDirect"}});
    return element;
}

FbxField Layer(const std::vector<const char*>& types) {
    FbxField layer{"Layer", {0}};
    for (const char* type : types)
        layer.block.push_back({"LayerElement", {}, {{"Type", {type}}, {"TypedIndex", {0}}}});
    return layer;
}

std::vector<FbxField> Quad() {
    return {{"Vertices", {Doubles{0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0}}},
            {"PolygonVertexIndex", {Ints{0, 1, 2, ~3}}},
            {"Edges", {Ints{0, 1, 2, 3}}}};
}

std::vector<FbxField> ShadedMesh() {
    std::vector<FbxField> mesh = Quad();
    mesh.insert(
        mesh.end(),
        {Element("LayerElementNormal", "ByPolygonVertex",
                 {{"Normals", {Doubles{0, 0, 1}}}, {"NormalsIndex", {Ints{0, 0, 0, 0}}}}),
         Element("LayerElementUV", "ByPolygonVertex",
                 {{"UV", {Doubles{0, 0, 1, 1}}}, {"UVIndex", {Ints{0, 1, 1, 0}}}}),
         Element("LayerElementColor", "ByVertice",
                 {{"Colors", {Doubles{1, 0, 0, 1}}}, {"ColorIndex", {Ints{0, 0, 0, 0}}}}),
         Element("LayerElementSmoothing", "ByEdge", {{"Smoothing", {Ints{1, 0, 1, 0}}}}),
         Element("LayerElementMaterial", "AllSame", {{"Materials", {Ints{0}}}}),
         Element("LayerElementUserData", "ByPolygon",
                 {{"UserDataId", {4}},
                  {"UserDataArray",
                   {},
                   {{"UserDataName", {"Heat"}}, {"UserDataType", {"double"}}, {"UserData", {Doubles{1}}}}},
                  {"UserDataIndex", {Ints{0}}}}),
         Layer({"LayerElementNormal", "LayerElementUV", "LayerElementColor", "LayerElementSmoothing",
                "LayerElementMaterial", "LayerElementUserData"})});
    return test::SceneFields(
        {SceneObject("Model", 1, "Quad", "Mesh",
                     {Properties({{"P", {"Lcl Scaling", "Lcl Scaling", "", "A", 2.0, 2.0, 2.0}},
                                  {"P", {"Note", "KString", "", "U", "x"}}})}),
         SceneObject("Geometry", 2, "Quad", "Mesh", mesh),
         SceneObject("Material", 3, "Red", "",
                     {{"ShadingModel", {"phong"}},
                      Properties({{"P", {"Diffuse", "Vector3D", "Vector", "", 1.0, 0.0, 0.0}}})}),
         SceneObject("Texture", 4, "Skin", "",
                     {{"FileName", {"a/b.png"}},
                      {"RelativeFilename", {"b.png"}},
                      {"Media", {"Video::Skin"}},
                      {"ModelUVScaling", {2.0, 2.0}}}),
         SceneObject("Video", 5, "Skin", "Clip",
                     {{"Filename", {"a/b.png"}}, {"Content", {FbxBlob(9, std::byte{7})}}}),
         SceneObject("LayeredTexture", 6, "Both", "", {{"BlendModes", {1, 2}}, {"Alphas", {0.5, 1.0}}}),
         SceneObject("Implementation", 7, "Shader"),
         SceneObject("BindingTable", 8, "Names", "",
                     {{"Entry", {"a", "FbxPropertyEntry", "b", "FbxSemanticEntry"}}})},
        {Link("OO", 1, 0), Link("OO", 2, 1), Link("OO", 3, 1), Link("OP", 4, 3, "DiffuseColor"),
         Link("OO", 5, 4), Link("OO", 4, 6), Link("OO", 7, 3), Link("OO", 8, 7)});
}

std::vector<FbxField> Character() {
    const Doubles matrix = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 2, 3, 4, 1};
    const std::vector<FbxField> legacyDeformers = {
        {"Link", {"Bone"}, {{"Indexes", {0, 1}}, {"Weights", {1.0, 0.5}}, {"Transform", {matrix}}}},
        {"Shape", {"Face.Grin"}, {{"Indexes", {Ints{0}}}, {"Vertices", {Doubles{1, 2, 3}}}}}};
    std::vector<FbxField> oldMesh = Quad();
    oldMesh.insert(oldMesh.end(), legacyDeformers.begin(), legacyDeformers.end());
    return test::SceneFields(
        {SceneObject("Model", 1, "Body", "Mesh"), SceneObject("Geometry", 2, "Body", "Mesh", Quad()),
         SceneObject("Model", 3, "Bone", "LimbNode"),
         SceneObject("NodeAttribute", 4, "Bone", "LimbNode", {{"Size", {1.0}}}),
         SceneObject("Deformer", 5, "Skin", "Skin",
                     {{"Version", {101}},
                      {"SkinningType", {"Blend"}},
                      {"Indexes", {Ints{0}}},
                      {"BlendWeights", {Doubles{1}}}}),
         SceneObject("Deformer", 6, "Bone", "Cluster",
                     {{"Indexes", {Ints{0, 1}}},
                      {"Weights", {Doubles{1, 0.5}}},
                      {"Transform", {matrix}},
                      {"TransformLink", {matrix}}}),
         SceneObject("Deformer", 7, "Face", "BlendShape"),
         SceneObject("Deformer", 8, "Smile", "BlendShapeChannel", {{"FullWeights", {Doubles{100}}}}),
         SceneObject("Geometry", 9, "Smile", "Shape",
                     {{"Indexes", {Ints{0, 2}}},
                      {"Vertices", {Doubles{0, 0, 1, 0, 1, 0}}},
                      {"Normals", {Doubles{0, 0, 0, 0, 0, 0}}}}),
         SceneObject("Pose", 10, "Bind", "BindPose",
                     {{"PoseNode", {}, {{"Node", {std::int64_t{3}}}, {"Matrix", {matrix}}}}}),
         SceneObject("Geometry", 11, "Old", "Mesh", oldMesh), SceneObject("AnimationStack", 20, "Take"),
         SceneObject("AnimationLayer", 21, "Base"),
         SceneObject(
             "AnimationCurveNode", 22, "T", "",
             {Properties({{"P", {"d", "Compound", "", ""}}, {"P", {"d|X", "Number", "", "A", 1.0}}})}),
         SceneObject("AnimationCurve", 23, "", "",
                     {{"Default", {0.0}},
                      {"KeyVer", {4009}},
                      {"KeyTime", {Int64s{0, 46186158000}}},
                      {"KeyValueFloat", {Floats{0, 1}}},
                      {"KeyAttrFlags", {Ints{24836}}},
                      {"KeyAttrDataFloat", {Floats{0, 0, 9.4199633e-30F, 0}}},
                      {"KeyAttrRefCount", {Ints{2}}},
                      {"Post-Extrapolation", {}, {{"Type", {'R'}}, {"Repetition", {2}}}}})},
        {Link("OO", 1, 0), Link("OO", 2, 1), Link("OO", 3, 0), Link("OO", 4, 3), Link("OO", 5, 2),
         Link("OO", 6, 5), Link("OO", 3, 6), Link("OO", 7, 2), Link("OO", 8, 7), Link("OO", 9, 8),
         Link("OO", 21, 20), Link("OO", 22, 21), Link("OP", 22, 3, "Lcl Translation"),
         Link("OP", 23, 22, "d|X")},
        {{"Takes",
          {},
          {{"Current", {"Take"}},
           {"Take", {"Take"}, {{"LocalTime", {std::int64_t{0}, std::int64_t{46186158000}}}}}}}});
}

std::vector<FbxField> Surfaces() {
    const Doubles grid = {0, 0, 0, 1, 1, 0, 0, 1, 0, 1, 0, 1, 1, 1, 0, 1};
    const std::vector<FbxField> surface = {{"Dimensions", {2, 2}}, {"Points", {grid}}};
    std::vector<FbxField> nurb = surface;
    nurb.insert(nurb.end(), {{"Form", {"Periodic", "Periodic"}},
                             {"KnotVectorU", {Doubles{0, 1, 2, 3, 4}}},
                             {"KnotVectorV", {Doubles{0, 1, 2, 3, 4}}},
                             {"NurbOrder", {2, 2}},
                             {"Step", {2, 2}},
                             {"MultiplicityU", {Ints{1, 1}}},
                             {"MultiplicityV", {Ints{1, 1}}}});
    std::vector<FbxField> nurbsSurface = surface;
    nurbsSurface.insert(nurbsSurface.end(), {{"Form", {"Open", "Open"}},
                                             {"KnotVectorU", {Doubles{0, 0, 1, 1}}},
                                             {"KnotVectorV", {Doubles{0, 0, 1, 1}}},
                                             {"NurbsSurfaceOrder", {2, 2}}});
    return test::SceneFields(
        {SceneObject("Geometry", 1, "A", "Nurb", nurb),
         SceneObject("Geometry", 2, "B", "NurbsSurface", nurbsSurface),
         SceneObject("Geometry", 3, "C", "Patch",
                     {{"PatchType", {"Bezier", "Linear"}},
                      {"Dimensions", {2, 2}},
                      {"Points", {Doubles{0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0}}},
                      {"Closed", {1, 0}}}),
         SceneObject("Geometry", 4, "D", "NurbsCurve",
                     {{"Order", {2}},
                      {"Form", {"Open"}},
                      {"Points", {Doubles{0, 0, 0, 1, 1, 0, 0, 1}}},
                      {"KnotVector", {Doubles{0, 0, 1, 1}}}}),
         SceneObject("Geometry", 5, "E", "TrimNurbsSurface", {{"FlipNormals", {1}}}),
         SceneObject("Geometry", 6, "F", "Boundary"),
         SceneObject("Geometry", 7, "G", "Line",
                     {{"Points", {Doubles{0, 0, 0, 1, 0, 0}}}, {"PointsIndex", {Ints{0, ~1}}}})},
        {Link("OO", 2, 5), Link("OO", 4, 6), Link("OO", 6, 5), Link("OO", 5, 0)});
}

std::vector<FbxField> Settings() {
    const FbxField info = {"SceneInfo",
                           {"SceneInfo::GlobalInfo", "UserData"},
                           {{"Type", {"UserData"}},
                            {"MetaData", {}, {{"Title", {"t"}}}},
                            {"Thumbnail", {}, {{"Format", {1}}, {"Size", {64}}}}}};
    return test::SceneFields(
        {SceneObject("Model", 1, "Eye", "Camera"),
         SceneObject("NodeAttribute", 2, "Eye", "Camera", {{"Position", {0.0, 1.0, 2.0}}}),
         SceneObject("Model", 3, "Lamp", "Light"), SceneObject("NodeAttribute", 4, "Lamp", "Light"),
         SceneObject("NodeAttribute", 5, "Cut", "CameraSwitcher",
                     {{"CameraId", {1}}, {"CameraIndexName", {"Model::Eye"}}}),
         SceneObject("NodeAttribute", 6, "Mark", "Marker"),
         SceneObject("NodeAttribute", 7, "Lod", "LodGroup"),
         SceneObject("SelectionNode", 8, "Some", "", {{"VertexIndexArray", {1, 2}}}),
         SceneObject("Gadget", 9, "Odd", "Round",
                     {Properties({{"P", {"Data", "Blob", "", "U", 3}, {{"BinaryData", {FbxBlob(3)}}}}})}),
         SceneObject("Model", 10, "Camera Switcher", "CameraSwitcher")},
        {Link("OO", 1, 0), Link("OO", 2, 1), Link("OO", 3, 0), Link("OO", 4, 3), Link("OO", 5, 10),
         Link("PO", 9, 3, "Size"), Link("PP", 9, 3, "Data")},
        {{"GlobalSettings", {}, {Properties({{"P", {"UpAxis", "int", "Integer", "", 2}}})}},
         {"Documents",
          {},
          {{"Count", {2}},
           {"Document", {std::int64_t{90}, "", "Scene"}, {info, {"RootNode", {std::int64_t{0}}}}},
           {"Document", {std::int64_t{91}, "Inner", "Document"}, {{"RootNode", {std::int64_t{-1}}}}}}},
         {"References",
          {},
          {{"Reference", {"r", "Internal"}, {{"Object", {std::int64_t{1}, "Model::Eye"}}}}}},
         {"Switcher", {}, {{"CameraIndexName", {"Eye"}}}},
         {"Embedding",
          {},
          {{"File",
            {},
            {{"Filename", {"../x"}},
             {"Content", {5}, {{"BinaryData", {FbxBlob(5)}}}},
             {"Consumers", {}, {{"Consumer", {std::int64_t{9}, "Data", 0}}}}}}}}});
}

// Before version 7 objects go by their names, and takes have their animation.

FbxField NamedObject(const char* type, const char* name, const char* subType = "",
                     std::vector<FbxField> block = {}) {
    return {.name = type, .values = {name, subType}, .block = std::move(block), .hasEmptyBlock = true};
}

FbxField OldProperties(std::vector<FbxField> properties) {
    return {"Properties60", {}, std::move(properties)};
}

/// A take of version 6 that moves "Model::Body".
FbxField OldTakes() {
    const FbxField keys = {"Key",
                           {std::int64_t{0}, 1.0, 'U', 's', 0.5, 0.25, 'a', 0.3, 0.3,  //
                            std::int64_t{46186158000}, 2.0, 'L'}};
    const FbxField axis = {"Channel", {"X"}, {{"Default", {1.0}}, {"KeyVer", {4005}}, keys}};
    const FbxField translation = {
        "Channel",
        {"T"},
        {axis, {"TimeWarpID", {3}}, {"LayerChannel", {}, {{"LayerID", {1}}, axis}}, {"LayerType", {1}}}};
    const FbxField warp = {"TW", {3}, {{"Channel", {"Slow"}, {{"Default", {0.0}}, keys}}}};
    return {"Takes",
            {},
            {{"Current", {"Walk"}},
             {"Take",
              {"Walk"},
              {{"LocalTime", {std::int64_t{0}, std::int64_t{46186158000}}},
               {"TimeWarps", {}, {warp}},
               {"Model",
                {"Model::Body"},
                {{"Channel", {"Transform"}, {translation}},
                 {"Channel", {"Smile"}, {{"Default", {30.0}}, keys}}}}}}}};
}

std::vector<FbxField> OldMesh() {
    std::vector<FbxField> mesh = Quad();
    mesh.insert(mesh.end(),
                {Element("LayerElementMaterial", "AllSame", {{"Materials", {Ints{0}}}}),
                 Element("LayerElementUV", "ByPolygonVertex",
                         {{"UV", {Doubles{0, 0, 1, 1}}}, {"UVIndex", {Ints{0, 1, 1, 0}}}}),
                 Element("LayerElementTexture", "ByPolygon", {{"TextureAlpha", {1.0}}, {"TextureId", {0}}}),
                 Layer({"LayerElementMaterial", "LayerElementUV", "LayerElementTexture"}),
                 {"Link", {"Model::Bone"}, {{"Indexes", {Ints{0, 1}}}, {"Weights", {Doubles{1, 0.5}}}}},
                 {"Shape", {"Smile"}, {{"Indexes", {Ints{0}}}, {"Vertices", {Doubles{1, 2, 3}}}}}});
    return mesh;
}

std::vector<FbxField> Version6() {
    std::vector<FbxField> mesh = OldMesh();
    mesh.push_back(OldProperties({{"Property", {"Smile", "Shape", "A+N", 30.0}},
                                  {"Property", {"Mood", "enum", "A+U", 1, "glad~sad"}}}));
    mesh.push_back({"NodeAttributeName", {"Geometry::Body"}});
    const std::vector<FbxField> poseScene = {{"Model", {"Model::Hand"}, {{"Type", {"Limb"}}}}};
    const auto connect = [](const char* source, const char* destination) {
        return FbxField{"Connect", {"OO", source, destination}};
    };
    return test::SceneFields(
        {NamedObject("Model", "Model::Body", "Mesh", mesh),
         NamedObject("Model", "Model::Twin", "Mesh", {{"NodeAttributeName", {"Geometry::Body"}}}),
         NamedObject("Model", "Model::Bone", "LimbNode", {{"Version", {232}}, {"Shading", {'T'}}}),
         NamedObject("Model", "Model::Producer Top", "Camera", {{"Position", {Doubles{7, 8, 9}}}}),
         NamedObject("Model", "Model::Camera Switcher", "", {{"CameraIndexName", {"Model::Eye"}}}),
         NamedObject(
             "Material", "Material::Red", "",
             {{"Version", {101}}, OldProperties({{"Property", {"Diffuse", "ColorRGB", "", 1.0, 0.0, 0.0}}})}),
         NamedObject("Texture", "Texture::Skin", "", {{"FileName", {"a.png"}}, {"Cropping", {1, 2, 3, 4}}}),
         NamedObject("Deformer", "Deformer::Skin", "Skin"),
         NamedObject("Deformer", "SubDeformer::Bone", "Cluster", {{"Indexes", {0}}, {"Weights", {1.0}}}),
         NamedObject("Pose", "Pose::Bind", "BindPose", {{"PoseNode", {}, {{"Node", {"Model::Bone"}}}}}),
         NamedObject("Pose", "Pose::Fist", "CharacterPose", {{"PoseScene", {}, poseScene}}),
         NamedObject("Constraint", "Constraint::Hold", "Parent-Child",
                     {{"Version", {101}}, {"Offset", {1.0}}}),
         NamedObject("Constraint", "Constraint::Hero", "Character"),
         NamedObject("AnimationStack", "AnimationStack::Walk"),
         NamedObject("AnimationLayer", "AnimationLayer::Base"),
         NamedObject("AnimationCurveNode", "AnimationCurveNode::T")},
        {connect("Model::Body", "Model::Scene"),
         connect("Model::Bone", "Model::Body"),
         connect("Material::Red", "Model::Body"),
         connect("Texture::Skin", "Model::Body"),
         connect("Deformer::Skin", "Model::Body"),
         connect("SubDeformer::Bone", "Deformer::Skin"),
         connect("Model::Bone", "SubDeformer::Bone"),
         connect("AnimationLayer::Base", "AnimationStack::Walk"),
         connect("AnimationCurveNode::T", "AnimationLayer::Base"),
         {"Connect", {"OP", "AnimationCurveNode::T", "Model::Body", "Lcl Translation"}},
         {"Connect", {"OP", "Model::Twin", "Constraint::Hold", "Constrained object (Child)"}}},
        {OldTakes(),
         {"Version5",
          {},
          {{"AmbientRenderSettings", {}, {{"AmbientLightColor", {Doubles{1, 1, 1, 1}}}}},
           {"ShadowPlanes", {}, {{"Count", {1}}, {"Plane", {Doubles{0, 0, 0, 0, 1, 0, 1}}}}},
           {"Settings", {}, {{"FrameRate", {"24"}}, {"TimeMarker", {"Start"}, {{"Time", {5}}}}}}}}});
}

std::vector<FbxField> Version5() {
    std::vector<FbxField> mesh = Quad();
    mesh.insert(mesh.end(),
                {{"GeometryVersion", {123}},
                 {"Normals", {Doubles{0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1}}},
                 {"Material", {"Material::Red"}, {{"Diffuse", {Doubles{1, 0, 0}}}}},
                 {"Texture", {"Texture::Skin"}, {{"Media", {"Video::Clip"}}}},
                 {"MaterialAssignation", {"ByPolygon"}},
                 {"Materials", {Ints{0}}},
                 {"TextureId", {Ints{0}}},
                 {"GeometryUVInfo",
                  {},
                  {{"MappingInformationType", {"ByPolygon"}},
                   {"TextureUV", {Doubles{0, 0, 1, 1}}},
                   {"TextureVertexIndex", {Ints{0, 1, 1, 0}}}}},
                 {"Link", {"Model::Bone"}, {{"Indexes", {Ints{0, 1}}}, {"Weights", {Doubles{1, 0.5}}}}},
                 {"Channel", {"Transform"}, {{"Channel", {"T"}, {{"Channel", {"X"}, {{"Default", {1.0}}}}}}}},
                 {"Children", {"Model::Bone"}}});
    return {{"Model", {"Model::Body"}, mesh},
            {"Model",
             {"Model::Bone"},
             {{"Type", {"Limb"}},
              {"Limits", {}, {{"RAuto", {0}}, {"REnable", {1}}, {"RXDefault", {10.0}}}},
              {"UserProperty", {}, {{"Name", {"Fuel"}}, {"Type", {"Number"}}, {"Value", {5.0}}}}}},
            {"Model", {"Model::Eye"}, {{"Type", {"Camera"}}, {"Version", {210}}, {"LookAtModel", {"Bone"}}}},
            {"Media",
             {},
             {{"Video", {}, {{"Video", {"Video::Clip"}, {{"Type", {"Clip"}}, {"Filename", {"a.png"}}}}}}}},
            OldTakes()};
}

}  // namespace

std::vector<SeedScene> GetSeedScenes() {
    return {{"mesh", ShadedMesh()},   {"character", Character()},      {"surfaces", Surfaces()},
            {"settings", Settings()}, {"version 6", Version6(), 6100}, {"version 5", Version5(), 5000}};
}

std::vector<Seed> WriteSeeds(bool asAscii) {
    std::vector<Seed> seeds;
    for (const SeedScene& scene : GetSeedScenes()) {
        for (test::FbxWriteOptions options : test::kEveryFbxEncoding) {
            if (options.isAscii != asAscii) continue;
            if (scene.version != 0) {
                if (options.version >= 7500 || !options.deflatesArrays) continue;  // there was neither
                options.version = scene.version;
            }
            // Its code would have to fit the time of the file.
            options.hasTrailer = options.isEncrypted;
            seeds.push_back(
                {std::string(scene.name) + " " + options.name, test::WriteFbxFile(scene.fields, options)});
        }
    }
    return seeds;
}

}  // namespace fbxkit::fuzz
