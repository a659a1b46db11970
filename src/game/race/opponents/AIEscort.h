#pragma once
#include "game/race/opponents/RivalLogic.h"
#include "game/race/setpieces/Spawner.h"

namespace KovraEngine {

// How fast a car drives that escorts the player: it keeps its place a fixed way ahead. It never boosts.
class AIEscort : public RivalLogic {
 public:
  float targetRelativeDist = 25;  // m ahead of the player

  bool CanBoost() const override { return false; }

  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  float _easedSpeedAdjust = 0;
};

// Brings an escort into the race as soon as its cars stand on the grid.
class EscortSpawner : public Spawner {
 public:
  std::string m_OpponentID;  // of the sheet: who drives what
  float m_Distance = 5;      // m ahead of the player, at the least

  EscortSpawner() { m_AutoSpawn = false; }  // it waits for the player
  engine::Ref<engine::SceneObject> Spawn() override;
  void PreloadSpawn() override {}
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
