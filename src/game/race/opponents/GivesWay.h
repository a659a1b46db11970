#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

// On a rival's car. Where races let nobody touch the player's car, one could drive through the computer's: it moves aside instead, as
// drivers do who race door to door. The player feels nothing of it.
class GivesWay : public engine::Component {
 public:
  void EachStep() override;

 private:
  float aside = 0;  // m to the right of the player's car, in the last step
};

}  // namespace KovraEngine
