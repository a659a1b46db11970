#pragma once
#include <vector>
#include "game/race/cinematics/ScriptedSequenceSettings.h"

namespace KovraEngine {

// Further settings of a ScriptedSequence. No sequence of the game uses them yet.
struct SequenceUnusedSettings {
  // ---- start and end
  bool alwaysFullMagnitude = false;          // ignores overallMagnitude
  bool alwaysTriggerInEditor = false;        // has no effect
  bool enableCameraOnSequenceStart = false;  // switches on the race camera, which a cutscene may have switched off
  bool endSequenceIfWaitConditionMet = false;
  bool autoEndIfCarOnGround = false;
  bool autoEndAfterVelocityApex = false;  // ends once the car begins to fall
  bool disableSceneObjectAfterPlaying = false;
  bool RejectNewScriptedSequencesBeforeExire = false;  // no other sequence can replace it

  // ---- cars
  bool IsIngameCinematicCutScene = false;  // the player's car doesn't damage rivals
  engine::Ref<engine::Transform> playerTeleportOnSequenceStart;
  // Where the rivals are placed when the sequence starts, in their order.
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
  UpdateMode cameraUpdateMode = UpdateMode::EachFrame;       // phase in which the camera follows the sequence
  engine::Ref<engine::Transform> cameraDeviationTransformB;  // replaces position, rotation and settings B
  // Shift of the camera in m at the start of the sequence, in world space.
  engine::Vector3 cameraOffsetPositionA{0};
  engine::Vector3 cameraOffsetPositionB{0};               // the same at its end
  bool SetCameraBehindPlayerForCustomLookTarget = false;  // the player's car is between the camera and the target
  float CameraDistanceBehindPlayer = 3;                   // m, for this position
  bool usePlayerRotation = false;                         // the camera turns like the car
  bool restrictAngleDeviation = false;                    // maxDegreesDeviation limits the camera's angle
  float maxDegreesDeviation = 30;                         // largest angle between the camera and the chase view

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
  bool useReverseGameplayCam = false;       // the chase camera stops following the car
  OptionalCurve cameraDistanceAffectCurve;  // how far it moves to gameplayCameraDistanceOverride, in m from the car
  bool affectShakeAndSlam = false;          // shakeAndSlamCurve changes the camera's reaction to heavy landings
  OptionalCurve shakeAndSlamCurve;          // factor on its reaction to heavy landings

  void Declare(engine::Declaration& d);
};

}  // namespace KovraEngine
