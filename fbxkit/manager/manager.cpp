#include "fbxkit/manager/manager.h"

#include "fbxkit/foundation/threads.h"
#include "fbxkit/manager/localization.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/manager/plugin.h"

namespace fbxkit {

std::unique_ptr<FbxKitManager> FbxKitManager::Create(const FbxKitRegistration& registration) {
    return std::unique_ptr<FbxKitManager>(new FbxKitManager(registration));
}

FbxKitManager::FbxKitManager(const FbxKitRegistration& registration)
    : libraryClasses(registration.classes),
      ownership(registration.ownership),
      fillIOSettings(registration.fillIOSettings) {
    SetKnownClasses({
        .document = libraryClasses.FindByName("FbxDocument"),
        .scene = libraryClasses.FindByName("FbxScene"),
        .implementation = libraryClasses.FindByName("FbxImplementation"),
        .selectionSet = libraryClasses.FindByName("FbxSelectionSet"),
    });
    rootLibrary = CreateLibrary("Fbx Libraries");
    systemLibrary = CreateLibrary("Fbx System Libraries");
    userLibrary = CreateLibrary("Fbx User   Libraries");
}

FbxKitManager::~FbxKitManager() {
    if (backgroundThread) backgroundThread->Finish();
    for (const Owned<FbxPluginModule>& module : pluginModules) module->Unregister();
    pluginModules.clear();
    DestroyAllObjects();
    notificationLog.reset();
    while (!services.empty()) services.pop_back();
}

// Classes

FbxClassHandle FbxKitManager::FindClassByName(std::string_view name) const {
    const FbxClassHandle found = libraryClasses.FindByName(name);
    return found.IsValid() ? found : declaredClasses.FindByName(name);
}

FbxClassHandle FbxKitManager::FindClassByTypeName(std::string_view fbxTypeName,
                                                  std::string_view fbxSubTypeName) const {
    const FbxClassHandle found = libraryClasses.FindByTypeName(fbxTypeName, fbxSubTypeName);
    return found.IsValid() ? found : declaredClasses.FindByTypeName(fbxTypeName, fbxSubTypeName);
}

FbxClassHandle FbxKitManager::NextClass(FbxClassHandle after) const {
    const FbxClassHandle library = libraryClasses.FindAfter(after.GetName());
    const FbxClassHandle declared = declaredClasses.FindAfter(after.GetName());
    if (!library.IsValid() || !declared.IsValid()) return library.IsValid() ? library : declared;
    return std::string_view(declared.GetName()) < library.GetName() ? declared : library;
}

FbxClassHandle FbxKitManager::DeclareClass(const FbxClassRecord::Names& names, FbxClassHandle parent) {
    return declaredClasses.Declare(names, parent, parent.GetAllocator());
}

// Objects

FbxObject* FbxKitManager::CreateLibrary(const char* name) {
    FbxObject* library =
        CreateObjectOfClass(libraryClasses.FindByName("FbxLibrary"), name, {.container = rootLibrary});
    if (library) library->SetObjectFlags(FbxObject::kSystem, true);
    return library;
}

FbxObject* FbxKitManager::MakeDefaultEvaluator() {
    if (!defaultEvaluator) {
        defaultEvaluator =
            CreateObjectOfClass(libraryClasses.FindByName("FbxAnimEvalClassic"), "FbxKitDefaultEvaluator");
        if (defaultEvaluator) defaultEvaluator->SetObjectFlags(FbxObject::kSystem, true);
    }
    return defaultEvaluator;
}

int FbxKitManager::AddReference(FbxObject& object) {
    references.push_back(&object);
    object.SetObjectFlags(FbxObject::kSystem, true);
    return static_cast<int>(references.size()) - 1;
}

bool FbxKitManager::CanDestroySourceWithOwner(const FbxObject* owner, const FbxObject* source,
                                              bool otherwise) const {
    if (!owner || !source) return false;
    for (const FbxOwnershipRule& rule : ownership) {
        if (owner->Is(rule.owner) && source->Is(rule.source) &&
            (!rule.soleUser.IsValid() || source->RootProperty().CountDstObjects(rule.soleUser) <= 1)) {
            return true;
        }
    }
    return otherwise;
}

// Plug-ins

FbxPluginState FbxKitManager::LoadPlugins(Owned<FbxPluginModule> module, void* userValue) {
    const FbxPluginState state = module->Register(*this, userValue);
    if (state != FbxPluginState::kAllFailed) pluginModules.push_back(std::move(module));
    return state;
}

Vector<FbxPlugin*> FbxKitManager::CollectPlugins() const {
    Vector<FbxPlugin*> plugins;
    for (const Owned<FbxPluginModule>& module : pluginModules) {
        for (const auto& plugin : module->GetPlugins()) plugins.push_back(plugin.get());
    }
    return plugins;
}

FbxPlugin* FbxKitManager::FindPlugin(std::string_view name, std::string_view version) const {
    for (FbxPlugin* plugin : CollectPlugins()) {
        if (name == plugin->GetDefinition().name && version == plugin->GetDefinition().version) return plugin;
    }
    return nullptr;
}

void FbxKitManager::NotifyPlugins(const FbxEventRecord& event) const {
    eventHandlers.Send(event);
    for (const Owned<FbxPluginModule>& module : pluginModules) module->GetEventHandlers().Send(event);
}

// Messages and their languages

void FbxKitManager::SetNotificationLog(Owned<FbxNotificationLog> log) {
    notificationLog = std::move(log);
}

void FbxKitManager::AddLocalizationManager(FbxLocalizationManager& localizations) {
    localizationManagers.push_back(&localizations);
}

void FbxKitManager::RemoveLocalizationManager(const FbxLocalizationManager& localizations) {
    const auto found = std::ranges::find(localizationManagers, &localizations);
    if (found != localizationManagers.end()) localizationManagers.erase(found);
}

const char* FbxKitManager::Localize(const char* identifier, const char* otherwise) const {
    for (FbxLocalizationManager* localizations : localizationManagers) {
        const FbxLocalization* current = localizations->GetCurrent();
        const FbxUtf8String* translation = current ? current->Find(FbxTextView(identifier)) : nullptr;
        if (translation) return translation->GetText();
    }
    return FbxObjectContext::Localize(identifier, otherwise);
}

}  // namespace fbxkit
