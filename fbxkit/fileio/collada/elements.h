#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/foundation/xml.h"

/// What FbxXml... has no function for: how Collada elements name and refer to each other. A null element
/// has no children and no attributes.
namespace fbxkit {

class FbxObject;

std::string_view FbxColladaGetName(const _xmlNode* element);
/// The next sibling that is an element, of that name unless it is empty.
_xmlNode* FbxColladaFindNext(const _xmlNode* element, std::string_view name = {});

/// The child elements in order, all or those of one name:
///
///     for (_xmlNode* input : FbxColladaChildren(sampler, "input"))
class FbxColladaChildren {
public:
    explicit FbxColladaChildren(const _xmlNode* parent, std::string_view name = {});

    class Iterator {
    public:
        Iterator(_xmlNode* element, std::string_view name) : element(element), name(name) {}
        _xmlNode* operator*() const { return element; }
        Iterator& operator++() {
            element = FbxColladaFindNext(element, name);
            return *this;
        }
        bool operator!=(const Iterator& other) const { return element != other.element; }

    private:
        _xmlNode* element;
        std::string_view name;
    };
    Iterator begin() const { return {first, name}; }
    Iterator end() const { return {nullptr, name}; }

private:
    _xmlNode* first;
    std::string_view name;
};

_xmlNode* FbxColladaGetParent(const _xmlNode* element);
/// The first child whose attribute has the value; a missing attribute counts as empty.
_xmlNode* FbxColladaFindChildByAttribute(const _xmlNode* parent, std::string_view attribute,
                                         std::string_view value);
/// Adds an element with the name and the text of another one.
void FbxColladaAddCopy(_xmlNode* parent, const _xmlNode* element);
/// The "technique" of a profile.
_xmlNode* FbxColladaFindTechnique(const _xmlNode* parent, std::string_view profile);

/// About as many bytes as the element takes in the file, with all that it holds but other nodes.
std::int64_t FbxColladaMeasure(_xmlNode* element);

/// A "url" attribute. Both parts are empty when it has no "#".
struct FbxColladaUrl {
    FbxUtf8String file;
    FbxUtf8String id;
};
FbxColladaUrl FbxColladaGetUrl(const _xmlNode* element);
/// The id in the "source" attribute; empty when it has no "#".
FbxUtf8String FbxColladaGetSourceId(const _xmlNode* element);
/// The id or path in the "target" attribute, with or without "#".
FbxUtf8String FbxColladaGetTargetId(const _xmlNode* element);

/// How the "input" children of an element share the integers of its lists: in groups of one size.
struct FbxColladaInputLayout {
    explicit FbxColladaInputLayout(const _xmlNode* parent);
    /// Where a group has the integer of the first input of that semantic. The fallback is for a missing input
    /// and has to be in the group.
    std::size_t FindOffset(std::string_view semantic, std::size_t fallback) const;

    const _xmlNode* parent;
    std::size_t groupSize = 1;
};

/// The "unit" of an "asset": metres by default, also for null.
FbxUnitScale FbxColladaReadUnit(const _xmlNode* unit);

/// The object takes the name, or the id when there is none, and keeps the id as a property.
void FbxColladaSetNameAndId(FbxObject& object, std::string_view name, std::string_view id);

}  // namespace fbxkit
