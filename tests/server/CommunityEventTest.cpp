#include "tests/server/EventsTest.h"

namespace {

// An event in which all players together collect takedowns. The player has contributed some.
struct CommunityEventTest : EventsTest {
  static constexpr int takedowns = 987;

  CommunityEventTest() {
    constexpr int64_t period = 14 * day, eventStart = 7 * day;  // the event runs in every second week
    AdvanceToNext(period, eventStart + day);
    Race("Race", {{"takedowns", takedowns}});
  }
  // Returns the event's progress, and under "results" the contributions since the last call.
  Value Progress() { return device.Call("eventGetCommunity")["communityTotal"]["1"]; }
};

TEST_F(CommunityEventTest, ListsEachContributionOnce) {
  EXPECT_EQ(Progress()["results"][0]["contribution"].AsLong(), takedowns);
  EXPECT_NE(Progress()["results"][0]["contribution"].AsLong(), takedowns);
}

TEST_F(CommunityEventTest, GrowsByTheListedContributions) {
  const Value progress = Progress();
  int64_t listed = 0;
  for (auto& result : progress["results"].AsList()) listed += result["contribution"].AsLong();
  EXPECT_EQ(progress["currentTotal"].AsLong() - progress["startTotal"].AsLong(), listed);
}

}  // namespace
