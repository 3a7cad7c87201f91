// Connections of properties: asking and telling the owners at both ends around what link points do.
#include "fbxkit/object/object.h"
#include "fbxkit/object/property_ref.h"

namespace fbxkit {
namespace {

/// Notifies the owners that asked for the event, that of the source first. When it refuses a request, the
/// other isn't asked.
bool TellOwners(const FbxConnectEvent& event) {
    const unsigned notice = FbxPropertyTable::kConnectRequest << event.type;
    const auto tell = [&](const FbxPropertyRef& end) {
        return !(end.GetTable()->GetNotices() & notice) || end.GetOwner()->ConnectNotify(event);
    };
    const bool isRequest =
        event.type == FbxConnectEvent::kConnectRequest || event.type == FbxConnectEvent::kDisconnectRequest;
    if (!tell(event.source) && isRequest) return false;
    return tell(event.destination) || !isRequest;
}

bool HaveOwners(const FbxPropertyRef& a, const FbxPropertyRef& b) {
    return a.IsValid() && b.IsValid() && a.GetOwner() && b.GetOwner();
}

// Two groups of bits, of which every connection has at least one each.
FbxConnectionType CompleteType(FbxConnectionType type) {
    if (!(type & 0x3)) type |= 0x2;
    if (!(type & 0x1c)) type |= 0x4;
    return type;
}

bool Connect(FbxConnectEvent event, FbxConnectionType type) {
    const FbxPropertyRef& source = event.source;
    const FbxPropertyRef& destination = event.destination;
    if (!HaveOwners(source, destination) || !TellOwners(event)) return false;
    event.type = FbxConnectEvent::kBeforeConnect;
    TellOwners(event);
    FbxLinkPoint* from = source.GetTable()->MakeLinkPoint(source.GetId());
    FbxLinkPoint* to = destination.GetTable()->MakeLinkPoint(destination.GetId());
    if (!from || !to || !to->ConnectSrc(*from, CompleteType(type))) return false;
    event.type = FbxConnectEvent::kAfterConnect;
    TellOwners(event);
    return true;
}

bool Disconnect(FbxConnectEvent event) {
    const FbxPropertyRef& source = event.source;
    const FbxPropertyRef& destination = event.destination;
    if (!HaveOwners(source, destination) || !TellOwners(event)) return false;
    event.type = FbxConnectEvent::kBeforeDisconnect;
    TellOwners(event);
    FbxLinkPoint* from = source.GetTable()->FindLinkPoint(source.GetId());
    FbxLinkPoint* to = destination.GetTable()->FindLinkPoint(destination.GetId());
    const bool disconnected = from && to && to->DisconnectSrc(*from);
    event.type = FbxConnectEvent::kAfterDisconnect;
    TellOwners(event);
    return disconnected;
}

// These are null for a property that was never connected.

const FbxLinkPoint* LinkPointOf(const FbxPropertyRef& property) {
    return property.IsValid() ? property.GetTable()->FindLinkPoint(property.GetId()) : nullptr;
}
const FbxLinkList* SourcesOf(const FbxPropertyRef& property) {
    const FbxLinkPoint* point = LinkPointOf(property);
    return point ? &point->GetSources() : nullptr;
}
const FbxLinkList* DestinationsOf(const FbxPropertyRef& property) {
    const FbxLinkPoint* point = LinkPointOf(property);
    return point ? &point->GetDestinations() : nullptr;
}

int CountLinks(const FbxLinkList* list, const FbxObjectFilter* filter) {
    if (!list) return 0;
    return filter ? list->GetCount(*filter) : list->GetCount();
}

FbxPropertyRef LinkAt(const FbxLinkList* list, int index, const FbxObjectFilter* filter) {
    if (!list) return {};
    const FbxLinkPoint* end = filter ? list->GetAt(*filter, index) : list->GetAt(index);
    return end ? FbxPropertyRef(&end->GetTable(), end->GetPropertyId()) : FbxPropertyRef();
}

FbxPropertyRef FindLink(const FbxLinkList* list, std::string_view name, int start,
                        const FbxObjectFilter* filter) {
    for (int i = start; true; ++i) {
        const FbxPropertyRef end = LinkAt(list, i, filter);
        if (!end.IsValid() || end.GetName() == name) return end;
    }
}

// For properties that are connected, so they have an owner.
FbxObjectFilterCache& FiltersOf(const FbxPropertyRef& property) {
    return property.GetOwner()->GetContext().GetFilters();
}

FbxPropertyRef RootOf(const FbxObject* object) {
    return object ? object->RootProperty() : FbxPropertyRef();
}

}  // namespace

// Connections between properties

bool FbxPropertyRef::ConnectSrc(FbxPropertyRef source, FbxConnectionType type) {
    return Connect({FbxConnectEvent::kConnectRequest, FbxConnectEvent::kCalledOnDestination, source, *this},
                   type);
}

bool FbxPropertyRef::ConnectDst(FbxPropertyRef destination, FbxConnectionType type) {
    return Connect({FbxConnectEvent::kConnectRequest, FbxConnectEvent::kCalledOnSource, *this, destination},
                   type);
}

bool FbxPropertyRef::DisconnectSrc(FbxPropertyRef source) {
    return Disconnect(
        {FbxConnectEvent::kDisconnectRequest, FbxConnectEvent::kCalledOnDestination, source, *this});
}

bool FbxPropertyRef::DisconnectDst(FbxPropertyRef destination) {
    return Disconnect(
        {FbxConnectEvent::kDisconnectRequest, FbxConnectEvent::kCalledOnSource, *this, destination});
}

bool FbxPropertyRef::IsConnectedSrc(const FbxPropertyRef& source) const {
    const FbxLinkPoint* from = LinkPointOf(source);
    const FbxLinkPoint* to = LinkPointOf(*this);
    return from && to && to->IsConnectedSrc(*from);
}

bool FbxPropertyRef::DisconnectAllSrc(const FbxObjectFilter* filter) {
    bool all = true;
    for (int i = GetSrcCount(filter) - 1; i >= 0; --i) all &= DisconnectSrc(GetSrc(i, filter));
    return all;
}

bool FbxPropertyRef::DisconnectAllDst(const FbxObjectFilter* filter) {
    bool all = true;
    for (int i = GetDstCount(filter) - 1; i >= 0; --i) all &= DisconnectDst(GetDst(i, filter));
    return all;
}

int FbxPropertyRef::GetSrcCount(const FbxObjectFilter* filter) const {
    return CountLinks(SourcesOf(*this), filter);
}
int FbxPropertyRef::GetDstCount(const FbxObjectFilter* filter) const {
    return CountLinks(DestinationsOf(*this), filter);
}
FbxPropertyRef FbxPropertyRef::GetSrc(int index, const FbxObjectFilter* filter) const {
    return LinkAt(SourcesOf(*this), index, filter);
}
FbxPropertyRef FbxPropertyRef::GetDst(int index, const FbxObjectFilter* filter) const {
    return LinkAt(DestinationsOf(*this), index, filter);
}
FbxPropertyRef FbxPropertyRef::FindSrc(FbxTextView name, int start, const FbxObjectFilter* filter) const {
    return FindLink(SourcesOf(*this), name, start, filter);
}
FbxPropertyRef FbxPropertyRef::FindDst(FbxTextView name, int start, const FbxObjectFilter* filter) const {
    return FindLink(DestinationsOf(*this), name, start, filter);
}

int FbxPropertyRef::GetSrcPropertyCount() const {
    return SourcesOf(*this) ? GetSrcCount(&FiltersOf(*this).ForProperties()) : 0;
}
int FbxPropertyRef::GetDstPropertyCount() const {
    return DestinationsOf(*this) ? GetDstCount(&FiltersOf(*this).ForProperties()) : 0;
}
FbxPropertyRef FbxPropertyRef::GetSrcProperty(int index) const {
    return SourcesOf(*this) ? GetSrc(index, &FiltersOf(*this).ForProperties()) : FbxPropertyRef();
}
FbxPropertyRef FbxPropertyRef::GetDstProperty(int index) const {
    return DestinationsOf(*this) ? GetDst(index, &FiltersOf(*this).ForProperties()) : FbxPropertyRef();
}

// Connections to objects

bool FbxPropertyRef::ConnectSrcObject(FbxObject* source, FbxConnectionType type) {
    return ConnectSrc(RootOf(source), type);
}
bool FbxPropertyRef::ConnectDstObject(FbxObject* destination, FbxConnectionType type) {
    return ConnectDst(RootOf(destination), type);
}
bool FbxPropertyRef::DisconnectSrcObject(FbxObject* source) {
    return DisconnectSrc(RootOf(source));
}
bool FbxPropertyRef::DisconnectDstObject(FbxObject* destination) {
    return DisconnectDst(RootOf(destination));
}
bool FbxPropertyRef::IsConnectedSrcObject(const FbxObject* source) const {
    return IsConnectedSrc(RootOf(source));
}
bool FbxPropertyRef::IsConnectedDstObject(const FbxObject* destination) const {
    return IsConnectedDst(RootOf(destination));
}

FbxObject* FbxPropertyRef::ReferredObject(FbxClassHandle ofClass) const {
    NotifyGet();
    FbxObject* object = GetSrcObject();
    return object && object->Is(ofClass) ? object : nullptr;
}

bool FbxPropertyRef::SetReferredObject(FbxObject* object) {
    if (!IsValid() || !NotifySetRequest()) return false;
    DisconnectAllSrc();
    if (!ConnectSrcObject(object)) return false;
    SetValueInheritance(FbxInheritance::kOverride);
    return NotifySet();
}

int FbxPropertyRef::CountSrcObjects(FbxClassHandle ofClass) const {
    return SourcesOf(*this) ? GetSrcCount(&FiltersOf(*this).ForClass(ofClass)) : 0;
}
int FbxPropertyRef::CountDstObjects(FbxClassHandle ofClass) const {
    return DestinationsOf(*this) ? GetDstCount(&FiltersOf(*this).ForClass(ofClass)) : 0;
}
FbxObject* FbxPropertyRef::SrcObjectAt(FbxClassHandle ofClass, int index) const {
    return SourcesOf(*this) ? GetSrc(index, &FiltersOf(*this).ForClass(ofClass)).GetOwner() : nullptr;
}
FbxObject* FbxPropertyRef::DstObjectAt(FbxClassHandle ofClass, int index) const {
    return DestinationsOf(*this) ? GetDst(index, &FiltersOf(*this).ForClass(ofClass)).GetOwner() : nullptr;
}
FbxObject* FbxPropertyRef::FindSrcObjectOfClass(FbxClassHandle ofClass, FbxTextView name, int start) const {
    return SourcesOf(*this) ? FindSrc(name, start, &FiltersOf(*this).ForClass(ofClass)).GetOwner() : nullptr;
}
bool FbxPropertyRef::DisconnectAllSrcObjectsOfClass(FbxClassHandle ofClass) {
    return !SourcesOf(*this) || DisconnectAllSrc(&FiltersOf(*this).ForClass(ofClass));
}
bool FbxPropertyRef::DisconnectAllDstObjectsOfClass(FbxClassHandle ofClass) {
    return !DestinationsOf(*this) || DisconnectAllDst(&FiltersOf(*this).ForClass(ofClass));
}

}  // namespace fbxkit
