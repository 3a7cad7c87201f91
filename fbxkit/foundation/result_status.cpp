#include "fbxkit/foundation/result_status.h"

#include <cstdarg>
#include <cstdio>
#include <iterator>

namespace fbxkit {
namespace {

constexpr const char* kMessages[] = {
    "",
    "Unknown error",
    "Insufficient memory",
    "Invalid parameter",
    "Index out of range",
    "Invalid password",
    "Unsupported file version",
    "Invalid file",
    "Malformed scene",
};

constexpr std::size_t kMaxMessageLength = 4096;

}  // namespace

void FbxResultStatus::SetCode(std::int32_t newCode) {
    if (!keepHistory) Clear();
    if (newCode == kStatusSuccess) {
        code = kStatusSuccess;
        message.Clear();
    } else if (newCode > 0 && newCode < std::ssize(kMessages)) {
        SetMessage(newCode, kMessages[newCode]);
    }
}

void FbxResultStatus::SetCodeFormatted(std::int32_t newCode, const char* format, ...) {
    if (!format || !*format) return SetCode(newCode);
    char text[kMaxMessageLength + 1];
    std::va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    SetMessage(newCode, length < 0 ? format : text);
}

void FbxResultStatus::SetMessage(std::int32_t newCode, FbxTextView text) {
    code = newCode;
    message = text;
    if (keepHistory && historyIndex.insert(message).second) history.Append(message);
}

void FbxResultStatus::Clear() {
    code = kStatusSuccess;
    message.Clear();
    ClearHistory();
}

void FbxResultStatus::ClearHistory() {
    history.Clear();
    historyIndex.clear();
}

bool FbxResultStatus::SetKeepHistory(bool keep) {
    if (!keep) ClearHistory();
    return std::exchange(keepHistory, keep);
}

void FbxResultStatus::MergeFrom(const FbxResultStatus& other) {
    if (&other == this) return;
    if (IsSuccess()) {
        code = other.code;
        message = other.message;
    }
    if (other.history.IsEmpty()) return;
    keepHistory = true;
    history.Append(other.GetHistory());
    historyIndex.insert(other.history.begin(), other.history.end());
}

}  // namespace fbxkit
