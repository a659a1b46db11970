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

// The real home screen, with a player who has completed the tutorials. The other screens are those of Interface.
struct WholeHome : Interface {
  enum class Player { HasName, Nameless };
  explicit WholeHome(Player player = Player::HasName) {
    engine::Templates::SetText("screens/HomeScreen", engine::ReadAsset("templates/screens/HomeScreen.json"));
    world::Make<Main>();
    SignIn();
    UserData& user = Storage::User();
    user.TutorialData().ForceSetAllTutorialProgressComplete();
    if (player == Player::Nameless) return;
    AwaitSuccess([&](auto answer) { user.SetGuestName(/*firstID=*/1, /*lastID=*/1, /*versionID=*/1, answer); });
    AwaitSuccess([&](auto answer) { user.SetInBuiltAvatar(1, answer); });
  }
  static void AddCar(Row<DCar> car) {  // asks the server to add the car
    AwaitSuccess([&](auto answer) { Storage::User().GarageData().AddCar(car, answer); });
  }

  // ---- opening the home screen
  void Open() {
    Go(UIScreenType::Home);
    AwaitReturn();
  }
  void OpenWithoutPopups() {
    Open();
    CloseAllPopups();
  }
  void AwaitReturn() {  // waits until the game has opened the home screen by itself
    ASSERT_TRUE(AwaitHome());
    world::Play(1);
    home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  }
  static bool AwaitHome() {
    return world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Home && !UIScreenManager::Transitioning(); });
  }

  // ---- using it
  MainNavModules SelectedTab() const { return home->mainNav->GetSelectedModule(); }
  void SelectTab(MainNavModules tab) {
    home->SelectTab(tab);
    world::Play(1);
  }
  static void Press(const std::string& name) { TapObject(name); }
  // Presses a button of this object, without a touch.
  static void PressIn(engine::SceneObject& object, const char* button) {
    object.FindDescendant(button)->Get<KovraButton>()->Press();
  }
  // Rotates the device. The game keeps the picture of a new player in landscape, so this function allows all orientations first.
  static void RotateTo(engine::Vector2 size) {
    engine::Screen::SetAllowedRotations({});
    engine::Screen::SetOrientation(engine::ScreenOrientation::AutoRotation);
    ResizeScreen(size);
    world::Play(1);
  }

  engine::Ref<HomeScreen> home;  // null until it is open
};
