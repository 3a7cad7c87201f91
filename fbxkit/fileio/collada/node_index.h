#pragma once

#include <cstddef>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

struct _xmlNode;

namespace fbxkit {

class FbxLoadBudget;
class FbxNode;

/// The imported nodes by what the document calls them. Several can have one name: the joints of characters of
/// one kind, and the copies that "instance_node" makes.
class FbxColladaNodeIndex {
public:
    /// What a node is, from the most to the least likely to be meant as a joint.
    enum class Role { kJoint, kGroup, kContent };
    /// A node and all below it, by their numbers.
    struct Branch {
        FbxNode* node;
        std::size_t first;
        std::size_t last;  // the node itself
        std::size_t depth;
        Role role;
    };
    /// Nodes of one name, by rising numbers. They last until the next node is added.
    using Namesakes = std::span<const Branch>;

    std::size_t GetCount() const { return branches.size(); }
    /// Adds a node, after all nodes below it: its number is the count of those that are there.
    void Add(const Branch& branch, const _xmlNode* element);

    /// The last node with that id; null when there is none.
    FbxNode* FindById(std::string_view id) const;
    Namesakes FindAllById(std::string_view id) const;
    Namesakes FindAllBySid(std::string_view sid) const;
    /// What the "skeleton" elements of an "instance_controller" name, without names that no node has.
    Vector<Namesakes> FindSkeletons(const _xmlNode* instance) const;
    /// Of one or more joints, that which a node means by their name: the nearest one, and one in the node's
    /// skeletons before any other. Null when the load can't afford the search.
    FbxNode* ChooseJoint(Namesakes joints, std::span<const Namesakes> skeletons, const FbxNode& node,
                         FbxLoadBudget& budget) const;

private:
    const Branch* FindNearest(Namesakes namesakes, const FbxNode& node, FbxLoadBudget& budget) const;

    HashMap<FbxUtf8String, Vector<Branch>> byId;
    HashMap<FbxUtf8String, Vector<Branch>> bySid;
    HashMap<const FbxNode*, Branch> branches;
};

}  // namespace fbxkit
