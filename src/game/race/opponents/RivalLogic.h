#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

class AISteering;
class DriftCar;

// Base of the classes that control an AI car's speed, while AISteering steers. There is a subclass for each role: to race for a
// position, to be taken down, to escort the player.
//
// In each frame, a subclass adds up the speed-ups and slowdowns of its rules to a speed modifier, and smooths it. A modifier of 1
// raises the car's top speed by 45 % and adds acceleration; -1 lowers the top speed by 54 %.
class RivalLogic : public engine::Component {
 public:
  engine::Ref<DriftCar> Car;          // set by the creator of this component
  engine::Ref<AISteering> Navigator;  // the car's driver, set together with it

  virtual bool CanBoost() const = 0;  // whether the driver may boost now; AISteering asks before each boost

 protected:
  float Lead() const;                                           // m ahead of the player
  float ClosenessTo(const DriftCar& other, float range) const;  // 1 at the same place, 0 at "range" metres, negative beyond
  void Boost(float boostLevel);                                 // refills the boost tank to this level, 0 to 1, then boosts
};

}  // namespace KovraEngine
