#include "fbxkit/documents/document.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/foundation/result_status.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxDocument::kSourceObject, .name = "SourceObject", .type = kObjectType},
    {.id = FbxDocument::kActiveAnimStackName, .name = "ActiveAnimStackName", .type = kKStringType},
};

/// Whether the document is `outer`, or lies in it over any number of documents. One that lies in very many
/// counts as well: none does in earnest, and each connection would look through them all.
bool IsWithin(const FbxDocument& document, const FbxObject& outer) {
    constexpr std::size_t kVeryMany = 256;
    Vector<const FbxObject*> waiting{&document};
    HashSet<const FbxObject*> seen;
    while (!waiting.empty()) {
        const FbxObject* current = waiting.back();
        waiting.pop_back();
        if (current == &outer || seen.size() == kVeryMany) return true;
        if (!seen.insert(current).second) continue;
        for (const FbxDocument* next : current->GetDstObjects<FbxDocument>()) waiting.push_back(next);
    }
    return false;
}

/// The document and all documents in it, over any number of levels, each once.
Vector<const FbxDocument*> WithNestedDocuments(const FbxDocument& document) {
    Vector<const FbxDocument*> documents{&document};
    HashSet<const FbxObject*> seen{&document};
    for (std::size_t i = 0; i < documents.size(); ++i) {
        for (const FbxDocument* nested : documents[i]->GetSrcObjects<FbxDocument>()) {
            if (seen.insert(nested).second) documents.push_back(nested);
        }
    }
    return documents;
}

template <class Records>
auto FindByName(Records& records, std::string_view name) -> decltype(records.data()) {
    for (auto& record : records) {
        if (record.name == name) return &record;
    }
    return nullptr;
}

bool Fail(FbxResultStatus* status, const char* message, std::string_view name = {}) {
    if (status) {
        status->SetCodeFormatted(kStatusFailure, "%s%s", message, FbxUtf8String(name).GetText());
    }
    return false;
}

}  // namespace

// Life

/// Destruct normally drops the information before; only when construction failed halfway is it still there.
FbxDocument::~FbxDocument() {
    if (documentInfo) documentInfo->document = nullptr;
}

void FbxDocument::Construct(FbxObject* prototype) {
    FbxCollection::Construct(prototype);
    SetDocumentInfo(FbxDocumentInfo::Create(&GetContext(), ""));
    const FbxDocument* document = prototype ? prototype->As<FbxDocument>() : nullptr;
    if (!documentInfo || !document || !document->documentInfo) return;
    documentInfo->Copy(*document->documentInfo);
    documentInfo->SetThumbnail(document->documentInfo->GetThumbnail());
}

void FbxDocument::ConstructProperties(FbxPropertyTable& table) {
    FbxCollection::ConstructProperties(table);
    table.DefineProperties<FbxDocument>(kProperties);
}

void FbxDocument::Destruct(bool recursive) {
    SetDocumentInfo(nullptr);
    FbxCollection::Destruct(recursive);
}

bool FbxDocument::Clear() {
    SetDocumentInfo(nullptr);
    return FbxCollection::Clear();
}

void FbxDocument::Compact() {
    for (FbxObject* member : GetSrcObjects()) member->Compact();
    takeRecords.shrink_to_fit();
}

FbxObject& FbxDocument::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxCollection::Copy(other);
    const auto& document = static_cast<const FbxDocument&>(other);
    offloadPeripheral = document.offloadPeripheral;
    takeRecords.insert(takeRecords.end(), document.takeRecords.begin(), document.takeRecords.end());
    if (documentInfo) {
        documentInfo->Reset();
        if (document.documentInfo) documentInfo->Copy(*document.documentInfo);
    }
    return *this;
}

void FbxDocument::SetDocumentInfo(FbxDocumentInfo* info) {
    if (info == documentInfo) return;
    if (documentInfo) documentInfo->Destroy();
    if (info) {
        if (info->document) info->document->documentInfo = nullptr;
        info->document = this;
    }
    documentInfo = info;
}

// Animation

FbxAnimStack* FbxDocument::FindAnimStackByName(std::string_view name) const {
    return FindSrcObject<FbxAnimStack>(name);
}

std::vector<FbxUtf8String> FbxDocument::CollectAnimStackNames() const {
    std::vector<FbxUtf8String> names;
    for (const FbxAnimStack* stack : GetSrcObjects<FbxAnimStack>()) names.push_back(stack->GetNameAsString());
    return names;
}

bool FbxDocument::ConstructAnimStackWithLayer(std::string_view name, FbxResultStatus* status) {
    if (status) status->Clear();
    if (HasAnimStackNamed(name)) return Fail(status, "An AnimStack with this name already exists: ", name);
    FbxAnimStack* stack = FbxAnimStack::CreateInContainer(this, name);
    FbxAnimLayer* layer = FbxAnimLayer::CreateInContainer(this, "Layer0");
    if (stack && layer && stack->ConnectSourceMember(layer)) return true;
    return Fail(status, "Unable to create the the animation stack: ", name);
}

bool FbxDocument::DestroyAnimStackNamed(std::string_view name) {
    FbxAnimStack* stack = FindAnimStackByName(name);
    if (stack) stack->Destroy();
    return stack != nullptr;
}

bool FbxDocument::StoreTakeRecord(const FbxTakeRecord& record) {
    StoreTakeRecords({&record, 1});
    return HasAnimStackNamed(record.name);
}

void FbxDocument::StoreTakeRecords(std::span<const FbxTakeRecord> records) {
    HashMap<FbxUtf8String, FbxAnimStack*> stacks;
    for (FbxAnimStack* stack : GetSrcObjects<FbxAnimStack>()) stacks.emplace(stack->GetName(), stack);
    HashMap<FbxUtf8String, std::size_t> stored;
    for (std::size_t i = 0; i < takeRecords.size(); ++i) stored.emplace(takeRecords[i].name, i);
    for (const FbxTakeRecord& record : records) {
        const auto stack = stacks.find(record.name);
        if (stack == stacks.end()) continue;
        const auto [place, isNew] = stored.emplace(record.name, takeRecords.size());
        if (isNew) {
            takeRecords.push_back(record);
        } else {
            takeRecords[place->second] = record;
        }
        stack->second->ResetFromTakeRecord(record);
    }
}

const FbxTakeRecord* FbxDocument::GetTakeRecord(std::string_view name) const {
    return FindByName(takeRecords, name);
}

// Nested documents

bool FbxDocument::ConnectNotify(const FbxConnectEvent& event) {
    if (event.type == FbxConnectEvent::kConnectRequest && event.destination == RootProperty()) {
        const FbxObject* source = event.source.IsRoot() ? event.source.GetOwner() : nullptr;
        if (event.direction == FbxConnectEvent::kCalledOnDestination && IsConnectedSrcObject(source))
            return false;
        if (source && source->Is<FbxDocument>() && IsWithin(*this, *source)) return false;
    }
    return FbxCollection::ConnectNotify(event);
}

void FbxDocument::SetDocument(FbxObject* document) {
    FbxObject* current = FindDocument();
    if (current == document) return;
    if (current) DisconnectDstObject(current);
    if (document && !IsConnectedDstObject(document)) ConnectDstObject(document);
}

FbxUtf8String FbxDocument::GetDocumentPathName(const FbxObject& object) {
    Vector<FbxUtf8String> names;
    for (const FbxObject* level = &object; level; level = level->FindDocument()) {
        names.push_back(level->GetNameWithoutNameSpace());
    }
    FbxUtf8String path;
    for (; !names.empty(); names.pop_back()) {
        if (!path.IsEmpty()) path += "::";
        path += names.back();
    }
    return path;
}

std::vector<FbxDocument*> FbxDocument::ListDerivingDocuments() const {
    std::vector<FbxDocument*> deriving;
    HashSet<const FbxObject*> seen;
    const auto add = [&](const FbxObject& prototype) {
        for (const FbxObject* derived : prototype.GetDerivedObjects()) {
            FbxDocument* document = derived->GetDocument();
            if (document && seen.insert(document).second) deriving.push_back(document);
        }
    };
    for (const FbxDocument* document : WithNestedDocuments(*this)) {
        for (const FbxObject* member : document->GetSrcObjects()) add(*member);
    }
    seen.insert(this);
    add(*this);
    return deriving;
}

std::vector<FbxObject*> FbxDocument::ListDerivingObjects(const FbxDocument& other) const {
    std::vector<FbxObject*> deriving;
    HashSet<const FbxObject*> seen;
    for (const FbxDocument* document : WithNestedDocuments(other)) {
        for (FbxObject* member : document->GetSrcObjects()) {
            const FbxObject* prototype = member->GetPrototype();
            const bool isDerived = prototype && (prototype == this || prototype->FindDocument() == this);
            if (isDerived && seen.insert(member).second) deriving.push_back(member);
        }
    }
    return deriving;
}

// Content

int FbxDocument::OffloadMembers(FbxResultStatus* status) {
    return MoveContent(&FbxObject::UnloadContent, status);
}

int FbxDocument::ReloadMembers(FbxResultStatus* status) {
    return MoveContent(&FbxObject::LoadContent, status);
}

int FbxDocument::MoveContent(ContentResult (FbxObject::*move)(), FbxResultStatus* status) {
    const std::vector<FbxObject*> members = GetSrcObjects();
    if (members.empty()) return 0;
    if (status) status->Clear();
    if (!offloadPeripheral) return Fail(status, "There is no Off-load peripheral associated to the Document");
    int moved = 0;
    for (FbxObject* member : members) {
        const ContentResult result = (member->*move)();
        if (result == ContentResult::kDone) ++moved;
        if (result == ContentResult::kFailed) Fail(status, "Failed to off-load one or more objects");
    }
    return moved;
}

}  // namespace fbxkit
