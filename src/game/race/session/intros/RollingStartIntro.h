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

// The race begins with all cars at half their top speed, while a camera films them. Each kind moves two points as it likes:
// where the camera stands, and where it looks; a scripted sequence follows them, and holds until the start is over. A tap ends it.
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
  void StandBesidePlayer();
  int NumRivalCars() const;
  void CompleteOnce() {
    if (mUpdateLoop) Complete();
  }

  float _introTimer = 0, _subTimer = 0;  // s since the start, and since the last cut; slow motion doesn't count
  float _rollingStartDuration = 4.5f;    // s
  int _carIndex = 0;                     // of the rival that is filmed; no rival's: the player
  engine::Vector3 _cameraPosition{0}, _aimPosition{0};
  engine::Ref<engine::Transform> _cameraTransform, _aimTransform;  // they bring the points to the sequence
  float _introFOV = 75;                                            // degrees
  engine::Ref<DriftCar> _targetCar;
  ENGINESTATE m_EngineInitialState = ENGINESTATE::rollingStart;

 private:
  void StopListening() { ScriptedSequence::SequenceDeactivated.Remove<&RollingStartIntro_Base::CompleteOnce>(this); }
};

// Falls from the sky towards the player, out of slow motion.
class RollingStartIntro_Aerial : public RollingStartIntro_Base {
 protected:
  void StartSequence() override;
  void RollingStartLoop() override;
};

// Passes the rivals one after the other, and at last the player.
class RollingStartIntro_CameraCuts : public RollingStartIntro_Base {
 public:
  ENUM_IN_CLASS(RS_VANTAGE_POINT_STYLE, aimAndTrack, stationary)  // follows the car from its place; waits ahead of it
 protected:
  void StartSequence() override;
  void RollingStartLoop() override;

 private:
  void Film();
  void FilmRival();
  void FilmPlayer();
  void LetItCome();
  void LetItGo();
  RS_VANTAGE_POINT_STYLE _currentRSVantagePointStyle = RS_VANTAGE_POINT_STYLE::aimAndTrack;
};

// Stands far ahead, lets the player come, and turns with the car as it passes.
class RollingStartIntro_FrontOnPassThrough : public RollingStartIntro_Base {
 public:
  bool Validate() const override;  // on a track of pieces
 protected:
  void StartSequence() override;
  void RollingStartLoop() override;

 private:
  void SwingBehind(float share);
};

// From beside the player to the rival ahead.
class RollingStartIntro_OverShoulder : public RollingStartIntro_Base {
 public:
  engine::Curve overShoulderTimeScale;  // over one second
  void Declare(engine::Declaration& d) override;

 protected:
  void StartSequence() override;
  void RollingStartLoop() override;
};

// Along the camera path of the first track piece.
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

// As a timeline on the first track piece tells it. A tap ends it.
class RollingStartIntro_Director : public RaceIntro {
 public:
  engine::Ref<ScriptedSequence> sequence;  // set in the scene
  float initialCarSpeed = .5f;             // of the top speed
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
  float introTime = 0;  // s since the start; slow motion doesn't count
  ENGINESTATE m_EngineInitialState = ENGINESTATE::rollingStart;
};

}  // namespace KovraEngine
