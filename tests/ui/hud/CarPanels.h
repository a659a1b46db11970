#pragma once
#include "tests/ui/hud/RaceGauges.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"

// A race whose cars have panels above them.
struct CarPanels : RaceGauges {
  const engine::Ref<UI::HUDFloatingInfoManager> manager = Create<UI::HUDFloatingInfoManager>("FloatingInfoManager");
  const engine::Ref<engine::SceneObject> container = manager->object->Child("Container");

  engine::Ref<engine::SceneObject> FirstPanel() const { return container->Children()[0].get(); }
  // Panels are moved off the screen while their car can't be seen.
  static bool IsOffScreen(engine::Ref<engine::SceneObject> panel) {
    return panel->Transform()->Position().x > float(engine::Screen::Width());
  }
};
