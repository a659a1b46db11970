#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Routine.h"
#include "game/race/session/GameEvents.h"
#include "game/race/track/Triggers.h"

namespace KovraEngine {
class Debris;
class DriftCar;
class ScriptedSequence;
}  // namespace KovraEngine

namespace KovraEngine::Tutorials {

ENUM(TutorialTankerTakedownEvent, None, KeepAheadOfPlayer, ActivateTakedownMode, HudTakedownPrompt)

// The speed at which the tanker stays in front of the player.
struct TankerRegulation {
  int Difficulty = 0;                         // of its driver
  float MinDistance = 50, MaxDistance = 100;  // m
  float Duration = .5f;                       // s for the whole range of speed
  engine::Vector2 SpeedRange{0, 1};           // shares of its top speed
  void Declare(engine::Declaration& d);
};

// How the camera leaves the wreck, in metres from the sequence's begin to its end: ahead on the road, beside that and above it.
struct OutroSequence {
  engine::Ref<ScriptedSequence> Sequence;
  engine::Vector2 CameraDistance{30, 60}, LateralPan{20, 10}, VerticalPan{1, 4};
  void Declare(engine::Declaration& d);
};

// The lesson in which a truck is taken down that takes several hits: first it can't be caught, then it can, and the HUD says so.
// Triggers along the track lead from one to the next.
class TutorialTankerTakedown : public MonoSingleton<TutorialTankerTakedown> {
 public:
  TankerRegulation m_KeepAheadMode, m_TakedownMode;
  int m_TankerTakedownHits = 5;
  engine::Ref<ScriptedSequence> m_TakedownHintSequence;
  engine::Ref<engine::SceneObject> m_TankerTakedownObject;     // the wreck that takes its place
  engine::Ref<engine::SceneObject> m_TankerTakedownExplosion;  // on the wreck, which soon leaves it behind
  engine::Ref<Debris> m_Debris;                                // the pieces that fly off it; may be absent
  OutroSequence m_OutroSequence;

  void TriggerEvent(TutorialTankerTakedownEvent ev);
  void SetTankerToKeepAhead();
  void SetTankerToTakedownMode();
  void TriggerHUDTakedownPrompt();

  void EachFrame() override;
  void EachStep() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  void OnStateChanged(const EngineStateEvent& event);
  void OnTankerCrashed(engine::Ref<DriftCar> tanker);
  engine::Routine LeaveExplosionBehind();
  void SetRegulation(const TankerRegulation& to, float evasion, float speedRatio);
  void KeepDistance();
  void CatchUp(float delta);
  bool IsOutroPlaying() const;
  void MoveOutroCamera();
  void SlideToRest(float delta);

  engine::Ref<DriftCar> mTankerCar, mPlayerCar;
  const TankerRegulation* regulation = &m_KeepAheadMode;
  float mSpeedRegulationBlend = 1, mSpeedRegulationBlendDuration = 1;  // how much of it counts; s from none to all
};

class TutorialTankerTakedownTrigger : public Triggerable {
 public:
  TutorialTankerTakedownEvent m_Event = TutorialTankerTakedownEvent::None;
  void Trigger() override;
  void Reset() override {}
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine::Tutorials
