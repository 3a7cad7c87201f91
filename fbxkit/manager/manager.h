#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <type_traits>

#include "fbxkit/manager/class_registry.h"
#include "fbxkit/object/event.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxAnimEvaluator;
class FbxFormatRegistry;
class FbxIOSettings;
class FbxKitManager;
class FbxLibrary;
class FbxLocalizationManager;
class FbxLogSinkList;
class FbxNotificationLog;
class FbxPlugin;
class FbxPluginModule;
class FbxReferenceResolver;
class FbxThread;
enum class FbxPluginState : std::int32_t;

/// Objects that go when their owner is destroyed.
struct FbxOwnershipRule {
    FbxClassHandle owner;
    FbxClassHandle source;
    /// When set, only sources that at most one object of this class uses.
    FbxClassHandle soleUser = {};
};

/// What the manager has to know of the floors above it.
struct FbxKitRegistration {
    const FbxClassRegistry& classes;
    std::span<const FbxOwnershipRule> ownership;
    /// Gives new settings the options of the file formats.
    void (*fillIOSettings)(FbxKitManager& manager, FbxIOSettings& settings) = nullptr;
};

/// The root of a piece of work: it makes all objects, keeps them, and ends them
/// when it ends. Each load has a manager of its own, and managers share
/// nothing that changes: they may live and work side by side on several threads.
///
/// FbxCreateKitManager (registration/kit.h) makes one that knows the whole library.
class FbxKitManager final : public FbxObjectContext {
public:
    static std::unique_ptr<FbxKitManager> Create(const FbxKitRegistration& registration);
    ~FbxKitManager() override;
    FbxKitManager* AsManager() override { return this; }
    static void* operator new(std::size_t size) { return FbxAllocate(size); }
    static void operator delete(void* block) { FbxRelease(block); }

    // Classes: those of the library and those that files declared through this manager.

    FbxClassHandle FindClassByName(std::string_view name) const;
    /// By what files call it, for example "Geometry" and "Mesh". The second may be empty.
    FbxClassHandle FindClassByTypeName(std::string_view fbxTypeName, std::string_view fbxSubTypeName) const;
    /// Walks all classes in the order of their names, from the null handle to the null handle.
    FbxClassHandle NextClass(FbxClassHandle after) const;
    /// A class for objects that no class of the library is made for. They are made as objects of the parent.
    FbxClassHandle DeclareClass(const FbxClassRecord::Names& names, FbxClassHandle parent);

    // Objects that every manager has. Callers include the header of what they ask for.

    template <class Library = FbxLibrary>
    Library* GetRootLibrary() const {
        return static_cast<Library*>(rootLibrary);
    }
    template <class Library = FbxLibrary>
    Library* GetSystemLibrary() const {
        return static_cast<Library*>(systemLibrary);
    }
    template <class Library = FbxLibrary>
    Library* GetUserLibrary() const {
        return static_cast<Library*>(userLibrary);
    }
    /// For objects in no scene.
    template <class Evaluator = FbxAnimEvaluator>
    Evaluator* GetDefaultEvaluator() {
        return static_cast<Evaluator*>(MakeDefaultEvaluator());
    }
    /// The settings of the current import; an object of this manager like any other.
    FbxIOSettings* GetIOSettings() const { return ioSettings; }
    void SetIOSettings(FbxIOSettings* settings) { ioSettings = settings; }
    /// New settings ask for the options of the registered file formats.
    void FillReaderIOSettings(FbxIOSettings& settings) {
        if (fillIOSettings) fillIOSettings(*this, settings);
    }
    /// Marks an object that stands for another file as the manager's own.
    void AddReference(FbxObject& object) { object.SetObjectFlags(FbxObject::kSystem, true); }

    // Services. One of each class, made when first asked for; they end after the objects, the last one first.

    template <class Service>
    Service& GetService();
    template <class Registry = FbxFormatRegistry>
    Registry& GetFormatRegistry() {
        return GetService<Registry>();
    }
    template <class Resolver = FbxReferenceResolver>
    Resolver& GetReferenceResolver() {
        return GetService<Resolver>();
    }

    /// Where log messages go (log_sink.h).
    template <class SinkList = FbxLogSinkList>
    SinkList& GetLogSinkList() {
        return GetService<SinkList>();
    }
    /// What went wrong in a file without stopping its import. Null until FbxNotificationLog::Create.
    FbxNotificationLog* GetNotificationLog() const { return notificationLog.get(); }
    void SetNotificationLog(Owned<FbxNotificationLog> log);

    /// Translations that all objects use. A list stays the caller's and has to be removed before it ends.
    void AddLocalizationManager(FbxLocalizationManager& localizations);
    void RemoveLocalizationManager(const FbxLocalizationManager& localizations);
    const char* Localize(const char* identifier, const char* otherwise) const override;

    /// Handlers bound here get what readers announce.
    FbxEventHandlerList& GetEventHandlers() { return eventHandlers; }

    // Plug-ins (plugin.h). Only the host loads them: nothing in a file can.

    /// Loads the module's libraries and initialises their plug-ins. Answers the state of the module, which
    /// the manager keeps unless all its plug-ins have failed.
    FbxPluginState LoadPlugins(Owned<FbxPluginModule> module, void* userValue = nullptr);
    /// Of all modules, in the order of loading.
    Vector<FbxPlugin*> CollectPlugins() const;
    /// Null when there is none of that name and version.
    FbxPlugin* FindPlugin(std::string_view name, std::string_view version) const;
    /// Tells the handlers of the manager and those of the modules.
    void NotifyPlugins(const FbxEventRecord& event) const;

    bool CanDestroySourceWithOwner(const FbxObject* owner, const FbxObject* source,
                                   bool otherwise) const override;

    /// For a thread that works with the objects: they end with the manager, but not before the thread.
    void SetBackgroundThread(std::shared_ptr<FbxThread> thread) { backgroundThread = std::move(thread); }

    // Versions.

    struct FileVersion {
        int major;
        int minor;
        int revision;
    };
    static constexpr FileVersion GetNativeFileVersion() { return {7, 7, 0}; }
    static constexpr const char* GetVersionText(bool full) {
        return full ? "2020.2 Release (71821dbdf)" : "2020.2";
    }

private:
    explicit FbxKitManager(const FbxKitRegistration& registration);
    FbxObject* CreateLibrary(const char* name);
    FbxObject* MakeDefaultEvaluator();

    struct ServiceEntry {
        const void* key;
        std::shared_ptr<void> service;
    };
    template <class Service>
    inline static constexpr char kServiceKey = 0;

    const FbxClassRegistry& libraryClasses;
    FbxClassRegistry declaredClasses;
    const std::span<const FbxOwnershipRule> ownership;
    void (*const fillIOSettings)(FbxKitManager&, FbxIOSettings&);
    Vector<ServiceEntry> services;
    Vector<Owned<FbxPluginModule>> pluginModules;
    FbxEventHandlerList eventHandlers;
    FbxObject* rootLibrary = nullptr;
    FbxObject* systemLibrary = nullptr;
    FbxObject* userLibrary = nullptr;
    FbxObject* defaultEvaluator = nullptr;
    FbxIOSettings* ioSettings = nullptr;
    Owned<FbxNotificationLog> notificationLog;
    std::shared_ptr<FbxThread> backgroundThread;
    Vector<FbxLocalizationManager*> localizationManagers;
};

template <class Service>
Service& FbxKitManager::GetService() {
    const void* key = &kServiceKey<Service>;
    for (const ServiceEntry& entry : services) {
        if (entry.key == key) return *static_cast<Service*>(entry.service.get());
    }
    std::shared_ptr<Service> service;
    if constexpr (std::is_constructible_v<Service, FbxKitManager&>) {
        service = std::allocate_shared<Service>(Allocator<Service>(), *this);
    } else {
        service = std::allocate_shared<Service>(Allocator<Service>());
    }
    services.push_back({key, service});
    return *service;
}

}  // namespace fbxkit
