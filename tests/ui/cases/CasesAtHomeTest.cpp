// Cases that the player has just won, on the home screen: they fly to their slots.
#include "game/boot/Main.h"
#include "game/profile/UserTutorialData.h"
#include "tests/UnsentResults.h"
#include "tests/ui/cases/CaseOwner.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "ui/cases/SlotCaseModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/HomeScreenUserUpdater.h"

using namespace engine;
using namespace world;

namespace {

// The real home screen, with a player who has completed the tutorials.
struct CasesAtHome : CaseOwner {
  CasesAtHome() {
    UseRealTemplate("screens/HomeScreen");
    SignIn();
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  }
  static Ref<HomeScreen> OpenHome() {
    Go(UIScreenType::Home);
    return UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  }
};

TEST_F(CasesAtHome, ArriveFasterWhenThePlayerPressesTheBackKey) {
  Win(Data_Common::SlotCases().Epic());
  const Ref<HomeScreen> home = OpenHome();
  const Ref<SlotCaseModule> module = home->object->Get<SlotCaseModule>(Scope::Descendants, Inactive::Include);
  ASSERT_TRUE(Await([&] {
    UIPopupManager::CloseAllActivePopups();  // new cases wait for popups
    return module->IsVisible();
  }));
  EXPECT_TRUE(home->object->FindDescendant("CaseImage")->Get<RawImage>()->GetTexture())
      << "the image is white, since it has no texture";

  home->HandleBackButton();
  ASSERT_TRUE(Await([&] { return Cases().IsSlotFilled(0); }));
  Play(.9);
  EXPECT_FALSE(module->IsVisible());
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "the back key also asks whether to quit";
}

TEST_F(CasesAtHome, AreShownOnTheRaceTabEvenIfTheyArriveInTheStore) {
  const Ref<HomeScreen> home = OpenHome();
  home->SelectTab(MainNavModules::Store);
  Play(2);
  UIPopupManager::CloseAllActivePopups();  // new cases wait for popups
  Win(Data_Common::SlotCases().Epic());
  Cases().OnSlotCasesWon();
  ASSERT_TRUE(Await([] { return Cases().IsSlotFilled(0); }));
  EXPECT_EQ(home->mainNav->GetSelectedModule(), MainNavModules::Race) << "the case flies to a slot on another tab";
}

// The game was closed while it asked the player about the case.
TEST_F(CasesAtHome, LeadBackToTheQuestionAboutACaseWithoutASlot) {
  FillSlots();
  Win(Data_Common::SlotCases().Epic());
  UIScreenManager::SwitchScreen(UIScreenType::Home);
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_TRUE(Cases().GetCaseWithoutSlot());
}

TEST_F(CasesAtHome, WithoutASlotLeadBackToTheTabWhereTheyArrived) {
  FillSlots();
  const Ref<HomeScreen> home = OpenHome();
  home->SelectTab(MainNavModules::Events);
  Play(2);
  Win(Data_Common::SlotCases().Epic());
  Cases().OnSlotCasesWon();
  ASSERT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  ASSERT_EQ(UIScreenManager::LastScreen(), UIScreenType::Home);
  EXPECT_EQ(std::any_cast<HomeHistoryTag>(UIScreenManager::LastScreenHistory()).index, MainNavModules::Events);
}

// The game was closed before the race had requested its case.
TEST_F(CaseOwner, TheHomeScreenWaitsForTheCaseOfAnUnsettledRace) {
  SignIn();
  Value race = UnsentResults("r1");
  race.Set("step", 1);  // the end of the race was reported, but its case wasn't requested
  race.Set("versus", "Versus_4p");
  race.Set("place", 1);
  StoreUnsentResults(race);
  Make<Main>();
  const Ref<RunningRoutine> update = screens->StartRoutine(HomeScreenUserUpdater::UpdateUserData());
  EXPECT_TRUE(Await([&] { return !update; }));
  EXPECT_TRUE(Cases().AreAnySlotCasesPending());
}

}  // namespace
