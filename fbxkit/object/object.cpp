#include "fbxkit/object/object.h"

#include <algorithm>
#include <atomic>

#include "fbxkit/object/event.h"
#include "fbxkit/object/link_point.h"

namespace fbxkit {
namespace {

std::int64_t TakeUniqueId() {
    static std::atomic<std::int64_t> next = 0;
    return next.fetch_add(1, std::memory_order_relaxed);
}

/// The object at an end; null when the end is a property other than an object's root.
FbxObject* ObjectAt(const FbxLinkPoint& end) {
    return end.GetPropertyId() == FbxObject::kRootProperty ? end.GetTable().GetOwner() : nullptr;
}

}  // namespace

struct FbxObject::Extras {
    FbxEventHandlerList eventHandlers;
    Vector<std::pair<const void*, void*>> keyedPointers;
    const FbxObject* defaultImplementation = nullptr;
    FbxObject** place = nullptr;
};

// Making objects

FbxObject* FbxCreateObject(FbxClassHandle classHandle, FbxObjectContext* context, std::string_view name) {
    return context ? context->CreateObjectOfClass(classHandle, name) : nullptr;
}

FbxObject* FbxCreateObjectIn(FbxClassHandle classHandle, FbxObject* container, std::string_view name) {
    return container
               ? container->GetContext().CreateObjectOfClass(classHandle, name, {.container = container})
               : nullptr;
}

FbxObject* FbxObject::Create(FbxObjectContext* context, std::string_view name) {
    return FbxCreateObject(classHandle, context, name);
}

FbxObject* FbxObject::CreateInContainer(FbxObject* container, std::string_view name) {
    return FbxCreateObjectIn(classHandle, container, name);
}

FbxObject::FbxObject(FbxObjectContext& context, std::string_view name)
    : context(context), name(name), uniqueId(TakeUniqueId()) {}

FbxObject* FbxObject::Finish(FbxObject* object, unsigned notices, FbxObject* prototype) {
    try {
        object->context.AddObject(*object);
        object->Construct(prototype);
    } catch (...) {
        object->context.RemoveObject(*object);
        delete object;
        throw;
    }
    object->flags |= kConstructed;
    object->properties.SetNotices(object->properties.GetNotices() | notices);
    return object;
}

void FbxObject::Construct(FbxObject* prototype) {
    classDefaults = &context.AcquireClassDefaults(GetClassId());
    properties.SetOwner(this);
    if (classDefaults->objectCount == 1) ConstructProperties(classDefaults->table);
    const bool isOfSameClass = prototype && prototype->GetClassId() == GetClassId();
    properties.InheritFrom(isOfSameClass ? prototype->properties : classDefaults->table);
    if (!prototype || !GetClassId().IsSameOrDerivedFrom(prototype->GetClassId())) return;
    flags = prototype->flags & ~std::uint32_t{kConstructed};
    // A parent class's object lacks properties of this one, so it can only lend its values.
    if (!isOfSameClass) FbxPropertyRef::CopyTree(RootProperty(), prototype->RootProperty());
}

// Ending objects

/// Walks the objects that go along with an explicit stack, since files nest them as deep as they like. Each
/// one ends after its sources. When memory runs out, those that are left stay with the context.
void FbxObject::Destroy(bool recursive) {
    struct Step {
        FbxObject* object;
        int nextSource = 0;
    };
    if (isEnding) return;
    Vector<Step> above;
    Step step{this};
    try {
        for (;;) {
            step.object->isEnding = true;
            if (FbxObject* source = step.object->NextOwnedSource(step.nextSource, recursive)) {
                above.push_back(step);
                step = {source};
                continue;
            }
            step.object->End(recursive);
            if (above.empty()) return;
            step = above.back();
            above.pop_back();
        }
    } catch (...) {
        step.object->isEnding = false;
        for (const Step& owner : above) owner.object->isEnding = false;
        throw;
    }
}

void FbxObject::End(bool recursive) {
    try {
        Destruct(recursive);
    } catch (const std::bad_alloc&) {
        if (!context.isEnding) throw;  // otherwise there is nobody left to tell anything
    }
    context.RemoveObject(*this);
    delete this;
}

/// The first source from an index on that ends with this object; null when the others stay.
FbxObject* FbxObject::NextOwnedSource(int& index, bool recursive) const {
    const FbxLinkPoint* links = context.GetWipeMode() ? nullptr : properties.FindLinkPoint(kRootProperty);
    if (!links) return nullptr;
    for (; index < links->GetSources().GetCount(); ++index) {
        FbxObject* source = ObjectAt(*links->GetSources().GetAt(index));
        if (source && !source->isEnding && context.CanDestroySourceWithOwner(this, source, recursive))
            return source;
    }
    return nullptr;
}

void FbxObject::Destruct(bool) {
    if (context.GetWipeMode()) return;
    RootProperty().DisconnectAllSrc();
    RootProperty().DisconnectAllDst();
}

FbxObject::~FbxObject() {
    if (extras && extras->place) *extras->place = nullptr;
    properties.Destroy(context.isEnding ? FbxPropertyTable::Heirs::kGoToo
                                        : FbxPropertyTable::Heirs::kKeepValues);
    if (classDefaults) context.ReleaseClassDefaults(*classDefaults);
}

void FbxObject::WipeConnections() {
    if (FbxLinkPoint* links = properties.FindLinkPoint(kRootProperty)) links->DropLists();
}

// Names and flags

FbxUtf8String FbxObject::GetNameWithTypePrefix() const {
    return FbxUtf8StringConcat(GetRuntimeClassId().GetObjectNamePrefix(), GetNameAsString());
}

std::string_view FbxObject::StripTypePrefix(std::string_view text) {
    const std::size_t position = text.find("::");
    return position == text.npos ? text : text.substr(position + 2);
}

std::uint32_t FbxObject::SetObjectFlags(std::uint32_t bits, bool on) {
    if (on) return flags |= bits;
    return std::exchange(flags, flags & ~bits);
}

// Documents

FbxObject* FbxObject::FindDocument() const {
    return RootProperty().DstObjectAt(context.GetKnownClasses().document, 0);
}

FbxObject* FbxObject::FindScene() const {
    return RootProperty().DstObjectAt(context.GetKnownClasses().scene, 0);
}

FbxObject* FbxObject::FindRootDocument() const {
    FbxObject* document = FindDocument();
    if (!document) return Is(context.GetKnownClasses().document) ? const_cast<FbxObject*>(this) : nullptr;
    // A damaged file can put documents into each other; the follower is met again then.
    const FbxObject* follower = document;
    for (bool moveFollower = false;; moveFollower = !moveFollower) {
        FbxObject* outer = document->FindDocument();
        if (!outer || outer == follower) return document;
        document = outer;
        if (moveFollower) follower = follower->FindDocument();
    }
}

void FbxObject::SetDocument(FbxObject* document) {
    FbxObject* current = FindDocument();
    if (!document) {
        if (current) DisconnectDstObject(current);
        return;
    }
    if (current && current != document) return;
    Vector<FbxObject*> joining{this};
    while (!joining.empty()) {
        FbxObject* object = joining.back();
        joining.pop_back();
        if (object != this && object->FindDocument()) continue;
        if (object != this && object->Is(context.GetKnownClasses().document)) {
            object->SetDocument(document);
            continue;
        }
        if (!object->IsConnectedDstObject(document) && !object->ConnectDstObject(document)) continue;
        const auto firstNew = static_cast<std::ptrdiff_t>(joining.size());
        object->properties.ForEachLinkPoint([&](const FbxLinkPoint& links) {
            for (int i = 0; i < links.GetSources().GetCount(); ++i) {
                FbxObject* source = ObjectAt(*links.GetSources().GetAt(i));
                if (source && !source->FindDocument()) joining.push_back(source);
            }
        });
        std::reverse(joining.begin() + firstNew, joining.end());
    }
}

// Copying and comparing

FbxObject* FbxObject::GetPrototype() const {
    const FbxPropertyTable* base = properties.GetBase();
    return base ? base->GetOwner() : nullptr;
}

std::vector<FbxObject*> FbxObject::GetDerivedObjects() const {
    std::vector<FbxObject*> derived;
    for (const FbxPropertyTable* table = properties.GetFirstDerived(); table;
         table = table->GetNextDerived()) {
        derived.push_back(table->GetOwner());
    }
    return derived;
}

void FbxObject::ResetPropertiesToClassDefaults() {
    FbxPropertyRef::CopyTree(RootProperty(), {&classDefaults->table, kRootProperty});
}

bool FbxObject::CompareTo(const FbxObject& other) const {
    if (other.GetClassId() != GetClassId()) return false;
    const FbxPropertyRef root = RootProperty(), otherRoot = other.RootProperty();
    FbxPropertyRef property = root.GetFirstDescendent(), counterpart = otherRoot.GetFirstDescendent();
    for (; property.IsValid() && counterpart.IsValid();
         property = root.GetNextDescendent(property),
         counterpart = otherRoot.GetNextDescendent(counterpart)) {
        const FbxTypeCode code = property.GetTypeCode();
        if (code == FbxTypeCode::kNone || code == FbxTypeCode::kReference) continue;  // without a value
        const bool sameName = std::string_view(property.GetName()) == counterpart.GetName();
        const FbxPropertyRef match =
            sameName ? counterpart : otherRoot.FindHierarchical(property.GetHierarchicalName());
        if (!property.CompareValue(match)) return false;
    }
    return !property.IsValid() && !counterpart.IsValid();
}

FbxObject& FbxObject::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    name = other.name;
    FbxPropertyRef::CopyTree(RootProperty(), other.RootProperty());
    return *this;
}

FbxObject* FbxObject::Clone(CloneKind kind, FbxObject* container, FbxCloneMap*) const {
    if (kind != kDeepClone && kind != kReferenceClone) return nullptr;
    FbxObject* prototype = kind == kReferenceClone ? const_cast<FbxObject*>(this) : nullptr;
    FbxObject* clone = context.CreateObjectOfClass(GetRuntimeClassId(), GetNameAsString(),
                                                   {.container = container, .prototype = prototype});
    if (clone && kind == kDeepClone) clone->Copy(*this);
    return clone;
}

// Content

FbxContentStore* FbxObject::GetContentStore() const {
    const FbxObject* document = FindDocument();
    return document ? document->GetContentStore() : nullptr;
}

FbxObject::ContentResult FbxObject::LoadContent() {
    FbxContentStore* store = GetContentStore();
    if (!store) return ContentResult::kFailed;
    const bool wasLoaded = IsContentLoaded();
    if (!wasLoaded && !store->LoadContent(*this)) return ContentResult::kFailed;
    ++contentReferences;
    flags |= kContentLoaded;
    return wasLoaded ? ContentResult::kNoChange : ContentResult::kDone;
}

FbxObject::ContentResult FbxObject::UnloadContent() {
    FbxContentStore* store = GetContentStore();
    if (!store) return ContentResult::kFailed;
    if (!IsContentLoaded()) return ContentResult::kNoChange;
    contentReferences = std::max(contentReferences - 1, 0);
    if (contentReferences > 0 || !store->UnloadContent(*this)) return ContentResult::kFailed;
    ContentClear();
    flags &= ~std::uint32_t{kContentLoaded};
    return ContentResult::kDone;
}

// Further data

FbxObject::Extras& FbxObject::MakeExtras() {
    if (!extras) extras = MakeOwned<Extras>();
    return *extras;
}

FbxUtf8String FbxObject::GetUrl() const {
    return FindProperty("Url").Get<FbxUtf8String>();
}

bool FbxObject::SetUrl(std::string_view url) {
    FbxPropertyRef property = FindProperty("Url");
    if (!property.IsValid()) return false;
    property.Set(url);
    return true;
}

void FbxObject::SetKeyedPointer(const void* key, void* value) {
    auto& pointers = MakeExtras().keyedPointers;
    const auto found =
        std::find_if(pointers.begin(), pointers.end(), [&](auto& pair) { return pair.first == key; });
    if (found == pointers.end()) {
        if (value) pointers.emplace_back(key, value);
    } else if (value) {
        found->second = value;
    } else {
        pointers.erase(found);
    }
}

void* FbxObject::FindKeyedPointer(const void* key) const {
    if (!extras) return nullptr;
    for (const auto& [storedKey, value] : extras->keyedPointers) {
        if (storedKey == key) return value;
    }
    return nullptr;
}

FbxObject* const& FbxObject::GetPlace() {
    Extras& own = MakeExtras();
    if (!own.place) own.place = &context.namedObjects.emplace_back(this);
    return *own.place;
}

bool FbxObject::SetDefaultImplementation(FbxObject* implementation) {
    if (!IsConnectedDstObject(implementation)) return false;
    MakeExtras().defaultImplementation = implementation;
    return true;
}

/// Looks for the remembered implementation among the connected ones, since only those are sure to live.
FbxObject* FbxObject::FindDefaultImplementation() const {
    if (!extras || !extras->defaultImplementation) return nullptr;
    for (FbxObject* object : GetDstObjects()) {
        if (object == extras->defaultImplementation) return object;
    }
    return nullptr;
}

// Notifications

FbxEventHandlerList& FbxObject::GetEventHandlers() {
    properties.SetNotices(properties.GetNotices() | FbxPropertyTable::kSet);
    return MakeExtras().eventHandlers;
}

bool FbxObject::ConnectNotify(const FbxConnectEvent& event) {
    const bool becameSourceOfObject = event.type == FbxConnectEvent::kAfterConnect &&
                                      event.direction == FbxConnectEvent::kCalledOnDestination &&
                                      event.source == RootProperty() && event.destination.IsRoot();
    if (!becameSourceOfObject) return true;
    FbxObject* destination = event.destination.GetOwner();
    if (destination->Is(context.GetKnownClasses().document)) {
        SetDocument(destination);
    } else if (!FindDocument()) {
        if (FbxObject* document = destination->FindDocument()) SetDocument(document);
    }
    return true;
}

bool FbxObject::PropertyNotify(PropertyEvent event, FbxPropertyRef property) {
    if (event == PropertyEvent::kSet && extras && !extras->eventHandlers.IsEmpty()) {
        extras->eventHandlers.Send(FbxObjectPropertyChanged(property));
    }
    return true;
}

}  // namespace fbxkit
