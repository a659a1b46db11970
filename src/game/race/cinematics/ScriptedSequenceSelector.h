#pragma once
#include "game/race/cinematics/ScriptedSequence.h"

namespace KovraEngine {

// Beside a sequence: whether it may be picked now.
class ISelectorCondition {
 public:
  virtual bool Test(const ScriptedSequence& sequence) const = 0;

 protected:
  ~ISelectorCondition() = default;
};

// Picks one of the sequences on its object's children, at random among those whose conditions hold.
class ScriptedSequenceSelector : public engine::Component {
 public:
  engine::Ref<ScriptedSequence> Select();  // none: no condition holds
  void AtCreation() override;

 private:
  std::vector<engine::Ref<ScriptedSequence>> mSequences;
};

// A sequence, or who picks one; a track piece's may override that of its level.
struct SequenceSetup {
  bool m_Override = false;
  engine::Ref<ScriptedSequenceSelector> m_Selector;
  engine::Ref<ScriptedSequence> m_Sequence;
  bool Override() const { return m_Override; }
  engine::Ref<ScriptedSequenceSelector> Selector() const { return m_Selector; }
  engine::Ref<ScriptedSequence> Sequence() const { return m_Sequence; }
  engine::Ref<ScriptedSequence> Select() const { return m_Selector ? m_Selector->Select() : m_Sequence; }
  void Declare(engine::Declaration& d);
};

}  // namespace KovraEngine
