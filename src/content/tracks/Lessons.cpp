#include "content/tracks/Lessons.h"
#include "content/tracks/SteeringHints.h"
#include "content/tracks/StoneWall.h"
#include "content/tracks/TankerEnd.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/tutorials/TutorialSystem.h"
#include "game/race/session/tutorials/TutorialTankerTakedown.h"
#include "game/race/track/LevelController.h"

using engine::Curve, engine::Ref, engine::SceneObject, KovraEngine::ScriptedSequence,
    KovraEngine::Tutorials::TutorialTankerTakedown, KovraEngine::Tutorials::TutorialTankerTakedownEvent,
    KovraEngine::Tutorials::TutorialTankerTakedownTrigger;

namespace content {

// ---- parts of all lessons

namespace {
// A slow motion in which the player reads a hint, and may have to follow it.
struct Pause {
  SEQUENCE_WAIT_FLAG until = SEQUENCE_WAIT_FLAG::NONE;  // what the player has to do before time runs on; NONE: nothing
  float timeScale;                                      // fraction of the game's speed
  float duration;                                       // s
};
}  // namespace

static Ref<ScriptedSequence> AddPause(SceneObject& parent, const char* name, const Pause& settings) {
  const Ref<ScriptedSequence> pause = SceneObject::Create(name, &parent)->Add<ScriptedSequence>();
  pause->sequenceDuration = settings.duration;
  pause->runOnce = false;
  pause->waitFlag = settings.until;
  pause->waitPoint = .6f;  // share of the duration at which the sequence waits, while time is slow
  pause->timeCurve = Curve::Lines({{0, 1}, {.2f, settings.timeScale}, {.7f, settings.timeScale}, {1, 1}});
  pause->playerInvincibleInSequence = true;
  pause->BroadcastOnSequenceEnd = true;
  return pause;
}

// Adds the pause in which the player is told to take a car down.
static Ref<ScriptedSequence> AddTakedownHint(SceneObject& parent) {
  const Ref<ScriptedSequence> hint = AddPause(parent, "Takedown", {.timeScale = .25f, .duration = 3});
  hint->playerInvincibleInSequence = false;  // a hit during the hint has to count
  return hint;
}

// Adds a place on the track at which a step of the lesson begins. distance: m along the track
static Ref<LessonMark> AddMark(SceneObject& parent, float distance) {
  const Ref<LessonMark> mark = SceneObject::Create("Mark", &parent)->Add<LessonMark>();
  mark->distance = distance;
  return mark;
}

// ---- the first training race: steering, boosting, jumping and braking

static void AddDrivingLessons(SceneObject& level) {
  // m along the road. `flatPieces` in RoadKind.cpp has to match: the first ramp comes after the hint for jumps.
  constexpr float firstWaypoint = 460, waypointSpacing = 55, boostHint = 630, jumpHint = 1100, brakeHint = 1420;
  const Ref<TutorialSystem> lessons = level.Add<TutorialSystem>();
  SceneObject& root = *SceneObject::Create("Lessons", &level);
  using enum SEQUENCE_WAIT_FLAG;
  lessons->ss_steerHint = AddPause(root, "Steer", {.until = tutorial_turn, .timeScale = .35f, .duration = 5});
  lessons->ss_boostHint = AddPause(root, "Boost", {.until = tutorial_boost, .timeScale = .06f, .duration = 1.2f});
  lessons->ss_brakeHint = AddPause(root, "Brake", {.until = tutorial_brake, .timeScale = .06f, .duration = 1.2f});
  lessons->ss_jumpHint = AddPause(root, "Jump", {.timeScale = .3f, .duration = 3.5f});

  lessons->hints = AddSteeringHints(root);
  constexpr float left = -4, right = 4;
  AddWaypoint(root, 1, {.distance = firstWaypoint, .aside = left});
  AddWaypoint(root, 2, {.distance = firstWaypoint + waypointSpacing, .aside = right});
  AddWaypoint(root, 3, {.distance = firstWaypoint + 2 * waypointSpacing, .aside = left});
  AddMark(root, boostHint)->event = HUD_EVENT_TYPE::prep_tutorialBoost;
  AddMark(root, jumpHint)->event = HUD_EVENT_TYPE::tutorial_jump;
  AddMark(root, brakeHint)->event = HUD_EVENT_TYPE::tutorial_brake;
}

// ---- the third training race: the player takes down a tanker

static void AddTankerEvent(SceneObject& parent, float distance, TutorialTankerTakedownEvent event) {
  const Ref<LessonMark> mark = AddMark(parent, distance);
  const Ref<TutorialTankerTakedownTrigger> trigger = mark->object->Add<TutorialTankerTakedownTrigger>();
  trigger->m_Event = event;
  mark->target = trigger;
}

static void AddTankerLesson(SceneObject& level) {
  constexpr float wall = 650, takedownMode = 800, prompt = 950;  // m along the road
  SceneObject& root = *SceneObject::Create("Tanker", &level);
  AddStoneWall(root, wall);  // the tanker drives ahead, and breaks through
  const Ref<TutorialTankerTakedown> lesson = root.Add<TutorialTankerTakedown>();
  lesson->m_TakedownHintSequence = AddTakedownHint(root);
  lesson->m_TankerTakedownHits = 3;
  lesson->m_KeepAheadMode = {.MinDistance = 40, .MaxDistance = 80, .Duration = 4, .SpeedRange = {.1f, .9f}};
  // The tanker slows down so much that even a player who has hit walls catches up. Then it draws away again, since a hit doesn't
  // count while the cars still touch.
  lesson->m_TakedownMode = {.MinDistance = 12, .MaxDistance = 20, .Duration = 4, .SpeedRange = {.15f, .7f}};

  AddTankerEnd(root, *lesson);
  // Delays in s after the end of the race, long enough for the fire to rise.
  level.Get<LevelController>()->levelEndDelay = {
      .isOverride = true, .cinematicOutro = 3.5f, .victoryAnimation = 2, .endScreenLose = 1, .endScreenWin = 4.8f};

  AddTankerEvent(root, takedownMode, TutorialTankerTakedownEvent::ActivateTakedownMode);
  AddTankerEvent(root, prompt, TutorialTankerTakedownEvent::HudTakedownPrompt);
}

// ---- the first race for takedowns

// Adds a lesson that slows down time once, while the camera looks at the target.
static void AddTakedownLesson(SceneObject& level) {
  const Ref<TutorialSystemTakedownOnly> lesson = level.Add<TutorialSystemTakedownOnly>();
  lesson->ss_tdHint = AddTakedownHint(*SceneObject::Create("Lessons", &level));
}

void AddLessons(SceneObject& level, const std::string& title) {
  if (title == "tutorialChopperAction") AddDrivingLessons(level);
  if (title == "bossTakedownTutorial") AddTankerLesson(level);
  if (title.ends_with("takedownOnly")) AddTakedownLesson(level);
}

}  // namespace content
