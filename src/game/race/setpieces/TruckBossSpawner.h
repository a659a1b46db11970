#pragma once
#include <string>
#include "engine/core/Scene.h"
#include "game/race/session/GameEvents.h"

class TruckBossController;
namespace KovraEngine {
class DriftCar;
}

// Adds a boss truck to a race when the race starts. Only the race tester uses it so far (BossTool.cpp). In races with a boss, the
// truck is one of the opponents.
class TruckBossSpawner : public engine::Component {
 public:
  engine::Ref<TruckBossController> m_Controller;                // controls the truck; required
  std::string m_OpponentId = "LA_Tutorial_TankerBoss_NoGhost";  // row of gameplay/Opponent.tsv

  engine::Ref<KovraEngine::DriftCar> CreateCar();  // the truck, at the position of this object
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  void OnEngineStateChanged(const EngineStateEvent& event);
};
