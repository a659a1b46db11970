// The steps after the results of a race: rewards, a retry or the next screen. See AdvertsAfterResultsTest.cpp for adverts.
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "tests/ui/results/ResultsScreen.h"
#include "toolkit/framework/Fader.h"

using namespace engine;

namespace {

// ---- rewards

struct RewardsAfterResults : ResultsScreen {
  RewardsAfterResults() {
    SkipTutorials();
    ChooseVersus();
  }
  static void ReachNewLevel() {
    constexpr int enoughPoints = 10000;
    Storage::User().SetBonusUpgradePoints(enoughPoints);
    Storage::User().CalculateUserLevel();
  }
  void WinAndContinue() {
    ShowResults({.isWon = true});
    ScreenObject()->Get<UI::GameEndScreen>()->HandleNextButton();
  }
};

TEST_F(RewardsAfterResults, AreSkippedIfThereAreNone) {
  Storage::User().CalculateUserLevel();  // without any upgrades
  WinAndContinue();
  EXPECT_FALSE(UI::Fader::IsFaderOnScreen());
  world::Play(2);
  EXPECT_NE(UIScreenManager::CurrentScreen(), UIScreenType::Rewards);
}

TEST_F(RewardsAfterResults, ShowANewLevel) {
  ReachNewLevel();
  WinAndContinue();
  EXPECT_TRUE(UI::Fader::IsFaderOnScreen()) << "the loading screen doesn't cover this transition";
  world::Play(2);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Rewards);
}

TEST_F(RewardsAfterResults, AreCoveredAlsoIfAnAdvertWasPossible) {
  EarnNothing();  // otherwise an offer to triple the cash would come first
  AllowAdverts();
  ReachNewLevel();
  WinAndContinue();
  ASSERT_TRUE(UIScreenManager::Transitioning());
  EXPECT_TRUE(UI::Fader::HidesAll());
  world::Frames(2);
  EXPECT_TRUE(UI::Fader::HidesAll() || !UIScreenManager::Transitioning()) << "the transition becomes visible";
}

// ---- retry

TEST_F(ResultsScreen, RetryOpensTheCarSelectionWithTheLentCar) {
  SkipTutorials();
  race->carOverrideUpgrade = 9;
  ShowResults({.place = 5});
  Press({"ButtonRetry"});
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car));
  const Row<DCar> lentCar = Data_Cars::car().mini();  // see ChooseRace
  const int performanceIndex = DUpgradeData::GetUpgradeData(lentCar)->CalculatePI(race->carOverrideUpgrade);
  EXPECT_EQ(TextOf(popups->CurrentPopup()->object, "ValueText"), std::to_string(performanceIndex))
      << "the lent car is shown without its upgrades";
}

TEST_F(ResultsScreen, AVersusRematchStartsWithTheCarSelection) {
  SkipTutorials();
  const auto versus = ChooseVersus();
  versus->SetInitialVersusRace();
  ShowResults({.place = 4, .racers = 4});
  // The rematch may use the same race. Removes the race's lent car: versus races have none, and the player couldn't choose a car.
  Data_Gameplay::VersusRaces().Item(0)->carOverride.clear();
  Press({"ButtonRetry"});
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_CarsGrid));
}

}  // namespace
