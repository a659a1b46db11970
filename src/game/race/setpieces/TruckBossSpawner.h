#pragma once
#include <string>
#include "engine/core/Scene.h"
#include "game/race/session/GameEvents.h"

class TruckBossController;
namespace KovraEngine {
class DriftCar;
}

// Creates a boss truck at the start of the race, at the position of this object. Only the race tester uses it so far
// (BossTool.cpp). In races with a boss, the truck is one of the opponents.
class TruckBossSpawner : public engine::Component {
 public:
  engine::Ref<TruckBossController> m_Controller;                // controls the truck; required
  std::string m_OpponentId = "LA_Tutorial_TankerBoss_NoGhost";  // row of gameplay/Opponent.tsv
  engine::Ref<KovraEngine::DriftCar> CreateCar();
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  void OnEngineStateChanged(const EngineStateEvent& event);
};
