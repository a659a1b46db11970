/*
 * Picks a random sequence from those that pass their own conditions. The candidates are collected
 * from the object's children at creation; each Select filters that list again, so the result
 * follows conditions that change during the race.
 */
#include "game/race/cinematics/ScriptedSequenceSelector.h"
#include <algorithm>
#include "core/RandomNorv.h"
#include "engine/core/Register.h"

namespace KovraEngine {

REGISTER(ScriptedSequenceSelector);

void SequenceSetup::Declare(engine::Declaration& d) {
  FIELD(m_Override);
  FIELD(m_Selector);
  FIELD(m_Sequence);
}

void ScriptedSequenceSelector::AtCreation() {
  for (auto& child : object->Children()) {
    const engine::Ref<ScriptedSequence> sequence = child->Get<ScriptedSequence>();
    // Only this method fills the list, so a child that is switched on later isn't a candidate.
    if (sequence && sequence->IsEnabled() && child->IsSwitchedOn()) mSequences.push_back(sequence);
  }
}

static bool MeetsConditions(const ScriptedSequence& sequence) {
  return std::ranges::all_of(sequence.object->Components(), [&](auto& component) {
    const auto* condition = dynamic_cast<const ISelectorCondition*>(component.get());
    // Components that aren't conditions pass, so a sequence without conditions is eligible.
    return !condition || condition->Test(sequence);
  });
}

engine::Ref<ScriptedSequence> ScriptedSequenceSelector::Select() {
  std::vector<engine::Ref<ScriptedSequence>> eligible;
  for (auto& sequence : mSequences)
    if (sequence && MeetsConditions(*sequence)) eligible.push_back(sequence);
  if (eligible.empty()) return nullptr;
  // The upper bound has to be exclusive: three eligible sequences give the indices 0 to 2.
  return eligible[RandomNorv::RangeWithNewSeed(0, int(eligible.size()))];
}

}  // namespace KovraEngine
