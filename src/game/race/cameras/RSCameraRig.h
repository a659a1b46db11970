#pragma once
#include <string>
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

class ScriptedSequence;

// One segment of a rolling start's camera path: while the car drives from the entrance to the exit, the camera moves from locator A
// to locator B. "Progress" is the car's way from the entrance (0) to the exit (1). All curves but timeScaleCurve run over it.
class RSMotionFlow : public engine::Component {
 public:
  // ---- the stretch of road. Only z counts, the position along the road.
  engine::Ref<engine::Transform> SegmentEntrance;
  engine::Ref<engine::Transform> SegmentExit;

  // ---- the camera
  engine::Ref<engine::Transform> locatorA;
  engine::Ref<engine::Transform> locatorB;
  engine::Curve leadInCurve = engine::Curve::Linear(0, 0, 1, 1);             // transition from the end of the previous segment
  engine::Curve locatorTransitionCurve = engine::Curve::Linear(0, 0, 1, 1);  // the camera's way from locator A to B
  engine::Curve FOVCurve = engine::Curve::Constant(60);                      // degrees, for wide pictures
  float supressEnvironmentalCameraShakes = 1;  // share of the camera's other shakes that is suppressed
  float ambientRumble = 0;                     // largest amplitude of a steady rumble, see CarCamera::Rumble

  // ---- slow motion
  bool HasSlowMoPhase = false;
  float slowMoInPoint = 0;                                    // progress at which slow motion starts
  float slowMoDuration = 0;                                   // s of real time
  engine::Curve timeScaleCurve = engine::Curve::Constant(1);  // over the slow motion, 0 to 1

  // ---- the race's title, called "super", which appears over the picture when the segment begins
  std::string superTag;     // empty: no title
  float superDuration = 0;  // s

  // ---- called by RSCameraRig in each frame
  bool Aims() const { return behaviourType == RSBehaviourType::aimAtPlayer; }  // whether the camera turns to the car
  void AimAt(engine::Vector3 position);                                        // turns both locators to the position if Aims()
  float Strength(float progress) const { return useOverallEnvelope ? Envelope.Evaluate(progress) : 1; }  // of the sequence
  void RunSlowMotion(float progress, ScriptedSequence& sequence);  // sets the sequence's time scale
  void ShowSuper();                                                // shows the title once, if there is one
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet: all segments aim at the player, at full strength
  // pinToPlayer is another name for followBehindPlayer.
  ENUM_IN_CLASS(
      RSBehaviourType, aimAtPlayer, aimAtNearestOpponentToPlayer, followBehindPlayer, pinToPlayer = 2, orbitalTransitionToGameplay)
  RSBehaviourType behaviourType = RSBehaviourType::aimAtPlayer;  // with any other value, the camera doesn't turn to the car
  bool useOverallEnvelope = false;
  engine::Curve Envelope;        // strength of the sequence
  float exitPoint = 1;           // in the last segment: progress at which the start ends
  float ambientBroadRumble = 0;  // an occasional jolt of this amplitude

 private:
  float slowMoCurrentTime = 0;  // s of real time since the slow motion began
  bool didTriggerSuper = false;
};

// The camera path of a rolling start, placed on the first track piece. It moves the running sequence's camera as the player's car
// advances.
class RSCameraRig : public engine::Component {
 public:
  std::vector<engine::Ref<RSMotionFlow>> rsMotionStack;  // the segments in driving order

  void Activate();                           // begins to move the camera
  bool LeadOut() const { return _leadOut; }  // true once the car has left the last segment: the chase camera takes over
  void Declare(engine::Declaration& d) override;
  void EachFrame() override {
    if (_active) Follow();
  }

  // ---- starting positions of rivals; no level sets any yet
  bool UseManualOpponentSpawns = true;
  std::vector<engine::Ref<engine::Transform>> takedownSpawnPoints;
  bool TryGetNextManualSpawnPoint(engine::Vector3& position);  // false if all points are taken

 private:
  void Follow();  // moves the camera, or switches this object off once the sequence is over
  void Move(const engine::Ref<engine::Transform>& car, ScriptedSequence& sequence);

  bool _active = false;
  size_t _rsMotionIndex = 0;  // index of the current segment
  bool _leadOut = false;
  size_t _manualOpponentSpawnIndex = 0;
};

}  // namespace KovraEngine
