// The intros of races. AddIntros registers each under the name that races use in DRace::introType.
#include "content/race/Intros.h"
#include "content/effects/Effects.h"
#include "content/race/RaceCameras.h"
#include "content/race/RaceNumbers.h"
#include "content/race/Sequences.h"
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

// ---- standing starts

// Shows the player's car from close behind until it starts; then the chase camera takes over.
Ref<ScriptedSequence> AddStandingStart(SceneObject& parent) {
  const Ref<ScriptedSequence> start = AddSequence(parent, "Start", {.duration = 1.4f});
  const Ref<Transform> anchor = SceneObject::Create("Anchor", start->object)->Transform();
  anchor->SetLocalPosition({0, 1.7f, -8.2f});
  anchor->SetLocalEulerAngles({1.4f, 0, 0});
  start->cameraDeviationTransformA = anchor;
  SetCameraWeight(*start, Curve::Ease(0, 1, 1, 0));
  start->cameraFOVAdjust = 48;
  start->isIntroSequence = true;  // the camera starts together with the car
  start->usePositionRelativeToCar = true;
  return start;
}

// Adds the numbers 3, 2, 1, GO with the animator that shows them.
Ref<engine::Animator> AddCountdownNumbers(SceneObject& parent) {
  const Ref<SceneObject> numbers = SceneObject::Create("Numbers", &parent);
  numbers->Transform()->SetLocalScale(engine::Vector3(2.6f));
  AddStartNumbers(*numbers);
  const Ref<engine::Animator> animator = numbers->Add<engine::Animator>();
  animator->SetController("startNumbers");
  return animator;
}

// Adds a camera that moves around the player's car to its place behind it.
Ref<CameraAnimation> AddStartShot(SceneObject& parent) {
  const Ref<SceneObject> shot = SceneObject::Create("StartShot", &parent);
  shot->SetActive(false);
  AddNearShadows(*shot);
  AddAnimatedCamera(*shot, "Camera", /*fieldOfView=*/48);
  shot->Add<engine::Animator>()->SetController("startShot");
  return shot->Add<CameraAnimation>();
}

// Adds the start in which the player revs the engine during the countdown. The code calls it the tacho game.
Ref<RaceIntro> AddTachoGame(SceneObject& parent) {
  const Ref<TachoGameRaceIntro> game = SceneObject::Create("TachoGame", &parent)->Add<TachoGameRaceIntro>();
  game->m_Sequence = AddStandingStart(*game->object);
  game->m_Anchor = game->m_Sequence->cameraDeviationTransformA;
  game->m_Animation = AddStartShot(*game->object);
  game->m_ChassisRumbleSpeed = 5;
  const Ref<SceneObject> ahead = SceneObject::Create("Ahead", game->m_Sequence->object);  // its parent moves with the car
  ahead->Transform()->SetLocalPosition({0, 4, 12});
  game->m_CountdownAnimator = AddCountdownNumbers(*ahead);  // the game adapts the numbers' distance to the screen
  for (const auto& number : game->m_CountdownAnimator->object->Children()) game->m_CountdowNumbers.push_back(number.get());
  return game;
}

// Adds a start with the same view, in which the player only waits.
Ref<RaceIntro> AddCountdown(SceneObject& parent) {
  constexpr float secondsUntilGo = 3.3f;
  const Ref<CountdownRaceIntro> countdown = SceneObject::Create("Countdown", &parent)->Add<CountdownRaceIntro>();
  const Ref<ScriptedSequence> start = AddStandingStart(*countdown->object);
  start->sequenceDuration += secondsUntilGo;
  const float go = secondsUntilGo / start->sequenceDuration;
  SetCameraWeight(*start, Curve({{0, 1}, {go, 1}, {1, 0}}));
  countdown->m_Sequence = start;
  countdown->m_StartingNumbersParent = SceneObject::Create("StartingNumbers", countdown->object);
  AddCountdownNumbers(*countdown->m_StartingNumbersParent)->object->Transform()->SetLocalPosition({0, 4, 8});
  return countdown;
}

// ---- rolling starts

// Adds a sequence during which the AI drives the player's car.
Ref<ScriptedSequence> AddDrivingSequence(SceneObject& parent, const char* name, SequenceSettings settings) {
  const Ref<ScriptedSequence> sequence = AddSequence(parent, name, settings);
  sequence->isIntroSequence = true;
  sequence->useAIControl = true;
  sequence->playerInvincibleInSequence = true;
  return sequence;
}

// Adds a rolling start. The intro sets the camera's position and target; at the end, the chase camera takes over.
template <class T> Ref<T> AddRollingStart(SceneObject& parent, const char* name) {
  const Ref<T> intro = SceneObject::Create(name, &parent)->Add<T>();
  const Ref<ScriptedSequence> sequence = AddDrivingSequence(*intro->object, "Sequence", {.duration = 1.5f});
  sequence->waitPoint = 0;                           // the intro decides how long the sequence waits at its start
  sequence->timeCurve = Curve::Constant(1);          // normal speed
  sequence->customLookAtCurve = Curve::Constant(1);  // the camera always looks at the intro's target
  SetCameraWeight(*sequence, Curve::Ease(0, 1, 1, 0));
  intro->Sequence = sequence;
  return intro;
}

// Adds the rolling start of tracks with a camera rig, which controls the camera until the car gets away.
Ref<RollingStartIntro_RSRigManaged> AddRigIntro(SceneObject& parent) {
  const Curve untilGetaway({{0, 1}, {.45f, 0}, {1, 0}});
  const Ref<RollingStartIntro_RSRigManaged> intro = AddRollingStart<RollingStartIntro_RSRigManaged>(parent, "OfTrackRig");
  intro->Sequence->cameraPositionOffsetCurve = untilGetaway;
  intro->Sequence->cameraRotationOffsetCurve = untilGetaway;
  intro->Sequence->customLookAtCurve = untilGetaway;
  return intro;
}

// Adds the rolling start of tracks with a timeline, which controls the camera. The sequence waits until the timeline ends.
Ref<RollingStartIntro_Director> AddTimelineIntro(SceneObject& parent) {
  const Ref<RollingStartIntro_Director> intro = SceneObject::Create("OfTrackTimeline", &parent)->Add<RollingStartIntro_Director>();
  intro->sequence = AddDrivingSequence(*intro->object, "AtTheWheel", {.duration = 1});
  intro->sequence->waitFlag = SEQUENCE_WAIT_FLAG::waitIndefinitely;
  intro->sequence->waitPoint = .5f;
  return intro;
}

}  // namespace

void AddIntros(GameEngine& race) {
  SceneObject& root = *SceneObject::Create("Intros", race.object);
  const Ref<RaceIntroSequence> sequence = SceneObject::Create("Sequence", &root)->Add<RaceIntroSequence>();
  const Ref<RaceIntroSet> set = root.Add<RaceIntroSet>();
  const auto add = [&](const char* key, Ref<RaceIntro> intro) {
    set->m_Elements.push_back({key, intro});
    return intro;
  };
  add("tacho", AddTachoGame(root));
  const Ref<RaceIntro> countdown = add("countdown", AddCountdown(root));

  const Ref<RollingStartIntro_FrontOnPassThrough> passing =
      AddRollingStart<RollingStartIntro_FrontOnPassThrough>(root, "FrontOnPassThrough");
  // The intro controls the camera until the camera has swung behind the car.
  SetCameraWeight(*passing->Sequence, Curve::Ease(.55f, 1, 1, 0));
  const Ref<RaceIntro> frontOn = add("rolling_frontOnPassThrough", passing);
  const Ref<RaceIntro> aerial = add("rolling_aerialSlowMo", AddRollingStart<RollingStartIntro_Aerial>(root, "Aerial"));
  const Ref<RaceIntro> cuts = add("rolling_cameraCuts", AddRollingStart<RollingStartIntro_CameraCuts>(root, "CameraCuts"));

  const Ref<RollingStartIntro_OverShoulder> shoulder = AddRollingStart<RollingStartIntro_OverShoulder>(root, "OverShoulder");
  shoulder->overShoulderTimeScale = Curve::Lines({{0, 1}, {.15f, .25f}, {.7f, .25f}, {1, 1}});
  add("rolling_overShoulder", shoulder);

  const Ref<RaceIntroRandomSelector> anyRollingStart = SceneObject::Create("AnyRolling", &root)->Add<RaceIntroRandomSelector>();
  anyRollingStart->m_RaceIntros = {frontOn, aerial, cuts, shoulder};
  add("rolling_random", anyRollingStart);

  add("reveal", AddRevealIntro(root));

  // For races that name no intro, and for tracks with a rolling start of their own.
  const Ref<RaceIntroFallbackSelector> fallbacks = SceneObject::Create("Fallbacks", &root)->Add<RaceIntroFallbackSelector>();
  fallbacks->m_RollingStartIntro = AddRigIntro(root);
  fallbacks->m_RollingStartIntroDirector = AddTimelineIntro(root);
  fallbacks->m_TakedownIntro = anyRollingStart;
  fallbacks->m_DefaultIntro = countdown;
  race.SetIntros(sequence, set, fallbacks);
}

}  // namespace content
