#pragma once

#include <cstdint>
#include <span>

#include "fbxkit/foundation/dyn_array.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

enum FbxStatusCode : std::int32_t {
    kStatusSuccess = 0,
    kStatusFailure = 1,  // any failure with a message of its own
    kStatusOutOfMemory = 2,
    kStatusInvalidParameter = 3,
    kStatusIndexOutOfRange = 4,
    kStatusPasswordError = 5,
    kStatusUnsupportedVersion = 6,
    kStatusInvalidFile = 7,
    kStatusSceneCheckFailed = 8,
};

/// How an operation ended: a code and a message. It can also keep every
/// distinct message of a long operation.
class FbxResultStatus {
public:
    std::int32_t GetCode() const { return code; }
    bool IsSuccess() const { return code == kStatusSuccess; }
    const FbxUtf8String& GetMessage() const { return message; }

    /// Sets the code with its standard message. 0 is success; other unknown codes leave what was set
    /// while a history is kept, and else reset to success.
    void SetCode(std::int32_t newCode);
    /// The printf-style message is cut after 4096 bytes. Without format as SetCode().
    [[gnu::format(printf, 3, 4)]] void SetCodeFormatted(std::int32_t newCode, const char* format, ...);
    /// Success, and no history.
    void Clear();

    /// Answers the previous setting. Switching it off drops the history.
    bool SetKeepHistory(bool keep);
    std::span<const FbxUtf8String> GetHistory() const { return history; }
    /// Takes over the other's code and message unless this status holds a failure, and adds its history.
    void MergeFrom(const FbxResultStatus& other);

private:
    void SetMessage(std::int32_t newCode, FbxTextView text);
    void ClearHistory();

    std::int32_t code = kStatusSuccess;
    bool keepHistory = false;
    FbxUtf8String message;
    FbxDynArray<FbxUtf8String> history;
    HashSet<FbxUtf8String> historyIndex;  // a damaged file can give very many messages
};

}  // namespace fbxkit
