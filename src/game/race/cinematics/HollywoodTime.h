#pragma once
#include <vector>
#include "core/MonoSingleton.h"
#include "game/race/cinematics/ScriptedSequence.h"

// Spectacular moments that can be shown in slow motion.
ENUM(HOLLYWOOD_SEQUENCE_TYPE, multiCarJump, massiveJump, opponentDied, opponentCivilianRampage, massiveDrift, nearMiss,
    civilianSmash)

namespace KovraEngine {

// Selects the slow-motion sequence for a moment.
class IHollywoodTimeSelector {
 public:
  virtual engine::Ref<ScriptedSequence> Select() = 0;  // null if there is none
 protected:
  ~IHollywoodTimeSelector() = default;
};

// Returns the sequences of its object's children in turn.
class HollywoodTimeSelector : public engine::Component, public IHollywoodTimeSelector {
 public:
  engine::Ref<ScriptedSequence> Select() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  std::vector<engine::Ref<ScriptedSequence>> mSequences;
  size_t mIndex = 0;
  bool m_IncludeInactive = true;
};

// Rotates its object's children to a random starting position. Since races rarely have more than one big jump, the selector would
// otherwise always start with the same sequence. Must come before the selector, which remembers the order.
class BeginsAnywhere : public engine::Component {
 public:
  void AtCreation() override;
};

struct HollywoodOptions {
  float inMagnitude = 1;      // strength of the effect, 0 to 1
  float inDuration = 0;       // without effect
  float inBaseChance = 0;     // probability that the slow motion doesn't start
  bool bypassChecks = false;  // starts it in any case
};

// Plays slow motion at spectacular moments, with a minimum interval, and weaker shortly after the last one.
class HollywoodTime : public MonoSingleton<HollywoodTime> {
 public:
  // True if a level trigger may start this sequence now.
  bool TriggerCheck(const ScriptedSequence& seq) const;
  // Returns true if a sequence was started.
  bool EnterHollywood(engine::Ref<engine::Transform> focusObj, HOLLYWOOD_SEQUENCE_TYPE inType, const HollywoodOptions& options);

  engine::Ref<ScriptedSequence> multiCarJump;
  engine::Ref<ScriptedSequence> massiveJump;
  engine::Ref<ScriptedSequence> opponentDied;
  engine::Ref<ScriptedSequence> opponentCivilianRampage;
  engine::Ref<ScriptedSequence> massiveDrift;
  engine::Ref<ScriptedSequence> nearMiss;
  engine::Ref<ScriptedSequence> civilianSmash;
  engine::Ref<HollywoodTimeSelector> massiveJumps;  // selects a new massiveJump for each jump

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  engine::Ref<ScriptedSequence> PrepareSequence(HOLLYWOOD_SEQUENCE_TYPE type, const engine::Transform& focus);
  void ZoomToWreck(const engine::Transform& wreck);
  void MoveOutOfBend(const engine::Transform& car);
  HOLLYWOOD_SEQUENCE_TYPE _currentType = HOLLYWOOD_SEQUENCE_TYPE::multiCarJump;
  float _secondsSinceHollywood = 0;  // s of game time
  float _easedDriftSteer = 0;
};

}  // namespace KovraEngine
