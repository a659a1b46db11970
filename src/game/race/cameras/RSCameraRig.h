#pragma once
#include <string>
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

class ScriptedSequence;

// One segment of a rolling start's camera path: while the car drives from the entrance to the exit, the camera moves from locator A
// to locator B. Curves run over the car's progress between both gates, 0 to 1.
class RSMotionFlow : public engine::Component {
 public:
  ENUM_IN_CLASS(
      RSBehaviourType, aimAtPlayer, aimAtNearestOpponentToPlayer, followBehindPlayer, pinToPlayer = 2, orbitalTransitionToGameplay)
  // Start and end of the section in which this camera is used. Only their positions along the track count.
  engine::Ref<engine::Transform> SegmentEntrance;
  engine::Ref<engine::Transform> SegmentExit;

  engine::Ref<engine::Transform> locatorA;
  engine::Ref<engine::Transform> locatorB;
  bool useOverallEnvelope = false;
  engine::Curve Envelope;                                         // strength of the whole sequence
  engine::Curve leadInCurve = engine::Curve::Linear(0, 0, 1, 1);  // transition from the end of the previous segment
  engine::Curve locatorTransitionCurve = engine::Curve::Linear(0, 0, 1, 1);
  engine::Curve FOVCurve = engine::Curve::Constant(60);
  RSBehaviourType behaviourType = RSBehaviourType::aimAtPlayer;  // only aimAtPlayer aims the camera
  float exitPoint = 1;                                           // in the last segment: progress at which the start ends
  float supressEnvironmentalCameraShakes = 1;                    // share by which the camera's other shakes are weakened
  float ambientRumble = 0;
  float ambientBroadRumble = 0;
  bool HasSlowMoPhase = false;                                // reset after the slow motion has ended
  float slowMoInPoint = 0;                                    // progress at which slow motion starts
  float slowMoDuration = 0;                                   // s
  engine::Curve timeScaleCurve = engine::Curve::Constant(1);  // over the slow motion, 0 to 1
  std::string superTag;                                       // if set, the race's title is shown when the segment begins
  float superDuration = 0;                                    // s

  float Strength(float progress) const { return useOverallEnvelope ? Envelope.Evaluate(progress) : 1; }
  bool Aims() const { return behaviourType == RSBehaviourType::aimAtPlayer; }
  void AimAt(engine::Vector3 position);
  void RunSlowMotion(float progress, ScriptedSequence& sequence);
  void ShowSuper();
  void Declare(engine::Declaration& d) override;

 private:
  float slowMoCurrentTime = 0;  // s
  bool didTriggerSuper = false;
};

// The camera path of a rolling start, placed on the first track piece. It moves the running sequence's camera as the player's car
// advances, and can define the starting positions of rivals.
class RSCameraRig : public engine::Component {
 public:
  std::vector<engine::Ref<RSMotionFlow>> rsMotionStack;  // in driving order
  bool UseManualOpponentSpawns = true;
  std::vector<engine::Ref<engine::Transform>> takedownSpawnPoints;

  void Activate();
  bool LeadOut() const { return _leadOut; }                    // the car has left the last segment
  bool TryGetNextManualSpawnPoint(engine::Vector3& position);  // false if all points are taken
  void Declare(engine::Declaration& d) override;
  void EachFrame() override {
    if (_active) Follow();
  }

 private:
  void Follow();
  void Move(const engine::Transform& car, ScriptedSequence& sequence);
  void MoveWithinSegment(RSMotionFlow& segment, const RSMotionFlow* previous, float progress, ScriptedSequence& sequence);
  size_t _rsMotionIndex = 0;
  size_t _manualOpponentSpawnIndex = 0;
  bool _active = false;
  bool _leadOut = false;
};

}  // namespace KovraEngine
