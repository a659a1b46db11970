// What the levels of the training teach, where, and how the race is held meanwhile.
#include "content/cars/CarMaker.h"
#include "content/cars/Models.h"
#include "content/effects/Effects.h"
#include "content/tracks/Lessons.h"
#include "content/tracks/MeshBuilder.h"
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

// What is left of the tanker, in the space of its body: bent, black and on fire.
static Ref<SceneObject> AddTankerWreck(SceneObject& parent) {
  const Ref<SceneObject> wreck = SceneObject::Create("Wreck", &parent);
  const Car truck = MakeCar("truckTanker", CarClass::None, 1);
  Owned<Mesh> mesh = MakeWholeCar(truck);
  for (Vertex& corner : mesh->vertices) {
    const Vector3 at = corner.position;
    const float bent = .3f * Clamp01(at.y / 2), soot = .5f + .5f * Noise(at.z * 1.7f, at.y * 1.7f + at.x, 4);
    corner.position += Vector3(Noise(at.y * .9f, at.z * .7f, 1), Noise(at.x * .8f, at.z * .6f, 2), Noise(at.x, at.y * .9f, 3)) * bent;
    corner.position.y -= truck.wheels[0].radius;
    corner.colour = 0xFF000000 | Shade(0x2A2622, .4f + soot);
    corner.detail = {0, 0, .9f, corner.detail.w};      // no shine
  }
  AddPiece(*wreck, "burnt", std::move(mesh));
  for (const char* effect : {"truckFire", "truckSmoke"}) MakeEffect(effect, wreck)->object->Transform()->SetLocalPosition({0, 1.6f, -1.5f});
  return wreck;
}

// From the road ahead, in slow motion at first.
static Ref<ScriptedSequence> AddTankerOutro(SceneObject& parent) {
  const Ref<ScriptedSequence> outro = SceneObject::Create("Outro", &parent)->Add<ScriptedSequence>();
  outro->sequenceDuration = 9, outro->runOnce = false, outro->playerInvincibleInSequence = true;
  outro->timeCurve = Curve::Lines({{0, .25f}, {.2f, .35f}, {.5f, .8f}, {1, 1}});
  outro->cameraPositionOffsetCurve = outro->cameraRotationOffsetCurve = outro->customLookAtCurve = Curve::Constant(1);
  outro->cameraDeviationTransformA = outro->object->Transform();
  outro->cameraFOVAdjust = 50, outro->cameraFOVHijackCurve = Curve::Constant(1);
  return outro;
}

static void AddTankerLesson(SceneObject& level) {
  SceneObject& own = *SceneObject::Create("Tanker", &level);
  const Ref<TutorialTankerTakedown> lesson = own.Add<TutorialTankerTakedown>();
  lesson->m_TakedownHintSequence = AddPause(own, "Takedown", SEQUENCE_WAIT_FLAG::NONE, .25f, 3);
  lesson->m_TakedownMode = {.MinDistance = 0, .MaxDistance = 20, .Duration = 5, .SpeedRange = {.55f, .8f}};              // it lets itself be caught
  lesson->m_TankerTakedownObject = AddTankerWreck(own);
  lesson->m_TankerTakedownExplosion = MakeEffect("explosion", lesson->m_TankerTakedownObject)->object;
  lesson->m_OutroSequence = {AddTankerOutro(own), {18, 36}, {5, 3}, {3.5f, 8}};        // between the walls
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
