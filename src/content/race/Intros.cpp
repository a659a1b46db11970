// How races begin: the intros that races name, with their cameras.
#include "content/race/RaceTemplates.h"
#include "race/cameras/CameraAnimation.h"
#include "race/cameras/ScriptedSequence.h"
#include "race/session/GameEngine.h"
#include "race/session/intros/CountdownRaceIntro.h"
#include "race/session/intros/RollingStartIntro.h"
#include "race/session/intros/TachoGameRaceIntro.h"

using namespace KovraEngine;
using engine::Curve, engine::Ref, engine::SceneObject, engine::Transform;

namespace content {
namespace {

Ref<CameraAnimation> AddStartShot(SceneObject& parent) {
  Ref<SceneObject> shot = SceneObject::Create("StartShot", &parent), eye = SceneObject::Create("Camera", shot);
  shot->SetActive(false);
  Ref<engine::VirtualCamera> camera = eye->Add<engine::VirtualCamera>();
  camera->lookAt = SceneObject::Create("Look", shot)->Transform();
  camera->lens = {48, .2f, 1500}, camera->priority = -1;               // seen only when it is asked for
  shot->Add<engine::Animator>()->SetController("startShot");
  return shot->Add<CameraAnimation>();
}

// From close behind the player's car, until it is off; then back to the chase.
Ref<ScriptedSequence> AddStandingStart(SceneObject& parent) {
  Ref<ScriptedSequence> start = AddSequence(parent, "Start", 1.4f);
  Ref<Transform> anchor = SceneObject::Create("Anchor", start->object)->Transform();
  anchor->SetLocalPosition({0, 1.7f, -8.2f});
  anchor->SetLocalEulerAngles({1.4f, 0, 0});
  start->cameraDeviationTransformA = anchor;
  start->cameraPositionOffsetCurve = start->cameraRotationOffsetCurve = start->cameraFOVHijackCurve = Curve::Ease(0, 1, 1, 0);
  start->cameraFOVAdjust = 48;
  start->isIntroSequence = start->usePositionRelativeToCar = true;     // the camera gets away with the car
  return start;
}

Ref<RaceIntro> AddTachoGame(SceneObject& parent) {
  Ref<TachoGameRaceIntro> game = SceneObject::Create("TachoGame", &parent)->Add<TachoGameRaceIntro>();
  game->m_Sequence = AddStandingStart(*game->object);
  game->m_Anchor = game->m_Sequence->cameraDeviationTransformA;
  game->m_Animation = AddStartShot(*game->object);
  game->m_ChassisRumbleSpeed = 5;
  Ref<SceneObject> ahead = SceneObject::Create("Ahead", game->m_Sequence->object);
  ahead->Transform()->SetLocalPosition({0, 4, 12});
  Ref<SceneObject> numbers = SceneObject::Create("Numbers", ahead);
  numbers->Transform()->SetLocalScale(engine::Vector3(2.6f));
  game->m_CountdowNumbers = AddStartNumbers(*numbers);
  game->m_CountdownAnimator = numbers->Add<engine::Animator>();
  game->m_CountdownAnimator->SetController("startNumbers");
  return game;
}

Ref<RaceIntro> AddCountdown(SceneObject& parent) {
  Ref<CountdownRaceIntro> countdown = SceneObject::Create("Countdown", &parent)->Add<CountdownRaceIntro>();
  countdown->m_Sequence = AddStandingStart(*countdown->object);
  countdown->m_Animation = AddStartShot(*countdown->object);
  return countdown;
}

// The camera's points are moved by the intro; at the end it goes over to the chase.
Ref<ScriptedSequence> AddRollingSequence(SceneObject& parent) {
  Ref<ScriptedSequence> rolling = AddSequence(parent, "Sequence", 1.5f);
  rolling->waitPoint = 0;
  rolling->timeCurve = rolling->customLookAtCurve = Curve::Constant(1);
  rolling->cameraPositionOffsetCurve = rolling->cameraRotationOffsetCurve = rolling->cameraFOVHijackCurve = Curve::Ease(0, 1, 1, 0);
  rolling->isIntroSequence = rolling->useAIControl = rolling->playerInvincibleInSequence = true;
  return rolling;
}
template <class T> Ref<T> AddRolling(SceneObject& parent, const char* name) {
  Ref<T> intro = SceneObject::Create(name, &parent)->Add<T>();
  intro->Sequence = AddRollingSequence(*intro->object);
  return intro;
}

}  // namespace

void AddIntros(GameEngine& race) {
  SceneObject& all = *SceneObject::Create("Intros", race.object);
  Ref<RaceIntroSequence> sequence = SceneObject::Create("Sequence", &all)->Add<RaceIntroSequence>();
  Ref<RaceIntroSet> set = all.Add<RaceIntroSet>();
  auto add = [&](const char* key, Ref<RaceIntro> intro) { return set->m_Elements.push_back({key, intro}), intro; };
  add("tacho", AddTachoGame(all));
  Ref<RaceIntro> countdown = add("countdown", AddCountdown(all));
  Ref<RaceIntro> frontOn = add("rolling_frontOnPassThrough", AddRolling<RollingStartIntro_FrontOnPassThrough>(all, "FrontOnPassThrough"));
  Ref<RaceIntro> aerial = add("rolling_aerialSlowMo", AddRolling<RollingStartIntro_Aerial>(all, "Aerial"));
  Ref<RaceIntro> cuts = add("rolling_cameraCuts", AddRolling<RollingStartIntro_CameraCuts>(all, "CameraCuts"));
  Ref<RollingStartIntro_OverShoulder> shoulder = AddRolling<RollingStartIntro_OverShoulder>(all, "OverShoulder");
  shoulder->overShoulderTimeScale = Curve::Lines({{0, 1}, {.15f, .25f}, {.7f, .25f}, {1, 1}});
  add("rolling_overShoulder", shoulder);
  Ref<RaceIntroRandomSelector> any = SceneObject::Create("AnyRolling", &all)->Add<RaceIntroRandomSelector>();
  any->m_RaceIntros = {frontOn, aerial, cuts, shoulder};
  add("rolling_random", any);

  Ref<RaceIntroFallbackSelector> fallbacks = SceneObject::Create("Fallbacks", &all)->Add<RaceIntroFallbackSelector>();
  fallbacks->m_RollingStartIntro = AddRolling<RollingStartIntro_RSRigManaged>(all, "OfTrackRig");
  fallbacks->m_RollingStartIntroDirector = SceneObject::Create("OfTrackTimeline", &all)->Add<RollingStartIntro_Director>();
  fallbacks->m_RollingStartIntroDirector->sequence = AddRollingSequence(*fallbacks->m_RollingStartIntroDirector->object);
  fallbacks->m_TakedownIntro = any, fallbacks->m_DefaultIntro = countdown;
  race.SetIntros(sequence, set, fallbacks);
}

}  // namespace content
