#include "fbxkit/fileio/obj/obj_reader.h"

#include <algorithm>
#include <iterator>
#include <map>

#include "fbxkit/fileio/name_uniquifier.h"
#include "fbxkit/fileio/obj/mesh_builder.h"
#include "fbxkit/fileio/obj/statements.h"
#include "fbxkit/fileio/obj/surface.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/foundation/sorted_maps.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/material_converter.h"

namespace fbxkit {
namespace {

/// By name, which is the same in any letter case.
using GroupMap =
    std::map<FbxUtf8String, FbxObjGroup, FbxTextLess, Allocator<std::pair<const FbxUtf8String, FbxObjGroup>>>;

/// One pass over the file.
class SceneReading {
public:
    SceneReading(FbxScene& scene, std::string_view path, std::string_view text)
        : scene(scene),
          manager(*scene.GetManager()),
          statements(FbxTextLines(text)),
          libraries(manager, path) {}

    /// Surfaces are in the scene afterwards. False when a statement lacks what it can't do without.
    bool ReadStatements();
    /// Adds a node for each group that has faces. False when no group of the file has any.
    bool BuildGroups(FbxNode& parent);

private:
    struct Statement {
        std::string_view keyword;
        bool (SceneReading::*read)(std::string_view arguments);
    };
    static const Statement kStatements[];

    // Each answers false when the file can't be read any further.

    bool Ignore(std::string_view) { return true; }
    bool ReadPosition(std::string_view text);
    bool ReadNormal(std::string_view text);
    bool ReadTextureCoordinate(std::string_view text);
    bool ReadParameterVertex(std::string_view text);
    bool ReadFace(std::string_view text);
    bool ReadGroupName(std::string_view text);
    bool ReadSmoothingGroup(std::string_view text);
    bool OpenMaterialLibraries(std::string_view names);
    bool SelectMaterial(std::string_view text);
    bool ReadBasis(std::string_view text);
    bool ReadDegrees(std::string_view text);
    bool SkipCurve(std::string_view);
    bool ReadSurface(std::string_view text);

    bool ReadCorner(std::string_view text, FbxObjCorner& corner) const;
    FbxNode* CreateNode(std::string_view name);
    void Notify(std::string_view text) { FbxNotifyUser(manager, text); }

    FbxScene& scene;
    FbxKitManager& manager;
    FbxObjStatements statements;
    FbxObjVertices vertices;

    GroupMap groups;
    FbxObjGroup* group = nullptr;  // the current one, from its first face on
    FbxUtf8String groupName = kDefaultGroup;
    std::int32_t smoothingGroup = 0;
    Vector<FbxObjCorner> faceCorners;

    FbxObjMaterialLibraries libraries;
    Vector<FbxObjLook> looks{{}};
    HashMap<FbxUtf8String, std::int32_t> looksOfMaterials;
    std::int32_t currentLook = FbxObjMeshBuilder::kNoLook;

    FbxObjSurfaceForm surfaceForm;
    FbxNameUniquifier nodeNames;

    static constexpr const char* kDefaultGroup = "default";
    static constexpr std::string_view kBodyEnd = "end";  // of a curve or surface
};

// The frequent ones first.
constexpr SceneReading::Statement SceneReading::kStatements[] = {
    {"f", &SceneReading::ReadFace},
    {"v", &SceneReading::ReadPosition},
    {"vn", &SceneReading::ReadNormal},
    {"vt", &SceneReading::ReadTextureCoordinate},
    {"vp", &SceneReading::ReadParameterVertex},
    {"g", &SceneReading::ReadGroupName},
    {"s", &SceneReading::ReadSmoothingGroup},
    {"usemtl", &SceneReading::SelectMaterial},
    {"mtllib", &SceneReading::OpenMaterialLibraries},
    {"o", &SceneReading::Ignore},
    {"mg", &SceneReading::Ignore},
    {"cstype", &SceneReading::ReadBasis},
    {"deg", &SceneReading::ReadDegrees},
    {"bmat", &SceneReading::Ignore},
    {"step", &SceneReading::Ignore},
    {"curv", &SceneReading::SkipCurve},
    {"curv2", &SceneReading::SkipCurve},
    {"surf", &SceneReading::ReadSurface},
};

bool SceneReading::ReadStatements() {
    while (statements.Next()) {
        const std::string_view keyword = statements.GetKeyword();
        if (keyword.starts_with('#')) continue;
        const auto found = std::ranges::find(kStatements, keyword, &Statement::keyword);
        if (found == std::end(kStatements)) {
            Notify(FbxUtf8StringConcat("Object not supported : ", keyword, "\n"));
        } else if (!(this->*found->read)(statements.GetArguments())) {
            return false;
        }
    }
    return true;
}

// Vertices

bool SceneReading::ReadPosition(std::string_view text) {
    double numbers[5];
    const int count = FbxObjReadNumbers(text, numbers);
    // Of more than four, those behind the third are a colour.
    const double w = count == 4 ? numbers[3] : 1;
    if (count >= 3) vertices.positions.Append({numbers[0], numbers[1], numbers[2], w});
    return count >= 3;
}

bool SceneReading::ReadNormal(std::string_view text) {
    double numbers[3];
    if (FbxObjReadNumbers(text, numbers) < 3) return false;
    vertices.normals.Append({numbers[0], numbers[1], numbers[2], 0});
    return true;
}

bool SceneReading::ReadTextureCoordinate(std::string_view text) {
    double numbers[2] = {};
    if (FbxObjReadNumbers(text, numbers) == 0) return false;
    vertices.textureCoordinates.Append({numbers[0], numbers[1]});
    return true;
}

/// Only curves on surfaces use them.
bool SceneReading::ReadParameterVertex(std::string_view text) {
    double number;
    return FbxObjReadNumbers(text, {&number, 1}) == 1;
}

// Faces

/// Numbers count from 1, or back from the last one of the list so far. -1 for anything else.
std::int32_t ResolveIndex(std::int32_t number, std::int32_t count) {
    if (number > 0 && number <= count) return number - 1;
    return number < 0 && number >= -count ? count + number : -1;
}

/// "position", "position/texture coordinate", "position//normal" or all three.
bool SceneReading::ReadCorner(std::string_view text, FbxObjCorner& corner) const {
    std::int32_t numbers[3] = {};
    for (std::int32_t& number : numbers) {
        FbxReadNumber(text, number);
        const std::size_t separator = text.find('/');
        if (separator == text.npos) break;
        text.remove_prefix(separator + 1);
    }
    corner.position = ResolveIndex(numbers[0], vertices.positions.ItemCount());
    corner.textureCoordinate = ResolveIndex(numbers[1], vertices.textureCoordinates.ItemCount());
    corner.normal = ResolveIndex(numbers[2], vertices.normals.ItemCount());
    return numbers[0] != 0;
}

/// Leaves out corners without position, and faces that can't be read or keep fewer than three corners.
bool SceneReading::ReadFace(std::string_view text) {
    if (!group) group = &groups[groupName];
    faceCorners.clear();
    for (std::string_view word = FbxObjNextWord(text); !word.empty(); word = FbxObjNextWord(text)) {
        if (word.starts_with('#')) break;  // a comment
        FbxObjCorner corner;
        if (!ReadCorner(word, corner)) return true;
        if (corner.position >= 0) faceCorners.push_back(corner);
    }
    if (faceCorners.size() < 3) return true;
    group->faces.Append({.firstCorner = group->corners.ItemCount(),
                         .cornerCount = static_cast<std::int32_t>(faceCorners.size()),
                         .smoothingGroup = smoothingGroup,
                         .look = currentLook});
    group->corners.Append(faceCorners);
    return true;
}

bool SceneReading::ReadGroupName(std::string_view text) {
    groupName = text.empty() ? std::string_view(kDefaultGroup) : text;
    std::replace(groupName.GetText(), groupName.GetText() + groupName.GetLength(), ' ', '_');
    group = nullptr;
    return true;
}

bool SceneReading::ReadSmoothingGroup(std::string_view text) {
    std::int32_t number;  // 0 for "off"
    if (FbxReadNumber(text, number) != text.data() || FbxObjNextWord(text) == "off") smoothingGroup = number;
    return true;
}

// Materials

bool SceneReading::OpenMaterialLibraries(std::string_view names) {
    if (!libraries.OpenMaterialLibraries(names)) Notify("Unable to load material library\n");
    return true;
}

bool SceneReading::SelectMaterial(std::string_view text) {
    // Names may have blanks, but what follows a name may also be a comment.
    const std::string_view name = libraries.IsDefined(text) ? text : FbxObjNextWord(text);
    if (name.empty()) return true;
    const auto [known, isNew] = looksOfMaterials.try_emplace(name, FbxObjMeshBuilder::kNoLook);
    if (known->second == FbxObjMeshBuilder::kNoLook) {
        const FbxObjLook look = libraries.ReadMaterial(name);
        if (look.material) {
            known->second = static_cast<std::int32_t>(looks.size());
            looks.push_back(look);
        } else {
            Notify(FbxUtf8StringConcat("Unable to read material \"", name, "\" in .mtl file\n"));
        }
    }
    currentLook = known->second;
    return true;
}

// Free-form surfaces

bool SceneReading::ReadBasis(std::string_view text) {
    using enum FbxObjSurfaceForm::Basis;
    constexpr std::string_view kOtherBases[] = {"bmatrix", "bezier", "cardinal", "taylor"};
    std::string_view word = FbxObjNextWord(text);
    if (word == "rat") {
        surfaceForm.isRational = true;
        word = FbxObjNextWord(text);
    }
    if (word == "bspline") {
        surfaceForm.basis = kBSpline;
    } else if (std::ranges::find(kOtherBases, word) != std::end(kOtherBases)) {
        surfaceForm.basis = kOther;
    }
    return true;
}

bool SceneReading::ReadDegrees(std::string_view text) {
    for (std::int32_t* degree : {&surfaceForm.uDegree, &surfaceForm.vDegree}) {
        const std::string_view word = FbxObjNextWord(text);
        if (!word.empty()) FbxReadNumber(word, *degree);
    }
    return true;
}

bool SceneReading::SkipCurve(std::string_view) {
    while (statements.Next() && statements.GetKeyword() != kBodyEnd) {
    }
    return true;
}

bool SceneReading::ReadSurface(std::string_view text) {
    if (surfaceForm.basis == FbxObjSurfaceForm::Basis::kNone) return false;
    FbxObjSurface surface{.form = surfaceForm};
    for (int i = 0; i < 4; ++i) FbxObjNextWord(text);  // the range of the parameters
    FbxObjCorner corner;
    for (std::string_view word = FbxObjNextWord(text); !word.empty() && ReadCorner(word, corner);
         word = FbxObjNextWord(text)) {
        if (corner.position >= 0) surface.controlPoints.push_back(vertices.positions[corner.position]);
    }
    while (statements.Next() && statements.GetKeyword() != kBodyEnd) {
        if (statements.GetKeyword() == "parm") surface.ReadParameters(statements.GetArguments());
    }

    FbxNode* const node = CreateNode(groupName);
    if (FbxNurbs* const nurbs = surface.BuildNurbs(*node, looks[static_cast<std::size_t>(currentLook)])) {
        node->SetNodeAttribute(nurbs);
        scene.GetRootNode()->AddChildNode(node);
    } else {
        Notify("Object not supported : surf\n");
        node->Destroy();
    }
    return true;
}

// Nodes

FbxNode* SceneReading::CreateNode(std::string_view name) {
    FbxObjectName uniqueName(name);
    nodeNames.MakeUnique(uniqueName);
    return FbxNode::Create(&manager, uniqueName.GetNameAsString());
}

bool SceneReading::BuildGroups(FbxNode& parent) {
    bool isBuilt = groups.empty();
    const bool hasTextures = std::ranges::any_of(looks, &FbxObjLook::texture);
    FbxObjMeshBuilder builder(manager, vertices, looks, libraries.HasLibraries());
    for (auto& [name, faces] : groups) {
        if (faces.faces.IsEmpty()) continue;  // none of them could be read
        isBuilt = true;
        FbxNode* const node = CreateNode(name);
        node->SetNodeAttribute(builder.BuildMesh(faces, *node));
        if (hasTextures) node->SetShadingMode(FbxNodeShadingMode::kLetterU);
        parent.AddChildNode(node);
        faces = {};  // the mesh has it all
    }
    return isBuilt;
}

}  // namespace

bool FbxObjReader::OpenPath(std::string_view filePath) {
    path = filePath;
    if (FbxReadFileContent(path, text)) return true;
    status.SetCodeFormatted(kStatusFailure, "File not opened");
    return false;
}

bool FbxObjReader::ReadDocument(FbxDocument& document) {
    FbxScene* const scene = document.As<FbxScene>();
    if (!scene) {
        status.SetCodeFormatted(kStatusFailure, "Document not supported");
        return false;
    }
    SceneReading reading(*scene, path, {text.data(), text.size()});
    if (!reading.ReadStatements()) return false;

    FbxNode* parent = scene->GetRootNode();
    if (GetSettings().ReadBool("Import|AdvOptGrp|FileFormat|Obj|ReferenceNode", true)) {
        parent = FbxNode::Create(&manager, FbxPathGetFileName(path, false) + "_root");
        scene->GetRootNode()->AddChildNode(parent);
    }
    if (!reading.BuildGroups(*parent)) return false;
    FbxMaterialConverter().ConnectTexturesToMaterials(*scene);
    return true;
}

}  // namespace fbxkit
