#pragma once

#include <map>

#include "fbxkit/fileio/name_uniquifier.h"
#include "fbxkit/fileio/obj/mesh_builder.h"
#include "fbxkit/fileio/obj/statements.h"
#include "fbxkit/fileio/obj/surface.h"
#include "fbxkit/foundation/sorted_maps.h"

namespace fbxkit {

class FbxScene;

/// Fills a scene with what the statements of an OBJ file say: a node with a mesh for each group of faces, and
/// one for each surface.
class FbxObjSceneBuilder {
public:
    /// The path and the text are those of the file. The text has to outlive the builder.
    FbxObjSceneBuilder(FbxScene& scene, std::string_view path, std::string_view text);

    /// Throws FbxReadError. With a reference node, all meshes stand below a node that has the file's name.
    void BuildScene(bool withReferenceNode);
    /// What the scene lacks of what the file shows, as a text for the user; "" when nothing is missing.
    const FbxUtf8String& GetMissingContent() const { return missingContent; }

private:
    struct Statement {
        std::string_view keyword;
        bool (FbxObjSceneBuilder::*read)(std::string_view arguments);
    };
    static const Statement kStatements[];

    void ReadStatements();
    /// The line on which the current statement ends; the first is 1.
    int GetLineNumber() const;

    // Statements. Each of these answers false when the statement lacks what it can't do without.

    bool Ignore(std::string_view) { return true; }
    bool ReadPosition(std::string_view text);
    bool ReadNormal(std::string_view text);
    bool ReadTextureCoordinate(std::string_view text);
    bool ReadParameterVertex(std::string_view text);
    bool ReadFace(std::string_view text);
    /// Adds a face to the current group. False when it can't be read or keeps fewer than three corners.
    bool AddFace(std::string_view text);
    bool ReadGroupName(std::string_view text);
    bool ReadSmoothingGroup(std::string_view text);
    bool OpenMaterialLibraries(std::string_view names);
    bool SelectMaterial(std::string_view text);
    bool ReadBasis(std::string_view text);
    bool ReadDegrees(std::string_view text);
    bool SkipCurve(std::string_view);
    bool ReadSurface(std::string_view text);
    const FbxObjLook& RequireSurfaceLook();

    bool ReadCorner(std::string_view text, FbxObjCorner& corner) const;

    void BuildGroups(FbxNode& parent);
    bool SpendObject(const char* content);
    FbxNode* CreateNode(std::string_view name);
    void Notify(std::string_view text);

    /// Groups by name. Letter case makes no difference.
    using GroupMap = std::map<FbxUtf8String, FbxObjGroup, FbxTextLess,
                              Allocator<std::pair<const FbxUtf8String, FbxObjGroup>>>;

    FbxScene& scene;
    FbxKitManager& manager;
    const FbxUtf8String path;
    const FbxTextLines lines;
    FbxObjStatements statements;
    FbxObjVertices vertices;

    GroupMap groups;
    FbxObjGroup* group = nullptr;  // the current one, from its first face on
    FbxUtf8String groupName = kDefaultGroup;
    std::int32_t smoothingGroup = 0;
    Vector<FbxObjCorner> faceCorners;
    int firstLostFace = 0;  // its line; 0 while none was left out
    FbxUtf8String missingContent;

    FbxObjMaterialLibraries libraries;
    Vector<FbxObjLook> looks{{}};
    HashMap<FbxUtf8String, std::int32_t> looksOfMaterials;
    HashMap<std::int32_t, FbxObjLook> surfaceLooks;  // by the looks of faces
    std::int32_t currentLook = FbxObjMeshBuilder::kNoLook;

    FbxObjSurfaceForm surfaceForm;
    FbxNameUniquifier nodeNames;

    static constexpr const char* kDefaultGroup = "default";
    static constexpr std::string_view kBodyEnd = "end";  // of a curve or surface
};

}  // namespace fbxkit
