#pragma once
#include <optional>
#include <string>
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

// Conditions for which a sequence can wait; GameEngine::CheckSequenceWaitFlag checks them. In spite of its name, waitWhileAscending
// waits until the player's car rises.
ENUM(SEQUENCE_WAIT_FLAG, NONE, tutorial_touch, tutorial_turn, tutorial_boost, tutorial_takedown, tutorial_pause, waitWhileAirBourne,
    waitIndefinitely, waitWhileAscending, tutorial_brake, boostReminder, userPausedGame)

// The settings of a ScriptedSequence, by subject. They are base classes of it, so that all of them are fields of the sequence.
namespace KovraEngine {

class ScriptedSequence;

using OptionalCurve = std::optional<engine::Curve>;  // over the sequence's progress, 0 to 1

// When the sequence runs, and what happens at its start and end.
struct SequencePlayback {
  std::string triggerID;             // id by which level triggers start it
  float overallMagnitude = 1;        // strength of the effect on time and camera, 0 to 1
  bool isIntroSequence = false;      // after a pause, the resume countdown runs, since the player drives during the sequence
  bool isHollywoodSequence = false;  // slow motion, which the triggers of a level start only occasionally
  // In spite of its name, the probability that a trigger doesn't start the slow motion. 1: it never starts.
  float hollywoodTriggerChance = 1;
  float sequenceDuration = 1;  // s of real time
  bool runOnce = true;

  SEQUENCE_WAIT_FLAG waitFlag = SEQUENCE_WAIT_FLAG::NONE;
  float waitPoint = 1;  // share of the duration at which the sequence waits for waitFlag; at 1, it ends without waiting

  bool BroadcastOnSequenceEnd = false;  // informs the HUD, with the text BroadcastMSG
  std::string BroadcastMSG;
  engine::Ref<ScriptedSequence> followOnSequence;  // starts when this one has ended
};

// Effect on the cars.
struct SequenceCars {
  bool useAIControl = false;  // the AI drives the player's car
  bool playerInvincibleInSequence = false;
};

// Effect on the speed of the game, and the sound of slow motion.
struct SequenceTime {
  OptionalCurve timeCurve;                    // time scale
  float timeScaleMultiplierProgrammatic = 1;  // further factor, which code sets while the sequence runs
  float lowTimeScaleSteeringBoost = 0;        // strengthens the steering, which is weaker in slow motion; 0 has no effect

  bool playSlowMotionAudio = false;
  float slowMotionEndTrigger = 1;          // time scale at which this sound ends
  float slowMotionFadeInDuration = .01f;   // s
  float slowMotionFadeOutDuration = .01f;  // s
};

// The target at which the camera looks.
struct SequenceLookTarget {
  bool lookAtPlayer = false;
  bool applyRotationDeviationToLookAt = false;      // turns the view away from the player by the rotation of the pose
  engine::Ref<engine::Transform> customLookTarget;  // used unless lookAtPlayer is set
  OptionalCurve customLookAtCurve;                  // how far the camera turns to this target
  engine::Vector3 LookOffset{0};                    // m from this target, in world space
  OptionalCurve LookOffsetCurve;                    // weight of LookOffset
  bool keepsCarInPicture = false;  // for customLookTarget: limits how far the camera turns away from the player's car
};

// Where the camera moves and turns, away from the chase view.
struct SequenceCameraPose {
  // Pose:         at the pose that is set below
  // AroundCar:    also at the pose, but the camera moves there around the player's car, not closely above it
  // BesideTarget: near the look target, low above the road
  // BeforeBoth:   ahead of the player's car and the look target, looking back at both
  // The last two use only the positions of the pose, in m to the right, up and ahead, and always move from A to B.
  ENUM_IN_CLASS(CameraPlacement, Pose, AroundCar, BesideTarget, BeforeBoth)
  CameraPlacement cameraPlacement = CameraPlacement::Pose;
  bool staysOverRoad = false;  // keeps the camera low above the road, since trees, signs and bridges beside it could hide the car

  // How far the camera moves and turns, 0 to 1. Without a curve, it stays in the chase view.
  OptionalCurve cameraPositionOffsetCurve;
  OptionalCurve cameraRotationOffsetCurve;

  // ---- the pose: A, or with transitionAToB a movement from A to B
  struct DeviationSettings {
    bool RelativeToPlayerForward = false;  // the position rotates with the player's car: x is to its right, z ahead
    void Declare(engine::Declaration& d);
  };
  bool usePositionRelativeToCar = false;  // positions are offsets from the player's car, otherwise places in the world

  engine::Vector3 cameraDeviationPositionA{0};  // m
  engine::Vector3 cameraDeviationRotationA{0};  // degrees
  DeviationSettings cameraDeviationSettingsA;
  engine::Ref<engine::Transform> cameraDeviationTransformA;  // replaces the three fields above

  bool transitionAToB = false;
  OptionalCurve ABEaseCurve;                    // progress from A to B
  engine::Vector3 cameraDeviationPositionB{0};  // m
  engine::Vector3 cameraDeviationRotationB{0};  // degrees
  DeviationSettings cameraDeviationSettingsB;
};

struct SequenceFieldOfView {
  float cameraFOVAdjust = 60;          // degrees
  OptionalCurve cameraFOVHijackCurve;  // how far the field of view changes to cameraFOVAdjust, 0 to 1
};

// The behaviour of the chase camera during the sequence.
struct SequenceChaseCamera {
  bool disableCameraAntiClipping = true;       // walls don't push the camera away
  bool ShakeCameraOnTrigger = false;           // shakes the camera when the sequence starts
  float CameraShakeAmplitude = 0;              // see CarCamera::ShakeBroad
  float supressEnvironmentalCameraShakes = 0;  // share of suppressed shakes, 0 to 1

  // In spite of its name, how many m ahead MoveCameraAhead places the camera for the second shot after a won takedown race. It
  // would change the distance to the car only with cameraDistanceAffectCurve, which no sequence sets yet.
  float gameplayCameraDistanceOverride = 9.9f;
};

}  // namespace KovraEngine
