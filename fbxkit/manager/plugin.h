#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/object/event.h"
#include "fbxkit/platform/libraries.h"

namespace fbxkit {

class FbxKitManager;
class FbxObject;
class FbxPluginModule;
class FbxScene;

/// Constant texts of the plug-in's library.
struct FbxPluginDefinition {
    const char* name;
    const char* version;
};

/// What a plug-in is given to work with.
struct FbxPluginData {
    void* userValue = nullptr;  // the host's; its event handlers when it gives none
    FbxKitManager* manager = nullptr;
    FbxPluginModule* module = nullptr;
};

/// Takes part in the reading of FBX files. It is written by others, in a library of its own that exports
///
///     extern "C" void FBXPluginRegistration(fbxkit::FbxPluginModule& module, void* library) {
///         module.AddPlugin(std::make_unique<Hair>(FbxPluginDefinition{"Hair", "2.1"}, library));
///     }
///
/// and may export "FBXPluginUnregistration" in the same form. Each module gets plug-ins of its own: scenes
/// can be read on several threads.
class FBX_SHARED_TYPE FbxPlugin {
public:
    FbxPlugin(const FbxPluginDefinition& definition, void* library)
        : definition(definition), library(library) {}
    virtual ~FbxPlugin() = default;
    FbxPlugin(const FbxPlugin&) = delete;
    FbxPlugin& operator=(const FbxPlugin&) = delete;

    const FbxPluginDefinition& GetDefinition() const { return definition; }
    const FbxPluginData& GetData() const { return data; }
    void* GetLibrary() const { return library; }
    /// An object for the plug-in's own properties. It exists while the plug-in is initialised.
    FbxObject* GetSettings() const { return settings; }

    // What the plug-in does.

    /// Both answer whether they succeeded. A plug-in that can't be initialised isn't used.
    virtual bool OnInitialize() = 0;
    virtual bool OnTerminate() = 0;
    virtual void ReadBegin(FbxScene&) {}
    /// Gets what it has left in the file; the object goes after the call.
    virtual void ReadParameters(FbxObject&) {}
    /// Also follows a read that has failed.
    virtual void ReadEnd(FbxScene&) {}

    // For its module.

    /// Does nothing for a plug-in that is initialised.
    bool Initialize(const FbxPluginData& newData);
    /// False for a plug-in that isn't initialised.
    bool Terminate();

private:
    void EndSettings();

    const FbxPluginDefinition definition;
    void* const library;
    FbxPluginData data;
    FbxObject* settings = nullptr;
    bool isInitialized = false;
};

/// What became of the plug-ins of a module.
enum class FbxPluginState : std::int32_t {
    kReady = 0,
    kNone = 1,  // there are no plug-ins, or they aren't loaded
    kAllFailed = 2,
    kSomeFailed = 3,
};

/// Libraries that are loaded and released together, with their plug-ins.
/// FbxKitManager::LoadPlugins takes one.
class FBX_SHARED_TYPE FbxPluginModule {
public:
    virtual ~FbxPluginModule();
    FbxPluginModule(const FbxPluginModule&) = delete;
    FbxPluginModule& operator=(const FbxPluginModule&) = delete;

    // For the libraries. Virtual, so that they need nothing of this one to link with.

    virtual void AddPlugin(std::unique_ptr<FbxPlugin> plugin);
    /// Null for one that isn't here.
    virtual std::unique_ptr<FbxPlugin> RemovePlugin(const FbxPlugin& plugin);

    // For the host.

    /// Loads what isn't loaded, and drops the plug-ins that can't be initialised.
    FbxPluginState Register(FbxKitManager& manager, void* userValue = nullptr);
    /// Ends the plug-ins and the event handlers, and releases the libraries.
    void Unregister();
    FbxPluginState GetState() const { return state; }
    std::span<const std::unique_ptr<FbxPlugin>> GetPlugins() const { return plugins; }
    /// Handlers bound here get what readers announce.
    FbxEventHandlerList& GetEventHandlers() { return eventHandlers; }

protected:
    FbxPluginModule() = default;
    virtual void Load() = 0;
    /// A library that exports no registration doesn't stay loaded.
    void LoadFile(std::string_view path);

private:
    FbxEventHandlerList eventHandlers;
    Vector<std::unique_ptr<FbxPlugin>> plugins;
    Vector<void*> libraries;
    FbxPluginState state = FbxPluginState::kNone;
    FbxPluginData data;
};

class FbxPluginLibraryModule final : public FbxPluginModule {
public:
    explicit FbxPluginLibraryModule(std::string_view path) : path(path) {}

protected:
    void Load() override { LoadFile(path); }

private:
    const FbxUtf8String path;
};

/// All libraries in a folder that have the extension, but none in folders below it.
class FbxPluginFolderModule final : public FbxPluginModule {
public:
    explicit FbxPluginFolderModule(std::string_view folder,
                                   std::string_view extension = platform::kLibraryExtension)
        : folder(folder), extension(extension) {}

protected:
    void Load() override;

private:
    const FbxUtf8String folder;
    const FbxUtf8String extension;
};

// Libraries. A relative path begins at the current folder. Nothing comes of an empty path or name, or of a
// null library.

void* FbxLoadModule(std::string_view path);
void* FbxGetModuleSymbol(void* library, const char* name);
bool FbxFreeModule(void* library);

}  // namespace fbxkit
