#pragma once
#include "engine/core/Curve.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEvents.h"
#include "game/race/session/intros/RaceIntro.h"

namespace engine {
class TimelineDirector;
}

namespace KovraEngine {

class DriftCar;
class RSCameraRig;

// A rolling start: all cars begin at half their top speed while a camera films them. Subclasses move two points, the camera
// position and the aim. A scripted sequence follows these points until the start is over. A tap skips it.
class RollingStartIntro_Base : public RaceIntro {
 public:
  engine::Ref<ScriptedSequence> Sequence;  // set in the scene
  void Reset() override {
    StopListening();
    mUpdateLoop = nullptr;
  }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnPlay() override;
  void OnCompleted() override;
  virtual void StartSequence();
  virtual void RollingStartLoop();

  void ChooseTarget();
  void PlaceCameraBesidePlayer();
  int NumRivalCars() const;
  void CompleteOnce() {
    if (mUpdateLoop) Complete();
  }

  // These times are independent of slow motion.
  float _introTimer = 0;               // s since the start
  float _subTimer = 0;                 // s since the last cut
  float _rollingStartDuration = 4.5f;  // s
  int _carIndex = 0;                   // index of the filmed rival; if there is no such rival, the player is filmed
  engine::Vector3 _cameraPosition{0};
  engine::Vector3 _aimPosition{0};
  engine::Ref<engine::Transform> _cameraTransform;  // passes _cameraPosition on to the sequence
  engine::Ref<engine::Transform> _aimTransform;     // passes _aimPosition on to it
  float _introFOV = 75;                             // degrees
  engine::Ref<DriftCar> _targetCar;
  ENGINESTATE m_EngineInitialState = ENGINESTATE::rollingStart;

 private:
  void StopListening() { ScriptedSequence::SequenceDeactivated.Remove<&RollingStartIntro_Base::CompleteOnce>(this); }
};

// The camera falls from the sky towards the player, and slow motion ends.
class RollingStartIntro_Aerial : public RollingStartIntro_Base {
 protected:
  void StartSequence() override;
  void RollingStartLoop() override;
};

// The camera cuts from rival to rival, and finally to the player.
class RollingStartIntro_CameraCuts : public RollingStartIntro_Base {
 public:
  ENUM_IN_CLASS(RS_VANTAGE_POINT_STYLE, aimAndTrack, stationary)  // aimAndTrack follows the car; stationary waits ahead of the car
 protected:
  void StartSequence() override;
  void RollingStartLoop() override;

 private:
  void BeginShot();
  void FilmRival();
  void FilmPlayer();
  void TrackApproachingCar();
  void FollowDepartingCar();
  RS_VANTAGE_POINT_STYLE _currentRSVantagePointStyle = RS_VANTAGE_POINT_STYLE::aimAndTrack;
};

// The camera stands far ahead, lets the player's car approach, and turns with the car as it passes.
class RollingStartIntro_FrontOnPassThrough : public RollingStartIntro_Base {
 public:
  bool Validate() const override;  // only for tracks made of pieces
 protected:
  void StartSequence() override;
  void RollingStartLoop() override;

 private:
  void SwingBehind(float progress);
};

// The camera looks from beside the player to the rival ahead.
class RollingStartIntro_OverShoulder : public RollingStartIntro_Base {
 public:
  engine::Curve overShoulderTimeScale;  // time scale during one second of slow motion
  void Declare(engine::Declaration& d) override;

 protected:
  void StartSequence() override;
  void RollingStartLoop() override;
};

// The camera follows the camera rig of the first track piece.
class RollingStartIntro_RSRigManaged : public RollingStartIntro_Base {
 public:
  void SetRig(engine::Ref<RSCameraRig> rig);
  bool Validate() const override { return bool(_rig); }

 protected:
  void OnPlay() override;
  void OnCompleted() override;
  void StartSequence() override;
  void RollingStartLoop() override;

 private:
  engine::Ref<RSCameraRig> _rig;
};

// A timeline on the first track piece controls the camera. A tap skips it.
class RollingStartIntro_Director : public RaceIntro {
 public:
  engine::Ref<ScriptedSequence> sequence;  // set in the scene
  float initialCarSpeed = .5f;             // share of the top speed
  void SetDirector(engine::Ref<engine::TimelineDirector> to) { director = to; }
  bool Validate() const override { return bool(director); }
  void Reset() override {}
  void Declare(engine::Declaration& d) override;

 protected:
  void OnPlay() override;
  void OnCompleted() override;

 private:
  void OnStopped();
  engine::Ref<engine::TimelineDirector> director;
  float introTime = 0;  // s since the start, independent of slow motion
  ENGINESTATE m_EngineInitialState = ENGINESTATE::rollingStart;
};

}  // namespace KovraEngine
