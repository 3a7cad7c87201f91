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

/// The name and the version of a plug-in, as constant texts of its library.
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

/// Takes part in the reading of FBX files. Others write plug-ins, in libraries of their own that export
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
    /// An object for the plug-in's own properties. Null unless the plug-in is initialised.
    FbxObject* GetSettings() const { return settings; }

    // What the plug-in does.

    /// Prepares the plug-in. False when it can't be used.
    virtual bool OnInitialize() = 0;
    /// Ends the plug-in. False when something went wrong.
    virtual bool OnTerminate() = 0;
    /// Called before a scene is written.
    virtual void WriteBegin(FbxScene&) {}
    /// Called with an object for the properties that the plug-in leaves in the file.
    virtual void WriteParameters(FbxObject&) {}
    /// Called after a scene was written, also when that has failed.
    virtual void WriteEnd(FbxScene&) {}
    /// Called before a scene is read.
    virtual void ReadBegin(FbxScene&) {}
    /// Called with the properties that the plug-in has left in the file. The object ends after the call.
    virtual void ReadParameters(FbxObject&) {}
    /// Called after a scene was read, also when that has failed.
    virtual void ReadEnd(FbxScene&) {}

    // For its module.

    /// Calls OnInitialize unless the plug-in is initialised already. False when it can't be used.
    bool Initialize(const FbxPluginData& newData);
    /// Calls OnTerminate. False for a plug-in that isn't initialised.
    bool Terminate();

private:
    void EndSettings();

    const FbxPluginDefinition definition;
    void* const library;
    FbxPluginData data;
    FbxObject* settings = nullptr;
    bool isInitialized = false;
};

/// The state of the plug-ins of a module.
enum class FbxPluginState : std::int32_t {
    kReady = 0,
    kNone = 1,  // there are no plug-ins, or they aren't loaded
    kAllFailed = 2,
    kSomeFailed = 3,
};

/// Libraries that are loaded and released together, with their plug-ins. FbxKitManager::LoadPlugins takes
/// one.
class FBX_SHARED_TYPE FbxPluginModule {
public:
    virtual ~FbxPluginModule();
    FbxPluginModule(const FbxPluginModule&) = delete;
    FbxPluginModule& operator=(const FbxPluginModule&) = delete;

    // For the libraries. Virtual, so that they need nothing of this one to link with.

    virtual void AddPlugin(std::unique_ptr<FbxPlugin> plugin);
    /// Takes a plug-in out of the module; null when it isn't here.
    virtual std::unique_ptr<FbxPlugin> RemovePlugin(const FbxPlugin& plugin);

    // For the host.

    /// Loads the libraries unless they are loaded, and removes the plug-ins that can't be initialised.
    FbxPluginState Register(FbxKitManager& manager, void* userValue = nullptr);
    /// Ends the plug-ins and the event handlers, and releases the libraries.
    void Unregister();
    FbxPluginState GetState() const { return state; }
    std::span<const std::unique_ptr<FbxPlugin>> GetPlugins() const { return plugins; }
    /// The handlers that get what readers announce.
    FbxEventHandlerList& GetEventHandlers() { return eventHandlers; }

protected:
    FbxPluginModule() = default;
    virtual void Load() = 0;
    /// Loads a library and lets it register its plug-ins. A library that exports no registration doesn't stay
    /// loaded.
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

/// A module of all libraries in a folder that have the extension. Folders below it aren't searched.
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
