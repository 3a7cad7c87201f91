#include "fbxkit/documents/embedded_file_callback.h"

namespace fbxkit {

int FbxCallback::AddHook(Function function, void* userData) {
    for (const Hook& hook : hooks) {
        if (hook.function == function) return -1;
    }
    hooks.push_back({function, userData});
    return static_cast<int>(hooks.size()) - 1;
}

bool FbxCallback::GetHook(int index, Function& function, void*& userData) const {
    if (index < 0 || static_cast<std::size_t>(index) >= hooks.size()) return false;
    const Hook& hook = hooks[index];
    function = hook.function;
    userData = hook.userData;
    return true;
}

std::int32_t FbxCallback::Invoke(int index, const char* name, const void* content, std::size_t size) const {
    Function function = nullptr;
    void* userData = nullptr;
    if (!GetHook(index, function, userData) || !function) return 0;
    return function(userData, context, name, content, size);
}

int FbxEmbeddedFileCallback::RegisterHook(int& index, Function function, void* userData) {
    if (!function) return -1;
    if (index == -1) return index = AddHook(function, userData);
    hooks[index] = {function, userData};
    return index;
}

FbxObject& FbxEmbeddedFileCallback::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxCallback::Copy(other);
    const auto& callback = static_cast<const FbxEmbeddedFileCallback&>(other);
    hooks = callback.hooks;
    context = callback.context;
    readHookIndex = callback.readHookIndex;
    writeHookIndex = callback.writeHookIndex;
    return *this;
}

}  // namespace fbxkit
