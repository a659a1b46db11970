#pragma once
#include "engine/core/Declaration.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

namespace KovraEngine {

// Something of a level that moves when it is triggered: a falling crane, a bursting pipe.
class TriggerableSetPiece : public engine::Component {
 public:
  std::string triggerID;
  virtual void Trigger() { engine::NotBuilt("TriggerableSetPiece::Trigger"); }
  virtual void Reset() { engine::NotBuilt("TriggerableSetPiece::Reset"); }
  void Declare(engine::Declaration& d) override {
    Component::Declare(d);
    FIELD(triggerID);
  }
};

}  // namespace KovraEngine
