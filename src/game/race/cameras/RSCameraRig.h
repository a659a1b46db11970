#pragma once
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

class ScriptedSequence;

// A stretch of a rolling start's camera path: while the car drives from one gate to the other, the camera goes from A to B.
// Curves are over the car's way between the gates, 0 to 1.
class RSMotionFlow : public engine::Component {
 public:
  ENUM_IN_CLASS(
      RSBehaviourType, aimAtPlayer, aimAtNearestOpponentToPlayer, followBehindPlayer, pinToPlayer = 2, orbitalTransitionToGameplay)
  engine::Ref<engine::Transform> SegmentEntrance, SegmentExit;  // gates; only their place along the track counts
  engine::Ref<engine::Transform> locatorA, locatorB;
  bool useOverallEnvelope = false;
  engine::Curve Envelope;                                         // strength of the whole sequence
  engine::Curve leadInCurve = engine::Curve::Linear(0, 0, 1, 1);  // from where the last stretch ended
  engine::Curve locatorTransitionCurve = engine::Curve::Linear(0, 0, 1, 1), FOVCurve = engine::Curve::Constant(60);
  RSBehaviourType behaviourType = RSBehaviourType::aimAtPlayer;  // the others don't aim
  float exitPoint = 1;                                           // of the last stretch: from there on the start is over
  float supressEnvironmentalCameraShakes = 1;
  float ambientRumble = 0, ambientBroadRumble = 0;
  bool HasSlowMoPhase = false;                                // until it has been
  float slowMoInPoint = 0, slowMoDuration = 0;                // way; s
  engine::Curve timeScaleCurve = engine::Curve::Constant(1);  // over that time, 0 to 1
  std::string superTag;                                       // the HUD shows a super message when it enters
  float superDuration = 0;                                    // s

  float Strength(float way) const { return useOverallEnvelope ? Envelope.Evaluate(way) : 1; }
  bool Aims() const { return behaviourType == RSBehaviourType::aimAtPlayer; }
  void AimAt(engine::Vector3 place);
  void RunSlowMotion(float way, ScriptedSequence& sequence);
  void ShowSuper();
  void Declare(engine::Declaration& d) override;

 private:
  float slowMoCurrentTime = 0;  // s
  bool didTriggerSuper = false;
};

// A rolling start's camera path, on the first track piece: as the player's car comes along, it moves the running sequence's
// camera. It can also say where rivals begin.
class RSCameraRig : public engine::Component {
 public:
  std::vector<engine::Ref<RSMotionFlow>> rsMotionStack;  // in driving order
  bool UseManualOpponentSpawns = true;
  std::vector<engine::Ref<engine::Transform>> takedownSpawnPoints;

  void Activate();
  bool LeadOut() const { return _leadOut; }                    // the car has left the last stretch
  bool TryGetNextManualSpawnPoint(engine::Vector3& position);  // false: all are taken
  void Declare(engine::Declaration& d) override;
  void EachFrame() override {
    if (_active) Follow();
  }

 private:
  void Follow();
  void Move(const engine::Transform& car, ScriptedSequence& sequence);
  void MoveWithin(RSMotionFlow& now, const RSMotionFlow* before, float way, ScriptedSequence& sequence);
  size_t _rsMotionIndex = 0, _manualOpponentSpawnIndex = 0;
  bool _active = false, _leadOut = false;
};

}  // namespace KovraEngine
