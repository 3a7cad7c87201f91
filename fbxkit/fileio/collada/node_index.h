#pragma once

#include <cstddef>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

struct _xmlNode;

namespace fbxkit {

class FbxNode;

/// The imported nodes by what the document calls them. Of several with one name the last counts.
class FbxColladaNodeIndex {
public:
    /// A node and all below it, by their numbers.
    struct Branch {
        FbxNode* node;
        std::size_t first;
        std::size_t last;  // the node itself
    };
    /// A node that an "instance_node" made of a component.
    struct Copy {
        const _xmlNode* component;
        const FbxNode* node;
    };

    std::size_t GetCount() const { return count; }
    /// Adds a node, after all nodes below it. `first` is the number of nodes that were there before these.
    void Add(FbxNode& node, const _xmlNode* element, std::size_t first);

    void AddCopy(const Copy& copy) { components.emplace(copy.node, copy.component); }

    FbxNode* FindById(std::string_view id) const;
    /// The node with that sid. Joints of several characters can have the same: a joint in the branches is
    /// preferred.
    FbxNode* FindBySid(std::string_view sid, std::span<const Branch> branches) const;
    /// The branches that the "skeleton" elements of an "instance_controller" name.
    Vector<Branch> FindSkeletons(const _xmlNode* instance) const;
    /// The copies of components that hold the node or are it, the innermost first.
    Vector<Copy> FindCopiesAround(const FbxNode& node) const;

private:
    struct Numbered {
        FbxNode* node;
        std::size_t number;
    };
    HashMap<FbxUtf8String, Branch> byId;
    HashMap<FbxUtf8String, Vector<Numbered>> bySid;       // by rising numbers
    HashMap<const FbxNode*, const _xmlNode*> components;  // by their copies
    std::size_t count = 0;
};

}  // namespace fbxkit
