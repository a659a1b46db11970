#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

class AISteering;
class DriftCar;

// How fast a car drives that escorts the player: it keeps its place a fixed way ahead. It never boosts.
class AIEscort : public engine::Component {
 public:
  engine::Ref<DriftCar> Car;
  engine::Ref<AISteering> Navigator;
  float targetRelativeDist = 25;                       // m ahead of the player

  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  float _easedSpeedAdjust = 0;
};

}  // namespace KovraEngine
