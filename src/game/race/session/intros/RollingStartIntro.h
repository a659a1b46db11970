#pragma once
#include "core/Layers.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEvents.h"
#include "game/race/session/intros/RaceIntro.h"

class CarCamera;

namespace KovraEngine {

class DriftCar;

// Sets the speed of all cars to this share of their top speeds.
void RollCars(float speedRatio);

// Returns true if a tap skips the intro, which has run for "elapsed" seconds. Early taps don't count: a finger may still rest on
// the screen from the menu, or already steer.
bool IsRollingStartSkipped(float elapsed);

// A rolling start: all cars begin at half their top speed while a camera films them. Subclasses move two points, the camera
// position and the aim. A scripted sequence follows these points until the start is over. A tap skips the intro.
//   RollingStartShots.h   the camera moves freely, on any track
//   TrackRollingStarts.h  the first track piece defines how the camera moves
class RollingStartIntro_Base : public RaceIntro {
 public:
  engine::Ref<ScriptedSequence> Sequence;  // set in the scene
  void Reset() override {
    StopListening();
    mUpdateLoop = nullptr;
  }
  void Declare(engine::Declaration& d) override;

 protected:
  static constexpr float wideFov = 75;  // degrees

  void OnPlay() override;
  void OnCompleted() override;
  virtual void StartSequence();     // called by OnPlay: prepares the sequence and the two points, and lets the cars roll
  virtual void RollingStartLoop();  // each frame: calls MoveCamera, and passes the result on to the sequence
  virtual void MoveCamera() {}      // sets _cameraPosition, _aimPosition and _introFOV; there always is a target car

  static const engine::Transform& PlayerTransform();
  void ChooseFilmedCar();    // sets _targetCar by _carIndex
  void SetUpBesidePlayer();  // places the camera behind the player's car, to the right
  int NumRivalCars() const;

  // ---- helpers for MoveCamera
  static constexpr int solidLayers = LayerMasks::EngineWall | LayerMasks::EngineGround;
  static CarCamera& ChaseCamera();
  // Returns the point at this offset from a place above the car's roof. If a wall stands between, the point is "wallDistance"
  // metres in front of the wall.
  static engine::Vector3 VisiblePoint(const engine::Transform& car, engine::Vector3 offset, float wallDistance);
  // Returns the position, raised to this height above the ground if it is lower.
  static engine::Vector3 AboveGround(engine::Vector3 position, float height);
  // Returns the field of view in degrees in which the car looks as large as with baseFov at baseDistance (m).
  static float FovForDistance(float distance, float baseFov, float baseDistance);

  // The base class clears mUpdateLoop when the intro is completed.
  bool IsCompleted() const { return !mUpdateLoop; }
  void CompleteOnce() {  // the end of the sequence and a tap may both complete the intro
    if (!IsCompleted()) Complete();
  }

  // These times are independent of slow motion.
  float _introTimer = 0;               // time in s since the intro began
  float _subTimer = 0;                 // time in s since the last cut; for subclasses
  float _rollingStartDuration = 4.5f;  // time in s after which the camera returns to the chase

  int _carIndex = 0;  // index of the filmed rival; if there is no such rival, the player is filmed
  engine::Ref<DriftCar> _targetCar;
  engine::Vector3 _cameraPosition{0};
  engine::Vector3 _aimPosition{0};
  float _introFOV = wideFov;                                     // degrees
  engine::Ref<engine::Transform> _cameraTransform;               // passes _cameraPosition on to the sequence
  engine::Ref<engine::Transform> _aimTransform;                  // passes _aimPosition on to it
  ENGINESTATE m_EngineInitialState = ENGINESTATE::rollingStart;  // state of the race during the intro

 private:
  void StopListening() { ScriptedSequence::SequenceDeactivated.Remove<&RollingStartIntro_Base::CompleteOnce>(this); }
};

}  // namespace KovraEngine
