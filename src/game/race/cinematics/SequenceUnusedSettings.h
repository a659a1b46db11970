#pragma once
#include <vector>
#include "game/race/cinematics/ScriptedSequenceSettings.h"

namespace KovraEngine {

// Further settings of a ScriptedSequence. No sequence of the game uses them yet.
struct SequenceUnusedSettings {
  // ---- start and end
  bool alwaysFullMagnitude = false;            // ignores overallMagnitude
  bool alwaysTriggerInEditor = false;          // has no effect
  bool enableCameraOnSequenceStart = false;    // switches on the race camera, which a cutscene may have switched off
  bool endSequenceIfWaitConditionMet = false;  // ends once waitFlag is fulfilled
  bool autoEndIfCarOnGround = false;           // ends once the player's car touches the ground
  bool autoEndAfterVelocityApex = false;       // ends once the car begins to fall
  bool disableSceneObjectAfterPlaying = false;
  bool RejectNewScriptedSequencesBeforeExire = false;  // no other sequence can replace it

  // ---- cars
  bool IsIngameCinematicCutScene = false;  // the player's car doesn't damage rivals
  // Where the player's car and the rivals, in their order, are placed when the sequence starts.
  engine::Ref<engine::Transform> playerTeleportOnSequenceStart;
  std::vector<engine::Ref<engine::Transform>> aiTeleportOnSequenceStart;
  bool AffectCarSpeed = false;  // carSpeedCurve changes the car's speed
  OptionalCurve carSpeedCurve;

  // ---- time
  float holdingTimeScaleMultiplier = 1;                    // time scale factor while waiting
  engine::Ref<engine::Transform> timeTransform;            // its local height sets the time scale and overrides everything else
  bool multiplyTimeScaleByPlayerNavigatorDanager = false;  // slows down before a collision
  bool multiplyPlayerControlByTimeScale = false;           // the player steers less in slow motion

  // ---- camera
  ENUM_IN_CLASS(UpdateMode, EachFrame, AfterFrame, EachStep)
  UpdateMode cameraUpdateMode = UpdateMode::EachFrame;  // phase in which the camera follows the sequence
  // Replaces position, rotation and settings of pose B (see SequenceCameraPose).
  engine::Ref<engine::Transform> cameraDeviationTransformB;
  // Shift of the camera in m, in world space, at the start and at the end of the sequence.
  engine::Vector3 cameraOffsetPositionA{0};
  engine::Vector3 cameraOffsetPositionB{0};
  bool SetCameraBehindPlayerForCustomLookTarget = false;  // the player's car is between the camera and the target
  float CameraDistanceBehindPlayer = 3;                   // m between camera and car, for SetCameraBehindPlayerForCustomLookTarget
  bool usePlayerRotation = false;                         // the camera has the car's rotation
  bool restrictAngleDeviation = false;
  float maxDegreesDeviation = 30;  // largest angle between the camera and the chase view, if restrictAngleDeviation is set

  // ---- field of view
  struct FovLerp {
    bool Enabled = false;
    float Start = 60;  // degrees
    float End = 60;    // degrees
    engine::Curve Curve = engine::Curve::Linear(0, 0, 1, 1);
    void Declare(engine::Declaration& d);
  };
  engine::Ref<engine::Transform> FOVTransform;  // its local height replaces cameraFOVHijackCurve
  FovLerp cameraFOVLerp;                        // if enabled, replaces FOVTransform and cameraFOVAdjust, too

  // ---- chase camera
  bool useReverseGameplayCam = false;  // the chase camera stays where it is, and the car drives past it
  // Weight, 0 to 1, with which the camera's distance from the car changes to gameplayCameraDistanceOverride.
  OptionalCurve cameraDistanceAffectCurve;
  bool affectShakeAndSlam = false;  // shakeAndSlamCurve counts only if this is set
  OptionalCurve shakeAndSlamCurve;  // factor on the camera's reaction to heavy landings

  void Declare(engine::Declaration& d);
};

}  // namespace KovraEngine
