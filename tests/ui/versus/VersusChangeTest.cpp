#include "game/profile/UserData.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/versus/VersusChange.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/home/Header.h"
#include "ui/versus/RaceListVersusPanel.h"
#include "ui/versus/VersusEnterPopup.h"
#include "ui/versus/VersusPopup.h"

using namespace engine;

// The result of a versus race is animated once, leads to the player's current league, and leaves the input unlocked.

TEST_F(VersusChange, IsAnimatedInThePopup) {
  const struct {
    int before, after;
    const char* points;
    const char* nextLeague;  // points that it requires
    const char* league;
  } races[] = {
      {.before = 100, .after = 200, .points = "200", .nextLeague = "800+", .league = "League 01"},
      {.before = 750, .after = 850, .points = "850", .nextLeague = "1600+", .league = "League 02"},
      {.before = 810, .after = 785, .points = "785", .nextLeague = "800+", .league = "League 01"},
      {.before = 99950, .after = 100050, .points = "100,050", .nextLeague = "-", .league = "League 10"},
  };
  for (auto& race : races) {
    EndRace(race.before, race.after);
    const auto popup = UI::Popups::VersusPopup::ShowVersusPopup(versus, info, {});
    ASSERT_TRUE(popup);
    EXPECT_EQ(Text(popup->object, "PlayerPointsLabel"), StringHelpers::FormatValueCommas(race.before));
    world::Play(9);
    EXPECT_EQ(Text(popup->object, "PlayerPointsLabel"), race.points);
    EXPECT_EQ(Text(popup->object, "RespectMaxLabel"), race.nextLeague);
    EXPECT_EQ(popup->object->Get<ProgressBar>(Scope::Descendants)->GetValue(), float(race.after));
    EXPECT_EQ(Text(popup->object, "HeaderTagElement"), race.league);
    EXPECT_EQ(info->ScoreChange(), 0);
    EXPECT_FALSE(screens->IsInputLocked());

    const ScreenSnapshot afterAnimation = TakeSnapshot(popup->object);
    popup->ClosePopup();
    world::Play(2);
    const auto reopened = UI::Popups::VersusPopup::ShowVersusPopup(versus, info, {});
    world::Play(1);
    EXPECT_EQ(afterAnimation.DifferencesFrom(TakeSnapshot(reopened->object)), "") << race.points;
    reopened->ClosePopup();
    world::Play(1);
  }
}

TEST_F(VersusChange, IsAnimatedOnTheCardOfThePreviousLeague) {
  EndRace(750, 850);
  const auto panel = CreatePanel();
  panel->Initialize();
  const auto previousCard = panel->GetCurrentVersusLeagueItem();
  EXPECT_TRUE(previousCard->IsPlayingChange());
  panel->ScrollToCurrentLeagueWithInt();  // as the race tab does when it opens
  EXPECT_EQ(panel->GetCurrentVersusLeagueItem(), previousCard);
}

TEST_F(VersusChange, UnlocksTheInputWhenTheScreenIsDeactivated) {
  EndRace(750, 850);
  const auto panel = CreatePanel();
  panel->Initialize();
  world::Play(1);
  EXPECT_TRUE(screens->IsInputLocked());
  list->SetActive(false);
  EXPECT_FALSE(screens->IsInputLocked());
  list->SetActive(true);
  panel->Initialize();
  EXPECT_EQ(Text(panel->GetCurrentVersusLeagueItem()->object, "RespectLabel"), "850");
}

// Otherwise a press could leave the screen before the card shows the new standing.
TEST_F(VersusChange, LocksTheInputDuringAChangeOfLeague) {
  const auto panel = CreatePanel();
  for (const auto& [before, after] : {std::pair(750, 850), {810, 785}}) {
    EndRace(before, after);
    panel->Initialize();
    const auto previousCard = panel->GetCurrentVersusLeagueItem();
    world::Frames(2);
    while (previousCard->IsPlayingChange()) {
      ASSERT_TRUE(screens->IsInputLocked()) << after;
      world::Frames();
    }
    EXPECT_FALSE(screens->IsInputLocked());
  }
}

TEST_F(VersusChange, LeavesTheCardsAsIfTheyWereOpenedLater) {
  const auto panel = CreatePanel();
  for (const auto& [before, after] : {std::pair(100, 200), {200, 175}, {750, 850}, {810, 785}}) {
    EndRace(before, after);
    panel->Initialize();
    world::Play(10);
    panel->ScrollToCurrentLeague();  // as the home screen does then
    world::Play(2);
    const ScreenSnapshot changed = TakeSnapshot(panel->object);
    panel->Initialize();
    world::Play(2);
    EXPECT_EQ(changed.DifferencesFrom(TakeSnapshot(panel->object)), "") << after;
  }
}

TEST_F(VersusChange, CanBeSkippedWithATouch) {
  const auto panel = CreatePanel();
  for (const auto& [before, after] : {std::pair(100, 200), {200, 175}}) {
    EndRace(before, after);
    panel->Initialize();
    world::Play(.8);
    const auto card = panel->GetCurrentVersusLeagueItem();
    ASSERT_TRUE(card->IsPlayingChange());
    UI::Header::CurrencyShower(eCurrencyType::Cash, 100, {});
    Tap({540, 300});
    EXPECT_FALSE(card->IsPlayingChange()) << after;
    EXPECT_FALSE(screens->IsInputLocked()) << after;
    EXPECT_TRUE(UI::Header::AreCoinsFlying()) << "other coins keep flying";
    world::Play(3);  // and nothing continues afterwards
    EXPECT_EQ(Text(card->object, "RespectLabel"), std::to_string(after));
    EXPECT_EQ(card->object->FindDescendant("RespectProgress")->Get<ProgressBar>()->GetValue(), float(after));
  }
}

// Relegation, then promotion to a league whose prize was claimed long ago.
TEST_F(VersusChange, TheNewLeagueShowsTheCurrentPoints) {
  const auto panel = CreatePanel();
  for (auto& [before, after, shown] : {std::tuple{6010, 5985, "5,985"}, {5985, 6085, "6,085"}}) {
    EndRace(before, after);
    panel->Initialize();
    world::Play(9);
    panel->ScrollToCurrentLeague();  // as the race tab does then
    world::Play(2);
    EXPECT_EQ(Text(panel->GetCurrentVersusLeagueItem()->object, "RespectLabel"), shown);
  }
}

// The game was closed at the finish, so the server receives the result only when the player is home again.
TEST_F(VersusChange, ACardIsUpdatedWhenTheServerSendsANewScore) {
  EndRace(100, 100);
  const auto panel = CreatePanel();
  panel->Initialize();
  for (const int score : {200, 850}) {  // 850: in the next league
    SetScore(score);
    Storage::User().OnSessionStarted();
    world::Play(2);
    const auto card = panel->GetCurrentVersusLeagueItem();
    EXPECT_EQ(Text(card->object, "RespectLabel"), std::to_string(score));
    EXPECT_TRUE(card->RaceButton()->object->IsActive()) << score;
    EXPECT_TRUE(card->RaceButton()->IsInteractable()) << score;
  }
}

// The device is rotated while a popup covers the card.
TEST_F(VersusChange, IsAnimatedEvenIfTheCardWasRefreshedMeanwhile) {
  EndRace(750, 850);
  const auto panel = CreatePanel();
  const auto coveringPopup = UI::Popups::VersusEnterPopup::ShowTournamentEnterPopup(info, {});
  panel->Initialize();
  const auto previousCard = panel->GetCurrentVersusLeagueItem();
  Screen::SetDeviceSize(1920, 1080);
  world::Play(1);
  EXPECT_EQ(panel->GetCurrentVersusLeagueItem(), previousCard);
  EXPECT_EQ(Text(previousCard->object, "RespectLabel"), "750");
  coveringPopup->ClosePopup();
  world::Play(9);
  EXPECT_EQ(info->ScoreChange(), 0);
  EXPECT_FALSE(previousCard->RaceButton()->object->IsActive()) << "the card shows a completed league";
}

TEST_F(VersusChange, EachLossIsVisible) {
  const auto panel = CreatePanel();
  for (const int before : {300, 275}) {
    EndRace(before, before - 25);
    panel->Initialize();
    const auto lostPoints = panel->GetCurrentVersusLeagueItem()->object->FindDescendant("RespectPointsLostLabel")->Get<TextLabel>();
    float maxAlpha = 0;
    for (int frame = 0; frame < 400; ++frame) {
      world::Frames();
      if (lostPoints->object->IsActive()) maxAlpha = std::max(maxAlpha, lostPoints->Alpha());
    }
    EXPECT_GT(maxAlpha, .9f) << before;
  }
}
