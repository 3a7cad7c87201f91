#include "fbxkit/foundation/xml.h"

#include <libxml/parser.h>
#include <libxml/parserInternals.h>
#include <libxml/tree.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <new>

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

/// A text that libxml2 made.
using Text = std::unique_ptr<xmlChar, void (*)(void*)>;

const xmlAttr* FindAttribute(const xmlNode* node, std::string_view name) {
    if (!node || node->type != XML_ELEMENT_NODE) return nullptr;
    for (const xmlAttr* attribute = node->properties; attribute; attribute = attribute->next) {
        const std::string_view localName = ToView(attribute->name);
        if (localName == name) return attribute;
        if (!attribute->ns || !attribute->ns->prefix) continue;
        const std::string_view prefix = ToView(attribute->ns->prefix);
        if (name.size() == prefix.size() + 1 + localName.size() && name.starts_with(prefix) &&
            name[prefix.size()] == ':' && name.ends_with(localName))
            return attribute;
    }
    return nullptr;
}

/// Initialises libxml2 before its first use. Two threads may read their first files at once, which it can't
/// bear.
void BeginLibrary() {
    [[maybe_unused]] static const bool hasBegun = (xmlInitParser(), true);
}

/// Gives the parser its text piece by piece, so that it can be stopped within an element: it compares each
/// attribute of an element with all others, which takes minutes for some megabytes of them.
struct TextSource {
    std::string_view rest;
    const xmlParserCtxt* context;
};
int ReadPiece(void* source, char* buffer, int size) {
    constexpr int kMostAttributeFields = 5 * 4000;
    auto& [rest, context] = *static_cast<TextSource*>(source);
    if (context->maxatts > kMostAttributeFields) return -1;
    const std::size_t length = rest.copy(buffer, size);
    rest.remove_prefix(length);
    return static_cast<int>(length);
}

/// About what the tree of a text takes; libxml2 has memory of its own.
std::size_t EstimateTreeSize(std::string_view text) {
    constexpr std::size_t kTagSize = 128, kAttributeSize = 224;
    const auto count = [&](char mark) {  // quicker than std::count, as they are far apart in long arrays
        std::size_t found = 0;
        for (std::size_t i = text.find(mark); i != text.npos; i = text.find(mark, i + 1)) ++found;
        return found;
    };
    return kTagSize * count('<') + kAttributeSize * count('=');
}

/// The text with U+FFFD for what XML can't hold. A single such character would make the whole file
/// unreadable.
FbxUtf8String MakeXmlText(std::string_view text) {
    FbxUtf8String result;
    while (!text.empty()) {
        int available = static_cast<int>(std::min<std::size_t>(text.size(), 4));
        const int character = xmlGetUTF8Char(ToXml(text.data()), &available);
        xmlChar encoded[5] = {};
        if (character > 0 && IS_CHAR(static_cast<unsigned>(character)))
            xmlCopyCharMultiByte(encoded, character);
        // libxml2 also decodes sequences that aren't UTF-8.
        const std::string_view piece = ToView(encoded);
        const bool isFit = !piece.empty() && text.starts_with(piece);
        result.Append(isFit ? piece : "\xEF\xBF\xBD");
        text.remove_prefix(isFit ? piece.size() : 1);
    }
    return result;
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
    FbxAllocationLimit::Count(EstimateTreeSize(text));
    BeginLibrary();
    const MemoryWatch memory;
    const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> ownContext(
        context ? nullptr : xmlNewParserCtxt(), &xmlFreeParserCtxt);
    if (!context) context = ownContext.get();
    memory.Check();
    if (!context || text.empty()) return nullptr;
    // The option for large files also lifts the limit on what entities may grow to.
    if (options & XML_PARSE_HUGE) context->sax->entityDecl = nullptr;
    options = (options & ~kReachesOut) | XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;
    TextSource source{text, context};
    std::unique_ptr<xmlDoc, FbxXmlDocumentDeleter> document(
        xmlCtxtReadIO(context, &ReadPiece, nullptr, &source, nullptr, nullptr, options));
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
        // An entity reference has the shared entity as child, which leads out of this tree.
        const bool enters = visit(current) && current->type != XML_ENTITY_REF_NODE;
        if (enters && current->children) {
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
    if (node && !text) throw std::bad_alloc();  // as newer versions say it
    return ToView(text.get());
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
    if (!node || !name) return false;
    const FbxUtf8String text = MakeXmlText(FbxTextView(value));
    const MemoryWatch memory;
    const bool isSet = xmlSetProp(node, ToXml(name), ToXml(text.GetText())) != nullptr;
    memory.Check();
    return isSet;
}

void FbxXmlAddTextElement(_xmlNode* parent, const char* name, std::string_view text) {
    const MemoryWatch memory;
    xmlNode* const element = xmlNewChild(parent, nullptr, ToXml(name), nullptr);
    xmlNodeAddContentLen(element, ToXml(text.data()), static_cast<int>(text.size()));
    memory.Check();
}

// Writing

bool FbxXmlIsName(const char* text) {
    return xmlValidateNCName(ToXml(text), 0) == 0;
}

FbxXmlWriter::FbxXmlWriter() {
    BeginLibrary();
    const MemoryWatch memory;
    document.reset(xmlNewDoc(ToXml("1.0")));
    memory.Check();
    ready = document != nullptr;
}

_xmlNode* FbxXmlWriter::AddElement(const char* name, const char* text) {
    if (!ready) return nullptr;
    xmlNode* parent = openElements.empty() ? xmlDocGetRootElement(document.get()) : openElements.back();
    const FbxUtf8String content = MakeXmlText(FbxTextView(text));
    const MemoryWatch memory;
    xmlNode* element =
        xmlNewDocRawNode(document.get(), nullptr, ToXml(name), text ? ToXml(content.GetText()) : nullptr);
    ready = element != nullptr;
    if (element && parent) {
        xmlAddChild(parent, element);
    } else if (element) {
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
    xmlNodeAddContent(openElements.back(), ToXml(content.GetText()));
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
    return size > 0 && file.OpenPath(path, kFileWrite) && file.Write(dump, size) == size && file.Close();
}

}  // namespace fbxkit
