#pragma once

#include <optional>

#include "fbxkit/fileio/dxf/entities.h"
#include "fbxkit/fileio/dxf/meshes.h"
#include "fbxkit/foundation/balanced_tree_map.h"

namespace fbxkit {

class FbxLoadBudget;
class FbxNameUniquifier;
class FbxNode;
class FbxScene;

/// The blocks of a file: groups of entities that INSERT entities place in the drawing, and in other blocks.
/// Each block that is used is read once, and all nodes that show it share its mesh, mostly in any colours.
class FbxDxfBlocks {
public:
    FbxDxfBlocks(FbxScene& scene, FbxNameUniquifier& names, FbxDxfPairs& pairs, FbxDxfEntityReader& entities,
                 FbxDxfMeshBuilder& meshes);

    /// Sets where the section of the blocks begins. Without it the section is looked for behind the first
    /// INSERT.
    void SetSection(const FbxTextLines& lines) { section = lines; }

    /// Adds a node for each copy of the inserted block, with nodes below for the blocks inside. Adds nothing
    /// for an unknown name.
    void Insert(const FbxDxfInsert& insert, FbxNode& parent);
    /// Whether blocks were left out, since they are inside themselves or inside too many others.
    bool HasLeftOut() const { return hasLeftOut; }
    /// The file of an inserted block that isn't in the drawing itself; "" when all are.
    std::string_view GetOtherFile() const { return otherFile; }

private:
    struct Block {
        FbxTextLines entities;
        FbxVec3 basePoint;
        std::string_view otherFile;  // that the drawing names for the block, or ""
        bool isRead = false;
        bool isWhole = false;
        FbxDxfGeometry geometry = {};
        bool hasGeometry = false;  // also when its entities had no faces
        bool isShown = false;
        HashSet<std::int32_t> colors = {};  // of its faces
        /// The meshes by what GetMeshKey answers.
        FbxBalancedTreeMap<FbxDxfInsertColors, FbxDxfMesh> meshes = {};
        Vector<FbxDxfInsert> inserts = {};
    };
    struct Instance {
        const FbxDxfInsert* insert;
        FbxDxfInsertColors colors;
        FbxNode* parent;
        std::int32_t outer;  // the instance that this one is in, or -1
        Block* block = nullptr;
    };

    Block* Find(std::string_view name);
    void FindAll();
    bool FindSection();
    void Read(Block& block);
    void AddCopies(Vector<Instance>& instances, std::int32_t number);
    bool Spend(const Instance& instance, std::int64_t copy);
    static bool IsInsideItself(const Vector<Instance>& instances, const Instance& instance);
    static FbxDxfInsertColors GetMeshKey(const Block& block, const FbxDxfInsertColors& colors);
    const FbxDxfMesh& RequireMesh(Block& block, const FbxDxfInsertColors& colors);
    FbxNode* CreateNode(const Instance& instance, std::int64_t copy);

    FbxScene& scene;
    FbxNameUniquifier& names;
    FbxDxfPairs& pairs;
    FbxDxfEntityReader& entities;
    FbxDxfMeshBuilder& meshes;
    FbxLoadBudget& budget;
    std::optional<FbxTextLines> section;
    bool hasFoundAll = false;
    HashMap<std::string_view, Block> blocks;
    bool hasLeftOut = false;
    std::string_view otherFile;
};

}  // namespace fbxkit
