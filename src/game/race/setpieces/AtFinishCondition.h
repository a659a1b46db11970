#pragma once
#include "game/race/cinematics/ScriptedSequenceSelector.h"

namespace KovraEngine {

// For the choice of the cutscene after a race: true if the race ends at its finish line, not on the way there.
class AtFinishCondition : public engine::Component, public ISelectorCondition {
 public:
  bool m_Invert = false;  // true: the condition holds if the race ends on the way

  static bool IsPlayerAtFinish();  // within 60 m of the finish line; always false on endless roads
  bool Test(const ScriptedSequence&) const override { return IsPlayerAtFinish() != m_Invert; }
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
