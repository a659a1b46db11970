#pragma once
#include <vector>
#include "game/race/cinematics/ScriptedSequenceSettings.h"

namespace KovraEngine {

// Further settings of a ScriptedSequence. No sequence of the game uses them yet.
struct SequenceUnusedSettings {
  // ---- start and end
  bool enableCameraOnSequenceStart = false;            // switches on the race camera, which a cutscene may have switched off
  bool endSequenceIfWaitConditionMet = false;          // ends the sequence once waitFlag is fulfilled
  bool autoEndIfCarOnGround = false;                   // ends the sequence once the player's car touches the ground
  bool autoEndAfterVelocityApex = false;               // ends the sequence once the player's car begins to fall
  bool disableSceneObjectAfterPlaying = false;         // deactivates the sequence's object
  bool RejectNewScriptedSequencesBeforeExire = false;  // no other sequence can replace this one
  bool alwaysTriggerInEditor = false;                  // has no effect

  // ---- cars
  bool IsIngameCinematicCutScene = false;                                 // the player's car doesn't damage rivals
  engine::Ref<engine::Transform> playerTeleportOnSequenceStart;           // place to which the player's car is moved at the start
  std::vector<engine::Ref<engine::Transform>> aiTeleportOnSequenceStart;  // places for the rivals, in their order
  bool multiplyPlayerControlByTimeScale = false;                          // the player steers less in slow motion
  bool AffectCarSpeed = false;                                            // switches carSpeedCurve on
  OptionalCurve carSpeedCurve;                                            // in spite of its name, a factor on the cars' steering

  // ---- time
  bool alwaysFullMagnitude = false;                        // ignores overallMagnitude
  float holdingTimeScaleMultiplier = 1;                    // factor on the time scale while the sequence waits
  engine::Ref<engine::Transform> timeTransform;            // its local y position is the time scale; overrides other settings
  bool multiplyTimeScaleByPlayerNavigatorDanager = false;  // slows time down before a collision

  // ---- camera pose
  ENUM_IN_CLASS(UpdateMode, EachFrame, AfterFrame, EachStep)
  UpdateMode cameraUpdateMode = UpdateMode::EachFrame;       // phase in which the camera follows the sequence
  engine::Ref<engine::Transform> cameraDeviationTransformB;  // replaces position, rotation and settings of pose B
  engine::Vector3 cameraOffsetPositionA{0};                  // shift of the camera at the start, in m, in world space
  engine::Vector3 cameraOffsetPositionB{0};                  // the same at the end
  bool usePlayerRotation = false;                            // gives the camera the rotation of the player's car

  bool SetCameraBehindPlayerForCustomLookTarget = false;  // the player's car is between the camera and the look target
  float CameraDistanceBehindPlayer = 3;                   // m between the camera and the car in this case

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
  bool useReverseGameplayCam = false;       // the chase camera stays where it is, and the car drives past it
  OptionalCurve cameraDistanceAffectCurve;  // how far the distance to the car changes to gameplayCameraDistanceOverride, 0 to 1
  bool affectShakeAndSlam = false;          // switches shakeAndSlamCurve on
  OptionalCurve shakeAndSlamCurve;          // factor on the camera's reaction to heavy landings

  void Declare(engine::Declaration& d);
};

}  // namespace KovraEngine
