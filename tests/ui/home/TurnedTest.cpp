// The whole game: after a rotation of the device or a resize of the window, everything looks as if opened in that size.
#include "game/boot/Splash.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
#include "ui/home/Header.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/MainNav.h"

using namespace engine;

namespace {

struct Turned : testing::Test {
  Turned() {
    Screen::SetDeviceSize(1080, 1920);
    Storage::User().TutorialData().AknowledgeLandscape();  // otherwise the start waits until a notice about landscape is confirmed
    Scenes::Load("Splash");
    EXPECT_TRUE(world::Await([] {
      return UIScreenManager::CurrentScreen() != UIScreenType::None && !UIScreenManager::Transitioning() &&
          !Splash::IsInstantiated();
    }));
    AwaitSuccess([](auto answer) { Storage::User().LoginGuest(answer, {.age = 30, .didConsentToGDPR = true}); });
    Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
    UIScreenManager::SwitchScreen(UIScreenType::Home, {.forceIfTransitioning = true});
    world::Play(5);
    Press("BtnNext");  // accepts the suggested name
  }
  static void Press(const std::string& name) { TapObject(name, /*seconds=*/4); }  // waits until nothing moves any more
  world::CapturedLog logged;
};

}  // namespace

TEST_F(Turned, ScreensLookAsIfOpenedInTheirNewSize) {
  // The buttons that lead to each screen.
  const std::vector<std::string> paths[] = {{"Race"}, {"Garage"}, {"Store"}, {"Events"}, {"Race", "NewsButton", "Item(Clone)"},
      {"Race", "SettingsButton"}, {"Race", "TierButton"}, {"Race", "LeaderboardButton"}, {"Race", "RaceButton"}};
  const Vector2 sizes[] = {{1080, 1920}, {1920, 1080}, {1080, 1200}};  // the test changes each size to the next one
  for (auto& path : paths) {
    ScreenSnapshot opened[std::size(sizes)];   // a snapshot for each size, in which the screen was opened
    ScreenSnapshot resized[std::size(sizes)];  // a snapshot for each size, to which the open screen was changed
    for (size_t i = 0; i < std::size(sizes); ++i) {
      const size_t next = (i + 1) % std::size(sizes);
      Screen::SetDeviceSize(int(sizes[i].x), int(sizes[i].y));
      world::Play(1);
      for (auto& button : path) Press(button);
      opened[i] = TakeSnapshot();
      Screen::SetDeviceSize(int(sizes[next].x), int(sizes[next].y));
      world::Play(2);
      resized[next] = TakeSnapshot();
      UIPopupManager::CloseAllActivePopups();
      world::Play(1);
    }
    for (size_t i = 0; i < std::size(sizes); ++i)
      EXPECT_EQ(opened[i].DifferencesFrom(resized[i]), "") << path.back() << " on " << sizes[i].x << " x " << sizes[i].y;
  }
}

TEST_F(Turned, HiddenTabsAdaptToTheNewSizeToo) {
  for (const char* tab : {"Race", "Garage", "Store"}) {
    const auto rotate = [&](bool isTabHidden) {
      Screen::SetDeviceSize(1080, 1920);
      Press(tab);
      if (isTabHidden) Press("Crews");
      Screen::SetDeviceSize(1920, 1080);
      world::Play(1);
      if (isTabHidden) Press(tab);
      return TakeSnapshot();
    };
    const ScreenSnapshot rotatedWhileHidden = rotate(/*isTabHidden=*/true), rotatedWhileVisible = rotate(/*isTabHidden=*/false);
    EXPECT_EQ(rotatedWhileVisible.DifferencesFrom(rotatedWhileHidden), "") << tab;
  }
}

TEST_F(Turned, TheNavigationBarAdaptsWhileMatchmakingHidesIt) {
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  home->SetBottomNavbarVisible(false);
  Screen::SetDeviceSize(1920, 1080);
  world::Play(1);
  home->SetBottomNavbarVisible(true);
  world::Play(1);
  EXPECT_TRUE(home->mainNav->object->FindDescendant("Landscape")->IsActive());
  EXPECT_FALSE(home->mainNav->object->FindDescendant("Portrait")->IsSwitchedOn());
}

TEST_F(Turned, TheHeaderIsCompleteAfterARotationDuringATabChange) {
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  home->SelectTab(MainNavModules::Events);
  world::Play(1);
  home->SelectTab(MainNavModules::Race);
  world::Frames(3);
  Screen::SetDeviceSize(1920, 1080);
  world::Play(1);
  EXPECT_TRUE(UI::Header::Instance()->object->FindDescendant("Power")->IsSwitchedOn());
}

TEST_F(Turned, AMessageLooksAsIfOpenedInItsNewSize) {
  const auto openMessage = [](int width, int height) {  // opens a message in this size, then changes to landscape
    Screen::SetDeviceSize(width, height);
    world::Play(1);
    UIPopupManager::Open(UIPopupType::CaseSlotsFull, {}, {});
    world::Play(1);
    Screen::SetDeviceSize(1920, 1080);
    world::Play(1);
    const ScreenSnapshot snapshot = TakeSnapshot();
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
    return snapshot;
  };
  const ScreenSnapshot opened = openMessage(1920, 1080), rotated = openMessage(1080, 1920);
  EXPECT_EQ(opened.DifferencesFrom(rotated), "");
}
