/// How far a read has come, told to the host or asked by it.
#pragma once

#include <mutex>
#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Readers advance it, the host follows through a callback or by polling.
///
/// With a callback everything happens on the reading thread. Without one,
/// another thread may call GetPercent at any time.
class FbxProgressTracker {
public:
    /// Answers false to ask the read to stop.
    using Callback = bool (*)(void* userData, float percent, const char* text);

    void SetCallback(Callback callback, void* userData);
    void SetTotal(float total);
    void Reset();

    /// Calls back when more than a hundredth of the total passed since the last
    /// call. Does nothing once the callback has asked to stop.
    void Advance(float delta, std::string_view text = {});
    /// Answers what the callback answers, true without one.
    bool Complete(std::string_view text = {});

    bool IsCancelled() const;
    float GetPercent(FbxUtf8String* text = nullptr) const;

private:
    bool Report(std::unique_lock<std::mutex>& guard);
    float Percent() const;

    mutable std::mutex lock;
    float current = 0;
    float lastReported = 0;
    float total = 100;
    bool isComplete = false;
    bool isCancelled = false;
    FbxUtf8String text;
    Callback callback = nullptr;
    void* userData = nullptr;
};

}  // namespace fbxkit
