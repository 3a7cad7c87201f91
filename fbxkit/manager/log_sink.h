#pragma once

#include <cstdio>
#include <functional>
#include <memory>
#include <string_view>

#include "fbxkit/manager/localization.h"
#include "fbxkit/manager/log_message.h"

namespace fbxkit {

/// Takes log messages somewhere.
class FbxLogSink {
public:
    virtual ~FbxLogSink() = default;
    virtual void Receive(const FbxLogMsg& message) = 0;
};

/// Where messages go. The list of a manager is FbxKitManager::GetLogSinkList(); without a sink nothing
/// happens.
class FbxLogSinkList {
public:
    /// A sink stays the caller's and has to be removed before it ends. Answers its index.
    int Add(FbxLogSink& sink);
    void Remove(const FbxLogSink& sink);
    int Count() const { return static_cast<int>(sinks.size()); }
    FbxLogSink& GetAt(int index) const { return *sinks[static_cast<std::size_t>(index)]; }

    void Send(const FbxLogMsg& message) const;

private:
    Vector<FbxLogSink*> sinks;
};

/// Writes each message as a line: "2024-05-01 12:00:00: WARNING: Missing wood.png".
class FbxLogStderrSink : public FbxLogSink {
public:
    void Receive(const FbxLogMsg& message) override;
    /// The translations that it uses: "FBXLOG-fr.xlf" and so on, in the current folder if no other is set.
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

/// Writes the same lines as the standard error sink, untranslated and with CR LF at their ends.
class FbxLogFileSink : public FbxLogSink {
public:
    /// Without `truncate` the lines go behind what the file has.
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
