/*
 * Plays through a chain of chapters on the Events tab, from the locked card and the invitation to
 * the races, the final message and the bar with the prizes. Most tests select a card, press it and
 * then read the texts of the card, the panel or the popup that results. JoinedChain does the
 * joining in its constructor, so its tests begin with the first race. The tests of scores feed
 * made-up server data to the event or the race instead of driving, and expect metres to appear as
 * miles.
 */
#include "game/meta/events/ChainEventInfo.h"
#include "tests/ui/events/EventsTab.h"
#include "ui/cases/CaseInfoTooltip.h"
#include "ui/events/ChainEventPopups.h"
#include "ui/events/ChainRaceEntry.h"
#include "ui/events/SeriesProgressMarker.h"
#include "ui/garage/GarageCarViewCarInfo.h"

using namespace engine;

namespace {

// VorlanEasy, VorlanMedium and VorlanHard are three chapters of one chain, which have to be completed in this order. Their scores
// are distances in metres, which the player sees in miles.

// ---- joining

TEST_F(EventsTab, AChapterIsLockedUntilThePreviousOneIsCompleted) {
  // A locked chapter can still be selected, which is how the player gets to see the reason for the
  // lock.
  Select("VorlanMedium");
  EXPECT_FALSE(Find("VorlanMedium")->object->FindDescendant("RaceButton")->IsActive());
  const Ref<SceneObject> panel = tab->ActivePanel()->object;
  ASSERT_TRUE(panel->FindDescendant("MustCompleteChapterContainer")->IsActive());
  // The label has to name the chapter that comes before, so the expected name is read from the
  // card of VorlanEasy and not written out here.
  EXPECT_THAT(
      TextOf(panel, "MustCompleteChapterLabel"), testing::HasSubstr(Find("VorlanEasy")->LiveEventData()->GameMode()->NameSplit()));
  // The card is already selected, so this press would enter the event if it weren't locked.
  Press("VorlanMedium");
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "the locked chapter can be entered";
}

TEST_F(EventsTab, TheInvitationToAChainEventShowsWhatItCosts) {
  Select("VorlanEasy");
  Press("VorlanEasy");
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::ChainEventEntry));
  const Ref<SceneObject> invitation = popups->CurrentPopup()->object;
  EXPECT_THAT(Texts(invitation), testing::Contains("Free Entry"));
  EXPECT_FALSE(invitation->FindDescendant("InfoButton")->IsActive()) << "a button for help, although there is no article";
}

TEST_F(EventsTab, JoiningWorksDuringARefresh) {
  Select("VorlanEasy");
  // The press follows without a frame in between, so it meets the refresh while that is still
  // under way.
  tab->RefreshEventsData();  // as when the tab has just opened
  Press("VorlanEasy");
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::ChainEventEntry));
  PressInPopup("JoinButton");
  const auto hasJoined = [&] {  // looks for the card in each frame, since the refresh replaces all cards
    return std::ranges::any_of(Cards(),
        [](const Card& card) { return card->LiveEventData()->ID() == "VorlanEasy" && card->LiveEventData()->HasEnteredEvent(); });
  };
  EXPECT_TRUE(world::Await(hasJoined, /*seconds=*/5));
}

// The Events tab after the player has joined VorlanEasy.
struct JoinedChain : EventsTab {
  // Members are initialised before the body of the constructor runs, so this counts the cards
  // before the player joins.
  const size_t cardsBefore = Cards().size();

  JoinedChain() {
    Select("VorlanEasy");
    Press("VorlanEasy");
    PressInPopup("JoinButton");
    // ASSERT_TRUE can't be used in a constructor, because it returns from the function on failure.
    EXPECT_TRUE(world::Await([&] { return !UIPopupManager::IsAnyPopupOpen(); }));
    world::Play(3);  // until the cards have been replaced
  }
};

TEST_F(JoinedChain, StaysSelected) {
  // The refresh after joining must neither lose a card nor add a second one for the same event.
  EXPECT_EQ(Cards().size(), cardsBefore);
  EXPECT_EQ(SelectedId(), "VorlanEasy");
}

TEST_F(JoinedChain, ShowsItsFirstRaceAndItsPrizes) {
  EXPECT_EQ(TextOf(Find("VorlanEasy")->object, "LabelButton"), "Race 1/5");
  const char* const notDrivenYet = "- - -";
  // 15,000 m / 1,609.34 = 9.32 miles, shown with one decimal.
  const char* const firstPrize = "9.3mi";  // requires 15,000 m
  const std::vector<std::string> texts = Texts(tab->ActivePanel()->object);
  EXPECT_THAT(texts, testing::IsSupersetOf({"Distance", "01", "SIBERIA", "The Docks", notDrivenYet, firstPrize}));
  EXPECT_THAT(texts, testing::Not(testing::Contains(testing::StartsWith("0 ")))) << "a best score without a race";
}

TEST_F(JoinedChain, TheLoanCarsPopupStaysOpenWhileTheRaceStarts) {
  Press("VorlanEasy");
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car)) << "the loan car isn't shown before the race";
  world::Play(1);
  // The button starts the race, and the request to close comes right after it. The popup has to
  // ignore that request while the race is starting.
  popups->CurrentPopup()->object->Get<GarageCarViewCarInfo>(Scope::Descendants)->RaceButtonClicked();
  popups->CurrentPopup()->ClosePopup();
  world::Frames();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car));
}

// ---- scores

TEST_F(EventsTab, TheFinalMessageOfAChainEventDependsOnTheScore) {
  // 3,999 m and 4,000 m both round to 2.5 miles, so only the exact comparison in metres can tell
  // the two messages apart.
  constexpr int lastPrize = 4000;  // m required for the last prize: 2.5 miles
  const struct {
    int score;
    const char* message;
  } results[] = {{lastPrize - 1, "you survived 2.5"}, {lastPrize, "the furthest anyone has taken my truck"}};
  const auto chain = Event<ChainEventInfo>("VorlanEasy");
  // The server's progress is keyed by the id of the race, so the id is taken from the chain
  // itself.
  const std::string firstRace = chain->Progress().at(0)->Race()->id;
  for (const auto& [score, message] : results) {
    const Value::Map progress{{firstRace, Value::Map{{"best", score}}}};
    const Value::List prizes{Value::Map{{"scoreRequired", lastPrize}}};
    // Both rounds of the loop reuse the same chain, and this replaces the score and the prizes of
    // the round before.
    chain->ParseServerData(Value::Map{{"overallScoreBest", score}, {"progress", progress}, {"prizes", prizes}});
    const auto popup = UI::Popups::ChainEventCompletePopup::ShowChainEventCompletePopup(chain, {});
    EXPECT_THAT(TextOf(popup->object, "MessageLabel"), testing::HasSubstr(message));
    EXPECT_EQ(TextOf(popup->object, "HeadlineLabelTop") + " " + TextOf(popup->object, "HeadlineLabelBot"), "Chapter Reward");
    world::Play(1);
    Close(popup);
  }
}

TEST_F(EventsTab, AChainRaceShowsTheBestDistance) {
  constexpr int best = 4200;  // m: 2.61 miles
  // The current result is worse than the best one. If the row showed it by mistake, the text would
  // begin with 1.93 and not with 2.61.
  const Value::Map scores{{"previous", best}, {"current", 3100}, {"best", best}};
  ChainEventProgressData race(Event<ChainEventInfo>("VorlanEasy")->Progress().at(0)->Race(), scores);
  race.CheckState(/*isCurrent=*/false);
  const auto row = Create<ChainRaceEntry>("events/chain-race");
  row->Setup(/*raceNumber=*/1, race);
  EXPECT_THAT(TextOf(row->object, "RaceScoreLabel"), testing::StartsWith("2.61 "));
}

// ---- the bar with the prizes

TEST_F(EventsTab, TheLastPrizeStaysAtTheEndOfTheBarAfterARotation) {
  const Ref<LiveEventProgressBar> bar = ShowPrizeBar("VorlanEasy");
  const Ref<SceneObject> prizes = bar->object->FindDescendant("SeriesButtonsContainer");
  // Goes from landscape to portrait and back, so that the bar has to adapt in both directions.
  for (const bool isPortrait : {false, true, false}) {
    SetPortrait(isPortrait);
    world::Frames(3);
    const Box lastPrize = BoxOnScreen(RectOf(*prizes->Children().back()));
    // The centre of the last prize lies on the end of the bar, not its right edge, so half of the
    // prize extends beyond the bar.
    EXPECT_NEAR(lastPrize.Center().x, BoxOnScreen(RectOf(*prizes)).max.x, 1) << "portrait: " << isPortrait;
  }
}

TEST_F(EventsTab, ATapOnAPrizeOpensItsTooltipAndASecondTapClosesIt) {
  const Ref<LiveEventProgressBar> bar = ShowPrizeBar("VorlanEasy");
  world::Play(2);
  const auto markers = bar->object->All<SeriesProgressMarker>(Scope::Descendants);
  // The taps below use the markers 0 and 1, so the test has to stop here if there are fewer.
  ASSERT_GT(markers.size(), 1u);
  const auto isTooltipOpenAfterTapOn = [&](size_t marker) {
    Tap(BoxOnScreen(markers[marker]->rect).Center());
    world::Play(.5);
    // The tooltip is looked up after each tap, and counts as closed both when there is none and
    // when it is inactive.
    const auto tooltip = SceneObject::FindInScenes<UI::CaseInfoTooltip>();
    return tooltip && tooltip->object->IsActive();
  };
  EXPECT_TRUE(isTooltipOpenAfterTapOn(0));
  // Tapping another prize while a tooltip is open must lead straight to the new tooltip, without
  // an extra tap for closing. The next tap on the same prize closes it, and the last line checks
  // that a tooltip can be opened again afterwards.
  EXPECT_TRUE(isTooltipOpenAfterTapOn(1)) << "only the tooltip of the first prize was closed";
  EXPECT_FALSE(isTooltipOpenAfterTapOn(1));
  EXPECT_TRUE(isTooltipOpenAfterTapOn(0));
}

}  // namespace
