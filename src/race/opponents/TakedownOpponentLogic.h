#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

namespace KovraEngine {

class AISteering;
class DriftCar;

// How a rival behaves that is to be taken down.
class TakedownOpponentLogic : public engine::Component {
 public:
  engine::Ref<DriftCar> Car;
  engine::Ref<AISteering> Navigator;
  bool CanBoost() const { engine::NotBuilt("TakedownOpponentLogic::CanBoost"); return true; }
  bool DidEscape() const { return engine::NotBuilt("TakedownOpponentLogic::DidEscape"); }
  void ResetState() { engine::NotBuilt("TakedownOpponentLogic::ResetState"); }
};

}  // namespace KovraEngine
