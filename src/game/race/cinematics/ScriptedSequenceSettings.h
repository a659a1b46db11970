#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

// Conditions for which a sequence can wait; the race controller checks them. In spite of its name, waitWhileAscending waits until
// the player's car rises.
ENUM(SEQUENCE_WAIT_FLAG, NONE, tutorial_touch, tutorial_turn, tutorial_boost, tutorial_takedown, tutorial_pause, waitWhileAirBourne,
    waitIndefinitely, waitWhileAscending, tutorial_brake, boostReminder, userPausedGame)

// The settings of a ScriptedSequence, by subject. They are base classes of it, so that all of them are fields of the sequence.
namespace KovraEngine {

class ScriptedSequence;

using OptionalCurve = std::optional<engine::Curve>;  // over the sequence's progress, 0 to 1

// When the sequence runs, and what happens at its start and end.
struct SequencePlayback {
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
  float holdingTimeScaleMultiplier = 1;  // time scale factor while waiting

  bool autoEndIfCarOnGround = false;
  bool autoEndAfterVelocityApex = false;     // ends once the car begins to fall
  bool enableCameraOnSequenceStart = false;  // switches on the race camera, which a cutscene may have switched off
  bool disableSceneObjectAfterPlaying = false;
  bool BroadcastOnSequenceEnd = false;  // informs the HUD, with the text BroadcastMSG
  std::string BroadcastMSG;
  engine::Ref<ScriptedSequence> followOnSequence;      // starts when this one has ended
  bool RejectNewScriptedSequencesBeforeExire = false;  // no other sequence can replace it
};

// Effect on the cars.
struct SequenceCars {
  bool useAIControl = false;  // the AI drives the player's car
  bool playerInvincibleInSequence = false;
  bool IsIngameCinematicCutScene = false;  // the player's car doesn't damage rivals
  engine::Ref<engine::Transform> playerTeleportOnSequenceStart;
  std::vector<engine::Ref<engine::Transform>> aiTeleportOnSequenceStart;  // in the order of the rivals
  bool AffectCarSpeed = false;
  OptionalCurve carSpeedCurve;
};

// Effect on the speed of the game, and the sound of slow motion.
struct SequenceTime {
  OptionalCurve timeCurve;
  engine::Ref<engine::Transform> timeTransform;            // its local height sets the time scale and overrides everything else
  float timeScaleMultiplierProgrammatic = 1;               // further factor, which code sets while the sequence runs
  bool multiplyTimeScaleByPlayerNavigatorDanager = false;  // slows down before a collision
  bool multiplyPlayerControlByTimeScale = false;           // the player steers less in slow motion
  float lowTimeScaleSteeringBoost = 0;                     // compensates the weaker steering in slow motion

  bool playSlowMotionAudio = false;
  float slowMotionEndTrigger = 1;          // time scale at which this sound ends
  float slowMotionFadeInDuration = .01f;   // s
  float slowMotionFadeOutDuration = .01f;  // s
};

// What the camera looks at.
struct SequenceLookTarget {
  bool lookAtPlayer = false;
  bool applyRotationDeviationToLookAt = false;      // looks past the player by the rotation of the target pose
  engine::Ref<engine::Transform> customLookTarget;  // used unless lookAtPlayer is set
  OptionalCurve customLookAtCurve;                  // how far the camera turns to this target
  engine::Vector3 LookOffset{0};                    // m from this target, in world space
  OptionalCurve LookOffsetCurve;                    // weight of LookOffset

  bool SetCameraBehindPlayerForCustomLookTarget = false;  // with the player's car between the camera and the target
  float CameraDistanceBehindPlayer = 3;                   // m, for this position
  bool keepsCarInPicture = false;                         // limits how far the camera turns away from the car towards its target
};

// The pose to which the camera moves: A, or if transitionAToB is set, a movement from A to B.
struct SequenceCameraPose {
  struct DeviationSettings {
    bool RelativeToPlayerForward = false;  // the offset rotates with the player's car
    void Declare(engine::Declaration& d);
  };

  // How far the camera moves and turns to the pose.
  OptionalCurve cameraPositionOffsetCurve;
  OptionalCurve cameraRotationOffsetCurve;

  engine::Vector3 cameraDeviationPositionA{0};  // m
  engine::Vector3 cameraDeviationRotationA{0};  // degrees
  DeviationSettings cameraDeviationSettingsA;
  engine::Ref<engine::Transform> cameraDeviationTransformA;  // replaces the three fields above

  engine::Vector3 cameraDeviationPositionB{0};  // m
  engine::Vector3 cameraDeviationRotationB{0};  // degrees
  DeviationSettings cameraDeviationSettingsB;
  engine::Ref<engine::Transform> cameraDeviationTransformB;  // replaces the three fields above

  bool transitionAToB = false;
  OptionalCurve ABEaseCurve;                 // progress from A to B
  engine::Vector3 cameraOffsetPositionA{0};  // m in world space, added at the start
  engine::Vector3 cameraOffsetPositionB{0};  // m in world space, added at the end

  bool usePositionRelativeToCar = false;  // the positions are offsets from the player's car
  bool usePlayerRotation = false;         // the camera turns like the car
  bool staysOverRoad = false;   // keeps the camera low above the road, since trees, signs and bridges beside it could hide the car
  bool goesRoundCar = false;    // moves around the car instead of closely above it, where the car wouldn't fit into the picture
  bool isBesideTarget = false;  // the position is relative to the look target instead of the player's car, and low above the road
  bool isBeforeBoth = false;    // the position is in front of both cars, looking back at the look target
};

struct SequenceFieldOfView {
  struct FovLerp {
    bool Enabled = false;
    float Start = 60;  // degrees
    float End = 60;    // degrees
    engine::Curve Curve = engine::Curve::Linear(0, 0, 1, 1);
    void Declare(engine::Declaration& d);
  };

  float cameraFOVAdjust = 60;                   // degrees
  OptionalCurve cameraFOVHijackCurve;           // weight of cameraFOVAdjust
  engine::Ref<engine::Transform> FOVTransform;  // its local height replaces this weight
  FovLerp cameraFOVLerp;                        // if enabled, replaces the three fields above
};

// How the chase camera behaves meanwhile.
struct SequenceChaseCamera {
  ENUM_IN_CLASS(UpdateMode, EachFrame, AfterFrame, EachStep)
  UpdateMode cameraUpdateMode = UpdateMode::EachFrame;  // phase in which the camera follows the sequence
  bool useReverseGameplayCam = false;                   // the chase camera stops following the car
  bool disableCameraAntiClipping = true;                // walls don't push the camera away
  bool restrictAngleDeviation = false;
  float maxDegreesDeviation = 30;               // largest angle between the camera and the chase view
  float gameplayCameraDistanceOverride = 9.9f;  // m from the car
  OptionalCurve cameraDistanceAffectCurve;      // weight of this distance

  bool ShakeCameraOnTrigger = false;
  float CameraShakeAmplitude = 0;
  float supressEnvironmentalCameraShakes = 0;  // share of suppressed shakes, 0 to 1
  bool affectShakeAndSlam = false;
  OptionalCurve shakeAndSlamCurve;  // factor on the camera's reaction to heavy landings
};

}  // namespace KovraEngine
