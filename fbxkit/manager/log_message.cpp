#include "fbxkit/manager/log_message.h"

#include <algorithm>
#include <iterator>

#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/manager/localization.h"

namespace fbxkit {
namespace {

// In the order of FbxLogKind.
constexpr FbxLogClass kClasses[] = {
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
static_assert(std::size(kClasses) == static_cast<std::size_t>(FbxLogKind::kPluginError) + 1);

}  // namespace

FbxLogMsg::FbxLogMsg(FbxLogKind kind, std::string_view text, std::string_view id)
    : FbxLogMsg(kClasses[static_cast<std::size_t>(kind)], text, id) {}

FbxLogMsg::FbxLogMsg(const FbxResultStatus& status) : FbxLogMsg(FbxLogKind::kError, status.GetMessage()) {}

// Fields

const FbxLogMsg::Field* FbxLogMsg::Find(std::string_view field) const {
    const auto found = std::ranges::find(fields, field, [](const Field& each) { return each.name.View(); });
    return found == fields.end() ? nullptr : &*found;
}

void FbxLogMsg::SetText(std::string_view field, std::string_view text) {
    Field made{field, text};  // a copy: the text may be that of the former field
    std::erase_if(fields, [&](const Field& each) { return each.name == made.name; });
    fields.push_back(std::move(made));
}

void FbxLogMsg::SetInt(std::string_view field, std::int32_t number) {
    SetText(field, FbxNumberText(number));
}

void FbxLogMsg::SetDouble(std::string_view field, double number) {
    SetText(field, FbxNumberText(number));
}

void FbxLogMsg::SetBytes(std::string_view field, std::span<const char> bytes) {
    SetText(field, {bytes.data(), bytes.size()});
    fields.back().bytes.assign(bytes.begin(), bytes.end());
}

const FbxUtf8String* FbxLogMsg::FindText(std::string_view field) const {
    const Field* const found = Find(field);
    return found ? &found->text : nullptr;
}

std::int32_t FbxLogMsg::GetInt(std::string_view field) const {
    const FbxUtf8String* const text = FindText(field);
    return text ? FbxNumberFromText<std::int32_t>(*text) : 0;
}

double FbxLogMsg::GetDouble(std::string_view field) const {
    const FbxUtf8String* const text = FindText(field);
    return text ? FbxNumberFromText<double>(*text) : 0;
}

bool FbxLogMsg::GetBool(std::string_view field) const {
    const FbxUtf8String* const text = FindText(field);
    return text && *text == "true";
}

std::span<const char> FbxLogMsg::GetBytes(std::string_view field) const {
    const Field* const found = Find(field);
    return found ? std::span<const char>(found->bytes) : std::span<const char>();
}

// Class and text

bool FbxLogMsg::IsA(std::string_view name) const {
    std::string_view rest = GetClassName();
    if (rest == name) return true;
    for (std::string_view part = FbxNextToken(rest, ":"); !part.empty(); part = FbxNextToken(rest, ":")) {
        if (part == name) return true;
    }
    return false;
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
