// The result of a versus race is animated once, on the card of the league in which the player has raced. Then the race tab shows
// the player's current league.
#include "game/profile/UserData.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/home/WholeHome.h"
#include "tests/ui/versus/VersusPlayer.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/home/Header.h"
#include "ui/versus/VersusLeaguesPopup.h"

using namespace engine;

namespace {

// The player's points before and after a race.
struct Points {
  int before;
  int after;
};
constexpr Points win{.before = 100, .after = 200};
constexpr Points loss{.before = 200, .after = 175};
constexpr Points promotion{.before = 750, .after = 850};  // the second league requires 800 points
constexpr Points relegation{.before = 810, .after = 785};

struct VersusChange : VersusPlayer {
  static constexpr double wholeChange = 10;  // s; longer than any animation of a change
  const Ref<UI::Home::RaceListVersusPanel> panel = CreatePanel();

  // Ends a race and opens the race tab, where the animation begins.
  void ShowResult(Points points) {
    EndRace(points.before, points.after);
    panel->Initialize();
  }
  Ref<UI::Home::RaceListVersusLeagueItem> CardInView() const { return panel->GetCurrentVersusLeagueItem(); }
  std::string ShownPoints() const { return TextOf(CardInView()->object, "RespectLabel"); }
  float BarValue() const { return CardInView()->object->FindDescendant("RespectProgress")->Get<ProgressBar>()->GetValue(); }
};

TEST_F(VersusChange, IsAnimatedOnTheCardOfThePreviousLeague) {
  ShowResult(promotion);
  const auto previousCard = CardInView();
  EXPECT_TRUE(previousCard->IsPlayingChange());
  panel->ScrollToCurrentLeagueWithInt();  // as the race tab does when it opens
  EXPECT_EQ(CardInView(), previousCard);
}

TEST_F(VersusChange, LeavesTheCardsAsIfTheyWereOpenedLater) {
  for (const Points points : {win, loss, promotion, relegation}) {
    ShowResult(points);
    world::Play(wholeChange);
    panel->ScrollToCurrentLeague();  // the home screen also does this after the change
    world::Play(2);
    const ScreenSnapshot afterChange = TakeSnapshot(panel->object);
    panel->Initialize();
    world::Play(2);
    EXPECT_EQ(afterChange.DifferencesFrom(TakeSnapshot(panel->object)), "") << points.after;
  }
}

TEST_F(VersusChange, EachLossIsVisible) {
  for (const Points points : {Points{300, 275}, Points{275, 250}}) {
    ShowResult(points);
    const auto lostPoints = CardInView()->object->FindDescendant("RespectPointsLostLabel")->Get<TextLabel>();
    const auto isVisible = [&] { return lostPoints->object->IsActive() && lostPoints->Alpha() > .9f; };
    EXPECT_TRUE(world::Await(isVisible, /*seconds=*/5)) << points.before;
    world::Play(wholeChange);
  }
}

// The player is relegated from a league that begins at 6000 points, then promoted to it again.
TEST_F(VersusChange, EndsWithTheCurrentPoints) {
  for (const Points points : {Points{6010, 5985}, Points{5985, 6085}}) {
    ShowResult(points);
    world::Play(wholeChange);
    panel->ScrollToCurrentLeague();  // the home screen also does this after the change
    world::Play(2);
    EXPECT_EQ(ShownPoints(), StringHelpers::FormatValueCommas(points.after));
  }
}

// ---- input

// Without the lock, a press could leave the screen before the card shows the new standing.
TEST_F(VersusChange, LocksTheInputDuringAChangeOfLeague) {
  for (const Points points : {promotion, relegation}) {
    ShowResult(points);
    const auto previousCard = CardInView();
    world::Frames(2);  // the animation begins
    while (previousCard->IsPlayingChange()) {
      ASSERT_TRUE(screens->IsInputLocked()) << points.after;
      world::Frames();
    }
    EXPECT_FALSE(screens->IsInputLocked());
  }
}

TEST_F(VersusChange, CanBeSkippedWithATouch) {
  for (const Points points : {win, loss}) {
    SCOPED_TRACE(points.after);
    ShowResult(points);
    world::Play(.8);
    ASSERT_TRUE(CardInView()->IsPlayingChange());
    Tap({540, 300});
    EXPECT_FALSE(CardInView()->IsPlayingChange());
    EXPECT_FALSE(screens->IsInputLocked());
    world::Play(3);  // nothing may continue after the touch
    EXPECT_EQ(ShownPoints(), std::to_string(points.after));
    EXPECT_EQ(BarValue(), float(points.after));
  }
}

TEST_F(VersusChange, SkippingItDoesNotStopOtherCoins) {
  for (const Points points : {win, loss}) {
    ShowResult(points);
    world::Play(.8);
    UI::Header::CurrencyShower(eCurrencyType::Cash, 100, {});
    Tap({540, 300});
    EXPECT_TRUE(UI::Header::AreCoinsFlying()) << points.after;
    world::Play(3);  // until the coins have landed
  }
}

// ---- interruptions

TEST_F(VersusChange, ClosingTheTabUnlocksTheInput) {
  ShowResult(promotion);
  world::Play(1);
  EXPECT_TRUE(screens->IsInputLocked());
  list->SetActive(false);
  EXPECT_FALSE(screens->IsInputLocked());
  list->SetActive(true);
  panel->Initialize();
  EXPECT_EQ(ShownPoints(), std::to_string(promotion.after));
}

// As soon as the bar shows the new points, the card locks the input for the change of league, but only if the tab is still open.
TEST_F(VersusChange, TheInputStaysUnlockedOnceTheTabIsClosed) {
  ShowResult(relegation);
  ASSERT_TRUE(world::Await([&] { return BarValue() < float(relegation.before); })) << "the bar doesn't drain";
  list->SetActive(false);
  for (int frame = 0; frame < 100; ++frame) {
    world::Frames();
    ASSERT_FALSE(screens->IsInputLocked()) << "the animation continues";
  }
}

// The device is rotated while a popup covers the card.
TEST_F(VersusChange, IsAnimatedEvenIfTheCardWasRefreshedMeanwhile) {
  EndRace(promotion.before, promotion.after);
  const auto coveringPopup = UI::Popups::VersusLeaguesPopup::Open(versus, info);
  panel->Initialize();
  const auto previousCard = CardInView();
  SetPortrait(false);
  world::Play(1);
  EXPECT_EQ(CardInView(), previousCard);
  EXPECT_EQ(ShownPoints(), std::to_string(promotion.before));
  coveringPopup->ClosePopup();
  world::Play(wholeChange);
  EXPECT_EQ(info->ScoreChange(), 0);
  EXPECT_FALSE(previousCard->RaceButton()->object->IsActive()) << "a completed league can be raced in";
}

// The card of the previous league has no race button, so the race tab has to scroll to the new league.
TEST_F(WholeHome, ARotationDuringAPromotionLeadsToTheNewLeague) {
  OpenWithoutPopups();
  const auto panel = home->object->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants);
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const Shared<VersusInfo> info = versus->GetInfo();
  const int change = promotion.after - promotion.before;
  info->ParseServerData(Value::Map{{"league", versus->leagues[0]->id}, {"score", promotion.before}});
  info->UpdateRaceEndVersusData(Value::Map{{"league", versus->leagues[1]->id}, {"score", promotion.after}, {"change", change}});
  panel->Initialize();
  ASSERT_TRUE(world::Await([&] { return !info->ScoreChange(); })) << "the animation doesn't begin";
  RotateTo(portraitScreen);
  world::Play(2);
  EXPECT_TRUE(panel->GetCurrentVersusLeagueItem()->RaceButton()->object->IsActive());
  EXPECT_FALSE(screens->IsInputLocked());
}

// If the game was closed at the end of a race, the server receives the result only after the race tab has opened.
TEST_F(VersusChange, ALateResultUpdatesTheCard) {
  SetScore(100);
  panel->Initialize();
  for (const int score : {200, 850}) {  // in the first and in the second league
    SCOPED_TRACE(score);
    SetScore(score);
    Storage::User().OnSessionStarted();
    world::Play(2);
    EXPECT_EQ(ShownPoints(), std::to_string(score));
    EXPECT_TRUE(CardInView()->RaceButton()->object->IsActive());
    EXPECT_TRUE(CardInView()->RaceButton()->IsInteractable());
  }
}

}  // namespace
