#pragma once

#include <optional>

#include "fbxkit/fileio/dxf/dxf_entities.h"
#include "fbxkit/fileio/dxf/dxf_meshes.h"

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

    /// States where the section of the blocks begins. Without it the section is looked for behind the first
    /// INSERT.
    void SetSection(const FbxTextLines& lines) { section = lines; }

    /// Adds a node for the block with all that is inserted in it. Nothing for a name that isn't there.
    void Insert(const FbxDxfInsert& insert, FbxNode& parent);
    /// Whether a drawing of blocks in blocks was too large, so that some were left out.
    bool HasLeftOut() const { return hasLeftOut; }

private:
    struct Block {
        FbxTextLines entities;
        FbxVec3 basePoint;
        bool isRead = false;
        bool isWhole = false;
        FbxDxfMesh mesh;
        Vector<FbxDxfInsert> inserts;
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
