#pragma once

#include <cstdio>
#include <functional>
#include <memory>
#include <string_view>

#include "fbxkit/manager/localization.h"
#include "fbxkit/manager/log_message.h"

namespace fbxkit {

/// Takes log messages to a place where somebody can read them.
class FbxLogSink {
public:
    virtual ~FbxLogSink() = default;
    virtual void Receive(const FbxLogMsg& message) = 0;
};

/// The sinks that get the log messages of a manager (FbxKitManager::GetLogSinkList()). Without a sink,
/// messages are lost.
class FbxLogSinkList {
public:
    /// Adds a sink and answers its index. The sink stays the caller's and has to be removed before it ends.
    int Add(FbxLogSink& sink);
    void Remove(const FbxLogSink& sink);
    int Count() const { return static_cast<int>(sinks.size()); }
    FbxLogSink& GetAt(int index) const { return *sinks[index]; }

    void Send(const FbxLogMsg& message) const;

private:
    Vector<FbxLogSink*> sinks;
};

/// Writes each message as a line to the standard error output: "2024-05-01 12:00:00: WARNING: Missing
/// wood.png".
class FbxLogStderrSink : public FbxLogSink {
public:
    void Receive(const FbxLogMsg& message) override;
    /// The translations of the messages, from files such as "FBXLOG-fr.xlf" in the current folder unless
    /// another one is set.
    FbxLocalizationManager& GetLocalizations() { return localizations; }

private:
    FbxLocalizationManager localizations{"FBXLOG"};
};

class FbxLogCallbackSink : public FbxLogSink {
public:
    using Callback = void (*)(const FbxLogMsg& message, void* userData);

    void SetCallback(Callback newCallback, void* newUserData) {
        callback = newCallback;
        userData = newUserData;
    }
    void Receive(const FbxLogMsg& message) override {
        if (callback) callback(message, userData);
    }

private:
    Callback callback = nullptr;
    void* userData = nullptr;
};

/// Writes messages to a file, in the lines of FbxLogStderrSink but untranslated and with CR LF at their ends.
class FbxLogFileSink : public FbxLogSink {
public:
    /// Opens the file. Without `truncate` the lines go behind what it has. False when the system refuses.
    bool Open(std::string_view path, bool truncate);
    void Close() { file.reset(); }
    void Receive(const FbxLogMsg& message) override;

private:
    struct CloseFile {
        void operator()(std::FILE* open) const { std::fclose(open); }
    };
    std::unique_ptr<std::FILE, CloseFile> file;
};

}  // namespace fbxkit
