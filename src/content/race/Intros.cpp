// Makes the intros of races. AddIntros registers each under the name that races use in DRace::introType.
#include "content/effects/Effects.h"
#include "content/race/Gates.h"
#include "content/race/RaceCameras.h"
#include "content/race/RaceShots.h"
#include "content/race/RaceTemplates.h"
#include "game/race/cameras/CameraAnimation.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/intros/CountdownRaceIntro.h"
#include "game/race/session/intros/RollingStartShots.h"
#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "game/race/session/intros/TrackRollingStarts.h"

using namespace KovraEngine;
using engine::Curve, engine::Ref, engine::SceneObject, engine::Transform;

namespace content {
namespace {

Ref<CameraAnimation> AddStartShot(SceneObject& parent) {
  Ref<SceneObject> shot = SceneObject::Create("StartShot", &parent);
  shot->SetActive(false);
  AddNearShadows(*shot);
  AddVirtualCamera(*shot, "Camera", {.fieldOfView = 48});
  shot->Add<engine::Animator>()->SetController("startShot");
  return shot->Add<CameraAnimation>();
}

// Shows the player's car from close behind until it starts; then the chase camera takes over.
Ref<ScriptedSequence> AddStandingStart(SceneObject& parent) {
  Ref<ScriptedSequence> start = AddSequence(parent, "Start", {.duration = 1.4f});
  Ref<Transform> anchor = SceneObject::Create("Anchor", start->object)->Transform();
  anchor->SetLocalPosition({0, 1.7f, -8.2f});
  anchor->SetLocalEulerAngles({1.4f, 0, 0});
  start->cameraDeviationTransformA = anchor;
  SetCameraWeight(*start, Curve::Ease(0, 1, 1, 0));
  start->cameraFOVAdjust = 48;
  start->isIntroSequence = true;  // the camera starts together with the car
  start->usePositionRelativeToCar = true;
  return start;
}

// Adds the numbers 3, 2, 1, GO, which follow the countdown.
Ref<engine::Animator> AddNumbers(SceneObject& parent) {
  const Ref<SceneObject> numbers = SceneObject::Create("Numbers", &parent);
  numbers->Transform()->SetLocalScale(engine::Vector3(2.6f));
  AddStartNumbers(*numbers);
  const Ref<engine::Animator> animator = numbers->Add<engine::Animator>();
  animator->SetController("startNumbers");
  return animator;
}

// Adds the start in which the player revs the engine during the countdown. The code calls it the tacho game.
Ref<RaceIntro> AddTachoGame(SceneObject& parent) {
  Ref<TachoGameRaceIntro> game = SceneObject::Create("TachoGame", &parent)->Add<TachoGameRaceIntro>();
  game->m_Sequence = AddStandingStart(*game->object);
  game->m_Anchor = game->m_Sequence->cameraDeviationTransformA;
  game->m_Animation = AddStartShot(*game->object);
  game->m_ChassisRumbleSpeed = 5;
  Ref<SceneObject> ahead = SceneObject::Create("Ahead", game->m_Sequence->object);
  ahead->Transform()->SetLocalPosition({0, 4, 12});
  game->m_CountdownAnimator = AddNumbers(*ahead);
  for (const auto& number : game->m_CountdownAnimator->object->Children()) game->m_CountdowNumbers.push_back(number.get());
  return game;
}

Ref<RaceIntro> AddCountdown(SceneObject& parent) {
  Ref<CountdownRaceIntro> countdown = SceneObject::Create("Countdown", &parent)->Add<CountdownRaceIntro>();
  const Ref<ScriptedSequence> start = AddStandingStart(*countdown->object);
  constexpr float countdownSeconds = 3.3f;  // until "GO"
  start->sequenceDuration += countdownSeconds;
  const float go = countdownSeconds / start->sequenceDuration;
  SetCameraWeight(*start, Curve({{0, 1}, {go, 1}, {1, 0}}));
  countdown->m_Sequence = start;
  countdown->m_StartingNumbersParent = SceneObject::Create("StartingNumbers", countdown->object);
  AddNumbers(*countdown->m_StartingNumbersParent)->object->Transform()->SetLocalPosition({0, 4, 8});
  return countdown;
}

// Adds the camera of a rolling start. The intro sets the camera's position and target; at the end, the chase camera takes over.
Ref<ScriptedSequence> AddRollingSequence(SceneObject& parent) {
  Ref<ScriptedSequence> rolling = AddSequence(parent, "Sequence", {.duration = 1.5f});
  rolling->waitPoint = 0;                           // the intro decides how long the sequence waits at its start
  rolling->timeCurve = Curve::Constant(1);          // full speed
  rolling->customLookAtCurve = Curve::Constant(1);  // the camera always looks at the intro's target
  SetCameraWeight(*rolling, Curve::Ease(0, 1, 1, 0));
  rolling->isIntroSequence = true;
  rolling->useAIControl = true;
  rolling->playerInvincibleInSequence = true;
  return rolling;
}

template <class T> Ref<T> AddRolling(SceneObject& parent, const char* name) {
  Ref<T> intro = SceneObject::Create(name, &parent)->Add<T>();
  intro->Sequence = AddRollingSequence(*intro->object);
  return intro;
}

}  // namespace

// Selects an intro for races that name none: the rolling start that belongs to the track, with its own camera rig or timeline;
// without one, any rolling start for takedown races, and the countdown for all others.
static Ref<RaceIntroFallbackSelector> AddFallbacks(SceneObject& root, Ref<RaceIntro> anyRollingIntro, Ref<RaceIntro> countdown) {
  Ref<RaceIntroFallbackSelector> fallbacks = SceneObject::Create("Fallbacks", &root)->Add<RaceIntroFallbackSelector>();
  const Ref<RollingStartIntro_RSRigManaged> rigIntro = AddRolling<RollingStartIntro_RSRigManaged>(root, "OfTrackRig");
  // The rig controls the camera until the car gets away.
  const Curve untilGetaway({{0, 1}, {.45f, 0}, {1, 0}});
  rigIntro->Sequence->cameraPositionOffsetCurve = untilGetaway;
  rigIntro->Sequence->cameraRotationOffsetCurve = untilGetaway;
  rigIntro->Sequence->customLookAtCurve = untilGetaway;
  fallbacks->m_RollingStartIntro = rigIntro;

  const Ref<RollingStartIntro_Director> timelineIntro =
      SceneObject::Create("OfTrackTimeline", &root)->Add<RollingStartIntro_Director>();
  // The timeline controls the camera.
  const Ref<ScriptedSequence> driving = AddSequence(*timelineIntro->object, "AtTheWheel", {.duration = 1});
  driving->isIntroSequence = true;
  driving->useAIControl = true;
  driving->playerInvincibleInSequence = true;
  driving->waitFlag = SEQUENCE_WAIT_FLAG::waitIndefinitely;
  driving->waitPoint = .5f;
  timelineIntro->sequence = driving;
  fallbacks->m_RollingStartIntroDirector = timelineIntro;
  fallbacks->m_TakedownIntro = anyRollingIntro;
  fallbacks->m_DefaultIntro = countdown;
  return fallbacks;
}

void AddIntros(GameEngine& race) {
  SceneObject& root = *SceneObject::Create("Intros", race.object);
  Ref<RaceIntroSequence> sequence = SceneObject::Create("Sequence", &root)->Add<RaceIntroSequence>();
  Ref<RaceIntroSet> set = root.Add<RaceIntroSet>();
  const auto add = [&](const char* key, Ref<RaceIntro> intro) {
    set->m_Elements.push_back({key, intro});
    return intro;
  };
  add("tacho", AddTachoGame(root));
  const Ref<RaceIntro> countdown = add("countdown", AddCountdown(root));

  const Ref<RollingStartIntro_FrontOnPassThrough> passing =
      AddRolling<RollingStartIntro_FrontOnPassThrough>(root, "FrontOnPassThrough");
  // The intro controls the camera until the camera has swung behind the car.
  SetCameraWeight(*passing->Sequence, Curve::Ease(.55f, 1, 1, 0));
  const Ref<RaceIntro> frontOn = add("rolling_frontOnPassThrough", passing);
  const Ref<RaceIntro> aerial = add("rolling_aerialSlowMo", AddRolling<RollingStartIntro_Aerial>(root, "Aerial"));
  const Ref<RaceIntro> cuts = add("rolling_cameraCuts", AddRolling<RollingStartIntro_CameraCuts>(root, "CameraCuts"));

  const Ref<RollingStartIntro_OverShoulder> shoulder = AddRolling<RollingStartIntro_OverShoulder>(root, "OverShoulder");
  shoulder->overShoulderTimeScale = Curve::Lines({{0, 1}, {.15f, .25f}, {.7f, .25f}, {1, 1}});
  add("rolling_overShoulder", shoulder);

  const Ref<RaceIntroRandomSelector> anyRollingIntro = SceneObject::Create("AnyRolling", &root)->Add<RaceIntroRandomSelector>();
  anyRollingIntro->m_RaceIntros = {frontOn, aerial, cuts, shoulder};
  add("rolling_random", anyRollingIntro);

  add("reveal", AddRevealIntro(root));
  race.SetIntros(sequence, set, AddFallbacks(root, anyRollingIntro, countdown));
}

}  // namespace content
