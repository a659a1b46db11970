#pragma once
#include <string>
#include "engine/core/Assets.h"
#include "game/boot/Main.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/home/HomeScreen.h"

// The real home screen, with a player who has completed the tutorials.
struct WholeHome : Interface {
  engine::Ref<HomeScreen> home;
  enum class Player { HasName, Nameless };
  explicit WholeHome(Player player = Player::HasName) {
    engine::Templates::SetText("screens/HomeScreen", engine::ReadAsset("templates/screens/HomeScreen.json"));
    world::Make<Main>();
    SignIn();
    UserData& user = Storage::User();
    user.TutorialData().ForceSetAllTutorialProgressComplete();
    if (player == Player::Nameless) return;
    AwaitSuccess([&](auto answer) { user.SetGuestName(/*firstID=*/1, /*lastID=*/1, /*versionID=*/1, answer); });
    AwaitSuccess([&](auto answer) { user.SetInBuiltAvatar(1, nullptr, answer); });
  }
  static bool AwaitHome() {
    return world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Home && !UIScreenManager::Transitioning(); });
  }
  void Open() {
    Go(UIScreenType::Home);
    AwaitReturn();
  }
  void AwaitReturn() {  // waits until the home screen is open
    ASSERT_TRUE(AwaitHome());
    world::Play(1);
    home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  }
  void OpenWithoutPopups() {
    Open();
    CloseAllPopups();
  }
  MainNavModules SelectedTab() const { return home->mainNav->GetSelectedModule(); }
  static void RotateTo(int width, int height) {  // rotates the device, which starts in portrait
    engine::Screen::SetAllowedRotations({});     // all
    engine::Screen::SetOrientation(engine::ScreenOrientation::AutoRotation);
    engine::Screen::SetDeviceSize(width, height);
    world::Play(1);
  }
  static void Press(const std::string& name) { TapObject(name); }
  // Presses a button of this object, without a touch.
  static void PressIn(engine::SceneObject& object, const char* button) {
    object.FindDescendant(button)->Get<KovraButton>()->Press();
  }
  static void AddCar(Row<DCar> car) {  // asks the server to add the car
    AwaitSuccess([&](auto answer) { Storage::User().GarageData().AddCar(car, answer); });
  }
};
