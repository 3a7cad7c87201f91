#pragma once

#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/balanced_tree_map.h"
#include "fbxkit/foundation/utf8_string.h"

struct _xmlNode;

namespace fbxkit {

/// The parameters of effects that are in force: those of the innermost scope hide
/// the others, and within a scope the last one of a name counts. Null when there is
/// none. The elements belong to the document.
class FbxColladaParamScopes {
public:
    /// Opens a scope with the parameters that the element holds; null opens an empty one.
    void Push(const _xmlNode* element);
    void Pop() { scopes.pop_back(); }

    /// The element with the value of a parameter: where the material sets it, else where it is declared.
    _xmlNode* FindParam(std::string_view name) const;
    /// The element that declares a parameter, whatever the material sets.
    _xmlNode* FindNewParam(std::string_view name) const { return Find(&Scope::newParams, name); }
    /// The "setparam" elements of the outermost scope to the innermost, in document order.
    Vector<_xmlNode*> GetSetParams() const;

private:
    using Names = FbxBalancedTreeMap<FbxUtf8String, _xmlNode*>;
    struct Scope {
        Names newParams;
        Names setParams;
        Vector<_xmlNode*> setParamsInOrder;
    };
    _xmlNode* Find(Names Scope::*names, std::string_view name) const;

    Vector<Scope> scopes;
};

/// An element whose parameters are in force until the end of a block.
class FbxColladaParamScope {
public:
    FbxColladaParamScope(FbxColladaParamScopes& scopes, const _xmlNode* element) : scopes(scopes) {
        scopes.Push(element);
    }
    ~FbxColladaParamScope() { scopes.Pop(); }
    FbxColladaParamScope(const FbxColladaParamScope&) = delete;
    FbxColladaParamScope& operator=(const FbxColladaParamScope&) = delete;

private:
    FbxColladaParamScopes& scopes;
};

}  // namespace fbxkit
