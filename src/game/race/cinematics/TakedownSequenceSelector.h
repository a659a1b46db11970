#pragma once
#include <vector>
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/takedowns/TakedownEvent.h"

// Shows the player's takedowns in slow motion. After a long (major) sequence, only short (minor) sequences are played for
// m_MajorSequenceCooldown. Special targets have their own sequences. Hits also have their own sequences, except in endless takedown
// races. The camera looks at a point between the two cars, which moves with the player.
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
  engine::Ref<engine::Transform> m_LookAtTarget;  // moved to the point between the cars
  float m_MajorSequenceCooldown = 3;              // s

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

  // ---- not used by the game yet, since no takedown is reported as SelfInflicted
  Sequences m_DistantSequences;  // sequences for rivals that crash without the player's help
  void PlayDistant(engine::Ref<KovraEngine::DriftCar> targetCar);

 private:
  void PlayRandom(const Sequences& sequences, const TakedownEvent& ev);
  void PlaySequence(engine::Ref<KovraEngine::ScriptedSequence> sequence, const TakedownEvent& ev);
  void UpdateLookAt();

  engine::Ref<KovraEngine::ScriptedSequence> mActiveSequence;  // no other takedown is shown until it is replaced or ends
  engine::Ref<KovraEngine::ScriptedSequence> mLookAtSequence;  // m_LookAtTarget moves until it ends
  engine::Ref<engine::Transform> mLastWreck;
  engine::Vector3 mLookAtRelativeOffset{0};          // point that the camera looks at, relative to the player's car
  float mLastMajorSequenceTime = -engine::Infinity;  // s of game time
};
