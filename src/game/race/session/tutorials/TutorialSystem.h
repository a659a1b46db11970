#pragma once
#include "engine/core/Transform.h"
#include "game/race/session/GameEvents.h"

class GameEngine;
class Triggerable;
class TutorialInGameHints;
namespace KovraEngine {
class CarInput;
class DriftCar;
class ScriptedSequence;
}  // namespace KovraEngine

// The steps of all lessons. A lesson begins with init; intro and closed aren't used yet.
ENUM(TUTORIAL_MODE, intro, steerHint, boostHint = 3, didBoost, outro = 7, closed, init, takedownHint, brakeHint)

// Base of the lessons that a level gives during a race. A step that teaches something plays a scripted sequence, which slows the
// race down, and shows a text in the HUD. The event cacheTutorialPopups lets the HUD create the popups for these texts beforehand.
class RaceLesson : public engine::Component {
 public:
  void AtFirstFrame() override;
  void EachFrame() override;

 protected:
  using Sequence = engine::Ref<KovraEngine::ScriptedSequence>;
  virtual void Update(GameEngine& race) = 0;  // each frame while the race runs
  virtual void OnHudEvent(const EngineHUDEvent&) {}
  virtual void SetTutorialMode(TUTORIAL_MODE mode);
  // Rivals evade the player for this time in s, and can't be taken down.
  static void SetEvasionTimeOfRivals(GameEngine& race, float time);

  TUTORIAL_MODE _currentTutorialMode = TUTORIAL_MODE::init;
  float _substateTimer = 0;          // s of game time in this step
  float _substateTimerUnscaled = 0;  // s of real time in this step

 private:
  void OnTakedown();
};

// Teaches steering, boosting, braking and jumping. Steering comes first; the LessonMarks of the track start the other steps.
class TutorialSystem : public RaceLesson {
 public:
  // The scripted sequences ("ss") of the steps.
  Sequence ss_steerHint;
  Sequence ss_boostHint;
  Sequence ss_brakeHint;
  Sequence ss_jumpHint;
  engine::Ref<TutorialInGameHints> hints;  // shown around the car during the steering lesson

  bool DidPassFirstSteerTest() const { return _didPassFirstSteerTest; }  // the pause menu offers only what the player has learnt
  bool DidPassBoostTest() const { return _didPassBoostTest; }
  void Declare(engine::Declaration& d) override;

 protected:
  void Update(GameEngine& race) override;
  void OnHudEvent(const EngineHUDEvent& event) override;
  void SetTutorialMode(TUTORIAL_MODE mode) override;

 private:
  void AskForSteering(GameEngine& race, KovraEngine::DriftCar& player);
  void AskForBoost(GameEngine& race, KovraEngine::DriftCar& player);
  void AskForBraking(GameEngine& race, KovraEngine::DriftCar& player);
  void CheckSteering(GameEngine& race);
  void HideHintsOnceUnderstood(GameEngine& race, bool isSteering);
  static bool IsSteeringClearly(KovraEngine::CarInput& input);
  void CheckBoost(GameEngine& race);
  void HideHints();

  float _steeringTime = 0;              // s of real time for which the player has steered
  bool _didEngageSteering = false;      // has touched the controls at all
  bool _didPassFirstSteerTest = false;  // has steered clearly
  bool _didPassBoostTest = false;       // has boosted during the lesson
};

// Waits until a rival is ahead, then tells the player once to take it down.
class TutorialSystemTakedownOnly : public RaceLesson {
 public:
  Sequence ss_tdHint;
  void Declare(engine::Declaration& d) override;

 protected:
  void Update(GameEngine& race) override;

 private:
  float _takedownHintTimer = 0;  // s of game time for which the lesson has looked for a rival
};

// Marks the place of a lesson on the track. When the player has passed it and no scripted sequence is running, it triggers the
// target and sends the event, if they are set.
class LessonMark : public engine::Component {
 public:
  float distance = 0;                         // m along the track
  HUD_EVENT_TYPE event = HUD_EVENT_TYPE::NA;  // starts a step of TutorialSystem; NA: none
  engine::Ref<Triggerable> target;            // may be null
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;
};
