/*
 * Checks how the interface changes between screens, using empty recording screens in place of the
 * real ones. Tests move with Go and Back, or call the screen manager directly to catch a change
 * while it is still running. They then look at the current screen, at which screens exist, and at
 * the log of history tags. Further tests cover which part of the interface takes the back key, and
 * how locks of the input add up and end.
 */
#include "game/data/sheets/ui/MessagePopup.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;
using namespace world;

REGISTER(RecordingScreen);

// Lets the tests write Home instead of UIScreenType::Home.
struct Screens : Interface {
  using enum UIScreenType;
};

// Uses no fixture, so no interface exists here and the static functions have to cope without one.
TEST(NoScreens, AreReportedAsNone) {
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::None);
  EXPECT_FALSE(UIScreenManager::Transitioning());
}

TEST_F(Screens, StartsWithTheFirstScreen) {
  EXPECT_EQ(UIScreenManager::CurrentScreen(), Startup);
  EXPECT_FALSE(UIScreenManager::Transitioning());
  EXPECT_TRUE(UIScreenManager::GetLoadingScreen());
  EXPECT_FALSE(UIScreenManager::GetScreen(Home));  // other screens are created on demand
  EXPECT_FALSE(UIScreenManager::GetLoadingScreen()->object->IsActive());
}

// ---- the history

TEST_F(Screens, TheHistoryRestoresScreensWithTheirTags) {
  Go(Home);
  // The tag is set before the screen is left. Leaving destroys the screen, so only the history can
  // hand "garage" to the new Home screen that Back creates.
  UIScreenManager::GetScreen<RecordingScreen>(Home)->tag = "garage";
  Go(Game);
  EXPECT_FALSE(UIScreenManager::GetScreen(Home));  // destroyed when left
  Back();
  EXPECT_EQ(UIScreenManager::CurrentScreen(), Home);
  // Compares only the end, since the log also contains the screens opened earlier.
  EXPECT_THAT(RecordingScreen::log, testing::EndsWith("HomeScreen(garage) "));
}

TEST_F(Screens, ThePreviousScreenIsNotAlwaysWhereTheBackKeyLeads) {
  Go(Home);
  Go(Game);
  Back();
  // The path was Startup, Home, Game and back to Home. Going back used up the entry for Home, so
  // Startup is next in the history, while Game was the screen shown last.
  EXPECT_EQ(UIScreenManager::LastScreen(), Startup);  // where the back key leads
  EXPECT_EQ(UIScreenManager::LastScreenRaw(), Game);  // where the player was before
}

TEST_F(Screens, AScreenCanBeMissingInTheHistory) {
  Go(Home);
  // The option keeps the screen that is being left, Home, out of the history, so Back skips it.
  Go(Rewards, {.recordScreenHistory = false});
  Back();
  EXPECT_EQ(UIScreenManager::CurrentScreen(), Startup);
}

TEST_F(Screens, TheHistoryKeepsTenScreens) {
  // Twelve changes leave twelve screens behind: Startup and the first eleven of the loop. Only ten
  // are kept, so the two oldest drop out.
  for (int i = 0; i < 12; ++i) Go(i % 2 ? Home : Game);
  int steps = 0;
  // The limit of 20 ends the loop even if the history never runs empty.
  for (; UIScreenManager::LastScreen() != None && steps < 20; ++steps) Back();
  EXPECT_EQ(steps, 10);
}

// ---- changing the screen

TEST_F(Screens, AForcedSwitchReplacesTheRunningOne) {
  // SwitchScreen only starts the change; no time is played before the next calls, so they all meet
  // a running one.
  UIScreenManager::SwitchScreen(Home);
  EXPECT_TRUE(UIScreenManager::Transitioning());
  UIScreenManager::SwitchScreen(Rewards);  // ignored
  EXPECT_EQ(UIScreenManager::NextScreen(), Home);
  UIScreenManager::SwitchScreen(Game, {.forceIfTransitioning = true});
  Play(.5);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), Game);
  EXPECT_TRUE(UIScreenManager::GetScreen(Game)->object->IsActive());
  // The screen that was left first has to be destroyed too, although the switch away from it was
  // replaced.
  EXPECT_FALSE(UIScreenManager::GetScreen(Startup));
}

TEST_F(Screens, AReloadCreatesTheScreenAgain) {
  Go(Home);
  const Ref<UIScreenBase> before = UIScreenManager::GetScreen(Home);
  // The tag must be a std::string: RecordingScreen looks for exactly this type, and a plain
  // literal would be logged as an empty tag.
  UIScreenManager::ReloadCurrentScreen(std::string("tab"));
  Play(.5);
  // This reference belongs to the old screen, so it shows that the reload made a new one instead
  // of reusing it.
  ASSERT_FALSE(before);
  ASSERT_TRUE(UIScreenManager::GetScreen(Home));
  EXPECT_TRUE(UIScreenManager::GetScreen(Home)->object->IsActive());
  EXPECT_THAT(RecordingScreen::log, testing::EndsWith("HomeScreen(tab) "));
}

TEST_F(Screens, AReloadOpensTheSameScreenIfScreensAreKept) {
  Go(Home);
  // From here on, closed screens are kept, so the reload has to activate the same object again.
  screens->SetDestroyOnClosed(false);
  const Ref<UIScreenBase> kept = UIScreenManager::GetScreen(Home);
  UIScreenManager::ReloadCurrentScreen({});
  Play(.5);
  ASSERT_TRUE(kept);
  EXPECT_TRUE(kept->object->IsActive());
}

TEST_F(Screens, ADestroyedScreenCanBeOpenedAgain) {
  UIScreenManager::SwitchScreenInstant(Game);
  Play(.5);
  UIScreenManager::DestroyScreen(Game);
  Frames();
  UIScreenManager::SwitchScreenInstant(Game);
  Play(.5);
  ASSERT_TRUE(UIScreenManager::GetScreen(Game));
  EXPECT_TRUE(UIScreenManager::GetScreen(Game)->object->IsActive());
  // Opening Game twice in a row must not put Game into the history as its own predecessor.
  EXPECT_NE(UIScreenManager::LastScreen(), Game) << "the back key leads to the same screen";
}

// ---- the back key

TEST_F(Screens, TheBackKeyIsIgnoredWhileTheInputIsLocked) {
  Go(Home);
  UIScreenManager::LockUIInput(true);
  PressEscape();
  // The lock is released before time passes, so a key press that was merely postponed would show
  // up as a change of the screen.
  UIScreenManager::LockUIInput(false);
  Play(.5);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), Home);
}

TEST_F(Screens, TheBackKeyIsIgnoredWhileTheSpinnerIsVisible) {
  Go(Home);
  UI::Spinner::ShowInstantly();
  PressEscape();
  UI::Spinner::Hide();
  // With the spinner hidden again, these two seconds would reveal a key press that was only
  // delayed.
  Play(2);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), Home);
}

TEST_F(Screens, TheBackKeyClosesAPopupBeforeItLeavesTheScreen) {
  Go(Home);
  const auto question = UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_QuitRace(), {});
  Play(1);
  // The open question takes this key press and the screen stays. Only the second press, with no
  // popup left, leads back to Startup.
  PressEscape();
  Play(1);
  EXPECT_FALSE(question);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), Home);
  PressEscape();
  Play(.5);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), Startup);
}

// Whereas the back key leads from Home to Startup, it has no effect on the GameEnd screen.
TEST_F(Screens, TheBackKeyDoesNotReturnToAFinishedRace) {
  Go(GameEnd);
  PressEscape();
  Play(.5);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), GameEnd);
}

// ---- locks of the input

TEST_F(Screens, InputStaysLockedUntilAllLocksAreReleased) {
  UIScreenManager::LockUIInput(true);
  {
    // Adds a second lock to the one above. The release inside the block removes only one of them,
    // and the end of the block releases the last.
    const UIInputLockScope lock(true);
    UIScreenManager::LockUIInput(false);
    EXPECT_TRUE(screens->IsInputLocked());
    // Checks the component itself: the dispatcher of touches is switched off as long as a lock
    // remains.
    EXPECT_FALSE(root->Get<PointerDispatcher>(Scope::Descendants, Inactive::Include)->IsEnabled()) << "touches aren't blocked";
  }
  EXPECT_FALSE(screens->IsInputLocked());
}

TEST_F(Screens, ATimedLockEndsByItself) {
  screens->OverrideInputLock(.5f);
  // The lock lasts .5 s, so it still holds after .3 s and has ended after .6 s.
  Play(.3);
  EXPECT_TRUE(screens->IsInputLocked());
  Play(.3);
  EXPECT_FALSE(screens->IsInputLocked());
}

TEST_F(Screens, ALockEndsWithTheScreenThatHasSetIt) {
  // Set on the Startup screen and never released by the test. Leaving that screen has to clear it,
  // or the next screen couldn't be used.
  UIScreenManager::LockUIInput(true);
  Go(Home);
  EXPECT_FALSE(screens->IsInputLocked());
}
