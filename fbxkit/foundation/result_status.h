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

/// How an operation ended: a code and a message. It can also keep every distinct message of a long operation.
class FbxResultStatus {
public:
    std::int32_t GetCode() const { return code; }
    bool IsSuccess() const { return code == kStatusSuccess; }
    const FbxUtf8String& GetMessage() const { return message; }

    /// Sets a code together with its standard message. 0 is success. Other numbers that FbxStatusCode doesn't
    /// have reset the status to success, or change nothing while a history is kept.
    void SetCode(std::int32_t newCode);
    /// Sets a code with a message of its own, which is cut after 4096 bytes. Without a format the code gets
    /// its standard message.
    [[gnu::format(printf, 3, 4)]] void SetCodeFormatted(std::int32_t newCode, const char* format, ...);
    /// Resets the status to success and empties the history.
    void Clear();

    /// Chooses whether all distinct messages are kept, and answers the former choice. Switching this off
    /// drops the history.
    bool SetKeepHistory(bool keep);
    std::span<const FbxUtf8String> GetHistory() const { return history; }
    /// Adds the history of another status. Its code and message are taken over unless this status holds a
    /// failure.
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
