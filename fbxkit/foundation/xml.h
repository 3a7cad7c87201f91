// Reading XML trees with defaults for what is missing, and writing small XML files. Node and document are
// libxml2's own; its headers are only needed to walk children by hand.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

struct _xmlDoc;
struct _xmlNode;
struct _xmlParserCtxt;

namespace fbxkit {

// Loading

struct FbxXmlDocumentDeleter {
    void operator()(_xmlDoc* document) const;
    /// Frees the whole document of the node.
    void operator()(_xmlNode* root) const;
};

/// A loaded document, held by its root element.
using FbxXmlTree = std::unique_ptr<_xmlNode, FbxXmlDocumentDeleter>;

/// Parses a text into a tree of elements, attributes and texts; comments aren't in it. Null when the text is
/// not well-formed, or has what only crafted files have: declarations in its DTD, or far too many levels,
/// attributes, namespaces or names. Never loads a DTD, an external entity or anything else that the text
/// names, whatever the options (XML_PARSE_...). Throws std::bad_alloc when the tree goes beyond an
/// FbxAllocationLimit.
FbxXmlTree FbxXmlLoadMemory(std::string_view text, int options = 0, _xmlParserCtxt* context = nullptr);
/// Parses a file as FbxXmlLoadMemory parses a text. Null, after a call of FbxXmlReportError, for a file that
/// can't be read.
FbxXmlTree FbxXmlLoadFile(std::string_view path, int options = 0, _xmlParserCtxt* context = nullptr);

/// Prints "Error: " and the message to standard output.
void FbxXmlReportError(std::string_view message);

// Reading nodes
// Names match exactly; an attribute is found with or without its prefix. A null
// node has no name, no children and no attributes.

/// Visits a node and, when the visit answers true, its children in order.
void FbxXmlWalk(_xmlNode* node, const std::function<bool(_xmlNode*)>& visit);
_xmlNode* FbxXmlFindChild(const _xmlNode* parent, std::string_view name);
_xmlNode* FbxXmlFindSelfOrChild(_xmlNode* node, std::string_view name);
bool FbxXmlNameIs(const _xmlNode* node, std::string_view name);

/// The text of an element whose first child is a text; "" for other elements.
FbxUtf8String FbxXmlGetNodeText(const _xmlNode* node);
/// All text in and below an element or attribute.
FbxUtf8String FbxXmlGetContentText(const _xmlNode* node);

bool FbxXmlHasAttribute(const _xmlNode* node, std::string_view name);
FbxUtf8String FbxXmlGetAttributeText(const _xmlNode* node, std::string_view name, FbxTextView fallback = {});
float FbxXmlGetAttributeFloat(const _xmlNode* node, std::string_view name, float fallback);
std::int32_t FbxXmlGetAttributeInt(const _xmlNode* node, std::string_view name, std::int32_t fallback);
/// The value of an attribute that says "true", "on", "yes", "enabled" or the opposite, in any letter case;
/// otherwise the fallback.
bool FbxXmlGetAttributeBool(const _xmlNode* node, std::string_view name, bool fallback);
bool FbxXmlSetAttribute(_xmlNode* node, const char* name, const char* value);
/// Adds an element that holds a text, behind the other children.
void FbxXmlAddTextElement(_xmlNode* parent, const char* name, std::string_view text);

// Writing

/// Whether an element can have the name. With other names, the file couldn't be read again.
bool FbxXmlIsName(const char* text);

/// Builds a document element by element and saves it. Every step answers whether all went well so far; after
/// a failed one the rest does nothing and nothing is saved.
class FbxXmlWriter {
public:
    FbxXmlWriter();

    /// Adds an element and opens it. The first element is the root; later ones go into the open element, or
    /// into the root when none is open.
    bool OpenElement(const char* name);
    bool CloseElement();
    bool AddTextElement(const char* name, const char* text);

    /// Sets an attribute of the open element.
    bool SetAttribute(const char* name, const char* value);
    bool AddText(const char* text);

    bool IsReady() const { return ready; }
    bool SaveFile(std::string_view path) const;

private:
    _xmlNode* AddElement(const char* name, const char* text);

    std::unique_ptr<_xmlDoc, FbxXmlDocumentDeleter> document;
    Vector<_xmlNode*> openElements;
    bool ready = true;
};

}  // namespace fbxkit
