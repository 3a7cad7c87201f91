#pragma once

#include <cstddef>
#include <string_view>
#include <utility>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxLocalization;

enum class FbxLogKind {
    kLog,
    kDebug,
    kInfo,
    kWarning,
    kFatal,
    kError,
    kProgress,
    kBeginOp,
    kEndOp,
    kJournal,
    kInvalidImages,
    kRendererCrash,
    kInsufficientDisk,
    kInsufficientMemory,
    kPluginError,
};

/// What the library has to say to whoever runs it, for the sinks of log_sink.h. Fields in the text are filled
/// in when a sink writes it:
///
///     FbxLogMsg message(FbxLogKind::kWarning, "Missing {what}", "MissingFile");
///     message.SetText("what", fileName);
///     manager.GetLogSinkList().Send(message);
class FbxLogMsg {
public:
    /// A message with a text. Translations are found by the id or else by the text.
    explicit FbxLogMsg(FbxLogKind kind, std::string_view text = {}, std::string_view id = {});

    void SetText(std::string_view field, std::string_view text);
    /// The text of a field; null when there is no such field.
    const FbxUtf8String* FindText(std::string_view field) const;

    /// The kind of message as a text, such as "FbxLogMsg:Warning".
    const char* GetClassName() const;
    /// Whether the name is the class name of the message or a part of it, such as "FbxLogMsg" or "Warning".
    bool IsA(std::string_view name) const;
    /// The word that begins a line in a log, such as "WARNING"; "LOG" for kinds without one.
    const char* GetLabel() const;

    /// Writes the text with its fields filled in; "\{" stands for a brace. False when there is no text, or
    /// when it had to be cut to `limit - 1` bytes.
    bool FormatText(FbxUtf8String& text, std::size_t limit,
                    const FbxLocalization* localization = nullptr) const;

private:
    std::string_view ExpandNext(std::string_view& rest, const FbxLocalization* localization) const;

    FbxLogKind kind;
    FbxUtf8String rawText;
    FbxUtf8String id;
    Vector<std::pair<FbxUtf8String, FbxUtf8String>> fields;
};

}  // namespace fbxkit
