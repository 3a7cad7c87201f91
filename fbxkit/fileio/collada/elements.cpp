#include "fbxkit/fileio/collada/elements.h"

#include <libxml/tree.h>

#include <algorithm>

#include "fbxkit/foundation/numbers.h"
#include "fbxkit/object/object.h"

namespace fbxkit {
namespace {

_xmlNode* FindFrom(_xmlNode* node, std::string_view name) {
    while (node && (node->type != XML_ELEMENT_NODE || (!name.empty() && !FbxXmlNameIs(node, name))))
        node = node->next;
    return node;
}

/// What stands behind the first "#".
FbxUtf8String GetFragment(const _xmlNode* element, std::string_view attribute) {
    const FbxUtf8String text = FbxXmlGetAttributeText(element, attribute);
    const std::int32_t mark = text.FindChar('#');
    return mark < 0 ? FbxUtf8String() : text.Substring(static_cast<std::size_t>(mark) + 1);
}

std::size_t GetOffset(const _xmlNode* input) {
    return static_cast<std::size_t>(std::max(FbxXmlGetAttributeInt(input, "offset", 0), 0));
}

}  // namespace

std::string_view FbxColladaGetName(const _xmlNode* element) {
    return FbxTextView(element ? reinterpret_cast<const char*>(element->name) : nullptr);
}

_xmlNode* FbxColladaFindNext(const _xmlNode* element, std::string_view name) {
    return FindFrom(element->next, name);
}

FbxColladaChildren::FbxColladaChildren(const _xmlNode* parent, std::string_view name)
    : first(FindFrom(parent ? parent->children : nullptr, name)), name(name) {}

_xmlNode* FbxColladaGetParent(const _xmlNode* element) {
    return element->parent;
}

_xmlNode* FbxColladaFindChildByAttribute(const _xmlNode* parent, std::string_view attribute,
                                         std::string_view value) {
    for (_xmlNode* child : FbxColladaChildren(parent)) {
        if (FbxXmlGetAttributeText(child, attribute) == value) return child;
    }
    return nullptr;
}

void FbxColladaAddCopy(_xmlNode* parent, const _xmlNode* element) {
    const auto* const name = reinterpret_cast<const char*>(element->name);
    FbxXmlAddTextElement(parent, name, FbxXmlGetContentText(element));
}

_xmlNode* FbxColladaFindTechnique(const _xmlNode* parent, std::string_view profile) {
    for (_xmlNode* technique : FbxColladaChildren(parent, "technique")) {
        if (FbxXmlGetAttributeText(technique, "profile") == profile) return technique;
    }
    return nullptr;
}

std::int64_t FbxColladaMeasure(_xmlNode* element) {
    constexpr std::int64_t kTags = 64;  // that take as much time as so much text
    std::int64_t size = 0;
    const auto add = [&](const _xmlNode* text) { size += xmlStrlen(text->content); };
    FbxXmlWalk(element, [&](_xmlNode* node) {
        if (node->type != XML_ELEMENT_NODE) {
            add(node);
            return false;
        }
        if (node != element && FbxXmlNameIs(node, "node")) return false;
        size += kTags;
        for (const xmlAttr* attribute = node->properties; attribute; attribute = attribute->next) {
            if (attribute->children) add(attribute->children);
        }
        return true;
    });
    return size;
}

FbxColladaUrl FbxColladaGetUrl(const _xmlNode* element) {
    const FbxUtf8String url = FbxXmlGetAttributeText(element, "url");
    const std::int32_t mark = url.FindChar('#');
    if (mark < 0) return {};
    const auto position = static_cast<std::size_t>(mark);
    return {.file = url.Head(position), .id = url.Substring(position + 1)};
}

FbxUtf8String FbxColladaGetSourceId(const _xmlNode* element) {
    return GetFragment(element, "source");
}

FbxUtf8String FbxColladaGetTargetId(const _xmlNode* element) {
    FbxUtf8String target = FbxXmlGetAttributeText(element, "target");
    return target.FindChar('#') < 0 ? target : GetFragment(element, "target");
}

FbxColladaInputLayout::FbxColladaInputLayout(const _xmlNode* parent) : parent(parent) {
    for (const _xmlNode* input : FbxColladaChildren(parent, "input"))
        groupSize = std::max(groupSize, GetOffset(input) + 1);
}

std::size_t FbxColladaInputLayout::FindOffset(std::string_view semantic, std::size_t fallback) const {
    for (const _xmlNode* input : FbxColladaChildren(parent, "input")) {
        if (FbxXmlGetAttributeText(input, "semantic") == semantic) return GetOffset(input);
    }
    return std::min(fallback, groupSize - 1);
}

FbxUnitScale FbxColladaReadUnit(const _xmlNode* unit) {
    const FbxUtf8String metres = FbxXmlGetAttributeText(unit, "meter", "1");
    return {FbxNumberFromText<double>(metres) * FbxUnitScale::Meter.GetScaleFactor(), 1};
}

void FbxColladaSetNameAndId(FbxObject& object, std::string_view name, std::string_view id) {
    constexpr std::size_t kLongestName = 1000;  // many objects can take the name of one geometry
    object.SetName((name.empty() ? id : name).substr(0, kLongestName));
    if (id.empty()) return;
    FbxPropertyRef::FindOrCreateOnObject(&object, kKStringType, "COLLADA_ID")
        .Set(FbxUtf8String(id.substr(0, kLongestName)));
}

}  // namespace fbxkit
