#include "fbxkit/fileio/progress_tracker.h"

#include <algorithm>

namespace fbxkit {

namespace {
constexpr float kReportStep = 0.01f;  // of the total
}

void FbxProgressTracker::SetCallback(Callback newCallback, void* newUserData) {
    const std::scoped_lock guard(lock);
    callback = newCallback;
    userData = newUserData;
}

void FbxProgressTracker::SetTotal(float newTotal) {
    const std::scoped_lock guard(lock);
    total = std::max(newTotal, 0.0f);
}

void FbxProgressTracker::Reset() {
    const std::scoped_lock guard(lock);
    current = 0;
    lastReported = 0;
    isComplete = false;
    isCancelled = false;
    text.Clear();
}

void FbxProgressTracker::Advance(float delta, std::string_view newText) {
    std::unique_lock guard(lock);
    if (isCancelled) return;
    current = std::clamp(current + delta, 0.0f, total);
    text = newText;
    if (!callback || current - lastReported <= kReportStep * total) return;
    lastReported = current;
    Report(guard);
}

bool FbxProgressTracker::Complete(std::string_view newText) {
    std::unique_lock guard(lock);
    current = lastReported = total;
    isComplete = true;
    text = newText;
    return !callback || Report(guard);
}

// Without the lock, so that the callback may ask the tracker.
bool FbxProgressTracker::Report(std::unique_lock<std::mutex>& guard) {
    const float percent = Percent();
    const FbxUtf8String reported = text;
    guard.unlock();
    const bool goesOn = callback(userData, percent, reported.GetText());
    guard.lock();
    isCancelled = isCancelled || !goesOn;
    return goesOn;
}

bool FbxProgressTracker::IsCancelled() const {
    const std::scoped_lock guard(lock);
    return isCancelled;
}

float FbxProgressTracker::GetPercent(FbxUtf8String* currentText) const {
    const std::scoped_lock guard(lock);
    if (currentText) *currentText = text;
    return Percent();
}

float FbxProgressTracker::Percent() const {
    if (total <= 0) return isComplete ? 100.0f : 0.0f;
    return std::clamp(current / total * 100, 0.0f, 100.0f);
}

}  // namespace fbxkit
