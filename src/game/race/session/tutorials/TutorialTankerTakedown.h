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

// Controls the tanker's speed, so that it stays in front of the player.
struct TankerRegulation {
  int Difficulty = 0;                // skill of the driver, 0 to 100
  float MinDistance = 50;            // m to the player; nearer, the tanker speeds up
  float MaxDistance = 100;           // m to the player; farther away, the tanker slows down
  float Duration = .5f;              // time in s in which the tanker's speed passes through its whole range
  engine::Vector2 SpeedRange{0, 1};  // shares of the tanker's top speed
  void Declare(engine::Declaration& d);
};

// How the camera moves away from the wreck, in m at the start and at the end of the sequence.
struct OutroSequence {
  engine::Ref<ScriptedSequence> Sequence;
  engine::Vector2 CameraDistance{30, 60};  // ahead on the road
  engine::Vector2 LateralPan{20, 10};      // offset to the side
  engine::Vector2 VerticalPan{1, 4};       // height
  void Declare(engine::Declaration& d);
};

// The lesson in which the player takes down a tanker that needs several hits. At first the tanker can't be caught; then it can, and
// the HUD prompts the player. Triggers along the track start each phase.
class TutorialTankerTakedown : public MonoSingleton<TutorialTankerTakedown> {
 public:
  TankerRegulation m_KeepAheadMode;  // the tanker can't be caught
  TankerRegulation m_TakedownMode;   // the tanker can be caught
  int m_TankerTakedownHits = 5;
  engine::Ref<ScriptedSequence> m_TakedownHintSequence;        // shows the tanker while the HUD prompts the player
  engine::Ref<engine::SceneObject> m_TankerTakedownObject;     // the wreck that replaces the tanker
  engine::Ref<engine::SceneObject> m_TankerTakedownExplosion;  // attached to the wreck, which soon leaves the explosion behind
  engine::Ref<Debris> m_Debris;                                // debris thrown off by the explosion; may be null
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
  void BeginLesson();
  void OnTankerCrashed(engine::Ref<DriftCar> tanker);
  engine::Routine LeaveExplosionBehind();
  // evasion: how strongly the tanker avoids the player, 0 to 1. speedRatio: share of the top speed with which the mode begins
  void SetRegulation(const TankerRegulation& to, float evasion, float speedRatio);
  void KeepDistance();        // regulates the speed of a tanker ahead of the player
  void CatchUp(float delta);  // brings the tanker back in front of the player
  bool IsOutroPlaying() const;
  void MoveOutroCamera();
  void SlideToRest(float delta);  // slows down the wreck

  engine::Ref<DriftCar> mTankerCar;
  engine::Ref<DriftCar> mPlayerCar;
  const TankerRegulation* mRegulation = &m_KeepAheadMode;
  float mSpeedRegulationBlend = 1;          // how far mRegulation controls the tanker's speed, 0 to 1
  float mSpeedRegulationBlendDuration = 1;  // time in s in which this weight grows from 0 to 1
};

class TutorialTankerTakedownTrigger : public Triggerable {
 public:
  TutorialTankerTakedownEvent m_Event = TutorialTankerTakedownEvent::None;
  void Trigger() override;
  void Reset() override {}
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine::Tutorials
