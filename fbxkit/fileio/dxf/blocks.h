#pragma once

#include <optional>

#include "fbxkit/fileio/dxf/entities.h"
#include "fbxkit/fileio/dxf/meshes.h"

namespace fbxkit {

class FbxNameUniquifier;
class FbxNode;
class FbxScene;

/// The blocks of a file: groups of entities that INSERT entities place in the drawing, and in other blocks.
/// Each block that is used is read once, and all nodes that show it share its mesh.
class FbxDxfBlocks {
public:
    FbxDxfBlocks(FbxScene& scene, FbxNameUniquifier& names, FbxDxfPairs& pairs, FbxDxfEntityReader& entities,
                 FbxDxfMeshBuilder& meshes);

    /// Sets where the section of the blocks begins. Without it the section is looked for behind the first
    /// INSERT.
    void SetSection(const FbxTextLines& lines) { section = lines; }

    /// Adds a node for the inserted block, with nodes below for the blocks inside. Adds nothing for an
    /// unknown name.
    void Insert(const FbxDxfInsert& insert, FbxNode& parent);
    /// Whether blocks were left out, since they contain themselves or repeat too often.
    bool HasLeftOut() const { return hasLeftOut; }

private:
    struct Block {
        FbxTextLines entities;
        FbxVec3 basePoint;
        bool isRead = false;
        bool isWhole = false;
        FbxDxfMesh mesh = {};
        Vector<FbxDxfInsert> inserts = {};
    };
    struct Instance {
        FbxDxfInsert insert;
        FbxNode* parent;
        std::int32_t outer;  // the instance that this one is in, or -1
        const Block* block = nullptr;
    };

    Block* Find(std::string_view name);
    void FindAll();
    bool FindSection();
    void Read(Block& block);
    static bool IsInsideItself(const Vector<Instance>& instances, const Instance& instance);
    bool Spend(const Block& block);
    FbxNode* CreateNode(const Instance& instance);

    FbxScene& scene;
    FbxNameUniquifier& names;
    FbxDxfPairs& pairs;
    FbxDxfEntityReader& entities;
    FbxDxfMeshBuilder& meshes;
    std::optional<FbxTextLines> section;
    bool hasFoundAll = false;
    HashMap<std::string_view, Block> blocks;
    std::int64_t budget;
    bool hasLeftOut = false;
};

}  // namespace fbxkit
