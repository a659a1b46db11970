// The result of a versus race is animated once. Then the race tab shows the player's current league, and the input is unlocked.
#include "game/profile/UserData.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/versus/VersusPlayer.h"
#include "toolkit/widgets/ProgressBar.h"
#include "ui/home/Header.h"
#include "ui/versus/VersusLeaguesPopup.h"

using namespace engine;

namespace {

// The player's points before and after a race. The second league requires 800 points.
struct Points {
  int before, after;
};
constexpr Points win{100, 200}, loss{200, 175}, promotion{750, 850}, relegation{810, 785};
constexpr double wholeChange = 10;  // s; longer than any animation of a change

struct VersusChange : VersusPlayer {
  void EndRace(Points points) { VersusPlayer::EndRace(points.before, points.after); }
};

TEST_F(VersusChange, IsAnimatedOnTheCardOfThePreviousLeague) {
  EndRace(promotion);
  const auto panel = CreatePanel();
  panel->Initialize();
  const auto previousCard = panel->GetCurrentVersusLeagueItem();
  EXPECT_TRUE(previousCard->IsPlayingChange());
  panel->ScrollToCurrentLeagueWithInt();  // as the race tab does when it opens
  EXPECT_EQ(panel->GetCurrentVersusLeagueItem(), previousCard);
}

TEST_F(VersusChange, UnlocksTheInputWhenTheScreenIsDeactivated) {
  EndRace(promotion);
  const auto panel = CreatePanel();
  panel->Initialize();
  world::Play(1);
  EXPECT_TRUE(screens->IsInputLocked());
  list->SetActive(false);
  EXPECT_FALSE(screens->IsInputLocked());
  list->SetActive(true);
  panel->Initialize();
  EXPECT_EQ(TextOf(panel->GetCurrentVersusLeagueItem()->object, "RespectLabel"), "850");
}

// Without the lock, a press could leave the screen before the card shows the new standing.
TEST_F(VersusChange, LocksTheInputDuringAChangeOfLeague) {
  const auto panel = CreatePanel();
  for (const Points points : {promotion, relegation}) {
    EndRace(points);
    panel->Initialize();
    const auto previousCard = panel->GetCurrentVersusLeagueItem();
    world::Frames(2);
    while (previousCard->IsPlayingChange()) {
      ASSERT_TRUE(screens->IsInputLocked()) << points.after;
      world::Frames();
    }
    EXPECT_FALSE(screens->IsInputLocked());
  }
}

TEST_F(VersusChange, LeavesTheCardsAsIfTheyWereOpenedLater) {
  const auto panel = CreatePanel();
  for (const Points points : {win, loss, promotion, relegation}) {
    EndRace(points);
    panel->Initialize();
    world::Play(wholeChange);
    panel->ScrollToCurrentLeague();  // the home screen also does this after the change
    world::Play(2);
    const ScreenSnapshot changed = TakeSnapshot(panel->object);
    panel->Initialize();
    world::Play(2);
    EXPECT_EQ(changed.DifferencesFrom(TakeSnapshot(panel->object)), "") << points.after;
  }
}

TEST_F(VersusChange, CanBeSkippedWithATouch) {
  const auto panel = CreatePanel();
  for (const Points points : {win, loss}) {
    EndRace(points);
    panel->Initialize();
    world::Play(.8);
    const auto card = panel->GetCurrentVersusLeagueItem();
    ASSERT_TRUE(card->IsPlayingChange());
    UI::Header::CurrencyShower(eCurrencyType::Cash, 100, {});  // coins of another animation, which the touch mustn't stop
    Tap({540, 300});
    EXPECT_FALSE(card->IsPlayingChange()) << points.after;
    EXPECT_FALSE(screens->IsInputLocked()) << points.after;
    EXPECT_TRUE(UI::Header::AreCoinsFlying()) << "other coins stop, too";
    world::Play(3);  // nothing may continue after the touch
    EXPECT_EQ(TextOf(card->object, "RespectLabel"), std::to_string(points.after));
    EXPECT_EQ(card->object->FindDescendant("RespectProgress")->Get<ProgressBar>()->GetValue(), float(points.after));
  }
}

// Relegation, then promotion to a league whose prize was claimed long ago. The league begins at 6000 points.
TEST_F(VersusChange, TheNewLeagueShowsTheCurrentPoints) {
  const auto panel = CreatePanel();
  for (auto& [before, after, shown] : {std::tuple{6010, 5985, "5,985"}, {5985, 6085, "6,085"}}) {
    EndRace({before, after});
    panel->Initialize();
    world::Play(wholeChange);
    panel->ScrollToCurrentLeague();  // the race tab also does this after the change
    world::Play(2);
    EXPECT_EQ(TextOf(panel->GetCurrentVersusLeagueItem()->object, "RespectLabel"), shown);
  }
}

// The game was closed at the finish, so the server receives the result only when the player is home again.
TEST_F(VersusChange, ACardIsUpdatedWhenTheServerSendsANewScore) {
  EndRace({100, 100});
  const auto panel = CreatePanel();
  panel->Initialize();
  for (const int score : {200, 850}) {  // 850: in the next league
    SetScore(score);
    Storage::User().OnSessionStarted();
    world::Play(2);
    const auto card = panel->GetCurrentVersusLeagueItem();
    EXPECT_EQ(TextOf(card->object, "RespectLabel"), std::to_string(score));
    EXPECT_TRUE(card->RaceButton()->object->IsActive()) << score;
    EXPECT_TRUE(card->RaceButton()->IsInteractable()) << score;
  }
}

// The device is rotated while a popup covers the card.
TEST_F(VersusChange, IsAnimatedEvenIfTheCardWasRefreshedMeanwhile) {
  EndRace(promotion);
  const auto panel = CreatePanel();
  const auto coveringPopup = UI::Popups::VersusLeaguesPopup::Open(versus, info);
  panel->Initialize();
  const auto previousCard = panel->GetCurrentVersusLeagueItem();
  Screen::SetDeviceSize(1920, 1080);
  world::Play(1);
  EXPECT_EQ(panel->GetCurrentVersusLeagueItem(), previousCard);
  EXPECT_EQ(TextOf(previousCard->object, "RespectLabel"), "750");
  coveringPopup->ClosePopup();
  world::Play(wholeChange);
  EXPECT_EQ(info->ScoreChange(), 0);
  EXPECT_FALSE(previousCard->RaceButton()->object->IsActive()) << "a completed league can be raced in";
}

TEST_F(VersusChange, EachLossIsVisible) {
  const auto panel = CreatePanel();
  for (const int before : {300, 275}) {
    EndRace({before, before - 25});
    panel->Initialize();
    const auto lostPoints = panel->GetCurrentVersusLeagueItem()->object->FindDescendant("RespectPointsLostLabel")->Get<TextLabel>();
    float maxAlpha = 0;
    for (int frame = 0; frame < 400; ++frame) {  // 8 s
      world::Frames();
      if (lostPoints->object->IsActive()) maxAlpha = std::max(maxAlpha, lostPoints->Alpha());
    }
    EXPECT_GT(maxAlpha, .9f) << before;
  }
}

}  // namespace
