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

// The pose to which the camera moves: A, or if transitionAToB is set, a movement from A to B.
struct SequenceCameraPose {
  struct DeviationSettings {
    bool RelativeToPlayerForward = false;  // the offset rotates with the player's car
    void Declare(engine::Declaration& d);
  };

  // Ways to position the camera; if several are set, the first one applies. If none is set, the camera moves to the pose itself.
  bool isBeforeBoth = false;    // in front of the player's car and the look target, looking back at them
  bool isBesideTarget = false;  // relative to the look target instead of the player's car, and low above the road
  bool goesRoundCar = false;    // moves around the car instead of closely above it, where the car wouldn't fit into the picture

  // How far the camera moves and turns to the pose, 0 to 1. Without a curve, it stays with the chase view.
  OptionalCurve cameraPositionOffsetCurve;
  OptionalCurve cameraRotationOffsetCurve;

  bool usePositionRelativeToCar = false;  // the positions below are offsets from the player's car, otherwise places in the world

  // Positions in m: (side, height, ahead) for isBesideTarget, isBeforeBoth and RelativeToPlayerForward, otherwise along the axes of
  // the world.
  engine::Vector3 cameraDeviationPositionA{0};
  engine::Vector3 cameraDeviationRotationA{0};  // degrees
  DeviationSettings cameraDeviationSettingsA;
  engine::Ref<engine::Transform> cameraDeviationTransformA;  // replaces the three fields above

  engine::Vector3 cameraDeviationPositionB{0};
  engine::Vector3 cameraDeviationRotationB{0};  // degrees
  DeviationSettings cameraDeviationSettingsB;

  bool transitionAToB = false;
  OptionalCurve ABEaseCurve;  // progress from A to B

  bool staysOverRoad = false;  // keeps the camera low above the road, since trees, signs and bridges beside it could hide the car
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
