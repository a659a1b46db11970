#pragma once
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/takedowns/TakedownEvent.h"

// Shows the player's takedowns in slow motion: major ones now and then, minor ones between, those of special targets always,
// and a short one for each hit. They look at a point that rides along between the two cars.
class TakedownSequenceSelector : public engine::Component {
 public:
  using Sequences = std::vector<engine::Ref<KovraEngine::ScriptedSequence>>;

  void PlayTakedown(const TakedownEvent& ev);
  void PlayHit(engine::Ref<KovraEngine::DriftCar> targetCar);
  engine::Ref<KovraEngine::ScriptedSequence> ActiveSequence() const { return mActiveSequence; }  // of a takedown, while it plays
  engine::Ref<engine::Transform> LastWreck() const { return mLastWreck; }

  // ---- set in the scene
  Sequences m_MajorSequences, m_MinorSequences, m_SpecialTargetSequences;
  Sequences m_DistantSequences;  // of rivals that wreck themselves
  Sequences m_HitSequences;
  engine::Ref<engine::Transform> m_LookAtTarget;  // moved to that point
  float m_MajorSequenceCooldown = 3;              // s

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void PlayDistant(engine::Ref<KovraEngine::DriftCar> targetCar);
  void PlayAny(const Sequences& sequences, const TakedownEvent& ev);
  void PlayDirect(engine::Ref<KovraEngine::ScriptedSequence> sequence, const TakedownEvent& ev);
  void UpdateLookAt();

  engine::Ref<KovraEngine::ScriptedSequence> mActiveSequence, mLookAtSequence;
  engine::Ref<engine::Transform> mLastWreck;
  engine::Vector3 mLookAtRelativeOffset{0};          // from the player's car
  float mLastMajorSequenceTime = -engine::Infinity;  // s of game time
};
