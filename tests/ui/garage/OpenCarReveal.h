#pragma once
#include "tests/World.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/garage/CarRevealScreen.h"

// Opens the screen that reveals the cars registered with CarRevealModule. Returns its content.
inline engine::Ref<engine::SceneObject> OpenCarReveal() {
  UI::Garage::CarRevealScreen::OpenCarReveal();
  EXPECT_TRUE(world::Await(
      [] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal && !UIScreenManager::Transitioning(); }));
  return UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("CarRevealModule");
}
