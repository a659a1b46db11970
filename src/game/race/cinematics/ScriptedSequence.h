#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "game/race/cinematics/ScriptedSequenceSettings.h"
#include "game/race/cinematics/SequenceUnusedSettings.h"

namespace KovraEngine {

// Prepares a sequence when it begins. Implemented by components on the sequence's object.
class IScriptedSequenceEnterHandler {
 public:
  virtual void OnSequenceEnter(ScriptedSequence& sequence) = 0;

 protected:
  ~IScriptedSequenceEnterHandler() = default;
};

// Controls the time scale and the chase camera's position, aim and field of view for a span of real time. The race controller runs
// one sequence at a time. Curves run over the sequence's progress, 0 to 1. The camera moves to pose A (a position and a rotation),
// or from A to pose B. ScriptedSequenceSettings.h and SequenceUnusedSettings.h describe the settings.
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
  static engine::Static<engine::Event<>> SequenceDeactivated;  // sent when any sequence ends
  engine::Event<> Started;                                     // sent when this sequence starts

  void Reset();                               // restores the initial state, so that a sequence with runOnce can run again
  void Expire() { _didManualExpire = true; }  // ends it at the next check of IsPlaying

  // ---- called only by the race controller
  bool Activate();        // starts it, or restarts it if it runs; returns false if it runs only once and has run already
  void UpdateSequence();  // each frame
  void Deactivate();

  // ---- state
  float CurrentTime() const { return _currentTime; }  // s of real time since the start
  // Returns the progress, 0 to 1.
  float SequenceP() const { return sequenceDuration > 0 ? engine::Clamp01(_currentTime / sequenceDuration) : 0; }
  float Magnitude() const { return alwaysFullMagnitude ? 1 : overallMagnitude; }  // strength of the effect, 0 to 1
  bool IsPlaying() const;
  float TimeScaleCurrent() const;  // 1: normal speed
  // In spite of its name, returns a factor for the cars' steering. No sequence sets it yet.
  float CarSpeedCurrent() const { return AffectCarSpeed ? EvaluateCurve(carSpeedCurve, 1) : 1; }
  // Returns the value of the curve at the current progress, or defaultValue without a curve.
  float EvaluateCurve(const OptionalCurve& curve, float defaultValue) const {
    return curve ? curve->Evaluate(SequenceP()) : defaultValue;
  }

  // ---- camera
  engine::Vector3 PositionCurrent() const;     // position to which the camera moves
  engine::Quaternion RotationCurrent() const;  // rotation to which it turns
  float FieldOfViewWeight() const;             // how far the field of view changes to cameraFOVAdjust, 0 to 1
  // How far the camera moves and turns to its target, 0 to 1.
  float PositionOffsetPercentage() const { return engine::Clamp01(EvaluateCurve(cameraPositionOffsetCurve, 0) * Magnitude()); }
  float RotationOffsetPercentage() const { return EvaluateCurve(cameraRotationOffsetCurve, 0) * Magnitude(); }

  void Declare(engine::Declaration& d) override;

  // ---- no sequence has these effects yet
  engine::Vector3 AdditionalOffset() const;  // m by which the camera is moved, in world space
  float SlamFactor() const;                  // factor on the camera's reaction to heavy landings

  // ---- not called by the game yet
  void SetTransformLookAtOrigin();  // makes both deviation transforms look at this object

 private:
  // Returns the position of a pose in world space.
  engine::Vector3 PosePosition(engine::Vector3 offset, const DeviationSettings& settings) const;
  bool MovesToPoseB() const;
  bool IsWaiting() const;  // waitFlag isn't fulfilled yet

  // Defined in ScriptedSequenceUnused.cpp:
  void TeleportCars() const;
  bool EndsEarly() const;
  float HoldingFactor() const;         // factor on the time scale while waiting
  float MaxTimeScaleInDanger() const;  // infinite if there is no limit

  float _currentTime = 0;
  bool _didRun = false;
  bool _didManualExpire = false;  // Expire was called
  bool _waitFlagCleared = false;
};

}  // namespace KovraEngine
