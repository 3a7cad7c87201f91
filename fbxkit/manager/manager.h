#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <type_traits>

#include "fbxkit/manager/class_registry.h"
#include "fbxkit/object/event.h"
#include "fbxkit/object/object.h"
#include "fbxkit/object/object_handle.h"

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

/// States that sources of one class go when an owner of another class is destroyed.
struct FbxOwnershipRule {
    FbxClassHandle owner;
    FbxClassHandle source;
    /// A class that limits the rule to sources which at most one of its objects uses; null for no limit.
    FbxClassHandle soleUser = {};
};

/// What the manager has to know of the floors above it.
struct FbxKitRegistration {
    const FbxClassRegistry& classes;
    std::span<const FbxOwnershipRule> ownership;
    /// Gives new settings their options.
    void (*fillIOSettings)(FbxKitManager& manager, FbxIOSettings& settings) = nullptr;
};

/// The root of a piece of work: it makes all objects, keeps them, and ends them when it ends itself.
///
///     const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();        // registration/kit.h
///     auto* importer = FbxImporter::Create(manager.get(), "");                     // fileio/importer.h
///     auto* scene = FbxScene::Create(manager.get(), "");                           // scene/scene.h
///     if (!importer->Initialize("cube.fbx") || !importer->Import(scene)) {
///         std::puts(importer->GetStatus().GetMessage().GetText());
///     }
///
/// Each load has a manager of its own, and managers share nothing that changes: they may live and work side
/// by side on several threads. One manager and its objects are used by one thread at a time.
class FbxKitManager final : public FbxObjectContext {
public:
    static std::unique_ptr<FbxKitManager> Create(const FbxKitRegistration& registration);
    ~FbxKitManager() override;
    FbxKitManager* AsManager() override { return this; }
    static void* operator new(std::size_t size) { return FbxAllocate(size); }
    static void operator delete(void* block) { FbxRelease(block); }

    // Classes: those of the library and those that files declared through this manager.

    FbxClassHandle FindClassByName(std::string_view name) const;
    /// The class that files call by these names, for example "Geometry" and "Mesh". The second may be empty.
    FbxClassHandle FindClassByTypeName(std::string_view fbxTypeName, std::string_view fbxSubTypeName) const;
    /// The class behind another one in the order of names. The null handle stands before the first class and
    /// behind the last one.
    FbxClassHandle NextClass(FbxClassHandle after) const;
    /// Declares a class for objects that no class of the library is made for. They are made as objects of the
    /// parent.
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
    /// The evaluator for objects that are in no scene.
    template <class Evaluator = FbxAnimEvaluator>
    Evaluator* GetDefaultEvaluator() {
        return static_cast<Evaluator*>(MakeDefaultEvaluator());
    }
    /// The settings of the current import, an object of this manager like any other; null when none were set.
    FbxIOSettings* GetIOSettings() const { return ioSettings; }
    void SetIOSettings(FbxIOSettings* settings) { ioSettings = settings; }
    /// Gives new settings their options.
    void FillIOSettings(FbxIOSettings& settings) {
        if (fillIOSettings) fillIOSettings(*this, settings);
    }
    /// Marks an object that stands for another file as the manager's own, and answers its index among them.
    int AddReference(FbxObject& object);
    /// The objects that stand for other files; null for those that have ended.
    std::span<const FbxObjectHandle> GetReferences() const { return references; }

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

    /// The sinks that get the log messages of this manager (log_sink.h).
    template <class SinkList = FbxLogSinkList>
    SinkList& GetLogSinkList() {
        return GetService<SinkList>();
    }
    /// The problems in files that didn't stop their import. Null until FbxNotificationLog::Create.
    FbxNotificationLog* GetNotificationLog() const { return notificationLog.get(); }
    void SetNotificationLog(Owned<FbxNotificationLog> log);

    /// Adds translations that all objects use. They stay the caller's and have to be removed before they end.
    void AddLocalizationManager(FbxLocalizationManager& localizations);
    void RemoveLocalizationManager(const FbxLocalizationManager& localizations);
    const char* Localize(const char* identifier, const char* otherwise) const override;

    /// The handlers that get what readers announce.
    FbxEventHandlerList& GetEventHandlers() { return eventHandlers; }

    // Plug-ins (plugin.h). Only the host loads them: nothing in a file can.

    /// Loads the module's libraries and initialises their plug-ins. Answers the state of the module, which
    /// the manager keeps unless all its plug-ins have failed.
    FbxPluginState LoadPlugins(Owned<FbxPluginModule> module, void* userValue = nullptr);
    /// The plug-ins of all modules, in the order of loading.
    Vector<FbxPlugin*> CollectPlugins() const;
    /// The plug-in with this name and version; null when there is none.
    FbxPlugin* FindPlugin(std::string_view name, std::string_view version) const;
    /// Sends an event to the handlers of the manager and of all modules.
    void NotifyPlugins(const FbxEventRecord& event) const;

    bool CanDestroySourceWithOwner(const FbxObject* owner, const FbxObject* source,
                                   bool otherwise) const override;

    /// Keeps a thread that works with the objects. The manager waits for its end before it ends the objects.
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
    Vector<FbxObjectHandle> references;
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
