#include "fbxkit/object/link_point.h"

#include <algorithm>
#include <limits>

#include "fbxkit/object/object.h"
#include "fbxkit/object/object_filter.h"

namespace fbxkit {
namespace {

constexpr std::uint32_t kNoSlot = std::numeric_limits<std::uint32_t>::max();

/// The length up to which a list has no holes and remembers nothing: a scan is faster there than any look-up.
constexpr std::size_t kShortListSize = 16;

/// Where the last look-up in a list with holes ended: `index` live entries lie before the slot. Walking the
/// list by index goes on from here.
struct Place {
    std::uint32_t slot = 0;
    std::uint32_t index = 0;

    /// Moves to the live entry at an index, which must exist. `end` is the place behind the last slot.
    template <class IsHole>
    void MoveTo(std::uint32_t wanted, Place end, IsHole isHole) {
        if (wanted < index && wanted < index - wanted) *this = {};
        if (wanted > index && end.index - wanted < wanted - index) *this = end;
        while (index > wanted) {
            if (!isHole(--slot)) --index;
        }
        for (; isHole(slot) || index < wanted; ++slot) {
            if (!isHole(slot)) ++index;
        }
    }
    void ForgetEntry(std::uint32_t removedSlot) {
        if (removedSlot < slot) --index;
    }
};

/// The class of the object at an end; null for a property that is no object.
FbxClassHandle ClassOf(const FbxLinkPoint& end) {
    const FbxObject* const object =
        end.GetPropertyId() == FbxObject::kRootProperty ? end.GetTable().GetOwner() : nullptr;
    return object ? object->GetRuntimeClassId() : FbxClassHandle();
}

bool Accepts(const FbxObjectFilter& filter, const FbxLinkPoint& end) {
    if (const FbxClassFilter* const classFilter = filter.AsClassFilter())
        return classFilter->MatchClass(ClassOf(end));
    return filter.Match({&end.GetTable(), end.GetPropertyId()});
}

template <class T>
void MakeRoomForOne(Vector<T>& list) {
    if (list.size() == list.capacity()) list.reserve(std::max<std::size_t>(2, 2 * list.size()));
}

}  // namespace

/// The slots of the links that a filter accepts. A hole in the list is a hole here as well.
struct FbxLinkList::View {
    explicit View(const FbxClassFilter& filter) : filter(&filter) {}

    const FbxClassFilter* filter;
    Vector<std::uint32_t> slots;
    std::uint32_t liveCount = 0;
    Place place;

    void Append(std::uint32_t slot) {
        slots.push_back(slot);
        ++liveCount;
    }
    void Remove(std::uint32_t slot) {
        const auto found = std::lower_bound(slots.begin(), slots.end(), slot);
        if (found == slots.end() || *found != slot) return;
        --liveCount;
        place.ForgetEntry(static_cast<std::uint32_t>(found - slots.begin()));
    }
    void TrimTo(std::size_t slotCount) {
        while (!slots.empty() && slots.back() >= slotCount) slots.pop_back();
        place.slot = std::min(place.slot, static_cast<std::uint32_t>(slots.size()));
    }
    void CloseHoles(const FbxLinkList& list) {
        std::uint32_t listSlot = 0, liveBefore = 0;
        std::size_t kept = 0;
        for (const std::uint32_t slot : slots) {
            if (list.IsHole(slot)) continue;
            for (; listSlot < slot; ++listSlot) liveBefore += !list.IsHole(listSlot);
            slots[kept++] = liveBefore;
        }
        slots.resize(kept);
        place = {};
    }
};

struct FbxLinkList::LongListData {
    Place place;
    /// The classes of the ends, slot by slot. Filters ask a long list for one class after the other; this
    /// spares them a look at each object.
    Vector<FbxClassHandle> classes;
    Vector<View> views;
    /// The end that was searched last, and a slot before which it has no link: two ends may have thousands of
    /// links, whose removal would else search all holes of those before.
    const FbxLinkPoint* searched = nullptr;
    std::uint32_t firstCandidate = 0;
};

FbxLinkList::FbxLinkList(bool holdsSources) : holdsSources(holdsSources) {}
FbxLinkList::~FbxLinkList() = default;

// Reading

FbxLinkPoint* FbxLinkList::GetAt(int index) const {
    const std::uint32_t slot = SlotAt(index);
    return slot == kNoSlot ? nullptr : slots[slot].other;
}

FbxConnectionType FbxLinkList::GetTypeAt(int index) const {
    const std::uint32_t slot = SlotAt(index);
    return slot == kNoSlot ? 0 : slots[slot].type;
}

/// The slot of the first link with another end; kNoSlot when there is none.
std::uint32_t FbxLinkList::FindSlot(const FbxLinkPoint* other) const {
    if (!other) return kNoSlot;
    const bool isKnown = longListData && longListData->searched == other;
    const auto begin = slots.begin() + (isKnown ? longListData->firstCandidate : 0);
    const auto found = std::ranges::find(begin, slots.end(), other, &Link::other);
    const auto slot = static_cast<std::uint32_t>(found - slots.begin());
    if (longListData) {
        longListData->searched = other;
        longListData->firstCandidate = slot;
    }
    return found == slots.end() ? kNoSlot : slot;
}

std::uint32_t FbxLinkList::SlotAt(int index) const {
    if (index < 0 || index >= GetCount()) return kNoSlot;
    const auto wanted = static_cast<std::uint32_t>(index);
    if (liveCount == slots.size()) return wanted;
    Place& place = longListData->place;
    place.MoveTo(wanted, {static_cast<std::uint32_t>(slots.size()), liveCount},
                 [this](std::uint32_t slot) { return IsHole(slot); });
    return place.slot;
}

int FbxLinkList::GetCount(const FbxObjectFilter& filter) const {
    if (const View* view = GetView(filter)) return static_cast<int>(view->liveCount);
    return static_cast<int>(std::count_if(slots.begin(), slots.end(), [&](const Link& link) {
        return link.other && Accepts(filter, *link.other);
    }));
}

FbxLinkPoint* FbxLinkList::GetAt(const FbxObjectFilter& filter, int index) const {
    const std::uint32_t slot = SlotAt(filter, index);
    return slot == kNoSlot ? nullptr : slots[slot].other;
}

std::uint32_t FbxLinkList::SlotAt(const FbxObjectFilter& filter, int index) const {
    if (index < 0) return kNoSlot;
    if (View* view = GetView(filter)) {
        const auto wanted = static_cast<std::uint32_t>(index);
        if (wanted >= view->liveCount) return kNoSlot;
        if (view->liveCount == view->slots.size()) return view->slots[wanted];
        view->place.MoveTo(wanted, {static_cast<std::uint32_t>(view->slots.size()), view->liveCount},
                           [&](std::uint32_t position) { return IsHole(view->slots[position]); });
        return view->slots[view->place.slot];
    }
    for (std::uint32_t slot = 0; slot < slots.size(); ++slot) {
        if (!IsHole(slot) && Accepts(filter, *slots[slot].other) && index-- == 0) return slot;
    }
    return kNoSlot;
}

/// What the list remembers for a filter. Null for short lists and for filters that look at more than classes,
/// which may also end before the list.
FbxLinkList::View* FbxLinkList::GetView(const FbxObjectFilter& filter) const {
    const FbxClassFilter* const classFilter = filter.AsClassFilter();
    if (slots.size() <= kShortListSize || !classFilter) return nullptr;
    Vector<View>& views = longListData->views;
    for (View& view : views) {
        if (view.filter == classFilter) return &view;
    }
    View view(*classFilter);
    for (std::uint32_t slot = 0; slot < slots.size(); ++slot) {
        if (!IsHole(slot) && classFilter->MatchClass(longListData->classes[slot])) view.Append(slot);
    }
    views.push_back(std::move(view));
    return &views.back();
}

// Changing

FbxLinkList& FbxLinkList::ListOfTwin(const Link& link) const {
    return holdsSources ? link.other->destinations : link.other->sources;
}

void FbxLinkList::MakeRoom() {
    MakeRoomForOne(slots);
    if (slots.size() == kShortListSize && !longListData) {
        Owned<LongListData> data = MakeOwned<LongListData>();
        for (const Link& link : slots)
            data->classes.push_back(link.other ? ClassOf(*link.other) : FbxClassHandle());
        longListData = std::move(data);
    }
    if (!longListData) return;
    MakeRoomForOne(longListData->classes);
    for (View& view : longListData->views) MakeRoomForOne(view.slots);
}

void FbxLinkList::Append(const Link& link) noexcept {
    if (longListData) {
        const FbxClassHandle classHandle = ClassOf(*link.other);
        longListData->classes.push_back(classHandle);
        for (View& view : longListData->views) {
            if (view.filter->MatchClass(classHandle)) view.Append(static_cast<std::uint32_t>(slots.size()));
        }
    }
    slots.push_back(link);
    ++liveCount;
}

/// Moves the newest link to a slot. All from there on go one slot up.
void FbxLinkList::MoveLastTo(std::uint32_t slot) noexcept {
    std::rotate(slots.begin() + slot, slots.end() - 1, slots.end());
    for (std::uint32_t moved = slot; moved < slots.size(); ++moved) {
        const Link& link = slots[moved];
        if (link.other) ListOfTwin(link).slots[link.twin].twin = moved;
    }
    if (!longListData) return;
    Vector<FbxClassHandle>& classes = longListData->classes;
    std::rotate(classes.begin() + slot, classes.end() - 1, classes.end());
    longListData->views.clear();
    longListData->place = {};
    longListData->searched = nullptr;
}

void FbxLinkList::Remove(std::uint32_t slot) noexcept {
    slots[slot].other = nullptr;
    --liveCount;
    while (!slots.empty() && !slots.back().other) slots.pop_back();
    if (longListData) {
        longListData->classes.resize(slots.size());
        longListData->place.ForgetEntry(slot);
        longListData->place.slot =
            std::min(longListData->place.slot, static_cast<std::uint32_t>(slots.size()));
        longListData->firstCandidate =
            std::min(longListData->firstCandidate, static_cast<std::uint32_t>(slots.size()));
        for (View& view : longListData->views) {
            view.Remove(slot);
            view.TrimTo(slots.size());
        }
    }
    if (slots.size() <= kShortListSize || slots.size() > 2 * std::size_t{liveCount}) CloseHoles();
}

void FbxLinkList::CloseHoles() noexcept {
    if (liveCount == slots.size()) return;
    if (longListData) {
        for (View& view : longListData->views) view.CloseHoles(*this);
        longListData->place = {};
        longListData->searched = nullptr;
    }
    std::uint32_t kept = 0;
    for (std::uint32_t slot = 0; slot < slots.size(); ++slot) {
        const Link& link = slots[slot];
        if (!link.other) continue;
        ListOfTwin(link).slots[link.twin].twin = kept;
        if (longListData) longListData->classes[kept] = longListData->classes[slot];
        slots[kept++] = link;
    }
    slots.resize(kept);
    if (longListData) longListData->classes.resize(kept);
}

void FbxLinkList::Drop() noexcept {
    for (const Link& link : slots) {
        if (link.other) ListOfTwin(link).Remove(link.twin);
    }
    slots.clear();
    liveCount = 0;
    longListData.reset();
}

// The link point

FbxLinkPoint::FbxLinkPoint(FbxPropertyTable& table, int propertyId) : table(&table), propertyId(propertyId) {}

FbxLinkPoint::~FbxLinkPoint() {
    DropLists();
}

bool FbxLinkPoint::ConnectSrc(FbxLinkPoint& source, FbxConnectionType type) {
    if (&source == this) return false;
    sources.MakeRoom();
    source.destinations.MakeRoom();
    const auto sourceSlot = static_cast<std::uint32_t>(sources.slots.size());
    const auto destinationSlot = static_cast<std::uint32_t>(source.destinations.slots.size());
    sources.Append({&source, type, destinationSlot});
    source.destinations.Append({this, type, sourceSlot});
    return true;
}

bool FbxLinkPoint::InsertLink(FbxLinkPoint& source, const FbxLinkPoint* beforeSource,
                              const FbxLinkPoint* beforeDestination, FbxConnectionType type) {
    const std::uint32_t sourceSlot = sources.FindSlot(beforeSource);
    const std::uint32_t destinationSlot = source.destinations.FindSlot(beforeDestination);
    if (!ConnectSrc(source, type)) return false;
    if (sourceSlot != kNoSlot) sources.MoveLastTo(sourceSlot);
    if (destinationSlot != kNoSlot) source.destinations.MoveLastTo(destinationSlot);
    return true;
}

bool FbxLinkPoint::DisconnectSrc(FbxLinkPoint& source) {
    const std::uint32_t slot = FindSlotOf(source);
    if (slot == kNoSlot) return false;
    source.destinations.Remove(sources.slots[slot].twin);
    sources.Remove(slot);
    return true;
}

bool FbxLinkPoint::IsConnectedSrc(const FbxLinkPoint& source) const {
    return FindSlotOf(source) != kNoSlot;
}

/// The slot of the first link from a source. Searches the shorter of the two lists that hold the link.
std::uint32_t FbxLinkPoint::FindSlotOf(const FbxLinkPoint& source) const {
    if (sources.slots.size() <= source.destinations.slots.size()) return sources.FindSlot(&source);
    const std::uint32_t twin = source.destinations.FindSlot(this);
    return twin == kNoSlot ? kNoSlot : source.destinations.slots[twin].twin;
}

void FbxLinkPoint::DropLists() {
    sources.Drop();
    destinations.Drop();
}

}  // namespace fbxkit
