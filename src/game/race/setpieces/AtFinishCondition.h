#pragma once
#include "game/race/cinematics/ScriptedSequenceSelector.h"

namespace KovraEngine {

// A condition for the choice of the cutscene after a race: true if the race has ended at the finish line.
class AtFinishCondition : public engine::Component, public ISelectorCondition {
 public:
  bool m_Invert = false;  // true: the condition holds if the race has ended elsewhere

  static bool IsPlayerAtFinish();  // within 60 m of the finish line; always false on endless roads
  bool Test(const ScriptedSequence&) const override { return IsPlayerAtFinish() != m_Invert; }
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
