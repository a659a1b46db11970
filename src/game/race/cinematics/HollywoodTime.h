#pragma once
#include "core/MonoSingleton.h"
#include "game/race/cinematics/ScriptedSequence.h"

ENUM(HOLLYWOOD_SEQUENCE_TYPE, multiCarJump, massiveJump, opponentDied, opponentCivilianRampage, massiveDrift, nearMiss,
    civilianSmash)

namespace KovraEngine {

class IHollywoodTimeSelector {
 public:
  virtual engine::Ref<ScriptedSequence> Select() = 0;  // none: it has none
 protected:
  ~IHollywoodTimeSelector() = default;
};

// Hands out the sequences on its object's children in turn.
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

// Hardly a race has more than one great leap: each begins with another of the sequences on its object's children. It stands before
// their selector, which remembers their order.
class BeginsAnywhere : public engine::Component {
 public:
  void AtCreation() override;
};

// Slow motion for great moments, spaced out in time and weaker soon after the last one.
class HollywoodTime : public MonoSingleton<HollywoodTime> {
 public:
  // Whether a trigger of the level may start this one now.
  bool TriggerCheck(const ScriptedSequence& seq) const;
  // True: the race controller was given a sequence. The chance is that it is refused.
  bool EnterHollywood(engine::Ref<engine::Transform> focusObj, HOLLYWOOD_SEQUENCE_TYPE inType, float inMagnitude, float inDuration,
      float inBaseChance, bool bypassChecks);

  engine::Ref<ScriptedSequence> multiCarJump, massiveJump, opponentDied, opponentCivilianRampage, massiveDrift, nearMiss,
      civilianSmash;
  engine::Ref<HollywoodTimeSelector> massiveJumps;

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  engine::Ref<ScriptedSequence> Prepare(HOLLYWOOD_SEQUENCE_TYPE type, const engine::Transform& focus);
  HOLLYWOOD_SEQUENCE_TYPE _currentType = HOLLYWOOD_SEQUENCE_TYPE::multiCarJump;
  float _secondsSinceHollywood = 0;  // s of game time
  float _easedDriftSteer = 0;
};

}  // namespace KovraEngine
