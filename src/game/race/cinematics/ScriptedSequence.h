#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "game/race/cinematics/ScriptedSequenceSettings.h"

namespace KovraEngine {

class DriftCar;

// Prepares a sequence when it begins. Implemented by components on the sequence's object.
class IScriptedSequenceEnterHandler {
 public:
  virtual void OnSequenceEnter(ScriptedSequence& sequence) = 0;

 protected:
  ~IScriptedSequenceEnterHandler() = default;
};

// Controls the time scale, the speed of the cars, and the chase camera's position, aim and field of view for a span of real time.
// The race controller runs one sequence at a time. Curves run over the sequence's progress, 0 to 1.
// ScriptedSequenceSettings.h describes the settings.
class ScriptedSequence : public engine::Component,
                         public SequencePlayback,
                         public SequenceCars,
                         public SequenceTime,
                         public SequenceLookTarget,
                         public SequenceCameraPose,
                         public SequenceFieldOfView,
                         public SequenceChaseCamera {
 public:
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

  void Declare(engine::Declaration& d) override;

 private:
  static void Teleport(engine::Ref<DriftCar> car, const engine::Transform& to);
  engine::Vector3 Deviation(engine::Vector3 offset, const DeviationSettings& settings) const;
  bool IsWaiting() const;  // waitFlag isn't fulfilled yet

  float _currentTime = 0;
  bool _didRun = false;
  bool _didManualExpire = false;
  bool _waitFlagCleared = false;
};

}  // namespace KovraEngine
