#include "fbxkit/fileio/collada/text_cursor.h"

#include <libxml/tree.h>

#include <algorithm>
#include <cmath>

#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/xml.h"

namespace fbxkit {
namespace {

constexpr bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

}  // namespace

FbxColladaTextCursor::FbxColladaTextCursor(const _xmlNode* element) {
    const _xmlNode* const text = element ? element->children : nullptr;
    if (!text) return;
    if (!text->next && text->type == XML_TEXT_NODE) {  // arrays of some megabytes: no copy
        rest = FbxTextView(reinterpret_cast<const char*>(text->content));
    } else {
        joinedText = FbxXmlGetContentText(element);
        rest = joinedText;
    }
}

bool FbxColladaTextCursor::Read(std::int32_t& value) {
    const char* const end = FbxReadNumber(rest, value);
    const bool isRead = end != rest.data();
    rest.remove_prefix(static_cast<std::size_t>(end - rest.data()));
    return isRead;
}

bool FbxColladaTextCursor::Read(double& value) {
    value = 0;
    FbxTrimStart(rest);
    const std::size_t sign = rest.starts_with('-') || rest.starts_with('+');
    // Words such as "nan" are no numbers here.
    if (rest.size() == sign || (!IsDigit(rest[sign]) && rest[sign] != '.')) {
        rest.remove_prefix(sign);
        return false;
    }
    const char* const end = FbxReadNumber(rest, value);
    if (end == rest.data()) {
        rest.remove_prefix(sign + 1);  // a lone point
        return false;
    }
    rest.remove_prefix(static_cast<std::size_t>(end - rest.data()));
    if (rest.starts_with('e') || rest.starts_with('E')) rest.remove_prefix(1);  // without exponent
    return std::isfinite(value);
}

bool FbxColladaTextCursor::Read(std::span<double> values) {
    return std::ranges::all_of(values, [this](double& value) { return Read(value); });
}

bool FbxColladaTextCursor::ReadVec3(FbxVec3& value) {
    return Read({&value.x, 3});
}

bool FbxColladaTextCursor::ReadPoint(FbxVec4& value) {
    const bool isRead = Read({&value.x, 3});
    if (isRead) value.w = 1;
    return isRead;
}

bool FbxColladaTextCursor::ReadVec4(FbxVec4& value) {
    return Read({&value.x, 4});
}

bool FbxColladaTextCursor::ReadMatrix(FbxTransformMatrix& value) {
    FbxTransformMatrix columns;
    const bool isRead = Read({columns.AsDoubles(), 16});
    if (isRead) value = columns.Transposed();
    return isRead;
}

bool FbxColladaTextCursor::ReadToken(std::string_view& token) {
    FbxTrimStart(rest);
    const auto end = std::ranges::find_if(rest, &FbxIsSpace);
    token = rest.substr(0, static_cast<std::size_t>(end - rest.begin()));
    rest.remove_prefix(token.size());
    return !token.empty();
}

/// Each value takes two characters at least, so that memory stays in proportion to the file.
std::size_t FbxColladaTextCursor::EstimateCount(std::size_t limit) const {
    return std::min(limit, rest.size() / 2 + 1);
}

Vector<double> FbxColladaTextCursor::ReadDoubles(std::size_t limit) {
    Vector<double> values;
    values.reserve(EstimateCount(limit));
    while (values.size() < limit) {
        FbxTrimStart(rest);
        const std::size_t restBefore = rest.size();
        double value;
        if (Read(value)) {
            values.push_back(value);
        } else if (rest.size() == restBefore) {
            break;
        }
    }
    return values;
}

Vector<std::int32_t> FbxColladaTextCursor::ReadInts(std::size_t limit) {
    Vector<std::int32_t> values;
    values.reserve(EstimateCount(limit));
    for (std::int32_t value; values.size() < limit && Read(value);) values.push_back(value);
    return values;
}

Vector<std::string_view> FbxColladaTextCursor::ReadTokens(std::size_t limit) {
    Vector<std::string_view> tokens;
    for (std::string_view token; tokens.size() < limit && ReadToken(token);) tokens.push_back(token);
    return tokens;
}

double FbxColladaReadDouble(const _xmlNode* element) {
    double value;
    FbxColladaTextCursor(element).Read(value);
    return value;
}

FbxUtf8String FbxColladaReadToken(const _xmlNode* element) {
    FbxColladaTextCursor text(element);
    std::string_view token;
    text.ReadToken(token);
    return token;
}

FbxUtf8String FbxColladaReadText(const _xmlNode* element) {
    return FbxUtf8String(FbxColladaTextCursor(element).GetRest()).Trim();
}

_xmlNode* FbxColladaSource::FindArray(const _xmlNode* source, Kind kind) {
    if (kind == kNumbers) return FbxXmlFindChild(source, "float_array");
    _xmlNode* const names = FbxXmlFindChild(source, "Name_array");
    return names ? names : FbxXmlFindChild(source, "IDREF_array");
}

FbxColladaSource::FbxColladaSource(const _xmlNode* source, Kind kind) : text(FindArray(source, kind)) {
    if (const _xmlNode* const technique = FbxXmlFindChild(source, "technique_common")) {
        const _xmlNode* const accessor = FbxXmlFindChild(technique, "accessor");
        count = FbxXmlGetAttributeInt(accessor, "count", count);
        stride = FbxXmlGetAttributeInt(accessor, "stride", stride);
        offset = FbxXmlGetAttributeInt(accessor, "offset", offset);
    } else {
        count = FbxXmlGetAttributeInt(FindArray(source, kind), "count", count);
    }
}

}  // namespace fbxkit
