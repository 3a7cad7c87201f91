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

/// What the library has to say to whoever runs it, for the sinks of log_sink.h. The
/// text may have fields in it, which are filled in when a sink writes it:
///
///     FbxLogMsg message(FbxLogKind::kWarning, "Missing {what}", "MissingFile");
///     message.SetText("what", fileName);
///     manager.GetLogSinkList().Send(message);
class FbxLogMsg {
public:
    /// Translations are found by the id or else by the text as it stands here.
    explicit FbxLogMsg(FbxLogKind kind, std::string_view text = {}, std::string_view id = {});

    void SetText(std::string_view field, std::string_view text);
    /// Null for a field that there isn't.
    const FbxUtf8String* FindText(std::string_view field) const;

    /// "FbxLogMsg:Warning". A message is what its class says in whole or in part: an "FbxLogMsg", a
    /// "Warning".
    const char* GetClassName() const;
    bool IsA(std::string_view name) const;
    /// "WARNING"; "LOG" for kinds without a label.
    const char* GetLabel() const;

    /// Answers false when there is no text, or when it had to be cut to `limit - 1` bytes. "\{" is a brace.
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
