#include "fbxkit/manager/log_sink.h"

#include <algorithm>
#include <ctime>

#include "fbxkit/foundation/file.h"
#include "fbxkit/platform/local_time.h"

namespace fbxkit {
namespace {

constexpr std::size_t kLongestText = 1024;
constexpr std::string_view kWritten = "FbxLogMsg";  // the class of what belongs in a log

FbxUtf8String MakeLine(const FbxLogMsg& message, std::string_view text) {
    char time[20];
    const std::tm now = platform::GetLocalTime(std::time(nullptr));
    std::strftime(time, sizeof time, "%Y-%m-%d %H:%M:%S", &now);
    return FbxUtf8StringConcat(time, ": ", message.GetLabel(), ": ", text, '\n');
}

void WriteLine(std::FILE* file, std::string_view line) {
    std::fwrite(line.data(), 1, line.size(), file);
    std::fflush(file);
}

}  // namespace

int FbxLogSinkList::Add(FbxLogSink& sink) {
    sinks.push_back(&sink);
    return Count() - 1;
}

void FbxLogSinkList::Remove(const FbxLogSink& sink) {
    const auto found = std::ranges::find(sinks, &sink);
    if (found != sinks.end()) sinks.erase(found);
}

void FbxLogSinkList::Send(const FbxLogMsg& message) const {
    for (FbxLogSink* sink : sinks) sink->Receive(message);
}

void FbxLogStderrSink::Receive(const FbxLogMsg& message) {
    if (!message.IsA(kWritten)) return;
    FbxUtf8String text;
    message.FormatText(text, kLongestText, localizations.GetCurrent());
    if (!text.IsEmpty()) WriteLine(stderr, MakeLine(message, text));
}

bool FbxLogFileSink::Open(std::string_view path, bool truncate) {
    file.reset(FbxOpenFileUtf8(path, truncate ? "wb" : "ab"));
    return file != nullptr;
}

void FbxLogFileSink::Receive(const FbxLogMsg& message) {
    if (!file || !message.IsA(kWritten)) return;
    FbxUtf8String text;
    message.FormatText(text, kLongestText);
    FbxUtf8String line = MakeLine(message, text);
    line.ReplaceAll("\\n", "\n");  // texts from files have line ends written out
    line.ReplaceAll("\n", "\r\n");
    WriteLine(file.get(), line);
}

}  // namespace fbxkit
