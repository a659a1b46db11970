#pragma once
#include "engine/core/Scene.h"
#include "game/race/setpieces/FormationAttackSequence.h"

namespace KovraEngine {

// Increases the difficulty of the helicopter's attacks in steps during the race. Each step has its own attack sequences.
class BlackHawkDifficultyController : public engine::Component {
 public:
  using Sequence = engine::Row<const Gameplay::FormationAttackDifficultySequence>;
  void SetDifficultySequence(Sequence to, bool reset = true);  // reset: returns to the first step
  void Reset();                                                // returns to the first step
  int Difficulty() const { return mDifficulty; }               // the step, from 0
  void EachFrame() override;

  // ---- not called from outside yet
  void SetDifficulty(int to);  // goes to this step, or to the last one if there are fewer; doesn't reset the timer
  Sequence DifficultySequence() const { return m_DifficultySequence; }

 private:
  void CountTime();
  void ApplyStep();
  Sequence m_DifficultySequence;
  int mDifficulty = 0;
  int mActiveDifficulty = -1;  // the step whose sequences are in use; differs from mDifficulty until the next frame; -1: none
  float mDifficultyTimer = 0;  // time in s since the current difficulty began
};

}  // namespace KovraEngine
