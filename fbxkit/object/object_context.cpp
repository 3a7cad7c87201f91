#include "fbxkit/object/object_context.h"

#include "fbxkit/object/object.h"

namespace fbxkit {

FbxObjectContext::FbxObjectContext() = default;
FbxObjectContext::~FbxObjectContext() {
    DestroyAllObjects();
}

FbxObject* FbxObjectContext::CreateObjectOfClass(FbxClassHandle classHandle, std::string_view name,
                                                 const CreateOptions& options) {
    FbxObject* object = classHandle.CreateInstance(*this, name, options.prototype);
    if (!object) return nullptr;
    const FbxObject* prototype = options.prototype;
    const bool isOfSameClass = prototype && prototype->GetClassId() == object->GetClassId();
    object->SetRuntimeClassId(isOfSameClass ? prototype->GetRuntimeClassId() : classHandle);
    if (options.container) options.container->ConnectSrcObject(object);
    return object;
}

// The lists of objects

FbxObjectContext::ObjectList& FbxObjectContext::ListOf(const FbxObject& object) {
    return object.GetClassId().IsSameOrDerivedFrom(knownClasses.document) ? documents : objects;
}

int FbxObjectContext::AddObject(FbxObject& object) {
    if (object.listIndex >= 0) return object.listIndex;
    ObjectList& list = ListOf(object);
    if (list.slots.size() == list.slots.capacity() &&
        list.slots.size() > 2 * static_cast<std::size_t>(list.liveCount)) {
        list.CloseHoles();
    }
    list.slots.push_back(&object);
    ++list.liveCount;
    return object.listIndex = static_cast<int>(list.slots.size()) - 1;
}

void FbxObjectContext::RemoveObject(FbxObject& object) {
    if (object.listIndex < 0) return;
    ObjectList& list = ListOf(object);
    list.slots[object.listIndex] = nullptr;
    --list.liveCount;
    object.listIndex = -1;
}

FbxObject* FbxObjectContext::DocumentAt(int index) {
    if (index < 0 || index >= documents.liveCount) return nullptr;
    documents.CloseHoles();
    return documents.slots[index];
}

void FbxObjectContext::ObjectList::CloseHoles() {
    if (static_cast<std::size_t>(liveCount) == slots.size()) return;
    std::erase(slots, nullptr);
    for (std::size_t i = 0; i < slots.size(); ++i) slots[i]->listIndex = static_cast<int>(i);
}

void FbxObjectContext::DestroyAllObjects() {
    const bool wasEnding = std::exchange(isEnding, true);
    const bool wasWiping = std::exchange(wipeMode, true);
    DestroyAllOf(documents);
    DestroyAllOf(objects);
    wipeMode = wasWiping;
    isEnding = wasEnding;
}

void FbxObjectContext::DestroyAllOf(ObjectList& list) {
    while (list.liveCount > 0) {  // again for objects that were made meanwhile
        for (std::size_t i = 0; i < list.slots.size(); ++i) {
            if (FbxObject* object = list.slots[i]) object->Destroy();
        }
    }
    list.slots.clear();
}

// Class defaults

const FbxClassDefaults* FbxObjectContext::FindClassDefaults(FbxClassHandle classHandle) const {
    const auto found = classDefaults.find(classHandle.GetRecord());
    return found == classDefaults.end() ? nullptr : found->second.get();
}

FbxClassDefaults& FbxObjectContext::AcquireClassDefaults(FbxClassHandle classHandle) {
    Owned<FbxClassDefaults>& defaults = classDefaults[classHandle.GetRecord()];
    if (!defaults) {
        auto made = MakeOwned<FbxClassDefaults>();
        made->classHandle = classHandle;
        made->table.CreateRoot(stringPool, classHandle.GetName());
        defaults = std::move(made);
    }
    ++defaults->objectCount;
    return *defaults;
}

void FbxObjectContext::ReleaseClassDefaults(FbxClassDefaults& defaults) {
    if (--defaults.objectCount == 0) classDefaults.erase(defaults.classHandle.GetRecord());
}

// What a manager answers better

bool FbxObjectContext::CanDestroySourceWithOwner(const FbxObject* owner, const FbxObject* source,
                                                 bool otherwise) const {
    return owner && source && otherwise;
}

const char* FbxObjectContext::Localize(const char* identifier, const char* otherwise) const {
    return otherwise ? otherwise : identifier;
}

}  // namespace fbxkit
