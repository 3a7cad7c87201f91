#include "fbxkit/fileio/obj/scene_builder.h"

#include <algorithm>
#include <iterator>

#include "fbxkit/fileio/read_error.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/material_converter.h"

namespace fbxkit {

// The frequent ones first.
constexpr FbxObjSceneBuilder::Statement FbxObjSceneBuilder::kStatements[] = {
    {"f", &FbxObjSceneBuilder::ReadFace},
    {"v", &FbxObjSceneBuilder::ReadPosition},
    {"vn", &FbxObjSceneBuilder::ReadNormal},
    {"vt", &FbxObjSceneBuilder::ReadTextureCoordinate},
    {"vp", &FbxObjSceneBuilder::ReadParameterVertex},
    {"g", &FbxObjSceneBuilder::ReadGroupName},
    {"s", &FbxObjSceneBuilder::ReadSmoothingGroup},
    {"usemtl", &FbxObjSceneBuilder::SelectMaterial},
    {"mtllib", &FbxObjSceneBuilder::OpenMaterialLibraries},
    {"o", &FbxObjSceneBuilder::Ignore},
    {"mg", &FbxObjSceneBuilder::Ignore},
    {"cstype", &FbxObjSceneBuilder::ReadBasis},
    {"deg", &FbxObjSceneBuilder::ReadDegrees},
    {"bmat", &FbxObjSceneBuilder::Ignore},
    {"step", &FbxObjSceneBuilder::Ignore},
    {"curv", &FbxObjSceneBuilder::SkipCurve},
    {"curv2", &FbxObjSceneBuilder::SkipCurve},
    {"surf", &FbxObjSceneBuilder::ReadSurface},
};

FbxObjSceneBuilder::FbxObjSceneBuilder(FbxScene& scene, std::string_view path, std::string_view text)
    : scene(scene),
      manager(*scene.GetManager()),
      path(path),
      lines(text),
      statements(lines),
      libraries(manager, path) {}

void FbxObjSceneBuilder::BuildScene(bool withReferenceNode) {
    ReadStatements();
    FbxNode* parent = scene.GetRootNode();
    if (withReferenceNode) {
        parent = FbxNode::Create(&manager, FbxPathGetFileName(path, false) + "_root");
        scene.GetRootNode()->AddChildNode(parent);
    }
    BuildGroups(*parent);
    FbxMaterialConverter().ConnectTexturesToMaterials(scene);
}

void FbxObjSceneBuilder::Notify(std::string_view text) {
    FbxNotifyUser(manager, text);
}

void FbxObjSceneBuilder::ReadStatements() {
    bool hasKnown = false, hasUnknown = false;
    while (statements.Next()) {
        const std::string_view keyword = statements.GetKeyword();
        if (keyword.starts_with('#')) continue;
        const auto found = std::ranges::find(kStatements, keyword, &Statement::keyword);
        if (found == std::end(kStatements)) {
            hasUnknown = true;
            Notify(FbxUtf8StringConcat("Object not supported : ", keyword, "\n"));
            continue;
        }
        hasKnown = true;
        const std::string_view arguments = statements.GetArguments();
        if (!(this->*found->read)(arguments)) {
            throw FbxReadError(
                FbxUtf8StringConcat("Line ", GetLineNumber(), " can't be read: ", keyword, ' ', arguments));
        }
    }
    if (hasUnknown && !hasKnown)
        throw FbxReadError("The file has no OBJ statements, or its text is not in UTF-8");
}

int FbxObjSceneBuilder::GetLineNumber() const {
    FbxTextLines passed = lines;
    int number = 0;
    for (std::string_view line; passed.GetBytesLeft() > statements.GetRest().GetBytesLeft(); ++number)
        passed.Next(line);
    return number;
}

// Vertices

bool FbxObjSceneBuilder::ReadPosition(std::string_view text) {
    double numbers[6];
    const int count = FbxObjReadNumbers(text, numbers);
    if (count < 3) return false;
    // Of more than four, those behind the third are a colour.
    const double w = count == 4 ? numbers[3] : 1;
    if (count == 6) {
        vertices.colors.resize(vertices.positions.size(), {1, 1, 1, 1});
        vertices.colors.emplace_back(numbers[3], numbers[4], numbers[5], 1);
    }
    vertices.positions.Append({numbers[0], numbers[1], numbers[2], w});
    return true;
}

bool FbxObjSceneBuilder::ReadNormal(std::string_view text) {
    double numbers[3];
    if (FbxObjReadNumbers(text, numbers) < 3) return false;
    vertices.normals.Append({numbers[0], numbers[1], numbers[2], 0});
    return true;
}

bool FbxObjSceneBuilder::ReadTextureCoordinate(std::string_view text) {
    double numbers[2] = {};
    if (FbxObjReadNumbers(text, numbers) == 0) return false;
    vertices.textureCoordinates.Append({numbers[0], numbers[1]});
    return true;
}

/// Only curves on surfaces use them.
bool FbxObjSceneBuilder::ReadParameterVertex(std::string_view text) {
    double number;
    return FbxObjReadNumbers(text, {&number, 1}) == 1;
}

// Faces

namespace {

/// Numbers count from 1, or back from the last one of the list so far. -1 for anything else.
std::int32_t ResolveIndex(std::int32_t number, std::int32_t count) {
    if (number > 0 && number <= count) return number - 1;
    return number < 0 && number >= -count ? count + number : -1;
}

}  // namespace

/// "position", "position/texture coordinate", "position//normal" or all three.
bool FbxObjSceneBuilder::ReadCorner(std::string_view text, FbxObjCorner& corner) const {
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

bool FbxObjSceneBuilder::ReadFace(std::string_view text) {
    if (!group) group = &groups[groupName];
    if (!AddFace(text) && firstLostFace == 0) firstLostFace = GetLineNumber();
    return true;
}

/// Corners without position are left out.
bool FbxObjSceneBuilder::AddFace(std::string_view text) {
    faceCorners.clear();
    for (std::string_view word = FbxObjNextWord(text); !word.empty(); word = FbxObjNextWord(text)) {
        if (word.starts_with('#')) break;  // a comment
        FbxObjCorner corner;
        const bool isNumber = ReadCorner(word, corner);
        if (corner.position < 0 && missingContent.IsEmpty()) {
            missingContent =
                FbxUtf8StringConcat("The face in line ", GetLineNumber(), " has corners that don't exist");
        }
        if (!isNumber) return false;
        if (corner.position >= 0) faceCorners.push_back(corner);
    }
    if (faceCorners.size() < 3) return false;
    group->faces.Append({.firstCorner = group->corners.ItemCount(),
                         .cornerCount = static_cast<std::int32_t>(faceCorners.size()),
                         .smoothingGroup = smoothingGroup,
                         .look = currentLook});
    group->corners.Append(faceCorners);
    return true;
}

bool FbxObjSceneBuilder::ReadGroupName(std::string_view text) {
    groupName = text.empty() ? std::string_view(kDefaultGroup) : text;
    std::replace(groupName.GetText(), groupName.GetText() + groupName.GetLength(), ' ', '_');
    group = nullptr;
    return true;
}

bool FbxObjSceneBuilder::ReadSmoothingGroup(std::string_view text) {
    std::int32_t number;  // 0 for "off"
    if (FbxReadNumber(text, number) != text.data() || FbxObjNextWord(text) == "off") smoothingGroup = number;
    return true;
}

// Materials

bool FbxObjSceneBuilder::OpenMaterialLibraries(std::string_view names) {
    if (!libraries.OpenMaterialLibraries(names)) Notify("Unable to load material library\n");
    return true;
}

bool FbxObjSceneBuilder::SelectMaterial(std::string_view text) {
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

/// The current material with a texture of its own: that of a surface has its directions exchanged, which
/// would show on faces with the same material.
const FbxObjLook& FbxObjSceneBuilder::RequireSurfaceLook() {
    const FbxObjLook& ofFaces = looks[currentLook];
    if (!ofFaces.texture) return ofFaces;
    const auto [known, isNew] = surfaceLooks.try_emplace(currentLook);
    if (isNew) known->second = libraries.ReadMaterial(ofFaces.texture->GetName());
    return known->second;
}

bool FbxObjSceneBuilder::ReadBasis(std::string_view text) {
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

bool FbxObjSceneBuilder::ReadDegrees(std::string_view text) {
    for (std::int32_t* degree : {&surfaceForm.uDegree, &surfaceForm.vDegree}) {
        const std::string_view word = FbxObjNextWord(text);
        if (!word.empty()) FbxReadNumber(word, *degree);
    }
    return true;
}

bool FbxObjSceneBuilder::SkipCurve(std::string_view) {
    while (statements.Next() && statements.GetKeyword() != kBodyEnd) {
    }
    return true;
}

bool FbxObjSceneBuilder::ReadSurface(std::string_view text) {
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

    if (!SpendObject("surfaces")) return true;
    FbxNode* const node = CreateNode(groupName);
    if (FbxNurbs* const nurbs = surface.BuildNurbs(*node, RequireSurfaceLook())) {
        node->SetNodeAttribute(nurbs);
        scene.GetRootNode()->AddChildNode(node);
    } else {
        Notify("Object not supported : surf\n");
        if (missingContent.IsEmpty()) missingContent = "A curved surface of an unknown form was left out";
        node->Destroy();
    }
    return true;
}

// Nodes

/// Whether the load can afford a node and what it shows: a few letters can make one.
bool FbxObjSceneBuilder::SpendObject(const char* content) {
    constexpr std::int64_t kObjectSize = 3500;
    return manager.GetService<FbxLoadBudget>().Spend(kObjectSize, content);
}

FbxNode* FbxObjSceneBuilder::CreateNode(std::string_view name) {
    return FbxNode::Create(&manager, nodeNames.MakeUnique(name));
}

/// Adds a node for each group that has faces.
void FbxObjSceneBuilder::BuildGroups(FbxNode& parent) {
    bool isBuilt = groups.empty();
    const bool hasTextures = std::ranges::any_of(looks, &FbxObjLook::texture);
    FbxObjMeshBuilder builder(manager, vertices, looks, libraries.HasLibraries());
    for (auto& [name, faces] : groups) {
        if (faces.faces.IsEmpty()) continue;  // none of them could be read
        isBuilt = true;
        if (!SpendObject("groups")) continue;
        FbxNode* const node = CreateNode(name);
        node->SetNodeAttribute(builder.BuildMesh(faces, *node));
        if (hasTextures) node->SetShadingMode(FbxNodeShadingMode::kLetterU);
        parent.AddChildNode(node);
        faces = {};  // the mesh has it all
    }
    if (!isBuilt) {
        throw FbxReadError(
            FbxUtf8StringConcat("None of the faces can be read. The first is in line ", firstLostFace));
    }
}

}  // namespace fbxkit
