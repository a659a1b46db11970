#pragma once
#include <optional>
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

// What a sequence can wait for; the race controller knows whether it has come.
ENUM(SEQUENCE_WAIT_FLAG, NONE, tutorial_touch, tutorial_turn, tutorial_boost, tutorial_takedown, tutorial_pause, waitWhileAirBourne,
    waitIndefinitely, waitWhileAscending, tutorial_brake, boostReminder, userPausedGame)

namespace KovraEngine {

class DriftCar;
class ScriptedSequence;

// On a sequence's object: prepares it as it begins.
class IScriptedSequenceEnterHandler {
 public:
  virtual void OnSequenceEnter(ScriptedSequence& sequence) = 0;

 protected:
  ~IScriptedSequenceEnterHandler() = default;
};

// For a span of real time it takes over the game's time scale, the speed of the cars, and the chase camera's pose, aim and
// field of view. The race controller runs one at a time; curves are over the sequence's progress, 0 to 1.
class ScriptedSequence : public engine::Component {
 public:
  ENUM_IN_CLASS(UpdateMode, EachFrame, AfterFrame, EachStep)  // when the camera follows it
  struct DeviationSettings {
    bool RelativeToPlayerForward = false;  // the offset turns with the player's car
    void Declare(engine::Declaration& d);
  };
  struct FovLerp {
    bool Enabled = false;
    float Start = 60, End = 60;  // degrees
    engine::Curve Curve = engine::Curve::Linear(0, 0, 1, 1);
    void Declare(engine::Declaration& d);
  };
  using OptionalCurve = std::optional<engine::Curve>;

  static engine::Static<engine::Event<>> SequenceDeactivated;  // any of them
  engine::Event<> Started;

  // ---- the race controller's
  bool Activate(bool reset);  // false: it runs once, and has
  void UpdateSequence();      // each frame
  void Deactivate();
  void Reset();  // as if it had never run
  void Expire() { _didManualExpire = true; }

  float CurrentTime() const { return _currentTime; }  // s, real
  float SequenceP() const { return sequenceDuration > 0 ? engine::Clamp01(_currentTime / sequenceDuration) : 0; }
  float Magnitude() const { return alwaysFullMagnitude ? 1 : overallMagnitude; }
  bool IsPlaying() const { return _didRun && _currentTime <= sequenceDuration && SequenceP() < 1 && !_didManualExpire; }
  float TimeScaleCurrent() const;
  float CarSpeedCurrent() const { return AffectCarSpeed ? At(carSpeedCurve, 1) : 1; }

  // ---- where the camera is to go, and how much of the way
  engine::Vector3 PositionCurrent() const;
  engine::Quaternion RotationCurrent() const;
  float PositionOffsetPercentage() const { return engine::Clamp01(At(cameraPositionOffsetCurve, 0) * Magnitude()); }
  float RotationOffsetPercentage() const { return At(cameraRotationOffsetCurve, 0) * Magnitude(); }
  float At(const OptionalCurve& curve, float without) const { return curve ? curve->Evaluate(SequenceP()) : without; }
  void SetTransformLookAtOrigin();  // for authors: both deviation transforms look at this object

  // ---- play
  std::string triggerID;       // level triggers start it by this
  float overallMagnitude = 1;  // strength of what it does to time and camera, 0 to 1
  bool alwaysFullMagnitude = false;
  bool isIntroSequence = false;  // a pause during it ends with the resume countdown
  bool alwaysTriggerInEditor = false;
  bool isHollywoodSequence = false;  // slow motion: triggers start it only now and then
  float hollywoodTriggerChance = 1;
  float sequenceDuration = 1;  // s, real
  bool runOnce = true;
  SEQUENCE_WAIT_FLAG waitFlag = SEQUENCE_WAIT_FLAG::NONE;
  float waitPoint = 1;  // share of the duration at which it waits
  bool endSequenceIfWaitConditionMet = false;
  float holdingTimeScaleMultiplier = 1;  // while it waits
  bool autoEndIfCarOnGround = false, autoEndAfterVelocityApex = false;
  bool enableCameraOnSequenceStart = false, disableSceneObjectAfterPlaying = false;
  bool BroadcastOnSequenceEnd = false;
  std::string BroadcastMSG;
  bool useAIControl = false;  // the computer drives the player's car
  bool playerInvincibleInSequence = false;
  engine::Ref<ScriptedSequence> followOnSequence;
  bool IsIngameCinematicCutScene = false;  // the player's car hurts no rivals
  bool RejectNewScriptedSequencesBeforeExire = false;
  engine::Ref<engine::Transform> playerTeleportOnSequenceStart;
  std::vector<engine::Ref<engine::Transform>> aiTeleportOnSequenceStart;  // in the order of the rivals

  // ---- time and cars
  OptionalCurve timeCurve;
  engine::Ref<engine::Transform> timeTransform;  // its local height is the time scale, whatever else says
  float timeScaleMultiplierProgrammatic = 1;
  bool multiplyTimeScaleByPlayerNavigatorDanager = false;  // slower before a collision
  bool multiplyPlayerControlByTimeScale = false;
  float lowTimeScaleSteeringBoost = 0;  // makes up for what steering loses while time is slow
  bool AffectCarSpeed = false;
  OptionalCurve carSpeedCurve;
  bool playSlowMotionAudio = false;
  float slowMotionEndTrigger = 1, slowMotionFadeInDuration = .01f, slowMotionFadeOutDuration = .01f;

  // ---- camera
  UpdateMode cameraUpdateMode = UpdateMode::EachFrame;
  bool useReverseGameplayCam = false, disableCameraAntiClipping = true;
  bool restrictAngleDeviation = false;
  float maxDegreesDeviation = 30;
  bool ShakeCameraOnTrigger = false;
  float CameraShakeAmplitude = 0;
  float supressEnvironmentalCameraShakes = 0;  // share, 0 to 1
  bool affectShakeAndSlam = false;
  OptionalCurve shakeAndSlamCurve;
  bool lookAtPlayer = false, applyRotationDeviationToLookAt = false;
  engine::Ref<engine::Transform> customLookTarget;
  bool SetCameraBehindPlayerForCustomLookTarget = false;
  float CameraDistanceBehindPlayer = 3;  // m
  OptionalCurve customLookAtCurve, LookOffsetCurve;
  engine::Vector3 LookOffset{0};
  float gameplayCameraDistanceOverride = 9.9f;  // m
  OptionalCurve cameraDistanceAffectCurve;
  bool usePositionRelativeToCar = false, usePlayerRotation = false;
  bool staysOverRoad = false;      // low, and not beside it, where trees, signs and bridges could hide the car
  bool goesRoundCar = false;       // on the way to its place, not close over it, where the car wouldn't fit into the picture
  bool isBesideTarget = false;     // its place is seen from the look target, not from the player's car; low above the road
  bool isBeforeBoth = false;       // the look target and the player's car, and looks back at the former
  bool keepsCarInPicture = false;  // looks no farther aside to its target
  OptionalCurve cameraPositionOffsetCurve, cameraRotationOffsetCurve;
  DeviationSettings cameraDeviationSettingsA, cameraDeviationSettingsB;
  engine::Vector3 cameraDeviationPositionA{0}, cameraDeviationRotationA{0}, cameraDeviationPositionB{0},
      cameraDeviationRotationB{0};
  engine::Ref<engine::Transform> cameraDeviationTransformA, cameraDeviationTransformB;  // in place of those numbers
  bool transitionAToB = false;
  OptionalCurve ABEaseCurve;
  engine::Vector3 cameraOffsetPositionA{0}, cameraOffsetPositionB{0};  // in the world, at its begin and end
  engine::Ref<engine::Transform> FOVTransform;
  OptionalCurve cameraFOVHijackCurve;  // towards the next
  float cameraFOVAdjust = 60;
  FovLerp cameraFOVLerp;

  void Declare(engine::Declaration& d) override;

 private:
  static void Teleport(engine::Ref<DriftCar> car, const engine::Transform& to);
  engine::Vector3 Deviation(engine::Vector3 offset, const DeviationSettings& settings) const;
  bool IsWaiting() const;  // what it waits for hasn't come

  float _currentTime = 0;
  bool _didRun = false, _didManualExpire = false, _waitFlagCleared = false;
};

}  // namespace KovraEngine
