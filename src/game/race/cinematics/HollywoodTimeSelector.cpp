/*
 * Gathers the sequences of the children once, in AtCreation, and Select then steps through that
 * fixed list, so children added or switched later change nothing.
 */
#include "game/race/cinematics/HollywoodTimeSelector.h"
#include "core/NonGameplayRandom.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(HollywoodTimeSelector);

void HollywoodTimeSelector::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(startsAtRandom);

  // ---- not used by the game yet
  FIELD(m_IncludeInactive);
}

void HollywoodTimeSelector::AtCreation() {
  for (auto& child : object->Children()) {
    const Ref<ScriptedSequence> sequence = child->Get<ScriptedSequence>();
    // Children without a sequence are skipped, so the list holds no null entries.
    if (sequence && (m_IncludeInactive || child->IsSwitchedOn())) mSequences.push_back(sequence);
  }
  if (startsAtRandom && !mSequences.empty()) mIndex = size_t(NonGameplayRandom().Range(0, int(mSequences.size())));
}

Ref<ScriptedSequence> HollywoodTimeSelector::Select() {
  // Also keeps the modulo below from dividing by zero.
  if (mSequences.empty()) return nullptr;
  const Ref<ScriptedSequence> selected = mSequences[mIndex];
  // With three sequences and a start at 2, the order is 2, 0, 1, 2.
  mIndex = (mIndex + 1) % mSequences.size();
  return selected;
}

}  // namespace KovraEngine
