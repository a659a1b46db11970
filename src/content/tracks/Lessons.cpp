// What the levels of the training teach, where, and how the race is held meanwhile.
#include "content/effects/Effects.h"
#include "content/tracks/Lessons.h"
#include "race/cinematics/ScriptedSequence.h"
#include "race/session/tutorials/TutorialSystem.h"
#include "race/session/tutorials/TutorialTankerTakedown.h"

using KovraEngine::ScriptedSequence, KovraEngine::Tutorials::TutorialTankerTakedown, KovraEngine::Tutorials::TutorialTankerTakedownEvent,
    KovraEngine::Tutorials::TutorialTankerTakedownTrigger;

namespace content {

// Time slows down to that share and waits until the player has done it, or for the seconds alone.
static Ref<ScriptedSequence> AddPause(SceneObject& parent, const char* name, SEQUENCE_WAIT_FLAG until, float timeScale, float duration) {
  Ref<ScriptedSequence> pause = SceneObject::Create(name, &parent)->Add<ScriptedSequence>();
  pause->sequenceDuration = duration, pause->runOnce = false;
  pause->waitFlag = until, pause->waitPoint = .6f;
  pause->timeCurve = Curve::Lines({{0, 1}, {.2f, timeScale}, {.7f, timeScale}, {1, 1}});
  pause->playerInvincibleInSequence = pause->BroadcastOnSequenceEnd = true;
  return pause;
}

static Ref<LessonMark> AddMark(SceneObject& parent, float distance, HUD_EVENT_TYPE event) {
  Ref<LessonMark> mark = SceneObject::Create("Mark", &parent)->Add<LessonMark>();
  mark->distance = distance, mark->event = event;
  return mark;
}

static void AddDrivingLessons(SceneObject& level) {
  const Ref<TutorialSystem> lessons = level.Add<TutorialSystem>();
  SceneObject& own = *SceneObject::Create("Lessons", &level);
  lessons->ss_steerHint = AddPause(own, "Steer", SEQUENCE_WAIT_FLAG::tutorial_turn, .35f, 5);
  lessons->ss_boostHint = AddPause(own, "Boost", SEQUENCE_WAIT_FLAG::tutorial_boost, .06f, 1.2f);
  lessons->ss_brakeHint = AddPause(own, "Brake", SEQUENCE_WAIT_FLAG::tutorial_brake, .06f, 1.2f);
  lessons->ss_jumpHint = AddPause(own, "Jump", SEQUENCE_WAIT_FLAG::NONE, .3f, 3.5f);
  AddMark(own, 520, HUD_EVENT_TYPE::prep_tutorialBoost);
  AddMark(own, 1000, HUD_EVENT_TYPE::tutorial_jump);                   // a piece with a ramp follows
  AddMark(own, 1420, HUD_EVENT_TYPE::tutorial_brake);
}

static void AddTankerLesson(SceneObject& level) {
  SceneObject& own = *SceneObject::Create("Tanker", &level);
  const Ref<TutorialTankerTakedown> lesson = own.Add<TutorialTankerTakedown>();
  lesson->m_TakedownHintSequence = AddPause(own, "Takedown", SEQUENCE_WAIT_FLAG::NONE, .25f, 3);
  lesson->m_TankerTakedownExplosion = MakeEffect("explosion", &own);
  for (auto [distance, event] : {std::pair(500.f, TutorialTankerTakedownEvent::ActivateTakedownMode), {650, TutorialTankerTakedownEvent::HudTakedownPrompt}}) {
    const Ref<LessonMark> mark = AddMark(own, distance, HUD_EVENT_TYPE::NA);
    const Ref<TutorialTankerTakedownTrigger> trigger = mark->object->Add<TutorialTankerTakedownTrigger>();
    trigger->m_Event = event, mark->target = trigger;
  }
}

void AddLessons(SceneObject& level, const std::string& title) {
  if (title == "tutorialChopperAction") AddDrivingLessons(level);
  if (title == "bossTakedownTutorial") AddTankerLesson(level);
}

}  // namespace content
