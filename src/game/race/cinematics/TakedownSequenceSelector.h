#pragma once
#include <vector>
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/takedowns/TakedownEvent.h"

// Shows the player's takedowns in slow motion. After a major sequence, which shows the wreck from nearby, only short minor
// sequences are played for m_MajorSequenceCooldown. Special targets have sequences of their own. So do hits, except in endless
// takedown races.
class TakedownSequenceSelector : public engine::Component {
 public:
  using Sequences = std::vector<engine::Ref<KovraEngine::ScriptedSequence>>;

  void PlayTakedown(const TakedownEvent& ev);
  void PlayHit(engine::Ref<KovraEngine::DriftCar> targetCar);
  // The running takedown sequence, or null.
  engine::Ref<KovraEngine::ScriptedSequence> ActiveSequence() const { return mActiveSequence; }
  engine::Ref<engine::Transform> LastWreck() const { return mLastWreck; }  // body of the car that was taken down last

  // ---- set in the scene
  Sequences m_MajorSequences;
  Sequences m_MinorSequences;
  Sequences m_SpecialTargetSequences;
  Sequences m_HitSequences;
  float m_MajorSequenceCooldown = 3;  // s

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

  // ---- not used by the game yet: sequences for rivals that crash without the player's help (TakedownEvent::SelfInflicted)
  Sequences m_DistantSequences;
  void PlayDistant(engine::Ref<KovraEngine::DriftCar> targetCar);

  // ---- not used by any sequence yet: a target between the player's car and the wreck, which moves with the player's car
  engine::Ref<engine::Transform> m_LookAtTarget;

 private:
  engine::Ref<KovraEngine::ScriptedSequence> NextSequence(engine::Ref<KovraEngine::DriftCar> targetCar);
  void PlaySequence(engine::Ref<KovraEngine::ScriptedSequence> sequence, const TakedownEvent& ev);

  engine::Ref<KovraEngine::ScriptedSequence> mActiveSequence;  // no other takedown is shown until it is replaced or ends
  engine::Ref<engine::Transform> mLastWreck;
  float mLastMajorSequenceTime = -engine::Infinity;  // s of game time

  // ---- m_LookAtTarget
  void StartLookAtTarget(engine::Ref<KovraEngine::ScriptedSequence> sequence, const TakedownEvent& ev);
  void UpdateLookAtTarget();
  void MoveLookAtTarget();
  engine::Ref<KovraEngine::ScriptedSequence> mLookAtSequence;  // the target moves until this sequence ends
  engine::Vector3 mLookAtRelativeOffset{0};                    // from the player's car to the target, in m
};
