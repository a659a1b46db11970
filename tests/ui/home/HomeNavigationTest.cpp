// How the back key, the header's buttons and the end of a race lead to the tabs of the home screen.
#include "engine/interface/Controls.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/profile/UserProgressData.h"
#include "tests/ui/home/WholeHome.h"
#include "tests/ui/missions/TestMissions.h"
#include "ui/home/Header.h"
#include "ui/results/GameEndScreen.h"
#include "ui/store/HomeStoreModule.h"

using namespace engine;
using namespace world;

namespace {

// The tests here open the home screen, bring it to a known tab or screen, trigger the back key, a
// header button or the way out of a race, and compare SelectedTab() with the tab they expect. The
// steps below work on an open home screen, so a test has to open it before it calls them.
struct HomeNavigation : WholeHome {
  void PressBack() {
    PressEscape();
    // Gives the change of tab or the popup that the key causes time to finish before the caller
    // looks at the result.
    Play(1);
  }
  // Leaves the race tab for a screen, or stays if that is the home screen.
  void GoFromRaceTabTo(UIScreenType screen) {
    // A popup left from opening the home screen or from the previous round of a loop would
    // otherwise stay over the tab.
    UIPopupManager::CloseAllActivePopups();
    SelectTab(MainNavModules::Race);
    if (screen != UIScreenType::Home) Go(screen);
  }
  // Calls the button's handler directly, so neither its position nor something lying over it
  // matters. The name may be a path such as "Cash/PlusButton", which tells buttons of the same
  // name apart.
  static void PressInHeader(const std::string& button) {
    UI::Header::Instance()->object->FindDescendant(button)->Get<KovraButton>()->onClick();
  }
};

}  // namespace

// ---- the back key

TEST_F(HomeNavigation, TheBackKeyLeadsToTheRaceTab) {
  OpenWithoutPopups();
  // The garage and the race tab are missing from this list because the key acts differently there;
  // each has its own test below.
  for (const MainNavModules tab : {MainNavModules::Store, MainNavModules::Events, MainNavModules::Crews}) {
    SCOPED_TRACE(testing::PrintToString(tab));
    SelectTab(tab);
    // If SelectTab had no effect, the race tab would still be selected, and the comparison after
    // the key would hold for the wrong reason.
    ASSERT_EQ(SelectedTab(), tab);
    PressBack();
    EXPECT_EQ(SelectedTab(), MainNavModules::Race);
    EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Message)) << "the game asks whether to quit";
  }
}

TEST_F(HomeNavigation, TheBackKeyLeadsFromTheRaceTabOutOfTheGame) {
  OpenWithoutPopups();
  PressBack();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Message)) << "the game doesn't ask whether to quit";
}

TEST_F(HomeNavigation, TheBackKeyStaysInTheGarage) {
  OpenWithoutPopups();
  SelectTab(MainNavModules::Garage);
  PressBack();
  EXPECT_EQ(SelectedTab(), MainNavModules::Garage);
}

TEST_F(HomeNavigation, ATabCanBePressedAfterItHasSlidIn) {
  OpenWithoutPopups();
  SelectTab(MainNavModules::Crews);
  // Leaving the race tab and returning makes it slide in, which is the state to test.
  SelectTab(MainNavModules::Race);
  Press("TierButton");
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Versus_Leagues));
}

// ---- the end of a race

namespace {

struct ReturnFromRace : HomeNavigation {
  ReturnFromRace() { Open(); }
  // Takes the way home after a race without running one. The mode has to be stored before
  // GoToNextScreen(), as the tests expect the tab to depend on it.
  void Return(Row<DGameMode> raceMode) {
    GoFromRaceTabTo(UIScreenType::GameEnd);
    Storage::User().ProgressData().currentGameMode = raceMode;
    UI::GameEndScreen::GoToNextScreen();
    AwaitReturn();
  }
};

}  // namespace

TEST_F(ReturnFromRace, LeadsToTheEventOfTheRace) {
  Return(Data_Gameplay::Challenges().Daily_Distance());
  EXPECT_EQ(SelectedTab(), MainNavModules::Events);
}

TEST_F(ReturnFromRace, LeadsToTheTabWhereTheRaceWasChosenUnlessTheStoreHasANewOffer) {
  // The same race ends twice: the first return is diverted to the store by its offers, the second
  // finds nothing new there and leads back to the race tab, from which GoFromRaceTabTo had left.
  Return(Data_Gameplay::Versus().Versus_4p());
  EXPECT_EQ(SelectedTab(), MainNavModules::Store);  // the store has offers for new players
  Return(Data_Gameplay::Versus().Versus_4p());
  EXPECT_EQ(SelectedTab(), MainNavModules::Race);
}

TEST_F(ReturnFromRace, PreparesTheHomeScreenForTheNextRace) {
  UserProgressData& progress = Storage::User().ProgressData();
  // The mission, the lock and the silent music are set up on purpose, one for each expectation
  // below, which could otherwise hold without the return doing anything.
  progress.currentMission = NewMission("VersusMission_01");
  home->mainNav->SetLocked(true);  // as tutorials do
  Data_Audio::music().MusicMain()->Stop();
  Return(Data_Gameplay::Versus().Versus_4p());
  EXPECT_FALSE(progress.currentMission) << "the next race would count for the last mission";
  EXPECT_FALSE(home->mainNav->IsLocked());
  EXPECT_TRUE(Data_Audio::music().MusicMain()->IsPlaying());
}

// ---- the header's buttons

TEST_F(HomeNavigation, ThePlusButtonOfACurrencyOpensItsStoreSection) {
  Open();
  // Converts the centre of the section's divider from its own coordinates to those of the screen,
  // and checks that it lies in the store's viewport. A divider cut off at the edge still counts as
  // visible if its middle is inside.
  const auto isSectionVisible = [&](const std::string& currency) {
    const Ref<SceneObject> store = home->StoreModule()->object;
    const RectTransform& title = RectOf(*store->FindDescendant(currency + "DividerHolder"));
    return store->Get<ScrollView>(Scope::Descendants)->Viewport().Covers(title.ToScreen()(title.Rect().Center()));
  };
  // Two screens and two currencies give four rounds. Each begins at the race tab, so a store left
  // open by the previous round can't satisfy the check.
  for (const UIScreenType screen : {UIScreenType::Home, UIScreenType::GameEnd})
    for (const std::string currency : {"Cash", "Gold"}) {
      SCOPED_TRACE(currency + " on the screen " + testing::PrintToString(screen));
      GoFromRaceTabTo(screen);
      PressInHeader(currency + "/PlusButton");
      AwaitReturn();
      Play(2);  // waits until the store has scrolled
      EXPECT_EQ(SelectedTab(), MainNavModules::Store);
      EXPECT_TRUE(isSectionVisible(currency));
    }
}

TEST_F(HomeNavigation, TheCaseButtonInTheHeaderLeadsToTheCases) {
  Open();
  for (const UIScreenType screen : {UIScreenType::Home, UIScreenType::GameEnd, UIScreenType::Rewards}) {
    SCOPED_TRACE(testing::PrintToString(screen));
    UIPopupManager::CloseAllActivePopups();
    // Starts from the crews tab, because the race tab is the expected result and must not be
    // selected already.
    SelectTab(MainNavModules::Crews);
    if (screen != UIScreenType::Home) Go(screen);
    PressInHeader("RewardsButton");
    AwaitReturn();
    EXPECT_EQ(SelectedTab(), MainNavModules::Race);
  }
}
