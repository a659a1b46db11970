#pragma once
#include <vector>
#include "game/race/cinematics/ScriptedSequence.h"

namespace KovraEngine {

// Selects the slow-motion sequence for a moment. Only HollywoodTimeSelector implements it.
class IHollywoodTimeSelector {
 public:
  virtual engine::Ref<ScriptedSequence> Select() = 0;  // null if there is none
 protected:
  ~IHollywoodTimeSelector() = default;
};

// Selects the sequences of its object's children in turn.
class HollywoodTimeSelector : public engine::Component, public IHollywoodTimeSelector {
 public:
  // Begins with a random sequence instead of the first. Races rarely have more than one big jump, so all of them would otherwise
  // show the same sequence.
  bool startsAtRandom = false;

  engine::Ref<ScriptedSequence> Select() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

  // ---- not used by the game yet
  bool m_IncludeInactive = true;  // false leaves out children that are switched off

 private:
  std::vector<engine::Ref<ScriptedSequence>> mSequences;
  size_t mIndex = 0;  // index of the sequence that is selected next
};

}  // namespace KovraEngine
