#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

class AISteering;
class DriftCar;

// Base of the classes that control an AI car's speed, while AISteering steers. There is a subclass for each role: to race for a
// position, to be taken down, to escort the player.
class RivalLogic : public engine::Component {
 public:
  engine::Ref<DriftCar> Car;
  engine::Ref<AISteering> Navigator;

  virtual bool CanBoost() const = 0;

 protected:
  float Lead() const;                                           // m ahead of the player
  float ClosenessTo(const DriftCar& other, float range) const;  // 1 at the same place, 0 at "range" metres, negative beyond
  void Boost(float boostLevel);                                 // refills the boost tank to this level, 0 to 1, then boosts
};

}  // namespace KovraEngine
