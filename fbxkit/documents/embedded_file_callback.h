#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// Functions of the host, carried by an object.
class FbxCallback : public FbxObject {
    FBX_OBJECT_CLASS(FbxCallback, FbxObject)
public:
    /// A function of the host. It gets the `userData` that it was added with, the class that the callback is
    /// for (SetContext), and a named block of data, which lasts only for the call.
    using Function = std::int32_t (*)(void* userData, FbxClassHandle context, const char* name,
                                      const void* content, std::size_t size);

    /// Adds a function and answers its index; -1 for one that was added before.
    int AddHook(Function function, void* userData);
    bool GetHook(int index, Function& function, void*& userData) const;

    /// The class that the functions are told of.
    void SetContext(FbxClassHandle classHandle) { context = classHandle; }

protected:
    struct Hook {
        Function function = nullptr;
        void* userData = nullptr;
    };
    std::int32_t Invoke(int index, const char* name, const void* content, std::size_t size) const;

    Vector<Hook> hooks;
    FbxClassHandle context;
};

/// Lets a host see each file that is embedded in a scene file, before it is written to disk, and take care of
/// it.
class FbxEmbeddedFileCallback : public FbxCallback {
    FBX_OBJECT_CLASS(FbxEmbeddedFileCallback, FbxCallback)
public:
    /// What the read hook answers: the library writes the file (kWriteFile), or the host took care of it
    /// (kTaken). With any other number the file isn't written, which counts as a failure.
    enum Answer : std::int32_t { kRefused = 0, kWriteFile = 1, kTaken = 2 };

    /// Sets the function that is called for each embedded file while a scene is read, in place of the former
    /// one. Answers its index, or -1 for null.
    int RegisterReadHook(Function function, void* userData) {
        return RegisterHook(readHookIndex, function, userData);
    }
    /// As RegisterReadHook, for files that are embedded while a scene is written.
    int RegisterWriteHook(Function function, void* userData) {
        return RegisterHook(writeHookIndex, function, userData);
    }
    /// Calls the read hook and passes its answer on; 0 when there is none.
    std::int32_t InvokeReadHook(const char* fileName, const void* content, std::size_t size) const {
        return Invoke(readHookIndex, fileName, content, size);
    }
    std::int32_t InvokeWriteHook(const char* fileName, const void* content, std::size_t size) const {
        return Invoke(writeHookIndex, fileName, content, size);
    }

    FbxObject& Copy(const FbxObject& other) override;

private:
    int RegisterHook(int& index, Function function, void* userData);

    int readHookIndex = -1;
    int writeHookIndex = -1;
};

}  // namespace fbxkit
