#include "game/data/sheets/events/Community.h"
#include "game/profile/UserProgressData.h"
#include "tests/ui/events/EventsTab.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/CommunityEventPanel.h"

using namespace engine;

namespace {

TEST_F(EventsTab, CommunityProgressIsShownOnTheCardUntilItIsSelected) {
  const Card card = Find("Daily_Takedown");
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

TEST_F(EventsTab, CommunityContributionsAreShownOneByOneAndAddedUp) {
  server.PassTime(8 * day);
  Open();
  const auto goal = Event<CommunityEventInfo>("TakedownIntro");
  const auto contribution = [](const char* name, int takedowns) {
    return Value::Map{{"userDisplayName", name}, {"country", "US"}, {"contribution", takedowns}, {"time", 0}};
  };
  // Small contributions are counted up, large ones are added at once.
  const Value::List contributions{contribution("Ada", 250), contribution("Bo", 5)};
  goal->ParseServerData(RunningEvent({{"startTotal", 1000}, {"currentTotal", 1500}, {"results", contributions}}));
  Press("TakedownIntro");
  const Ref<SceneObject> panel = tab->ActivePanel()->object;
  const auto rows = [&] { return panel->All<CommunityLeaderboardEntry>(Scope::Descendants); };
  ASSERT_TRUE(world::Await([&] { return rows().size() == 1; }));
  world::Play(1);
  int total = goal->StartTotal();
  for (const size_t i : {0, 1}) {
    const CommunityContributor& contributor = goal->Contributors()[i];
    const std::string added = "+" + StringHelpers::FormatValueCommas(contributor.CommunityContribution);
    ASSERT_TRUE(world::Await([&] { return rows().size() == i + 1; }));
    total += int(contributor.CommunityContribution);
    EXPECT_EQ(TextOf(panel, "JustAddedScoreLabel"), added);
    EXPECT_THAT(Texts(rows().at(i)->object),
        testing::ElementsAre(testing::StartsWith(contributor.UserDisplayName + " | "), "Just now", added));
    if (i) {
      EXPECT_THAT(Texts(rows().at(0)->object), testing::Contains(testing::HasSubstr("seconds ago")));
    }
    world::Play(1.4);
    EXPECT_EQ(TextOf(panel, "CurrentScoreLabel"), StringHelpers::FormatValueCommas(total));
  }

  Press("Daily_Takedown");
  goal->ParseServerData(Value::Map{{"startTotal", 90000}, {"currentTotal", 90100}});
  Press("TakedownIntro");
  EXPECT_EQ(TextOf(panel, "CurrentScoreLabel"), "90,000") << "the total from hours ago is still shown";
}

TEST_F(EventsTab, TheClothHidesTheSameShareOfTheCarAfterARotation) {
  server.PassTime(8 * day);
  Open();
  Press("TakedownIntro");
  world::Play(2.2);
  const auto hiddenShare = [&] {
    const Ref<SceneObject> cloth = tab->object->FindDescendant("ClothScroller");
    return RectOf(*cloth).Size().x / RectOf(*cloth->Parent()).Size().x;
  };
  const float before = hiddenShare();
  EXPECT_LT(before, 1);
  SetPortrait(false);
  world::Play(.5);
  EXPECT_NEAR(hiddenShare(), before, .01f);
}

}  // namespace
