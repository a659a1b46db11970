#pragma once
#include <vector>
#include "game/race/cinematics/ScriptedSequence.h"

namespace KovraEngine {

// A condition for the selection of a sequence. Implemented by components on the sequence's object.
class ISelectorCondition {
 public:
  virtual bool Test(const ScriptedSequence& sequence) const = 0;

 protected:
  ~ISelectorCondition() = default;
};

// Selects a random sequence among the active children of its object. All conditions of the sequence must hold.
class ScriptedSequenceSelector : public engine::Component {
 public:
  engine::Ref<ScriptedSequence> Select();  // null if no sequence is eligible
  void AtCreation() override;

 private:
  std::vector<engine::Ref<ScriptedSequence>> mSequences;
};

// A sequence or a selector of sequences.
struct SequenceSetup {
  engine::Ref<ScriptedSequenceSelector> m_Selector;
  engine::Ref<ScriptedSequence> m_Sequence;  // used if there is no selector
  engine::Ref<ScriptedSequence> Select() const { return m_Selector ? m_Selector->Select() : m_Sequence; }
  void Declare(engine::Declaration& d);

  // ---- not used by the game yet: the set-up of a track piece that replaces the level's
  bool m_Override = false;
  bool Override() const { return m_Override; }
  engine::Ref<ScriptedSequence> Sequence() const { return m_Sequence; }
};

}  // namespace KovraEngine
