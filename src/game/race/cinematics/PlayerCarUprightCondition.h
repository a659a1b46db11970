#pragma once
#include "engine/core/Declaration.h"
#include "game/race/cinematics/ScriptedSequenceSelector.h"

namespace KovraEngine {

// Lets a camera sequence play only if the player's car stands upright; with m_Invert, only if it doesn't.
class PlayerCarUprightCondition : public engine::Component, public ISelectorCondition {
 public:
  float m_UprightThreshold = 0;  // cosine of the maximum tilt; 0 stands for 90 degrees
  bool m_Invert = false;

  bool Test(const ScriptedSequence& sequence) const override;
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
