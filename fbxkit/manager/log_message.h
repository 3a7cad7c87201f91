#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxLocalization;
class FbxResultStatus;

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

/// A kind of messages that a host has besides the library's own. Both texts are constants.
struct FbxLogClass {
    const char* name;           // parts between colons; logs only write those that begin with "FbxLogMsg"
    const char* label = "LOG";  // the word that begins a line in a log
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
    explicit FbxLogMsg(const FbxLogClass& logClass, std::string_view text = {}, std::string_view id = {})
        : logClass(logClass), rawText(text), id(id) {}
    /// An error with the message of a status.
    explicit FbxLogMsg(const FbxResultStatus& status);

    // Fields. Numbers and truth values are kept as texts, so that the message can show them.

    void SetText(std::string_view field, std::string_view text);
    void SetInt(std::string_view field, std::int32_t number);
    void SetDouble(std::string_view field, double number);
    void SetBool(std::string_view field, bool value) { SetText(field, value ? "true" : "false"); }
    /// Sets a field to bytes, for sinks that know what they are. Their text is what stands before a zero.
    void SetBytes(std::string_view field, std::span<const char> bytes);
    /// The text of a field; null when there is no such field.
    const FbxUtf8String* FindText(std::string_view field) const;
    /// The number at the start of a field's text; 0 when there is none.
    std::int32_t GetInt(std::string_view field) const;
    double GetDouble(std::string_view field) const;
    /// Whether the text of a field is "true".
    bool GetBool(std::string_view field) const;
    /// The bytes of a field; none for other fields.
    std::span<const char> GetBytes(std::string_view field) const;

    /// The kind of message as a text, such as "FbxLogMsg:Warning".
    const char* GetClassName() const { return logClass.name; }
    /// Whether the name is the class name of the message or a part of it, such as "FbxLogMsg" or "Warning".
    bool IsA(std::string_view name) const;
    /// The word that begins a line in a log, such as "WARNING"; "LOG" for kinds without one.
    const char* GetLabel() const { return logClass.label; }

    /// Writes the text with its fields filled in; "\{" stands for a brace. False when there is no text, or
    /// when it had to be cut to `limit - 1` bytes.
    bool FormatText(FbxUtf8String& text, std::size_t limit,
                    const FbxLocalization* localization = nullptr) const;

private:
    struct Field {
        FbxUtf8String name;
        FbxUtf8String text;
        Vector<char> bytes = {};
    };
    const Field* Find(std::string_view field) const;
    std::string_view ExpandNext(std::string_view& rest, const FbxLocalization* localization) const;

    FbxLogClass logClass;
    FbxUtf8String rawText;
    FbxUtf8String id;
    Vector<Field> fields;
};

}  // namespace fbxkit
