#pragma once
#include <optional>
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

// Conditions for which a sequence can wait; the race controller checks them. In spite of its name, waitWhileAscending waits until
// the player's car rises.
ENUM(SEQUENCE_WAIT_FLAG, NONE, tutorial_touch, tutorial_turn, tutorial_boost, tutorial_takedown, tutorial_pause, waitWhileAirBourne,
    waitIndefinitely, waitWhileAscending, tutorial_brake, boostReminder, userPausedGame)

namespace KovraEngine {

class DriftCar;
class ScriptedSequence;

// Prepares a sequence when it begins. Implemented by components on the sequence's object.
class IScriptedSequenceEnterHandler {
 public:
  virtual void OnSequenceEnter(ScriptedSequence& sequence) = 0;

 protected:
  ~IScriptedSequenceEnterHandler() = default;
};

// Controls the time scale, the speed of the cars, and the chase camera's position, aim and field of view for a span of real time.
// The race controller runs one sequence at a time. Curves run over the sequence's progress, 0 to 1.
class ScriptedSequence : public engine::Component {
 public:
  ENUM_IN_CLASS(UpdateMode, EachFrame, AfterFrame, EachStep)  // phase in which the camera follows the sequence
  struct DeviationSettings {
    bool RelativeToPlayerForward = false;  // the offset rotates with the player's car
    void Declare(engine::Declaration& d);
  };
  struct FovLerp {
    bool Enabled = false;
    float Start = 60, End = 60;  // degrees
    engine::Curve Curve = engine::Curve::Linear(0, 0, 1, 1);
    void Declare(engine::Declaration& d);
  };
  using OptionalCurve = std::optional<engine::Curve>;

  static engine::Static<engine::Event<>> SequenceDeactivated;  // sent when any sequence ends
  engine::Event<> Started;

  // ---- called by the race controller
  bool Activate(bool reset);  // false if the sequence runs only once and has run already
  void UpdateSequence();      // each frame
  void Deactivate();
  void Reset();  // to the state before the first run
  void Expire() { _didManualExpire = true; }

  float CurrentTime() const { return _currentTime; }  // s of real time
  float SequenceP() const { return sequenceDuration > 0 ? engine::Clamp01(_currentTime / sequenceDuration) : 0; }
  float Magnitude() const { return alwaysFullMagnitude ? 1 : overallMagnitude; }
  bool IsPlaying() const { return _didRun && _currentTime <= sequenceDuration && SequenceP() < 1 && !_didManualExpire; }
  float TimeScaleCurrent() const;
  float CarSpeedCurrent() const { return AffectCarSpeed ? EvaluateCurve(carSpeedCurve, 1) : 1; }

  // ---- camera target, and the share by which the camera moves to it
  engine::Vector3 PositionCurrent() const;
  engine::Quaternion RotationCurrent() const;
  float PositionOffsetPercentage() const { return engine::Clamp01(EvaluateCurve(cameraPositionOffsetCurve, 0) * Magnitude()); }
  float RotationOffsetPercentage() const { return EvaluateCurve(cameraRotationOffsetCurve, 0) * Magnitude(); }
  float EvaluateCurve(const OptionalCurve& curve, float defaultValue) const {
    return curve ? curve->Evaluate(SequenceP()) : defaultValue;
  }
  void SetTransformLookAtOrigin();  // for authors: both deviation transforms then look at this object

  // ---- playback
  std::string triggerID;               // id by which level triggers start it
  float overallMagnitude = 1;          // strength of the effect on time and camera, 0 to 1
  bool alwaysFullMagnitude = false;    // ignores overallMagnitude
  bool isIntroSequence = false;        // a pause during the sequence ends with the resume countdown
  bool alwaysTriggerInEditor = false;  // has no effect
  bool isHollywoodSequence = false;    // slow motion that triggers start only occasionally
  float hollywoodTriggerChance = 1;    // probability that a level trigger doesn't start the slow motion
  float sequenceDuration = 1;          // s of real time
  bool runOnce = true;
  SEQUENCE_WAIT_FLAG waitFlag = SEQUENCE_WAIT_FLAG::NONE;
  float waitPoint = 1;  // share of the duration at which the sequence waits for waitFlag
  bool endSequenceIfWaitConditionMet = false;
  float holdingTimeScaleMultiplier = 1;                                 // time scale factor while waiting
  bool autoEndIfCarOnGround = false, autoEndAfterVelocityApex = false;  // autoEndAfterVelocityApex: once the car begins to fall
  // enableCameraOnSequenceStart: switches on the race camera, which a cutscene may have switched off.
  bool enableCameraOnSequenceStart = false, disableSceneObjectAfterPlaying = false;
  bool BroadcastOnSequenceEnd = false;  // informs the HUD, with the text BroadcastMSG
  std::string BroadcastMSG;
  bool useAIControl = false;  // the AI drives the player's car
  bool playerInvincibleInSequence = false;
  engine::Ref<ScriptedSequence> followOnSequence;      // starts when this one has ended
  bool IsIngameCinematicCutScene = false;              // the player's car doesn't damage rivals
  bool RejectNewScriptedSequencesBeforeExire = false;  // no other sequence can replace it
  engine::Ref<engine::Transform> playerTeleportOnSequenceStart;
  std::vector<engine::Ref<engine::Transform>> aiTeleportOnSequenceStart;  // in the order of the rivals

  // ---- time and cars
  OptionalCurve timeCurve;
  engine::Ref<engine::Transform> timeTransform;            // its local height sets the time scale and overrides everything else
  float timeScaleMultiplierProgrammatic = 1;               // further factor, which code sets while the sequence runs
  bool multiplyTimeScaleByPlayerNavigatorDanager = false;  // slows down before a collision
  bool multiplyPlayerControlByTimeScale = false;           // the player steers less in slow motion
  float lowTimeScaleSteeringBoost = 0;                     // compensates the weaker steering in slow motion
  bool AffectCarSpeed = false;
  OptionalCurve carSpeedCurve;
  bool playSlowMotionAudio = false;
  // Of this sound: the time scale at which it ends, and its fades in s.
  float slowMotionEndTrigger = 1, slowMotionFadeInDuration = .01f, slowMotionFadeOutDuration = .01f;

  // ---- camera
  UpdateMode cameraUpdateMode = UpdateMode::EachFrame;
  // useReverseGameplayCam: the chase camera stops following the car. disableCameraAntiClipping: walls don't push the camera away.
  bool useReverseGameplayCam = false, disableCameraAntiClipping = true;
  bool restrictAngleDeviation = false;
  float maxDegreesDeviation = 30;  // largest angle between the camera and the chase view
  bool ShakeCameraOnTrigger = false;
  float CameraShakeAmplitude = 0;
  float supressEnvironmentalCameraShakes = 0;  // share of suppressed shakes, 0 to 1
  bool affectShakeAndSlam = false;
  OptionalCurve shakeAndSlamCurve;  // factor on the camera's reaction to heavy landings
  // applyRotationDeviationToLookAt: the camera looks past the player by the rotation of its target pose.
  bool lookAtPlayer = false, applyRotationDeviationToLookAt = false;
  engine::Ref<engine::Transform> customLookTarget;        // what the camera looks at, unless lookAtPlayer is set
  bool SetCameraBehindPlayerForCustomLookTarget = false;  // with the player's car between the camera and that target
  float CameraDistanceBehindPlayer = 3;                   // m, for this position
  OptionalCurve customLookAtCurve, LookOffsetCurve;       // how far the camera turns to the target; weight of LookOffset
  engine::Vector3 LookOffset{0};                          // m from the target, in world space
  float gameplayCameraDistanceOverride = 9.9f;            // m
  OptionalCurve cameraDistanceAffectCurve;                // weight of this distance
  // usePositionRelativeToCar: the positions of the target pose are offsets from the player's car. usePlayerRotation: the camera turns
  // like the car.
  bool usePositionRelativeToCar = false, usePlayerRotation = false;
  bool staysOverRoad = false;  // keeps the camera low above the road, since trees, signs and bridges beside it could hide the car
  // Moves the camera around the car instead of closely above it, where the car wouldn't fit into the picture.
  bool goesRoundCar = false;
  bool isBesideTarget = false;  // the position is relative to the look target instead of the player's car, and low above the road
  bool isBeforeBoth = false;    // the position is in front of both cars, looking back at the look target
  bool keepsCarInPicture = false;  // limits how far the camera turns away from the car towards its target
  // How far the camera moves and turns to its target pose.
  OptionalCurve cameraPositionOffsetCurve, cameraRotationOffsetCurve;
  // The target pose: A, or if transitionAToB is set, a movement from A to B.
  DeviationSettings cameraDeviationSettingsA, cameraDeviationSettingsB;
  engine::Vector3 cameraDeviationPositionA{0}, cameraDeviationRotationA{0}, cameraDeviationPositionB{0},
      cameraDeviationRotationB{0};
  engine::Ref<engine::Transform> cameraDeviationTransformA, cameraDeviationTransformB;  // replace the values above
  bool transitionAToB = false;
  OptionalCurve ABEaseCurve;                                           // progress from A to B
  engine::Vector3 cameraOffsetPositionA{0}, cameraOffsetPositionB{0};  // m in world space, added at the start and at the end
  engine::Ref<engine::Transform> FOVTransform;                         // its local height replaces cameraFOVHijackCurve
  OptionalCurve cameraFOVHijackCurve;                                  // weight of cameraFOVAdjust
  float cameraFOVAdjust = 60;                                          // degrees
  FovLerp cameraFOVLerp;                                               // if enabled, replaces the three fields above

  void Declare(engine::Declaration& d) override;

 private:
  static void Teleport(engine::Ref<DriftCar> car, const engine::Transform& to);
  engine::Vector3 Deviation(engine::Vector3 offset, const DeviationSettings& settings) const;
  bool IsWaiting() const;  // waitFlag isn't fulfilled yet

  float _currentTime = 0;
  bool _didRun = false, _didManualExpire = false, _waitFlagCleared = false;
};

}  // namespace KovraEngine
