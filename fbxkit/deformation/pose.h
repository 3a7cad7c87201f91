#pragma once

#include <vector>

#include "fbxkit/mathematics/matrix4.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxNode;
class FbxScene;

/// The places of nodes at a certain moment: when a skin was bound to them (a bind pose), or at rest.
///
/// The nodes are sources of the property "Nodes", and their order there is that of the entries. Only
/// AddNodeMatrix connects nodes there. A node has one entry at most, which goes when the node does.
class FbxPose : public FbxObject {
    FBX_OBJECT_CLASS(FbxPose, FbxObject)
public:
    void SetPoseKind(bool isBind) { isBindPose = isBind; }
    bool IsBindPose() const { return isBindPose; }
    const char* GetTypeName() const override { return isBindPose ? "BindPose" : "RestPose"; }

    /// Adds an entry for a node and answers its index, or -1. A node that has an entry already keeps its
    /// matrix.
    ///
    /// Without `allowConflicts` that matrix must be equal to the new one, and a bind pose doesn't take a node
    /// that another bind pose has with a different matrix. `isLocal` says that the matrix is relative to the
    /// node's parent.
    int AddNodeMatrix(FbxNode* node, const FbxMatrix4& matrix, bool isLocal = false,
                      bool allowConflicts = true);
    void RemoveEntry(int index);

    // Entries. An index outside the pose gives null, the identity or false.

    int GetEntryCount() const;
    FbxNode* GetEntryNode(int index) const;
    const FbxMatrix4& GetEntryMatrix(int index) const;
    bool SetEntryMatrix(int index, const FbxMatrix4& matrix);
    /// Whether the matrix is relative to the node's parent.
    bool IsEntryLocal(int index) const;
    /// The index of the node's entry; -1 when it has none.
    int FindNodeIndex(const FbxNode* node) const;
    /// The index of the first node with this name, or with this initial name; -1 when there is none.
    int FindNameIndex(std::string_view name, bool byInitialName = false) const;

    // The poses that have an entry for the node.

    /// An entry of a pose.
    struct Place {
        FbxPose* pose;
        int index;
    };
    enum class Kind { kAny = 0, kBind = 1, kRest = 2 };
    /// The entries for a node in all poses of a scene.
    static std::vector<Place> FindPosesInScene(const FbxScene& scene, const FbxNode& node,
                                               Kind kind = Kind::kAny);
    /// The entries for a node in all poses of all scenes of its manager.
    static std::vector<Place> FindPosesInManager(const FbxNode& node, Kind kind = Kind::kAny);

    FbxObject& Copy(const FbxObject& other) override;

    enum PropertyId { kNodes = FbxObject::kPropertyEnd, kPropertyEnd };
    FbxPropertyRef Nodes() const { return Property(kNodes); }

    static constexpr unsigned kNotices =
        FbxPropertyTable::kConnectRequest | FbxPropertyTable::kAfterDisconnect;
    bool ConnectNotify(const FbxConnectEvent& event) override;

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    struct Record {
        FbxMatrix4 matrix;
        bool isLocal;
        int highestIndex;  // entries only move down
    };
    const Record* FindRecord(int index) const;
    bool HasConflict(const FbxNode& node, const FbxMatrix4& matrix) const;

    HashMap<const FbxObject*, Record> records;
    bool isBindPose = false;
};

}  // namespace fbxkit
