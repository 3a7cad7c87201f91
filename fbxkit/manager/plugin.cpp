#include "fbxkit/manager/plugin.h"

#include <algorithm>
#include <utility>

#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/manager.h"

namespace fbxkit {
namespace {

/// Calls what the library has of that name, if anything.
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
    if (FbxObject* const object = std::exchange(settings, nullptr)) object->Destroy();
}

// Modules

FbxPluginModule::~FbxPluginModule() {
    Unregister();
}

void FbxPluginModule::AddPlugin(FbxPlugin& plugin) {
    if (plugin.listedIn) plugin.listedIn->RemovePlugin(plugin);
    plugin.listedIn = this;
    plugins.push_back(&plugin);
}

void FbxPluginModule::RemovePlugin(FbxPlugin& plugin) {
    if (std::erase(plugins, &plugin) != 0) plugin.listedIn = nullptr;
}

FbxPluginState FbxPluginModule::Register(FbxKitManager& manager, void* userValue) {
    data = {userValue ? userValue : &eventHandlers, &manager, this};
    if (libraries.empty()) Load();

    const Vector<FbxPlugin*> all = plugins;
    std::size_t failures = 0;
    for (FbxPlugin* plugin : all) {
        if (plugin->Initialize(data)) continue;
        RemovePlugin(*plugin);
        ++failures;
    }
    if (all.empty()) {
        state = FbxPluginState::kNone;
    } else if (failures == 0) {
        state = FbxPluginState::kReady;
    } else {
        state = failures == all.size() ? FbxPluginState::kAllFailed : FbxPluginState::kSomeFailed;
    }
    return state;
}

void FbxPluginModule::Unregister() {
    for (FbxPlugin* plugin : Vector<FbxPlugin*>(plugins)) plugin->Terminate();
    eventHandlers = {};  // their code may be in the libraries
    ReleaseLibraries();
    state = FbxPluginState::kNone;
}

void FbxPluginModule::ReleaseLibraries() {
    for (void* library : libraries) CallEntryPoint(library, "FBXPluginUnregistration", *this);
    // What they have left here would be gone with them.
    while (!plugins.empty()) RemovePlugin(*plugins.back());
    for (void* library : std::exchange(libraries, {})) FbxFreeModule(library);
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
