#include "game/data/sheets/ui/MessagePopup.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"

using namespace engine;
using namespace world;
using T = UIScreenType;

REGISTER(NotingScreen);  // see Interface.h

struct Screens : Interface {};

TEST(NoScreens, AreReportedAsNone) {
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::None);
  EXPECT_FALSE(UIScreenManager::Transitioning());
}

TEST_F(Screens, StartsWithTheFirstScreen) {
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Startup);
  EXPECT_FALSE(UIScreenManager::Transitioning());
  EXPECT_TRUE(UIScreenManager::GetLoadingScreen());
  EXPECT_FALSE(UIScreenManager::GetScreen(T::Home));  // other screens are created on demand
  EXPECT_FALSE(UIScreenManager::GetLoadingScreen()->object->IsActive());
}

TEST_F(Screens, TheHistoryRestoresScreensWithTheirTags) {
  Go(T::Home);
  UIScreenManager::GetScreen<NotingScreen>(T::Home)->tag = "garage";
  Go(T::Game);
  EXPECT_FALSE(UIScreenManager::GetScreen(T::Home));  // destroyed when left
  NotingScreen::log.clear();
  Back();
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Home);
  EXPECT_THAT(NotingScreen::log, testing::EndsWith("HomeScreen(garage) "));
  EXPECT_EQ(UIScreenManager::LastScreen(), T::Startup);  // where the back key leads
  EXPECT_EQ(UIScreenManager::LastScreenRaw(), T::Game);  // where the player was before
  Go(T::Rewards, {.recordScreenHistory = false});
  EXPECT_EQ(UIScreenManager::LastScreen(), T::Startup);
  Back();
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Startup);
}

TEST_F(Screens, TheHistoryKeepsTenScreens) {
  for (int i = 0; i < 12; ++i) Go(i % 2 ? T::Home : T::Game);
  int steps = 0;
  while (UIScreenManager::LastScreen() != T::None && steps < 20) {
    Back();
    ++steps;
  }
  EXPECT_EQ(steps, 10);
}

TEST_F(Screens, AForcedSwitchReplacesTheRunningOne) {
  UIScreenManager::SwitchScreen(T::Home);
  EXPECT_TRUE(UIScreenManager::Transitioning());
  UIScreenManager::SwitchScreen(T::Rewards);  // ignored
  EXPECT_EQ(UIScreenManager::NextScreen(), T::Home);
  UIScreenManager::SwitchScreen(T::Game, {.forceIfTransitioning = true});
  Play(.5);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Game);
  EXPECT_TRUE(UIScreenManager::GetScreen(T::Game)->object->IsActive());
  EXPECT_FALSE(UIScreenManager::GetScreen(T::Startup));
}

TEST_F(Screens, AReloadCreatesTheScreenAgain) {
  Go(T::Home);
  const Ref<UIScreenBase> before = UIScreenManager::GetScreen(T::Home);
  UIScreenManager::ReloadCurrentScreen(std::string("tab"));
  Play(.5);
  ASSERT_FALSE(before);
  ASSERT_TRUE(UIScreenManager::GetScreen(T::Home));
  EXPECT_TRUE(UIScreenManager::GetScreen(T::Home)->object->IsActive());
  EXPECT_THAT(NotingScreen::log, testing::EndsWith("HomeScreen(tab) "));
}

TEST_F(Screens, AReloadOpensTheSameScreenIfScreensAreKept) {
  Go(T::Home);
  screens->SetDestroyOnClosed(false);
  const Ref<UIScreenBase> kept = UIScreenManager::GetScreen(T::Home);
  UIScreenManager::ReloadCurrentScreen({});
  Play(.5);
  ASSERT_TRUE(kept);
  EXPECT_TRUE(kept->object->IsActive());
}

TEST_F(Screens, ADestroyedScreenCanBeOpenedAgain) {
  UIScreenManager::SwitchScreenInstant(T::Game);
  Play(.5);
  UIScreenManager::DestroyScreen(T::Game);
  Frames();
  UIScreenManager::SwitchScreenInstant(T::Game);
  Play(.5);
  ASSERT_TRUE(UIScreenManager::GetScreen(T::Game));
  EXPECT_TRUE(UIScreenManager::GetScreen(T::Game)->object->IsActive());
  EXPECT_NE(UIScreenManager::LastScreen(), T::Game);  // the history leads to another screen
}

TEST_F(Screens, TheBackKeyIsIgnoredWhileTheInputIsLockedOrTheSpinnerIsVisible) {
  Go(T::Home);
  UIScreenManager::LockUIInput(true);
  PressEscape();
  UIScreenManager::LockUIInput(false);
  UI::Spinner::ShowInstantly();
  PressEscape();
  UI::Spinner::Hide();
  Play(2);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Home);
}

TEST_F(Screens, TheBackKeyClosesAPopupBeforeItLeavesTheScreen) {
  Go(T::Home);
  const auto question = UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_QuitRace(), {});
  Play(1);
  PressEscape();
  Play(1);
  EXPECT_FALSE(question);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Home);
  PressEscape();
  Play(.5);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Startup);
}

TEST_F(Screens, TheBackKeyDoesNotReturnToAFinishedRace) {
  Go(T::GameEnd);
  PressEscape();
  Play(.5);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::GameEnd);
}

TEST_F(Screens, InputLocksAreReleased) {
  UIScreenManager::LockUIInput(true);
  {  // overlapping locks
    UIInputLockScope lock(true);
    UIScreenManager::LockUIInput(false);
    EXPECT_TRUE(screens->IsInputLocked());
    EXPECT_FALSE(root->Get<PointerDispatcher>(Scope::Descendants, Inactive::Include)->IsEnabled()) << "touches aren't blocked";
  }
  EXPECT_FALSE(screens->IsInputLocked());
  screens->OverrideInputLock(.5f);
  Play(.3);
  EXPECT_TRUE(screens->IsInputLocked());
  Play(.3);
  EXPECT_FALSE(screens->IsInputLocked());
  UIScreenManager::LockUIInput(true);
  Go(T::Home);
  EXPECT_FALSE(screens->IsInputLocked()) << "the lock outlasts the screen that has set it";
}
