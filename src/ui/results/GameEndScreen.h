#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

class StatsTrackingManager;
namespace KovraEngine { class DriftCar; }

namespace UI {

// The results of a race.
class GameEndScreen {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  static void OpenGameOver(StatsTrackingManager&, const std::vector<Car>&, Car, bool) { engine::NotBuilt("GameEndScreen::OpenGameOver"); }
};

}  // namespace UI
