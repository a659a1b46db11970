#pragma once
#include <string>
#include "game/race/opponents/RivalLogic.h"
#include "game/race/setpieces/Spawner.h"

namespace KovraEngine {

// Speed control of an escort: an AI car that drives about 35 m ahead of the player. It never boosts.
class AIEscort : public RivalLogic {
 public:
  float targetRelativeDist = 25;  // its place, in m ahead of the player; it settles 30 m ahead of this place, see SpeedAdjustFor

  bool CanBoost() const override { return false; }

  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  float SpeedAdjustFor(float playerSpeed) const;  // -1 to 1
  float _easedSpeedAdjust = 0;
};

// Adds an escort to the race as soon as the cars stand on the grid.
class EscortSpawner : public Spawner {
 public:
  std::string m_OpponentID;  // row of the opponent sheet, which defines driver and car
  float m_Distance = 5;      // m ahead of the player; the escort's targetRelativeDist

  EscortSpawner() { m_AutoSpawn = false; }  // spawns when the player's car exists
  engine::Ref<engine::SceneObject> Spawn() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
