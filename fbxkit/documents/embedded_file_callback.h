#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// Functions of the host, carried by an object.
class FbxCallback : public FbxObject {
    FBX_OBJECT_CLASS(FbxCallback, FbxObject)
public:
    /// Gets what it was added with, the class of the object in question, and a named piece of data.
    using Function = std::int32_t (*)(void* userData, FbxClassHandle context, const char* name,
                                      const void* content, std::size_t size);

    /// Answers the index, or -1 for a function that is there already.
    int AddHook(Function function, void* userData);
    bool GetHook(int index, Function& function, void*& userData) const;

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

/// Lets a host see each file that is embedded in a scene file, before it is
/// written to disk, and take care of it.
class FbxEmbeddedFileCallback : public FbxCallback {
    FBX_OBJECT_CLASS(FbxEmbeddedFileCallback, FbxCallback)
public:
    /// What the read hook answers. With any other number the file isn't written, which counts as a failure.
    enum Answer : std::int32_t { kRefused = 0, kWriteFile = 1, kTaken = 2 };

    /// Replaces the hook that was there. Answers its index, or -1 for null.
    int RegisterReadHook(Function function, void* userData) {
        return RegisterHook(readHookIndex, function, userData);
    }
    int RegisterWriteHook(Function function, void* userData) {
        return RegisterHook(writeHookIndex, function, userData);
    }
    /// 0 without a hook. The content only lasts for the call.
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
