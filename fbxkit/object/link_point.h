#pragma once

#include <cstdint>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

class FbxClassFilter;
class FbxLinkPoint;
class FbxObjectFilter;
class FbxPropertyTable;

/// Bits that are stored with a connection and mean nothing to the graph. Connections made through property
/// handles always have one of the first two and one of the other three.
using FbxConnectionType = std::uint32_t;

/// The connections of a link point in one direction, in the order in which they were made.
///
/// The root of a large scene has hundreds of thousands of connections. Each link knows its place in the other
/// end's list, so removing one searches nothing. In a long list it leaves a hole; holes are closed when they
/// prevail. Long lists also remember what was asked through a filter.
class FbxLinkList {
public:
    explicit FbxLinkList(bool holdsSources);
    ~FbxLinkList();
    FbxLinkList(const FbxLinkList&) = delete;
    FbxLinkList& operator=(const FbxLinkList&) = delete;

    int GetCount() const { return static_cast<int>(liveCount); }
    /// The other end of a connection; null outside the list.
    FbxLinkPoint* GetAt(int index) const;
    FbxConnectionType GetTypeAt(int index) const;

    /// The number of other ends that the filter accepts.
    int GetCount(const FbxObjectFilter& filter) const;
    /// The other end at an index among those that the filter accepts; null outside of them.
    FbxLinkPoint* GetAt(const FbxObjectFilter& filter, int index) const;

private:
    friend class FbxLinkPoint;
    struct Link {
        FbxLinkPoint* other;  // null in a hole
        FbxConnectionType type;
        std::uint32_t twin;  // the slot of the same link in the other end's list
    };
    struct View;
    struct LongListData;

    std::uint32_t FindSlot(const FbxLinkPoint* other) const;
    std::uint32_t SlotAt(int index) const;
    std::uint32_t SlotAt(const FbxObjectFilter& filter, int index) const;
    View* GetView(const FbxObjectFilter& filter) const;
    bool IsHole(std::uint32_t slot) const { return !slots[slot].other; }
    FbxLinkList& ListOfTwin(const Link& link) const;

    void MakeRoom();
    void Append(const Link& link) noexcept;
    void MoveLastTo(std::uint32_t slot) noexcept;
    void Remove(std::uint32_t slot) noexcept;
    void CloseHoles() noexcept;
    void Drop() noexcept;

    Vector<Link> slots;
    std::uint32_t liveCount = 0;
    const bool holdsSources;
    Owned<LongListData> longListData;  // from the first time on that the list is long
};

/// A node of the connection graph: the place where a property keeps its sources and destinations. Objects are
/// connected through their root properties. A link point is made when its property is first connected.
///
/// The graph only stores links. Asking owners and telling them is up to the property handles
/// (property_ref.h).
class FbxLinkPoint {
public:
    FbxLinkPoint(FbxPropertyTable& table, int propertyId);
    /// Removes all links, also from the lists of their other ends.
    ~FbxLinkPoint();
    FbxLinkPoint(const FbxLinkPoint&) = delete;
    FbxLinkPoint& operator=(const FbxLinkPoint&) = delete;

    FbxPropertyTable& GetTable() const { return *table; }
    int GetPropertyId() const { return propertyId; }

    const FbxLinkList& GetSources() const { return sources; }
    const FbxLinkList& GetDestinations() const { return destinations; }
    bool IsConnected() const { return sources.GetCount() + destinations.GetCount() > 0; }

    /// Adds a source behind the others, and this link point behind the source's destinations. Two ends may be
    /// linked several times. False for a link to itself.
    bool ConnectSrc(FbxLinkPoint& source, FbxConnectionType type);
    /// Adds a source before another source, and this link point before another destination of the source.
    /// Where the other one is null or missing, the new one goes behind all. False for a link to itself.
    bool InsertLink(FbxLinkPoint& source, const FbxLinkPoint* beforeSource,
                    const FbxLinkPoint* beforeDestination, FbxConnectionType type);
    /// Removes the first link from this source; false when there is none.
    bool DisconnectSrc(FbxLinkPoint& source);
    bool IsConnectedSrc(const FbxLinkPoint& source) const;

    /// Removes all links, also from the lists of their other ends, without telling the owners.
    void DropLists();

private:
    friend class FbxLinkList;
    std::uint32_t FindSlotOf(const FbxLinkPoint& source) const;

    FbxPropertyTable* table;
    int propertyId;
    FbxLinkList sources{true};
    FbxLinkList destinations{false};
};

}  // namespace fbxkit
