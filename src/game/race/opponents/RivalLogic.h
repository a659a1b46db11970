#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

class AISteering;
class DriftCar;

// What decides how fast a computer driver goes, while its AISteering steers. There is one for each part that it can play: to race
// for a place, to be taken down, to escort the player.
class RivalLogic : public engine::Component {
 public:
  engine::Ref<DriftCar> Car;
  engine::Ref<AISteering> Navigator;

  virtual bool CanBoost() const = 0;

 protected:
  float Lead() const;                                           // m before the player
  float ClosenessTo(const DriftCar& other, float range) const;  // 1 right here, 0 at so many m, further away below 0
  void Boost(float tank);                                       // with this share of a full one
};

}  // namespace KovraEngine
