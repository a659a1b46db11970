// The whole game: after a rotation of the device or a resize of the window, everything looks as if opened in that size.
#include "game/boot/Splash.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
#include "ui/home/Header.h"
#include "ui/home/HomeScreen.h"

using namespace engine;

namespace {

constexpr Vector2 almostSquare{1080, 1200};  // pixels

struct Resizing : testing::Test {
  Resizing() {
    ResizeScreen(portraitScreen);
    StartGame();
    AwaitSuccess([](auto answer) { Storage::User().LoginGuest(answer, {.age = 30, .didConsentToGDPR = true}); });
    Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
    UIScreenManager::SwitchScreen(UIScreenType::Home, {.forceIfTransitioning = true});
    world::Play(5);
    Press("BtnNext");  // accepts the suggested name
    home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  }
  static void StartGame() {
    Storage::User().TutorialData().AknowledgeLandscape();  // otherwise the start waits until a notice about landscape is confirmed
    Scenes::Load("Splash");
    EXPECT_TRUE(world::Await([] {
      const bool isScreenOpen = UIScreenManager::CurrentScreen() != UIScreenType::None && !UIScreenManager::Transitioning();
      return isScreenOpen && !Splash::IsInstantiated();
    }));
  }
  static void Press(const std::string& name) { TapObject(name, /*seconds=*/4); }  // waits until nothing moves any more
  static void ResizeAndWait(Vector2 size) {
    ResizeScreen(size);
    world::Play(2);
  }

  world::CapturedLog logged;
  Ref<HomeScreen> home;
};

struct Views {
  ScreenSnapshot opened;   // in the size in which the screen was opened
  ScreenSnapshot resized;  // after the change to another size
};

// buttons: pressed one after another to open the screen
Views OpenAndResize(const std::vector<std::string>& buttons, Vector2 size, Vector2 newSize) {
  Views views;
  Resizing::ResizeAndWait(size);
  for (auto& button : buttons) Resizing::Press(button);
  views.opened = TakeSnapshot();
  Resizing::ResizeAndWait(newSize);
  views.resized = TakeSnapshot();
  UIPopupManager::CloseAllActivePopups();
  world::Play(1);
  return views;
}

}  // namespace

TEST_F(Resizing, ScreensLookAsIfOpenedInTheirNewSize) {
  const std::vector<std::string> paths[] = {
      {"Race"},
      {"Garage"},
      {"Store"},
      {"Events"},
      {"Race", "NewsButton", "Item(Clone)"},
      {"Race", "SettingsButton"},
      {"Race", "TierButton"},
      {"Race", "LeaderboardButton"},
      {"Race", "RaceButton"},
  };
  for (auto& path : paths) {
    SCOPED_TRACE(path.back());
    const Views fromPortrait = OpenAndResize(path, portraitScreen, landscapeScreen);
    const Views fromLandscape = OpenAndResize(path, landscapeScreen, almostSquare);
    const Views fromAlmostSquare = OpenAndResize(path, almostSquare, portraitScreen);
    EXPECT_EQ(fromPortrait.opened.DifferencesFrom(fromAlmostSquare.resized), "") << "in portrait";
    EXPECT_EQ(fromLandscape.opened.DifferencesFrom(fromPortrait.resized), "") << "in landscape";
    EXPECT_EQ(fromAlmostSquare.opened.DifferencesFrom(fromLandscape.resized), "") << "in a window that is almost square";
  }
}

TEST_F(Resizing, HiddenTabsAdaptToTheNewSizeToo) {
  for (const char* tab : {"Race", "Garage", "Store"}) {
    ResizeScreen(portraitScreen);
    Press(tab);
    Press("Crews");
    ResizeAndWait(landscapeScreen);
    Press(tab);
    const ScreenSnapshot rotatedWhileHidden = TakeSnapshot();

    ResizeScreen(portraitScreen);
    Press(tab);
    ResizeAndWait(landscapeScreen);
    const ScreenSnapshot rotatedWhileVisible = TakeSnapshot();
    EXPECT_EQ(rotatedWhileVisible.DifferencesFrom(rotatedWhileHidden), "") << tab;
  }
}

TEST_F(Resizing, TheNavigationBarAdaptsWhileMatchmakingHidesIt) {
  home->SetBottomNavbarVisible(false);
  ResizeAndWait(landscapeScreen);
  home->SetBottomNavbarVisible(true);
  world::Play(1);
  EXPECT_TRUE(home->mainNav->object->FindDescendant("Landscape")->IsActive());
  EXPECT_FALSE(home->mainNav->object->FindDescendant("Portrait")->IsSwitchedOn());
}

// In landscape, the events tab shows only a part of the header.
TEST_F(Resizing, TheHeaderIsCompleteAfterARotationDuringATabChange) {
  home->SelectTab(MainNavModules::Events);
  world::Play(1);
  home->SelectTab(MainNavModules::Race);
  world::Frames(3);  // the tabs are still sliding
  ResizeAndWait(landscapeScreen);
  EXPECT_TRUE(UI::Header::Instance()->object->FindDescendant("Power")->IsSwitchedOn());
}

TEST_F(Resizing, AMessageLooksAsIfOpenedInItsNewSize) {
  const auto openAndRotate = [](Vector2 size) {  // returns the message's look in landscape
    ResizeAndWait(size);
    UIPopupManager::Open(UIPopupType::CaseSlotsFull, {}, {});
    world::Play(1);
    ResizeAndWait(landscapeScreen);
    const ScreenSnapshot snapshot = TakeSnapshot();
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
    return snapshot;
  };
  const ScreenSnapshot opened = openAndRotate(landscapeScreen);
  const ScreenSnapshot rotated = openAndRotate(portraitScreen);
  EXPECT_EQ(opened.DifferencesFrom(rotated), "");
}
