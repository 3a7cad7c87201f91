#include "fbxkit/object/link_point.h"

#include <gtest/gtest.h>

#include <deque>
#include <random>

#include "fbxkit/object/object_filter.h"
#include "fbxkit/object/property_ref.h"

namespace fbxkit {
namespace {

class OnlyMultiplesOf final : public FbxObjectFilter {
public:
    explicit OnlyMultiplesOf(int divisor) : divisor(divisor) {}
    bool Match(const FbxPropertyRef& property) const override { return property.GetId() % divisor == 0; }

private:
    int divisor;
};

struct Graph {
    FbxPropertyTable table;
    FbxObjectFilterCache filters;
    std::deque<FbxLinkPoint> points;

    FbxLinkPoint& Add() { return points.emplace_back(table, static_cast<int>(points.size())); }
};

std::vector<int> Ids(const FbxLinkList& list) {
    std::vector<int> ids;
    for (int i = 0; i < list.GetCount(); ++i) ids.push_back(list.GetAt(i)->GetPropertyId());
    return ids;
}

std::vector<int> Ids(const FbxLinkList& list, const FbxObjectFilter& filter) {
    std::vector<int> ids;
    for (int i = 0; i < list.GetCount(filter); ++i) ids.push_back(list.GetAt(filter, i)->GetPropertyId());
    return ids;
}

TEST(LinkPoint, LinksTwoEndsInOrder) {
    Graph graph;
    FbxLinkPoint &hub = graph.Add(), &a = graph.Add(), &b = graph.Add();
    EXPECT_FALSE(hub.ConnectSrc(hub, 0)) << "a link to itself";
    EXPECT_TRUE(hub.ConnectSrc(a, 6));
    EXPECT_TRUE(hub.ConnectSrc(b, 5));
    EXPECT_TRUE(hub.ConnectSrc(a, 9)) << "the same ends may be linked again";
    EXPECT_EQ(Ids(hub.GetSources()), (std::vector{1, 2, 1}));
    EXPECT_EQ(hub.GetSources().GetTypeAt(1), 5u);
    EXPECT_EQ(Ids(a.GetDestinations()), (std::vector{0, 0}));
    EXPECT_TRUE(hub.IsConnectedSrc(b));
    EXPECT_FALSE(b.IsConnectedSrc(hub));

    EXPECT_TRUE(hub.DisconnectSrc(a)) << "removes the first of both";
    EXPECT_EQ(Ids(hub.GetSources()), (std::vector{2, 1}));
    EXPECT_EQ(hub.GetSources().GetTypeAt(1), 9u);
    EXPECT_TRUE(hub.DisconnectSrc(a));
    EXPECT_FALSE(hub.DisconnectSrc(a));
    EXPECT_EQ(hub.GetSources().GetAt(1), nullptr);
    EXPECT_EQ(hub.GetSources().GetAt(-1), nullptr);
}

TEST(LinkPoint, LinksBeforeOthers) {
    Graph graph;
    FbxLinkPoint &hub = graph.Add(), &a = graph.Add(), &b = graph.Add(), &other = graph.Add();
    hub.ConnectSrc(a, 6);
    other.ConnectSrc(b, 0);
    EXPECT_TRUE(hub.InsertLink(b, &a, &other, 5));
    EXPECT_EQ(Ids(hub.GetSources()), (std::vector{2, 1}));
    EXPECT_EQ(Ids(b.GetDestinations()), (std::vector{0, 3}));
    EXPECT_EQ(hub.GetSources().GetTypeAt(0), 5u);
    EXPECT_TRUE(hub.InsertLink(other, &hub, &a, 0)) << "neither is there";
    EXPECT_EQ(Ids(hub.GetSources()), (std::vector{2, 1, 3}));
    EXPECT_FALSE(hub.InsertLink(hub, &a, nullptr, 0));
    EXPECT_TRUE(other.DisconnectSrc(b));
    EXPECT_EQ(Ids(b.GetDestinations()), std::vector{0});
}

TEST(LinkPoint, LongListsFindTheFirstOfRepeatedLinks) {
    Graph graph;
    FbxLinkPoint& hub = graph.Add();
    for (int i = 0; i < 4; ++i) graph.Add();
    std::vector<int> expected;
    std::mt19937 random(7);
    for (int step = 0; step < 4000; ++step) {
        const int id = 1 + static_cast<int>(random() % 4);
        FbxLinkPoint& point = graph.points[static_cast<std::size_t>(id)];
        const auto found = std::find(expected.begin(), expected.end(), id);
        if (random() % 100 < (step / 500 % 2 == 0 ? 70 : 30)) {
            hub.ConnectSrc(point, 0);
            expected.push_back(id);
        } else {
            ASSERT_EQ(hub.DisconnectSrc(point), found != expected.end());
            if (found != expected.end()) expected.erase(found);
        }
        ASSERT_EQ(Ids(hub.GetSources()), expected);
    }
}

// Long lists have holes, remember filtered answers and find twins by their slots. All of that has to stay
// invisible.
TEST(LinkPoint, LongListsKeepTheirOrderWhateverIsRemoved) {
    Graph graph;
    FbxLinkPoint &hub = graph.Add(), &otherHub = graph.Add();
    for (int i = 0; i < 400; ++i) graph.Add();
    const FbxObjectFilter& properties = graph.filters.ForProperties();
    const OnlyMultiplesOf thirds(3);
    std::vector<int> expected;
    std::mt19937 random(7);
    for (int step = 0; step < 6000; ++step) {
        const int id = 2 + static_cast<int>(random() % 400);
        FbxLinkPoint& point = graph.points[static_cast<std::size_t>(id)];
        const bool growing = step / 1000 % 2 == 0;
        const auto found = std::find(expected.begin(), expected.end(), id);
        if (found != expected.end() && (!growing || random() % 4 == 0)) {
            if (random() % 8 == 0) {
                point.DropLists();
            } else {
                ASSERT_TRUE(hub.DisconnectSrc(point));
            }
            expected.erase(found);
        } else if (found == expected.end() && growing) {
            const auto place = expected.empty() || random() % 4
                                   ? expected.end()
                                   : expected.begin() + random() % expected.size();
            hub.InsertLink(point, place == expected.end() ? nullptr : &graph.points[*place], nullptr, 0);
            otherHub.ConnectSrc(point, 0);
            expected.insert(place, id);
        }
        const int count = static_cast<int>(expected.size());
        ASSERT_EQ(hub.GetSources().GetCount(), count);
        ASSERT_EQ(hub.GetSources().GetCount(properties), count);
        for (int probe = 0; probe < 3 && count > 0; ++probe) {
            const int index = static_cast<int>(random() % expected.size());
            ASSERT_EQ(hub.GetSources().GetAt(index)->GetPropertyId(),
                      expected[static_cast<std::size_t>(index)]);
            ASSERT_EQ(hub.GetSources().GetAt(properties, index)->GetPropertyId(),
                      expected[static_cast<std::size_t>(index)]);
        }
        if (step % 50 == 0) {
            ASSERT_EQ(Ids(hub.GetSources()), expected);
            std::vector<int> expectedThirds;
            std::copy_if(expected.begin(), expected.end(), std::back_inserter(expectedThirds),
                         [](int i) { return i % 3 == 0; });
            ASSERT_EQ(Ids(hub.GetSources(), thirds), expectedThirds);
        }
    }
}

TEST(LinkPoint, ManyFiltersOnOneList) {
    Graph graph;
    FbxLinkPoint& hub = graph.Add();
    for (int i = 1; i <= 40; ++i) hub.ConnectSrc(graph.Add(), 0);
    std::vector<const FbxClassFilter*> filters{&graph.filters.ForProperties()};
    for (int i = 0; i < 600; ++i) filters.push_back(&graph.filters.Not(*filters.back()));
    for (const FbxObjectFilter* filter : filters) hub.GetSources().GetCount(*filter);

    hub.ConnectSrc(graph.Add(), 0);
    hub.DisconnectSrc(graph.points[1]);
    for (std::size_t i = 0; i < filters.size(); ++i) {
        ASSERT_EQ(hub.GetSources().GetCount(*filters[i]), i % 2 == 0 ? 40 : 0) << i;
    }
}

TEST(LinkPoint, AnEndThatGoesLeavesNothingBehind) {
    Graph graph;
    FbxLinkPoint &hub = graph.Add(), &survivor = graph.Add();
    {
        FbxLinkPoint passing(graph.table, 99);
        hub.ConnectSrc(survivor, 0);
        hub.ConnectSrc(passing, 0);
        passing.ConnectSrc(survivor, 0);
    }
    EXPECT_EQ(Ids(hub.GetSources()), std::vector{1});
    EXPECT_EQ(Ids(survivor.GetDestinations()), std::vector{0});
}

}  // namespace
}  // namespace fbxkit
