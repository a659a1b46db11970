// How events are selected and entered.
#include "engine/input/Input.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/ui/events/EventsTab.h"
#include "tests/ui/missions/TestMissions.h"
#include "toolkit/framework/Fader.h"
#include "ui/events/CarRestrictionsCalendarPopup.h"
#include "ui/events/ChainEventPopups.h"
#include "ui/events/ChallengeOffer.h"
#include "ui/events/LeaderboardPopup.h"
#include "ui/events/RacesPopup.h"

using namespace engine;

namespace {

// ---- order and selection

TEST_F(EventsTab, DailyChallengesComeFirst) {
  // Collected in the order in which Cards() returns them. ElementsAre then checks the order and
  // also that there are no other cards.
  std::vector<std::string> ids;
  for (const Card& card : Cards()) ids.push_back(card->LiveEventData()->ID());
  EXPECT_THAT(ids,
      testing::ElementsAre(
          "Daily_Takedown", "Daily_Distance", "Daily_Distance_Siberia", "HeroEscort", "VorlanEasy", "VorlanMedium", "VorlanHard"));
}

// The fixture's constructor has opened the tab once, which selected the new series. Open() closes
// and reopens it without moving the clocks, so the only difference is that the series has been
// shown before.
TEST_F(EventsTab, ANewSeriesIsSelectedOnce) {
  EXPECT_EQ(SelectedId(), "HeroEscort");
  Open();
  EXPECT_EQ(SelectedId(), "Daily_Takedown") << "the series is still selected, although it isn't new any more";
}

TEST_F(EventsTab, AnotherScreenCanChooseTheSelectedEvent) {
  // Has to be set before the tab opens, because Open() returns only after an event has been
  // selected. Without it, reopening would select "Daily_Takedown", as in the test above.
  tab->EventIdToSelectWhenLoaded = "VorlanEasy";
  Open();
  EXPECT_EQ(SelectedId(), "VorlanEasy");
}

TEST_F(EventsTab, APressDuringTheOpeningReplacesTheAutomaticSelection) {
  // Open() can't be used here: it waits for a selection, and the press has to come before that. So
  // the test waits only until there are cards.
  tab->SetVisible(false, Transition::Instant);
  tab->SetVisible(true, Transition::Instant);
  ASSERT_TRUE(world::Await([&] { return !Cards().empty(); }));
  // Press() plays a second afterwards, which gives a late automatic selection the chance to
  // replace the pressed card wrongly.
  Press("Daily_Distance");
  EXPECT_EQ(SelectedId(), "Daily_Distance");
  EXPECT_FALSE(logged.Has("error"));
}

TEST_F(EventsTab, TheSelectionStaysWhenAnotherEventEnds) {
  ASSERT_EQ(SelectedId(), "HeroEscort");
  // Serves as a probe: the reference becomes false once its card has been destroyed, which shows
  // that the tab has built new cards.
  const Card other = Find("Daily_Takedown");
  // Moves the clocks of both the game and the server, so that they agree that the daily challenge
  // is over.
  PassTime(day);
  // The second condition also waits for a selection among the new cards. Otherwise SelectedId()
  // could be read while it is still empty.
  const auto areCardsReplaced = [&] { return !other && !SelectedId().empty(); };
  ASSERT_TRUE(world::Await(areCardsReplaced));
  EXPECT_EQ(SelectedId(), "HeroEscort");
}

TEST_F(EventsTab, TheSpaceBarSelectsARandomEvent) {
  const std::string firstId = SelectedId();
  constexpr int presses = 20;  // a single one may select the same event again
  // Stops at the first change. Each round plays one second, so the test takes 20 seconds of play
  // at worst.
  for (int i = 0; i < presses && SelectedId() == firstId; ++i) {
    Input::KeyDown(Key::Space);
    world::Play(.5);
    // The key has to go up again, or the next round would hold it down instead of pressing it
    // anew.
    Input::KeyUp(Key::Space);
    world::Play(.5);
  }
  EXPECT_NE(SelectedId(), firstId);
}

// ---- loading

TEST_F(EventsTab, AfterARaceTheScreenStaysBlackUntilTheTabIsComplete) {
  // The fixture's tab has already loaded its events. A new one starts without cards, as the tab
  // does when the player comes back from a race.
  tab->object->Destroy();
  tab = Templates::Make("home/HomeLiveEventsModule", screens->Canvas()->object)->Get<HomeLiveEventsModule>();
  const Ref<Canvas> blackScreen = UI::Fader::Instance()->object->Get<Canvas>();
  tab->SetVisible(true, Transition::Instant);
  tab->ParseHistoryTag({});  // as after a race
  world::Play(.2);
  EXPECT_TRUE(blackScreen->IsEnabled());
  EXPECT_TRUE(tab->DisplayOfferAfterRace) << "the race may have brought an offer";
  ASSERT_TRUE(world::Await([&] { return !blackScreen->IsEnabled(); }));
  // Checked without letting another frame pass, so the panel must exist by the time the black
  // screen goes.
  EXPECT_TRUE(tab->ActivePanel());
}

TEST_F(EventsTab, ShowsKnownEventsIfTheRefreshFails) {
  const size_t cardCount = Cards().size();
  tab->SetVisible(false, Transition::Instant);
  world::Play(3);
  // Blocked while the tab is closed, so that the refresh on opening is the call that fails, and
  // not one before it.
  BlockServerCalls();
  tab->SetVisible(true, Transition::Instant);
  world::Play(1);
  // An assertion, because PressInPopup() uses the current popup without checking that there is
  // one.
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Message));
  PressInPopup("ConfirmButton");
  world::Play(2);
  EXPECT_EQ(Cards().size(), cardCount);
  EXPECT_TRUE(tab->ActivePanel());
}

// ---- prizes

// The Events tab of a player who has a prize from an earlier day.
struct UnclaimedPrize : EventsTab {
  // Runs after the constructor of EventsTab, so the player is signed in and the tab has been
  // opened once. The result is sent on the day of the challenge, then time passes, and the second
  // opening fetches what is left of it.
  UnclaimedPrize() {
    DriveTodaysTakedowns(/*points=*/5000);
    // Advances only the server's clock, unlike PassTime() of the fixture, which moves the game's
    // clock as well.
    server.PassTime(9 * day);  // so long that the server has deleted the result, but not the prize
    Open();
  }

  // The button's object is expected on the card in either case, so its being active decides, not
  // its existence.
  bool HasClaimButton() { return Find("Daily_Takedown")->object->FindDescendant("ClaimBGButton")->IsActive(); }
};

TEST_F(UnclaimedPrize, ComesFirst) {
  const Card first = Cards().at(0);
  EXPECT_EQ(first->LiveEventData()->ID(), "Daily_Takedown");
  Select("Daily_Takedown");
  EXPECT_THAT(Texts(first->object), testing::ElementsAre("RAMPAGE", "Takedown", "Open to all cars", "Claim"));
  EXPECT_THAT(Texts(tab->ActivePanel()->object), testing::IsSupersetOf({"Results", "YOU", "5,000", "Claim"}));
}

TEST_F(UnclaimedPrize, CanBeClaimedOnce) {
  Select("Daily_Takedown");
  ASSERT_TRUE(HasClaimButton());
  // The card is selected already, so this press enters the event, which here claims the prize.
  Press("Daily_Takedown");
  EXPECT_TRUE(world::Await([&] { return Storage::User().CaseData().AreAnyInstantCasesPending(); }));
  // Leaves and reopens the tab, so that the card is judged by freshly loaded data and not by what
  // it showed before the claim.
  Go(UIScreenType::Home);
  Open();
  EXPECT_FALSE(HasClaimButton());
}

// ---- entering events

TEST_F(EventsTab, EnteringAnEventKeepsOnlyAMissionThatItCanComplete) {
  // A reference to the profile's own pointer, so the checks below see when the game clears it.
  Shared<MissionData>& mission = Storage::User().ProgressData().currentMission;
  // Selected beforehand, so that each press below enters the event. On an unselected card the
  // first press would only select it.
  Select("Daily_Takedown");
  const auto enterWithMission = [&](const char* id) {
    mission = NewMission(id);
    Press("Daily_Takedown");
    // Proves that the press has entered the event. Without this, a kept mission could just mean
    // that nothing happened.
    EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
    CloseAllPopups();
  };
  const char* const storyMission = "Campaign_Chapter01_Mission_01";
  const char* const distanceMission = "ChallengeMission_29";
  const char* const takedownMission = "ChallengeMission_48";
  enterWithMission(storyMission);
  EXPECT_FALSE(mission) << "a dialogue of the campaign would open before the race";
  enterWithMission(distanceMission);
  EXPECT_FALSE(mission);
  enterWithMission(takedownMission);
  EXPECT_TRUE(mission);
}

TEST_F(EventsTab, APressedCardIgnoresFurtherPressesForAMoment) {
  const Card card = Find("Daily_Takedown");
  const Ref<KovraButton> button = card->object->FindDescendant("Button")->Get<KovraButton>();
  // "HeroEscort" is selected at first, so press 0 selects this card. Press 1 follows two frames
  // later and would enter the event if it weren't ignored. After another second, the third press
  // does enter it.
  for (int press = 0; press < 2; ++press) {
    button->onClick();
    world::Frames(2);
    EXPECT_TRUE(button->IsInteractable()) << "the card is greyed out";
  }
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "the second press came too soon";
  world::Play(1);
  button->onClick();
  EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
}

// ---- the introduction of the endurance event, a tutorial

// The second level unlocks the event. A player who reaches it in a challenge returns to the Events tab, so the introduction has to
// open here, and not only on the race tab.
struct EnduranceIntroduction : EventsTab {
  // Members are initialised after the base class, so the player has been signed in by the time
  // this reference is bound.
  UserTutorialData& tutorials = Storage::User().TutorialData();

  // EventsTab has completed all tutorials. Going back to 0 lowers the progress, which needs
  // forceIfLess.
  EnduranceIntroduction() { tutorials.SetTutorialProgress(Tutorial::DailyDistance, 0, {.forceIfLess = true}); }

  static void ReachSecondLevel() {
    const Row<DServerCall> call = Data_Common::ServerCalls().profileUpdateInventory();
    AnswerTo(call, {Value::Map{{"c_Level", 1}}});
    Storage::User().InventoryData().ParseInventoryItemsChanged(call, ErrorCode::SUCCESS);
  }

  // Selects the event, and checks whether the introduction opens.
  void ExpectAfterSelection(bool isIntroduced) {
    // Moves the selection away first. On the second call "Daily_Distance" is still selected from
    // the first, and pressing it right away would enter the event instead of selecting it.
    Press("Daily_Takedown");
    Press("Daily_Distance");
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Conversation), isIntroduced);
    EXPECT_EQ(tutorials.HasTutorialStarted(Tutorial::DailyDistance), isIntroduced);
  }
};

TEST_F(EnduranceIntroduction, WaitsUntilTheEventIsUnlocked) {
  ExpectAfterSelection(/*isIntroduced=*/false);
  ReachSecondLevel();
  ExpectAfterSelection(/*isIntroduced=*/true);
}

TEST_F(EnduranceIntroduction, WaitsForTheEndOfAnotherTutorial) {
  ReachSecondLevel();
  // Progress 1 means begun but not complete. The level is already reached here, so only this other
  // tutorial can hold the introduction back.
  tutorials.SetTutorialProgress(Tutorial::EndlessTakedown, 1, {.forceIfLess = true});
  ExpectAfterSelection(/*isIntroduced=*/false);
  tutorials.SetTutorialComplete(Tutorial::EndlessTakedown);
  ExpectAfterSelection(/*isIntroduced=*/true);
}

// ---- popups

TEST_F(EventsTab, TheCloseButtonClosesEachPopup) {
  // The offer has to be in the challenge's data, as one of the popups below presents it.
  const auto challenge = ChallengeWithOffer();
  const auto chain = Event<ChainEventInfo>("VorlanEasy");
  // Functions rather than popups, so that each popup opens only after the one before it has been
  // closed.
  const std::function<Ref<UIPopupBase>()> openers[] = {
      [&] { return UI::Popups::CarRestrictionsCalendarPopup::ShowCarRestrictionCalendar(challenge); },
      [&] { return UI::Popups::ChainEventEntryPopup::ShowChainEventEntryPopup(chain, {}); },
      [&] { return UI::Popups::ChallengeOfferPopup::ShowChallengeOffer(challenge, {}); },
      [] { return UI::Popups::RacesPopup::ShowRacesPopup(Data_Series::Series().HeroEscort(), {}); },
      [&] { return UI::Popups::LeaderboardPopup::ShowLeaderboardPopup({}, challenge->GameMode(), challenge); }};
  for (auto& open : openers) {
    const Ref<UIPopupBase> popup = open();
    ASSERT_TRUE(popup);
    // Copied now, because the message is needed after the popup has been closed.
    const std::string name = popup->object->name;
    world::Play(1);
    PressInPopup("CloseButton");
    world::Play(1);
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << name;
    // If a close button fails, its popup is removed here, so that it doesn't disturb the checks of
    // the next one.
    CloseAllPopups();
  }
}

}  // namespace
