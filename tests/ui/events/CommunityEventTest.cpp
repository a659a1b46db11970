#include "game/data/sheets/events/Community.h"
#include "game/profile/UserProgressData.h"
#include "tests/ui/events/EventsTab.h"
#include "toolkit/framework/Spinner.h"
#include "ui/events/CommunityEventPanel.h"

using namespace engine;

namespace {

TEST_F(EventsTab, CommunityProgressIsShownOnTheCardUntilItIsSelected) {
  const Card card = Find("Daily_Takedown");  // the card of another event, which can show a community event, too
  const auto goal = MakeShared<CommunityEventInfo>(Data_Events::Community().TakedownIntro());
  goal->ParseServerData(RunningEvent({}));
  card->Init(goal);
  const auto hasBar = [&] { return card->object->FindDescendant("EventProgressBar")->IsActive(); };
  EXPECT_TRUE(hasBar());
  card->OnSelected(true);
  EXPECT_FALSE(hasBar());
  card->OnSelected(false);
  EXPECT_TRUE(hasBar());
}

TEST_F(EventsTab, RefreshingCommunityEventsDoesNotBlockTheInput) {
  Storage::User().ProgressData().RefreshCommunityEvents({});
  world::Frames(1);
  EXPECT_FALSE(UI::Spinner::IsVisible()) << "a spinner blocks all touches";
}

// The Events tab while a community event is running: a number of takedowns that all players achieve together.
struct CommunityGoal : EventsTab {
  Shared<CommunityEventInfo> goal;

  CommunityGoal() {
    server.PassTime(8 * day);  // a series takes the first week, the community event the second
    Open();
    goal = Event<CommunityEventInfo>("TakedownIntro");
  }

  // Makes the event begin with this total, to which players then contribute.
  void SetContributions(int startTotal, int currentTotal, const Value::List& contributions) {
    goal->ParseServerData(RunningEvent({{"startTotal", startTotal}, {"currentTotal", currentTotal}, {"results", contributions}}));
  }

  static Value Contribution(const char* player, int takedowns) {
    return Value::Map{{"userDisplayName", player}, {"country", "US"}, {"contribution", takedowns}, {"time", 0}};
  }
};

TEST_F(CommunityGoal, ContributionsAreShownOneByOneAndAddedUp) {
  SetContributions(/*startTotal=*/1000, /*currentTotal=*/1255, {Contribution("Ada", 250), Contribution("Bo", 5)});
  Press("TakedownIntro");
  const Ref<SceneObject> panel = tab->ActivePanel()->object;
  const auto rows = [&] { return panel->All<CommunityLeaderboardEntry>(Scope::Descendants); };
  const struct {
    const char* player;
    const char* contribution;
    const char* total;
  } steps[] = {
      {.player = "Ada", .contribution = "+250", .total = "1,250"},
      {.player = "Bo", .contribution = "+5", .total = "1,255"},
  };
  for (size_t i = 0; i < std::size(steps); ++i) {
    ASSERT_TRUE(world::Await([&] { return rows().size() == i + 1; }));
    EXPECT_EQ(TextOf(panel, "JustAddedScoreLabel"), steps[i].contribution);
    EXPECT_THAT(Texts(rows().at(i)->object),
        testing::ElementsAre(testing::StartsWith(steps[i].player + std::string(" | ")), "Just now", steps[i].contribution));
    world::Play(1.4);  // until the total has been counted up, but not until the next row appears, after 2 s
    EXPECT_EQ(TextOf(panel, "CurrentScoreLabel"), steps[i].total);
  }
  EXPECT_THAT(Texts(rows().at(0)->object), testing::Contains(testing::HasSubstr("seconds ago")));
}

TEST_F(CommunityGoal, TheFirstContributionAppearsByItself) {
  SetContributions(/*startTotal=*/1000, /*currentTotal=*/1000, {});
  Press("TakedownIntro");
  EXPECT_TRUE(tab->ActivePanel()->object->FindDescendant("NoContributorsLabel")->IsActive());
  EXPECT_TRUE(world::Await([&] { return IsCallRunning(Data_Common::ServerCalls().eventGetCommunity()); }, /*seconds=*/60))
      << "the panel doesn't ask for new contributions";
}

TEST_F(CommunityGoal, AnOutdatedTotalIsReplaced) {
  Press("TakedownIntro");
  Press("Daily_Takedown");
  SetContributions(/*startTotal=*/90000, /*currentTotal=*/90100, {});
  Press("TakedownIntro");
  EXPECT_EQ(TextOf(tab->ActivePanel()->object, "CurrentScoreLabel"), "90,000") << "the panel doesn't begin with the start total";
}

// Contributions pull a cloth off the car that can be won next.
TEST_F(CommunityGoal, TheClothHidesTheSameShareOfTheCarAfterARotation) {
  const auto hiddenShare = [&] {
    const Ref<SceneObject> cloth = tab->object->FindDescendant("ClothScroller");
    return RectOf(*cloth).Size().x / RectOf(*cloth->Parent()).Size().x;
  };
  Press("TakedownIntro");
  world::Play(2.2);  // until the cloth has stopped
  const float before = hiddenShare();
  EXPECT_LT(before, 1);
  SetPortrait(false);
  world::Play(.5);
  EXPECT_NEAR(hiddenShare(), before, .01f);
}

}  // namespace
