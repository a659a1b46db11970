#pragma once
#include "engine/core/Transform.h"
#include "game/race/session/GameEvents.h"

class GameEngine;
class Triggerable;
class TutorialInGameHints;
namespace KovraEngine {
class ScriptedSequence;
}

ENUM(TUTORIAL_MODE, intro, steerHint, boostHint = 3, didBoost, outro = 7, closed, init, takedownHint, brakeHint)

// Base of the lessons that a level gives while the race runs: each step brings a sequence that holds the race, and words in the
// HUD, which makes its popups ahead when it is told to.
class RaceLesson : public engine::Component {
 public:
  void AtFirstFrame() override;
  void EachFrame() override;

 protected:
  using Sequence = engine::Ref<KovraEngine::ScriptedSequence>;
  virtual void Step(GameEngine& race) = 0;  // each frame while the race runs
  virtual void OnHudEvent(const EngineHUDEvent&) {}
  virtual void SetTutorialMode(TUTORIAL_MODE mode);
  static void SetRivalsEvade(GameEngine& race, float time);  // s in which they can't be taken down

  TUTORIAL_MODE _currentTutorialMode = TUTORIAL_MODE::init;
  float _substateTimer = 0, _substateTimerUnscaled = 0;  // s in this step: of the game, of real time

 private:
  void OnTakedown();
};

// Teaches to steer, to boost, to brake and to jump. The level says when the next lesson comes.
class TutorialSystem : public RaceLesson {
 public:
  Sequence ss_steerHint, ss_boostHint, ss_brakeHint, ss_jumpHint;
  engine::Ref<TutorialInGameHints> hints;  // around the car, while it learns to steer

  bool DidPassFirstSteerTest() const { return _didPassFirstSteerTest; }  // the pause menu offers what has been learnt
  bool DidPassBoostTest() const { return _didPassBoostTest; }
  void Declare(engine::Declaration& d) override;

 protected:
  void Step(GameEngine& race) override;
  void OnHudEvent(const EngineHUDEvent& event) override;
  void SetTutorialMode(TUTORIAL_MODE mode) override;

 private:
  void TestSteering(GameEngine& race);
  void TestBoost(GameEngine& race);
  void HideHints();

  float _initialOnceOffSteerThumbBuffer = 0;  // s of real time that the player has held the wheel
  bool _didEngageSteering = false, _didPassFirstSteerTest = false, _didPassBoostTest = false;
};

// Waits for a rival ahead, then tells the player to take it down. Once.
class TutorialSystemTakedownOnly : public RaceLesson {
 public:
  Sequence ss_tdHint;
  void Declare(engine::Declaration& d) override;

 protected:
  void Step(GameEngine& race) override;

 private:
  float _takedownHintTimer = 0;  // s of the game, after the first five
};

// Where a lesson begins: when the player has come that far, it tells the race, or sets something off.
class LessonMark : public engine::Component {
 public:
  float distance = 0;  // m along the track
  HUD_EVENT_TYPE event = HUD_EVENT_TYPE::NA;
  engine::Ref<Triggerable> target;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;
};
