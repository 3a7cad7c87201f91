#include "fbxkit/manager/plugin.h"

#include <algorithm>
#include <utility>

#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/object/quiet_end.h"

namespace fbxkit {
namespace {

/// Calls the function that a library exports under this name. False when there is none.
bool CallEntryPoint(void* library, const char* name, FbxPluginModule& module) {
    using EntryPoint = void (*)(FbxPluginModule&, void* library);
    const auto call = reinterpret_cast<EntryPoint>(FbxGetModuleSymbol(library, name));
    if (call) call(module, library);
    return call != nullptr;
}

}  // namespace

// Plug-ins

bool FbxPlugin::Initialize(const FbxPluginData& newData) {
    if (isInitialized) return true;
    data = newData;
    settings = FbxObject::Create(data.manager, "PluginSettings");
    isInitialized = OnInitialize();
    if (!isInitialized) EndSettings();
    return isInitialized;
}

bool FbxPlugin::Terminate() {
    if (!isInitialized) return false;
    const bool isEnded = OnTerminate();
    EndSettings();
    isInitialized = false;
    return isEnded;
}

void FbxPlugin::EndSettings() {
    FbxDestroyQuietly(std::exchange(settings, nullptr));
}

// Modules

FbxPluginModule::~FbxPluginModule() {
    Unregister();
}

void FbxPluginModule::AddPlugin(std::unique_ptr<FbxPlugin> plugin) {
    if (plugin) plugins.push_back(std::move(plugin));
}

std::unique_ptr<FbxPlugin> FbxPluginModule::RemovePlugin(const FbxPlugin& plugin) {
    const auto found = std::ranges::find(plugins, &plugin, &std::unique_ptr<FbxPlugin>::get);
    if (found == plugins.end()) return nullptr;
    std::unique_ptr<FbxPlugin> removed = std::move(*found);
    plugins.erase(found);
    return removed;
}

FbxPluginState FbxPluginModule::Register(FbxKitManager& manager, void* userValue) {
    data = {userValue ? userValue : &eventHandlers, &manager, this};
    if (libraries.empty() && plugins.empty()) Load();
    const std::size_t failures =
        std::erase_if(plugins, [&](const auto& plugin) { return !plugin->Initialize(data); });
    if (plugins.empty()) {
        state = failures == 0 ? FbxPluginState::kNone : FbxPluginState::kAllFailed;
    } else {
        state = failures == 0 ? FbxPluginState::kReady : FbxPluginState::kSomeFailed;
    }
    return state;
}

void FbxPluginModule::Unregister() {
    for (const auto& plugin : plugins) plugin->Terminate();
    for (void* library : libraries) CallEntryPoint(library, "FBXPluginUnregistration", *this);
    // Their code is in the libraries.
    plugins.clear();
    eventHandlers = {};
    for (void* library : std::exchange(libraries, {})) FbxFreeModule(library);
    state = FbxPluginState::kNone;
}

void FbxPluginModule::LoadFile(std::string_view path) {
    void* const library = FbxLoadModule(path);
    if (!library) return;
    libraries.push_back(library);
    if (CallEntryPoint(library, "FBXPluginRegistration", *this)) return;
    libraries.pop_back();
    FbxFreeModule(library);
}

void FbxPluginFolderModule::Load() {
    FbxFolderIterator entries;
    for (bool isThere = entries.Open(folder); isThere; isThere = entries.Next()) {
        if (!entries.IsFolder() && extension == entries.GetExtension()) {
            LoadFile(FbxPathJoin(folder, entries.GetName()));
        }
    }
}

// Libraries

void* FbxLoadModule(std::string_view path) {
    return path.empty() ? nullptr : platform::OpenLibrary(FbxPathGetFull(path));
}

void* FbxGetModuleSymbol(void* library, const char* name) {
    return library && name && *name ? platform::FindLibrarySymbol(library, name) : nullptr;
}

bool FbxFreeModule(void* library) {
    return library && platform::CloseLibrary(library);
}

}  // namespace fbxkit
