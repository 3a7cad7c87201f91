#include "fbxkit/foundation/xml.h"

#include <libxml/SAX2.h>
#include <libxml/parser.h>
#include <libxml/parserInternals.h>
#include <libxml/tree.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <new>

#include "fbxkit/foundation/code_points.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/numbers.h"

namespace fbxkit {
namespace {

const xmlChar* ToXml(const char* text) {
    return reinterpret_cast<const xmlChar*>(text);
}
std::string_view ToView(const xmlChar* text) {
    return FbxTextView(reinterpret_cast<const char*>(text));
}

/// Notices when libxml2 runs out of memory on this thread: it then often leaves something out and goes on.
class MemoryWatch {
public:
    MemoryWatch() {
        xmlSetStructuredErrorFunc(this, [](void* watch, auto* error) {
            if (error->code == XML_ERR_NO_MEMORY) static_cast<MemoryWatch*>(watch)->hasFailed = true;
        });
    }
    ~MemoryWatch() { xmlSetStructuredErrorFunc(formerContext, formerHandler); }
    MemoryWatch(const MemoryWatch&) = delete;
    MemoryWatch& operator=(const MemoryWatch&) = delete;

    /// Throws std::bad_alloc when there was too little memory since the construction.
    void Check() const {
        if (hasFailed) throw std::bad_alloc();
    }

private:
    const xmlStructuredErrorFunc formerHandler = xmlStructuredError;
    void* const formerContext = xmlStructuredErrorContext;
    bool hasFailed = false;
};

/// Something that libxml2 made. Newer versions only answer null when they run out of memory.
template <class T>
T* Made(T* thing) {
    if (!thing) throw std::bad_alloc();
    return thing;
}

/// A text that libxml2 made.
using Text = std::unique_ptr<xmlChar, void (*)(void*)>;

const xmlAttr* FindAttribute(const xmlNode* node, std::string_view name) {
    if (!node || node->type != XML_ELEMENT_NODE) return nullptr;
    for (const xmlAttr* attribute = node->properties; attribute; attribute = attribute->next) {
        const std::string_view fullName = ToView(attribute->name);
        if (fullName == name || fullName.substr(fullName.find(':') + 1) == name) return attribute;
    }
    return nullptr;
}

/// Initialises libxml2 before its first use. Two threads may read their first files at once, which it can't
/// bear.
void BeginLibrary() {
    [[maybe_unused]] static const bool hasBegun = (xmlInitParser(), true);
}

// What no honest file comes near, while it takes libxml2 minutes. The same holds for all its versions, of
// which the newer ones go hardly deeper.
constexpr int kMostLevels = 2000;
constexpr int kMostAttributes = 500, kMostNamespaces = 100;  // of an element
constexpr int kMostNames = 100'000;                          // that differ
constexpr int kMostReferences = 100'000;                     // to what only a DTD could declare

/// Whether a text has more names than can be searched in good time. It says so within an element too: older
/// versions compare each attribute and each namespace with all others before they tell of any.
bool HasTooManyNames(const xmlParserCtxt& context) {
#if LIBXML_VERSION < 21200
    constexpr int kAttributeFields = 5, kNamespaceFields = 2, kGrowth = 4;
    if (context.maxatts > kGrowth * kAttributeFields * kMostAttributes) return true;
    if (context.nsNr > kNamespaceFields * kMostNamespaces) return true;
#endif
    return xmlDictSize(context.dict) > kMostNames;
}

/// Quicker than std::count, as the marks are far apart in long arrays.
std::int64_t CountMarks(std::string_view text, char mark) {
    std::int64_t count = 0;
    for (std::size_t i = text.find(mark); i != text.npos; i = text.find(mark, i + 1)) ++count;
    return count;
}

using Document = std::unique_ptr<xmlDoc, FbxXmlDocumentDeleter>;

/// Makes the tree of a text: elements with their attributes, and the texts between them. libxml2 gets its
/// text piece by piece and tells of all that shall be in the tree, so a text of some megabytes that would
/// take it minutes or gigabytes is refused in time.
class TreeBuilder {
public:
    /// Throws std::bad_alloc when the tree would be larger than the thread may allocate.
    TreeBuilder(xmlParserCtxt& context, std::string_view text)
        : context(context),
          rest(text),
          tagsLeft(CountMarks(text, '<')),
          attributesLeft(CountMarks(text, '=')) {
        constexpr std::int64_t kTagSize = 192, kAttributeSize = 224;  // about; libxml2 has memory of its own
        FbxAllocationLimit::Count(
            static_cast<std::size_t>(kTagSize * tagsLeft + kAttributeSize * attributesLeft));
        // Without comments, and without anything that a DTD declares or a reference names.
        handler.initialized = XML_SAX2_MAGIC;
        handler._private = this;
        handler.internalSubset = &BeginDocumentType;
        handler.startDocument = &xmlSAX2StartDocument;
        handler.startElementNs = &BeginElement;
        handler.endElementNs = &EndElement;
        handler.reference = &SkipReference;
        handler.characters = handler.ignorableWhitespace = &xmlSAX2Characters;
        std::swap(*context.sax, handler);
    }
    ~TreeBuilder() { std::swap(*context.sax, handler); }
    TreeBuilder(const TreeBuilder&) = delete;
    TreeBuilder& operator=(const TreeBuilder&) = delete;

    /// Null when the text is not well-formed or refused.
    Document Build(int options) {
        Document document(xmlCtxtReadIO(&context, &ReadPiece, nullptr, this, nullptr, nullptr, options));
        return isRefused ? nullptr : std::move(document);
    }

private:
    static TreeBuilder& Get(void* context) {
        return *static_cast<TreeBuilder*>(static_cast<xmlParserCtxt*>(context)->sax->_private);
    }

    static int ReadPiece(void* source, char* buffer, int size) {
        auto& builder = *static_cast<TreeBuilder*>(source);
        // After a fault libxml2 would go on looking for more, and take its time for each.
        const bool isFaulty = !builder.context.wellFormed && !builder.context.recovery;
        if (builder.Refuse(isFaulty || HasTooManyNames(builder.context))) return -1;
        const std::size_t length = builder.rest.copy(buffer, size);
        builder.rest.remove_prefix(length);
        return static_cast<int>(length);
    }

    /// Refuses a document type with declarations of its own, each of which can work on all elements.
    static void BeginDocumentType(void* context, const xmlChar*, const xmlChar*, const xmlChar*) {
        std::string_view declarations = ToView(static_cast<xmlParserCtxt*>(context)->input->cur);
        if (!declarations.starts_with('[')) return;
        declarations.remove_prefix(1);
        FbxTrimStart(declarations);
        Get(context).Refuse(!declarations.starts_with(']'));
    }

    static void BeginElement(void* context, const xmlChar* name, const xmlChar* prefix, const xmlChar* uri,
                             int namespaceCount, const xmlChar**, int attributeCount, int,
                             const xmlChar** attributes) {
        TreeBuilder& builder = Get(context);
        ++builder.level;
        --builder.tagsLeft;
        builder.attributesLeft -= attributeCount;
        // In some encodings other bytes stand for the marks that were counted.
        const bool isHidden = builder.tagsLeft < 0 || builder.attributesLeft < 0;
        if (builder.Refuse(isHidden || builder.level > kMostLevels || attributeCount > kMostAttributes ||
                           namespaceCount > kMostNamespaces))
            return;
        // Without namespaces, which libxml2 would look for in all elements above. An attribute then has its
        // prefix in its name.
        for (int i = 0; i < attributeCount; ++i) attributes[5 * i + 2] = nullptr;
        xmlSAX2StartElementNs(context, name, uri ? nullptr : prefix, nullptr, 0, nullptr, attributeCount, 0,
                              attributes);
    }

    static void EndElement(void* context, const xmlChar* name, const xmlChar* prefix, const xmlChar* uri) {
        TreeBuilder& builder = Get(context);
        --builder.level;
        if (!builder.isRefused) xmlSAX2EndElementNs(context, name, prefix, uri);
    }

    static void SkipReference(void* context, const xmlChar*) {
        TreeBuilder& builder = Get(context);
        builder.Refuse(++builder.referenceCount > kMostReferences);
    }

    /// Ends the text when this is crafted. Answers whether it has ended.
    bool Refuse(bool isCrafted) { return isRefused = isRefused || isCrafted; }

    xmlParserCtxt& context;
    xmlSAXHandler handler{};  // that of the context, while this lives
    std::string_view rest;
    std::int64_t tagsLeft;
    std::int64_t attributesLeft;
    int level = 0;
    int referenceCount = 0;
    bool isRefused = false;
};

/// The text with U+FFFD for what XML can't hold. A single such character would make the whole file
/// unreadable.
FbxUtf8String MakeXmlText(const char* text) {
    FbxUtf8String result;
    while (text && *text) {
        const char* const start = text;
        const char32_t character = FbxTakeCodePoint(text);
        const bool isFit = character != kFbxNoCodePoint && IS_CHAR(character);
        if (!isFit) text = start + 1;
        result.Append(isFit ? std::string_view(start, text) : "\xEF\xBF\xBD");
    }
    return result;
}

void AddTextNode(xmlNode* parent, std::string_view text) {
    if (text.empty()) return;
    xmlNode* const node =
        Made(xmlNewDocTextLen(parent->doc, ToXml(text.data()), static_cast<int>(text.size())));
    if (xmlAddChild(parent, node)) return;
    xmlFreeNode(node);
    throw std::bad_alloc();
}

template <class T>
T GetAttributeNumber(const xmlNode* node, std::string_view name, T fallback) {
    const FbxUtf8String text = FbxXmlGetAttributeText(node, name);
    T number;
    return FbxReadNumber(text, number) == text.GetText() ? fallback : number;
}

}  // namespace

// Loading

void FbxXmlDocumentDeleter::operator()(_xmlDoc* document) const {
    xmlFreeDoc(document);
}
void FbxXmlDocumentDeleter::operator()(_xmlNode* root) const {
    xmlFreeDoc(root->doc);
}

FbxXmlTree FbxXmlLoadMemory(std::string_view text, int options, _xmlParserCtxt* context) {
    constexpr int kReachesOut =
        XML_PARSE_NOENT | XML_PARSE_DTDLOAD | XML_PARSE_DTDATTR | XML_PARSE_DTDVALID | XML_PARSE_XINCLUDE;
    BeginLibrary();
    const MemoryWatch memory;
    const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> ownContext(
        context ? nullptr : xmlNewParserCtxt(), &xmlFreeParserCtxt);
    if (!context) context = ownContext.get();
    memory.Check();
    if (text.empty()) return nullptr;
    options = (options & ~kReachesOut) | XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;
    Document document = TreeBuilder(*Made(context), text).Build(options);
    memory.Check();
    FbxXmlTree root(document ? xmlDocGetRootElement(document.get()) : nullptr);
    if (root) document.release();
    return root;
}

FbxXmlTree FbxXmlLoadFile(std::string_view path, int options, _xmlParserCtxt* context) {
    Vector<char> text;
    FbxXmlTree root;
    if (FbxReadFileContent(path, text)) root = FbxXmlLoadMemory({text.data(), text.size()}, options, context);
    if (!root) FbxXmlReportError(FbxUtf8StringConcat("Cannot read file ", path));
    return root;
}

void FbxXmlReportError(std::string_view message) {
    std::printf("Error: %.*s\n", static_cast<int>(message.size()), message.data());
}

// Reading nodes

void FbxXmlWalk(_xmlNode* node, const std::function<bool(_xmlNode*)>& visit) {
    for (xmlNode* current = node; current;) {
        if (visit(current) && current->children) {
            current = current->children;
            continue;
        }
        while (current != node && !current->next) current = current->parent;
        current = current == node ? nullptr : current->next;
    }
}

_xmlNode* FbxXmlFindChild(const _xmlNode* parent, std::string_view name) {
    for (xmlNode* child = parent ? parent->children : nullptr; child; child = child->next) {
        if (child->type == XML_ELEMENT_NODE && FbxXmlNameIs(child, name)) return child;
    }
    return nullptr;
}

_xmlNode* FbxXmlFindSelfOrChild(_xmlNode* node, std::string_view name) {
    const bool isSelf = node && node->type == XML_ELEMENT_NODE && FbxXmlNameIs(node, name);
    return isSelf ? node : FbxXmlFindChild(node, name);
}

bool FbxXmlNameIs(const _xmlNode* node, std::string_view name) {
    return node && ToView(node->name) == name;
}

FbxUtf8String FbxXmlGetNodeText(const _xmlNode* node) {
    const xmlNode* text = node ? node->children : nullptr;
    return text && text->type == XML_TEXT_NODE ? ToView(text->content) : std::string_view();
}

FbxUtf8String FbxXmlGetContentText(const _xmlNode* node) {
    // Most have a single text, which needs no copy by libxml2.
    const xmlNode* const child = node ? node->children : nullptr;
    if (child && child->type == XML_TEXT_NODE && !child->next) return ToView(child->content);
    const MemoryWatch memory;
    const Text text(xmlNodeGetContent(node), xmlFree);
    memory.Check();
    return ToView(node ? Made(text.get()) : nullptr);
}

bool FbxXmlHasAttribute(const _xmlNode* node, std::string_view name) {
    return FindAttribute(node, name);
}

FbxUtf8String FbxXmlGetAttributeText(const _xmlNode* node, std::string_view name, FbxTextView fallback) {
    const xmlAttr* attribute = FindAttribute(node, name);
    if (!attribute) return fallback;
    return FbxXmlGetContentText(reinterpret_cast<const xmlNode*>(attribute));
}

float FbxXmlGetAttributeFloat(const _xmlNode* node, std::string_view name, float fallback) {
    return GetAttributeNumber(node, name, fallback);
}

std::int32_t FbxXmlGetAttributeInt(const _xmlNode* node, std::string_view name, std::int32_t fallback) {
    return GetAttributeNumber(node, name, fallback);
}

bool FbxXmlGetAttributeBool(const _xmlNode* node, std::string_view name, bool fallback) {
    static constexpr std::array<std::array<std::string_view, 2>, 4> kWords{
        {{"false", "true"}, {"off", "on"}, {"no", "yes"}, {"disabled", "enabled"}}};
    const FbxUtf8String text = FbxXmlGetAttributeText(node, name);
    for (const auto& [no, yes] : kWords) {
        if (FbxEqualNoCase(text, yes)) return true;
        if (FbxEqualNoCase(text, no)) return false;
    }
    return fallback;
}

bool FbxXmlSetAttribute(_xmlNode* node, const char* name, const char* value) {
    if (!node || node->type != XML_ELEMENT_NODE || !name) return false;
    const FbxUtf8String text = MakeXmlText(value);
    const MemoryWatch memory;
    Made(xmlSetProp(node, ToXml(name), ToXml(text.GetText())));
    memory.Check();
    return true;
}

void FbxXmlAddTextElement(_xmlNode* parent, const char* name, std::string_view text) {
    const MemoryWatch memory;
    AddTextNode(Made(xmlNewChild(parent, nullptr, ToXml(name), nullptr)), text);
    memory.Check();
}

// Writing

bool FbxXmlIsName(const char* text) {
    return xmlValidateNCName(ToXml(text), 0) == 0;
}

FbxXmlWriter::FbxXmlWriter() {
    BeginLibrary();
    const MemoryWatch memory;
    document.reset(Made(xmlNewDoc(ToXml("1.0"))));
    memory.Check();
}

_xmlNode* FbxXmlWriter::AddElement(const char* name, const char* text) {
    ready = ready && name;
    if (!ready) return nullptr;
    xmlNode* parent = openElements.empty() ? xmlDocGetRootElement(document.get()) : openElements.back();
    const FbxUtf8String content = MakeXmlText(text);
    const MemoryWatch memory;
    xmlNode* const element = Made(
        xmlNewDocRawNode(document.get(), nullptr, ToXml(name), text ? ToXml(content.GetText()) : nullptr));
    if (parent) {
        xmlAddChild(parent, element);
    } else {
        xmlDocSetRootElement(document.get(), element);
    }
    memory.Check();
    return element;
}

bool FbxXmlWriter::OpenElement(const char* name) {
    if (xmlNode* element = AddElement(name, nullptr)) openElements.push_back(element);
    return ready;
}

bool FbxXmlWriter::CloseElement() {
    ready = ready && !openElements.empty();
    if (ready) openElements.pop_back();
    return ready;
}

bool FbxXmlWriter::AddTextElement(const char* name, const char* text) {
    return AddElement(name, text) != nullptr;
}

bool FbxXmlWriter::SetAttribute(const char* name, const char* value) {
    return ready = ready && !openElements.empty() && FbxXmlSetAttribute(openElements.back(), name, value);
}

bool FbxXmlWriter::AddText(const char* text) {
    ready = ready && !openElements.empty();
    if (!ready || !text || !*text) return ready;
    const FbxUtf8String content = MakeXmlText(text);
    const MemoryWatch memory;
    AddTextNode(openElements.back(), content);
    memory.Check();
    return true;
}

bool FbxXmlWriter::SaveFile(std::string_view path) const {
    if (!ready || !xmlDocGetRootElement(document.get())) return false;
    xmlChar* dump = nullptr;
    int size = 0;
    const MemoryWatch memory;
    xmlDocDumpFormatMemoryEnc(document.get(), &dump, &size, "utf-8", 1);
    const Text text(dump, xmlFree);
    memory.Check();
    FbxFile file;
    return Made(dump) && file.OpenPath(path, kFileWrite) && file.Write(dump, size) == size && file.Close();
}

}  // namespace fbxkit
