#pragma once
#include <string>
#include "game/race/opponents/RivalLogic.h"
#include "game/race/setpieces/Spawner.h"

namespace KovraEngine {

// Speed control of an escort: an AI car that drives ahead of the player, usually by about 35 m. It never boosts.
class AIEscort : public RivalLogic {
 public:
  float targetRelativeDist = 25;  // m; the escort drives twice as far ahead of the player, plus 25 m

  bool CanBoost() const override { return false; }

  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  float SpeedModifier(float playerSpeed) const;  // -1 to 1, see RivalLogic.h
  float FleeingSpeedUp(float offset, float playerSpeed) const;
  float _easedSpeedAdjust = 0;
};

// Adds an escort to the race as soon as the cars stand on the grid.
class EscortSpawner : public Spawner {
 public:
  std::string m_OpponentID;  // row of the opponent sheet, which defines driver and car

  EscortSpawner() { m_AutoSpawn = false; }  // spawns when the player's car exists
  engine::Ref<engine::SceneObject> Spawn() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
