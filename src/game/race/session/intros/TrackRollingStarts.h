// Rolling starts whose camera is controlled by the first track piece.
#pragma once
#include "game/race/session/intros/RollingStartIntro.h"

namespace engine {
class TimelineDirector;
}

namespace KovraEngine {

class RSCameraRig;

// The camera follows the camera rig of the first track piece.
class RollingStartIntro_RSRigManaged : public RollingStartIntro_Base {
 public:
  void SetRig(engine::Ref<RSCameraRig> rig) { _rig = rig; }  // called by RaceIntroFallbackSelector before each start
  bool Validate() const override { return bool(_rig); }

 protected:
  void OnPlay() override;
  void OnCompleted() override;
  void StartSequence() override;
  void RollingStartLoop() override;

 private:
  engine::Ref<RSCameraRig> _rig;
};

// A timeline on the first track piece controls the camera. A tap skips it. Unlike the other rolling starts, this one has no points
// for the camera to follow, and so doesn't derive from RollingStartIntro_Base.
class RollingStartIntro_Director : public RaceIntro {
 public:
  engine::Ref<ScriptedSequence> sequence;  // set in the scene
  float initialCarSpeed = .5f;             // share of the top speed

  // Called by RaceIntroFallbackSelector before each start.
  void SetDirector(engine::Ref<engine::TimelineDirector> to) { director = to; }
  bool Validate() const override { return bool(director); }
  void Reset() override {}  // the timeline belongs to the track; destroying it completes the intro
  void Declare(engine::Declaration& d) override;

 protected:
  void OnPlay() override;
  void OnCompleted() override;

 private:
  void OnStopped();
  engine::Ref<engine::TimelineDirector> director;
  float introTime = 0;                                           // time in s since the intro began, independent of slow motion
  ENGINESTATE m_EngineInitialState = ENGINESTATE::rollingStart;  // state of the race during the intro
};

}  // namespace KovraEngine
