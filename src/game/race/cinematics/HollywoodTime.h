#pragma once
#include <vector>
#include "core/MonoSingleton.h"
#include "game/race/cinematics/ScriptedSequence.h"

// Spectacular moments that can be shown in slow motion. So far, only massiveJump is.
ENUM(HOLLYWOOD_SEQUENCE_TYPE, multiCarJump, massiveJump, opponentDied, opponentCivilianRampage, massiveDrift, nearMiss,
    civilianSmash)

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

  // ---- not used by the game yet
  bool m_IncludeInactive = true;  // false leaves out children that are switched off
  void AtCreation() override;

 private:
  std::vector<engine::Ref<ScriptedSequence>> mSequences;
  size_t mIndex = 0;  // index of the sequence that is played next
};

struct HollywoodOptions {
  float inBaseChance = 0;  // in spite of its name, the probability that the slow motion is refused

  // ---- not used by the game yet
  float inMagnitude = 1;      // strength of the effect, 0 to 1
  bool bypassChecks = false;  // skips the chance, the minimum interval and the check for a running sequence
  float inDuration = 0;       // s; has no effect, since each sequence has its own duration
};

// Plays slow motion at spectacular moments, with a minimum interval (LevelController::hollyWoodRepetitionBuffer). In the first 10 s
// after this interval, the effect is weaker.
class HollywoodTime : public MonoSingleton<HollywoodTime> {
 public:
  // True if a level trigger may start this sequence now. Draws a random number, so call it only once for each trigger.
  bool TriggerCheck(const ScriptedSequence& seq) const;
  // Returns true if a sequence was started.
  bool EnterHollywood(engine::Ref<engine::Transform> focusObj, HOLLYWOOD_SEQUENCE_TYPE inType, const HollywoodOptions& options);

  engine::Ref<HollywoodTimeSelector> massiveJumps;  // the sequences for large jumps
  engine::Ref<ScriptedSequence> massiveJump;        // sequence of the last jump, which the landing fades out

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
  // Returns true if no slow motion may start now: because another sequence runs, because the last slow motion was shortly before,
  // or by chance. Draws a random number. refusalChance: probability, 0 to 1, before the level's factor hollyWoodChanceMultiplier
  bool IsRefused(float refusalChance) const;
  float SecondsAfterCooldown() const;  // time since the minimum interval has passed; negative before
  float _secondsSinceHollywood = 0;    // s of game time
  engine::Ref<ScriptedSequence> PrepareSequence(HOLLYWOOD_SEQUENCE_TYPE type, const engine::Transform& focus);

  // ---- sequences for moments other than massiveJump, which the game doesn't use yet (HollywoodTimeUnused.cpp)
  engine::Ref<ScriptedSequence> PrepareOtherSequence(HOLLYWOOD_SEQUENCE_TYPE type, const engine::Transform& focus);
  void ZoomToWreck(const engine::Transform& wreck);
  void MoveOutOfBend(const engine::Transform& car);
  void StrengthenDriftEffect();

  HOLLYWOOD_SEQUENCE_TYPE _currentType = HOLLYWOOD_SEQUENCE_TYPE::multiCarJump;
  float _easedDriftSteer = 0;  // smoothed steering of the drifting car, -1 to 1
};

}  // namespace KovraEngine
