#pragma once
#include <string>
#include "game/race/opponents/RivalLogic.h"
#include "game/race/setpieces/Spawner.h"

namespace KovraEngine {

// Speed control of an escort: an AI car that drives ahead of the player, usually by about 35 m. It never boosts.
class AIEscort : public RivalLogic {
 public:
  // Place in m ahead of the player from which the speed is calculated. The escort settles further ahead, at twice this distance
  // plus 25 m: EscortSpawner sets 5, which gives 35 m.
  float targetRelativeDist = 25;

  bool CanBoost() const override { return false; }

  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  float SpeedAdjustFor(float playerSpeed) const;  // returns the speed modifier, -1 to 1: see RivalLogic.h
  float _easedSpeedAdjust = 0;
};

// Adds an escort to the race as soon as the cars stand on the grid.
class EscortSpawner : public Spawner {
 public:
  std::string m_OpponentID;  // row of the opponent sheet, which defines driver and car
  float m_Distance = 5;      // m; becomes the escort's targetRelativeDist, which isn't the distance at which it drives

  EscortSpawner() { m_AutoSpawn = false; }  // spawns when the player's car exists
  engine::Ref<engine::SceneObject> Spawn() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
