#pragma once
#include "core/MonoSingleton.h"
#include "game/race/cinematics/HollywoodTimeSelector.h"

// Spectacular moments that can be shown in slow motion. So far, only massiveJump is.
ENUM(HOLLYWOOD_SEQUENCE_TYPE, multiCarJump, massiveJump, opponentDied, opponentCivilianRampage, massiveDrift, nearMiss,
    civilianSmash)

namespace KovraEngine {

struct HollywoodOptions {
  float inBaseChance = 0;  // in spite of its name, the probability that the slow motion is refused

  // ---- not used by the game yet
  float inMagnitude = 1;      // strength of the effect, 0 to 1
  bool bypassChecks = false;  // shows the slow motion in any case, at full strength
  float inDuration = 0;       // s; has no effect, since each sequence has its own duration
};

// Plays slow motion at spectacular moments. After each, a cooldown begins (LevelController::hollyWoodRepetitionBuffer). In the
// first 10 s after the cooldown, the effect is weaker.
class HollywoodTime : public MonoSingleton<HollywoodTime> {
 public:
  // Starts slow motion that looks at this object. Returns false if it was refused, or if there is no sequence for this moment.
  bool EnterHollywood(engine::Ref<engine::Transform> focusObj, HOLLYWOOD_SEQUENCE_TYPE inType, const HollywoodOptions& options);
  // Returns true if a trigger of the level may start this sequence now. Draws a random number, so call it only once for each
  // trigger.
  bool TriggerCheck(const ScriptedSequence& seq) const;

  engine::Ref<HollywoodTimeSelector> massiveJumps;  // the sequences for large jumps
  engine::Ref<ScriptedSequence> massiveJump;        // sequence of the last jump; the car fades it out when it lands

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

  // ---- not used by the game yet: the sequences for other moments
  engine::Ref<ScriptedSequence> multiCarJump;
  engine::Ref<ScriptedSequence> opponentDied;
  engine::Ref<ScriptedSequence> opponentCivilianRampage;
  engine::Ref<ScriptedSequence> massiveDrift;
  engine::Ref<ScriptedSequence> nearMiss;
  engine::Ref<ScriptedSequence> civilianSmash;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  bool IsRefused(float refusalChance) const;  // draws a random number. refusalChance: 0 to 1
  float SecondsAfterCooldown() const;         // negative during the cooldown
  engine::Ref<ScriptedSequence> PrepareSequence(HOLLYWOOD_SEQUENCE_TYPE type, const engine::Transform& focus);
  float _secondsSinceHollywood = 0;  // game time in s since the last slow motion, or since the start

  // ---- sequences for moments other than massiveJump, which the game doesn't use yet (HollywoodTimeUnused.cpp)
  engine::Ref<ScriptedSequence> PrepareOtherSequence(HOLLYWOOD_SEQUENCE_TYPE type, const engine::Transform& focus);
  void ZoomToWreck(const engine::Transform& wreck);
  void MoveOutOfBend(const engine::Transform& car);
  void StrengthenDriftEffect();
  HOLLYWOOD_SEQUENCE_TYPE _currentType = HOLLYWOOD_SEQUENCE_TYPE::multiCarJump;  // type of the last slow motion
  float _easedDriftSteer = 0;                                                    // smoothed steering of the drifting car, -1 to 1
};

}  // namespace KovraEngine
