#include "fbxkit/manager/log_message.h"

#include <algorithm>
#include <iterator>

#include "fbxkit/manager/localization.h"

namespace fbxkit {
namespace {

struct Kind {
    const char* className;
    const char* label = "LOG";
};

// In the order of FbxLogKind.
constexpr Kind kKinds[] = {
    {"FbxLogMsg"},
    {"FbxLogMsg:Debug", "DEBUG"},
    {"FbxLogMsg:Info", "INFO"},
    {"FbxLogMsg:Warning", "WARNING"},
    {"FbxLogMsg:Fatal", "FATAL"},
    {"FbxLogMsg:Error", "ERROR"},
    {"FbxLogMsg:Progress", "PROGRESS"},
    {"FbxLogMsg:BeginOp", "BEGIN-OP"},
    {"FbxLogMsg:EndOp", "END-OP"},
    {"FbxLogMsg:Journal", "JOURNAL"},
    {"FbxLogMsg:InvalidImages"},
    {"FbxLogMsg:FbxOOPRendererCrash"},
    {"FbxLogMsg:InsufficientDisk"},
    {"FbxLogMsg:InsufficientMemory"},
    {"FbxLogMsg:PluginError"},
};
static_assert(std::size(kKinds) == static_cast<std::size_t>(FbxLogKind::kPluginError) + 1);

const Kind& Get(FbxLogKind kind) {
    return kKinds[static_cast<std::size_t>(kind)];
}

}  // namespace

FbxLogMsg::FbxLogMsg(FbxLogKind kind, std::string_view text, std::string_view id)
    : kind(kind), rawText(text), id(id) {}

void FbxLogMsg::SetText(std::string_view field, std::string_view text) {
    if (const FbxUtf8String* existing = FindText(field)) {
        *const_cast<FbxUtf8String*>(existing) = text;
    } else {
        fields.emplace_back(field, text);
    }
}

const FbxUtf8String* FbxLogMsg::FindText(std::string_view field) const {
    const auto found = std::ranges::find(fields, field, [](const auto& pair) { return pair.first.View(); });
    return found == fields.end() ? nullptr : &found->second;
}

const char* FbxLogMsg::GetClassName() const {
    return Get(kind).className;
}

bool FbxLogMsg::IsA(std::string_view name) const {
    std::string_view rest = GetClassName();
    if (rest == name) return true;
    for (std::string_view part = FbxNextToken(rest, ":"); !part.empty(); part = FbxNextToken(rest, ":")) {
        if (part == name) return true;
    }
    return false;
}

const char* FbxLogMsg::GetLabel() const {
    return Get(kind).label;
}

// Takes the next piece off the rest of a text and answers what stands for it.
std::string_view FbxLogMsg::ExpandNext(std::string_view& rest, const FbxLocalization* localization) const {
    const auto take = [&rest](std::size_t length) {
        const std::string_view piece = rest.substr(0, length);
        rest.remove_prefix(piece.size());
        return piece;
    };
    if (rest.starts_with("\\{")) return take(2).substr(1);
    const std::size_t end = rest.front() == '{' ? rest.find('}') : rest.npos;
    if (end == rest.npos) return take(rest.find_first_of("\\{", 1));
    const std::string_view field = take(end + 1);
    const FbxUtf8String* value = FindText(field.substr(1, end - 1));
    if (!value) return field;
    return localization ? localization->Translate(*value) : value->View();
}

bool FbxLogMsg::FormatText(FbxUtf8String& text, std::size_t limit,
                           const FbxLocalization* localization) const {
    text.Clear();
    if (rawText.IsEmpty() || limit == 0) return false;
    std::string_view rest = rawText;
    if (localization) rest = localization->Translate(localization->Find(id) ? id : rawText);
    while (!rest.empty()) {
        const std::string_view piece = ExpandNext(rest, localization);
        const std::size_t room = limit - 1 - text.GetLength();
        text += piece.substr(0, room);
        if (piece.size() > room) return false;
    }
    return true;
}

}  // namespace fbxkit
