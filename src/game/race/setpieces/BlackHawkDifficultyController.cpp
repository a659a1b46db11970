#include "game/race/setpieces/BlackHawkDifficultyController.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawkAttackController.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(BlackHawkDifficultyController);

void BlackHawkDifficultyController::SetDifficultySequence(Sequence to, bool reset) {
  m_DifficultySequence = to;
  if (reset) Reset();
}

void BlackHawkDifficultyController::Reset() {
  mDifficulty = 0;
  mActiveDifficulty = -1;
  mDifficultyTimer = 0;
  if (m_DifficultySequence) ApplyStep();  // applies the step at once, since the attack may start in this frame
}

void BlackHawkDifficultyController::EachFrame() {
  if (!m_DifficultySequence) return;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->EngineState() == ENGINESTATE::running) CountTime();
  if (mDifficulty != mActiveDifficulty) ApplyStep();
}

// Raises the difficulty by one step when the time of the current step is over. The last step has no end.
void BlackHawkDifficultyController::CountTime() {
  mDifficultyTimer += engine::Clock::delta;
  if (mDifficultyTimer < m_DifficultySequence->GetDifficultyInterval(mDifficulty)) return;
  SetDifficulty(mDifficulty + 1);
  mDifficultyTimer = 0;
}

// Gives the helicopter the attack sequences of the current step.
void BlackHawkDifficultyController::ApplyStep() {
  mActiveDifficulty = mDifficulty;
  BlackHawkAttackController& attack = *object->Get<BlackHawkAttackController>();
  attack.AttackSequences = m_DifficultySequence->GetAttackSequences(mDifficulty);
  const int count = int(attack.AttackSequences.size());
  if (!attack.IsInAttackPhase() || count == 0) return;  // the sequences are played once the attack starts
  // Continues at the same index in the new list of attack sequences. If the new list is too short, the index wraps around.
  attack.GotoSequenceAt(std::max(attack.AttackSequenceIndex(), 0) % count, {.restart = true});
}

void BlackHawkDifficultyController::SetDifficulty(int to) {
  mDifficulty = m_DifficultySequence ? std::clamp(to, 0, m_DifficultySequence->MaxDifficultyIntervalIndex()) : 0;
}

}  // namespace KovraEngine
