#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "game/race/cinematics/ScriptedSequenceSettings.h"
#include "game/race/cinematics/SequenceUnusedSettings.h"

namespace KovraEngine {

// Controls the time scale and the chase camera's position, aim and field of view for a span of real time. The race controller,
// GameEngine, runs one sequence at a time. The base classes contain the settings.
class ScriptedSequence : public engine::Component,
                         public SequencePlayback,
                         public SequenceCars,
                         public SequenceTime,
                         public SequenceLookTarget,
                         public SequenceCameraPose,
                         public SequenceFieldOfView,
                         public SequenceChaseCamera,
                         public SequenceUnusedSettings {
 public:
  static engine::Static<engine::Event<>> SequenceDeactivated;  // raised when any sequence ends

  void Reset();                               // restores the initial state, so that a sequence with runOnce can run again
  void Expire() { _didManualExpire = true; }  // ends the sequence at the next check of IsPlaying

  // ---- called only by the race controller
  bool Activate();        // starts or restarts the sequence; false if runOnce is set and the sequence has run already
  void UpdateSequence();  // each frame
  void Deactivate();

  // ---- progress
  bool IsPlaying() const;
  float CurrentTime() const { return _currentTime; }  // s of real time since the start
  float SequenceP() const;                            // progress, 0 to 1
  // Returns the curve's value at the current progress, or defaultValue if the curve isn't set.
  float EvaluateCurve(const OptionalCurve& curve, float defaultValue) const;

  // ---- current effect
  float Magnitude() const { return alwaysFullMagnitude ? 1 : overallMagnitude; }  // strength, 0 to 1
  float TimeScaleCurrent() const;                                                 // 1: normal speed

  engine::Vector3 PositionCurrent() const;     // position to which the camera moves
  float PositionOffsetPercentage() const;      // how far the camera moves to PositionCurrent, 0 to 1
  engine::Quaternion RotationCurrent() const;  // rotation to which the camera turns
  float RotationOffsetPercentage() const;      // how far the camera turns to RotationCurrent; values above 1 count as 1
  float FieldOfViewWeight() const;             // how far the field of view changes to cameraFOVAdjust, 0 to 1

  void Declare(engine::Declaration& d) override;

  // ---- no sequence has these effects yet (ScriptedSequenceUnused.cpp)
  float CarSpeedCurrent() const;             // in spite of its name, a factor on the cars' steering
  engine::Vector3 AdditionalOffset() const;  // m by which the camera is moved, in world space
  float SlamFactor() const;                  // factor on the camera's reaction to heavy landings

  // ---- not used by the game yet
  engine::Event<> Started;          // raised when this sequence starts
  void SetTransformLookAtOrigin();  // makes both deviation transforms look at this object

 private:
  struct Pose {
    engine::Vector3 position;
    engine::Quaternion rotation;
  };
  Pose PoseA() const;
  Pose PoseB() const;
  bool MovesToPoseB() const;
  engine::Vector3 WorldPosition(engine::Vector3 offset, const DeviationSettings& settings) const;

  float WaitTime() const { return waitPoint * sequenceDuration; }  // s from the start until the sequence waits for waitFlag
  bool IsWaiting() const;                                          // waitFlag isn't fulfilled yet

  // ---- not used by any sequence yet (ScriptedSequenceUnused.cpp)
  void TeleportCars() const;
  bool EndsEarly() const;
  float HoldingFactor() const;         // factor on the time scale while waiting
  float MaxTimeScaleInDanger() const;  // infinite if there is no limit

  float _currentTime = 0;
  bool _didRun = false;
  bool _didManualExpire = false;  // Expire was called
  bool _waitFlagCleared = false;  // the sequence no longer waits
};

}  // namespace KovraEngine
