#include "fbxkit/fileio/collada/param_scopes.h"

#include "fbxkit/fileio/collada/elements.h"

namespace fbxkit {

void FbxColladaParamScopes::Push(const _xmlNode* element) {
    Scope& scope = scopes.emplace_back();
    for (_xmlNode* param : FbxColladaChildren(element, "newparam"))
        scope.newParams.FindOrInsert(FbxXmlGetAttributeText(param, "sid")) = param;
    for (_xmlNode* param : FbxColladaChildren(element, "setparam")) {
        scope.setParams.FindOrInsert(FbxXmlGetAttributeText(param, "ref")) = param;
        scope.setParamsInOrder.push_back(param);
    }
}

_xmlNode* FbxColladaParamScopes::FindParam(std::string_view name) const {
    _xmlNode* const newParam = FindNewParam(name);
    _xmlNode* const setParam = newParam ? Find(&Scope::setParams, name) : nullptr;
    return setParam ? setParam : newParam;
}

Vector<_xmlNode*> FbxColladaParamScopes::GetSetParams() const {
    Vector<_xmlNode*> params;
    for (const Scope& scope : scopes)
        params.insert(params.end(), scope.setParamsInOrder.begin(), scope.setParamsInOrder.end());
    return params;
}

_xmlNode* FbxColladaParamScopes::Find(Names Scope::*names, std::string_view name) const {
    for (auto scope = scopes.rbegin(); scope != scopes.rend(); ++scope) {
        if (_xmlNode* const* param = ((*scope).*names).Find(name)) return *param;
    }
    return nullptr;
}

}  // namespace fbxkit
