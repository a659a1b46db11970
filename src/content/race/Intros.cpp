// The intros with which races begin, by the names that races use, and their cameras; also the shot of cars that leave the track.
#include "content/effects/Effects.h"
#include "content/race/Gates.h"
#include "content/race/RaceCameras.h"
#include "content/race/RaceShots.h"
#include "content/race/RaceTemplates.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CameraAnimation.h"
#include "game/race/cameras/VirtualCameraExtensions.h"
#include "game/race/cinematics/GameTimeline.h"
#include "game/race/cinematics/OpponentRevealCarProxy.h"
#include "game/race/cinematics/OutOfBoundsCinematic.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/cinematics/SequenceEnterHandlers.h"
#include "game/race/cinematics/VehicleAnimationSwapper.h"
#include "game/race/effects/FxParticlesPath.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/intros/CountdownRaceIntro.h"
#include "game/race/session/intros/OpponentRevealSelector.h"
#include "game/race/session/intros/RollingStartShots.h"
#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "game/race/session/intros/TrackRollingStarts.h"

using namespace KovraEngine;
using namespace KovraEngine::Cinematics::OpponentReveal;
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

// Shows the player's car from close behind until it starts; then the camera returns to the chase.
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
  constexpr float shareUntilGo = .7f;       // the same as a share of the whole sequence
  start->sequenceDuration += countdownSeconds;
  SetCameraWeight(*start, Curve({{0, 1}, {shareUntilGo, 1}, {1, 0}}));
  countdown->m_Sequence = start;
  countdown->m_StartingNumbersParent = SceneObject::Create("StartingNumbers", countdown->object);
  AddNumbers(*countdown->m_StartingNumbersParent)->object->Transform()->SetLocalPosition({0, 4, 8});
  return countdown;
}

// Adds the camera of a rolling start. The intro moves the camera's points; at the end, the camera returns to the chase.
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

// ---- the grid, car by car

// Smoke from the tyres of a braking car. The car's animation calls LeaveSmoke.
class BrakingSmoke : public engine::Component {
 public:
  std::vector<Ref<FxParticlesPath>> trails;
  void LeaveSmoke() { age = 0; }  // starts the smoke
  void Declare(engine::Declaration& d) override {
    Component::Declare(d);
    FIELD(trails);
    CALL(LeaveSmoke);
  }
  void EachFrame() override {
    constexpr float lifetime = 3;  // s
    if (!age || *age > lifetime) return;
    for (const Ref<FxParticlesPath>& trail : trails) trail->AtControlTime(*age);
    *age += engine::Clock::delta;
  }

 private:
  std::optional<float> age;  // time since the car began to brake, in s; none: it hasn't braked yet
};
REGISTER(BrakingSmoke);

void AddBrakingSmoke(SceneObject& car) {
  const Ref<BrakingSmoke> smoke = car.Add<BrakingSmoke>();
  for (float side : {-.8f, .8f}) {
    const Ref<FxParticlesPath> trail = SceneObject::Create("trail", &car)->Add<FxParticlesPath>();
    const Ref<PointPath> path = trail->object->Add<PointPath>();
    path->points.Set({{side, .15f, -1.2f}, {side, .15f, -7}});
    trail->path = path;
    trail->particles = MakeEffect("tyreSmoke", trail->object)->object;
    trail->particles->Transform()->SetLocalEulerAngles({-90, 0, 0});
    trail->emission.emissionRate = 18;
    trail->emission.timeAlongPath = .4f;
    smoke->trails.push_back(trail);
  }
}

// Shows the rivals as they brake into their places, one after the other. The stage's animation moves "Eye"; "Proxy" moves each car.
Ref<OpponentRevealRaceIntro> AddReveal(SceneObject& parent, const char* name, const char* animation) {
  constexpr float length = 5;  // s
  Ref<OpponentRevealRaceIntro> reveal = SceneObject::Create(name, &parent)->Add<OpponentRevealRaceIntro>();
  SceneObject& stage = *SceneObject::Create("Stage", reveal->object);
  stage.SetActive(false);
  AddNearShadows(stage);
  const Ref<engine::VirtualCamera> camera = AddVirtualCamera(stage, "Eye", {.fieldOfView = 44});
  camera->object->Get<VirtualCameraLens>()->wide = 1.4f;  // shows the whole row, also in upright pictures
  stage.Add<engine::Animator>()->SetController(animation);

  SceneObject& proxy = *SceneObject::Create("Proxy", &stage);
  proxy.SetActive(false);
  Ref<VehicleAnimationSwapper> rig = proxy.Add<VehicleAnimationSwapper>();
  rig->carTransform = SceneObject::Create("Car", &proxy)->Transform();
  rig->triggerAnimationOnAwake = false;
  Ref<OpponentRevealCarProxy> car = proxy.Add<OpponentRevealCarProxy>();
  car->m_AnimationSwapper = rig;
  AddBrakingSmoke(proxy);
  car->m_Animator = proxy.Add<engine::Animator>();
  car->m_Animator->SetController("rollIn");

  reveal->m_Director = AddCameraTimeline(*reveal->object, {{camera}}, length);
  reveal->m_Director->SetWrap(engine::TimelineDirector::Wrap::Hold);  // shows the last picture until the next intro has its camera
  reveal->m_Root = &stage;
  reveal->m_AnimatedCarProxy = car;
  return reveal;
}

Ref<RaceIntro> AddRevealSelector(SceneObject& parent) {
  Ref<OpponentRevealSelector> selector = SceneObject::Create("Reveal", &parent)->Add<OpponentRevealSelector>();
  selector->m_WideIntro = AddReveal(parent, "WideReveal", "revealWide");
  selector->m_FrontIntro = AddReveal(parent, "FrontReveal", "revealFront");
  return selector;
}

}  // namespace

// Shows a car that leaves the track from outside, for a moment.
static Ref<OutOfBoundsCinematic> AddOutOfBounds(SceneObject& parent) {
  constexpr float length = 1.8f;  // s
  Ref<ScriptedSequence> sequence = AddSequence(parent, "OutOfBounds", {.duration = length + 1});
  sequence->object->SetActive(false);
  sequence->playerInvincibleInSequence = true;
  Ref<OutOfBoundsCinematic> shot = sequence->object->Add<OutOfBoundsCinematic>();
  shot->killCamera = SceneObject::Create("KillCamera", sequence->object)->Add<engine::VirtualCamera>();
  shot->killCamera->lens = {.fieldOfView = 26, .nearPlane = .2f, .farPlane = 1500};
  shot->killCamera->priority = -1;
  // Walls and hills mustn't hide the car from the camera.
  shot->cameraBlockingMask = LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::IgnoreRaycasts;
  shot->vantagePointAngles = {0, 60, -60, 120, -120};

  const auto gauges = std::make_shared<KovraEngine::Timeline::GameUITrack>("Gauges");  // hidden meanwhile
  gauges->Add(0, length);
  const auto pause = std::make_shared<KovraEngine::Timeline::PauseTrack>("Pause");
  pause->Add(0, length);
  const Ref<engine::TimelineDirector> film = AddCameraTimeline(*sequence->object, {{shot->killCamera}}, length);
  film->GetTimeline()->tracks.insert(film->GetTimeline()->tracks.end(), {gauges, pause});
  film->SetUpdateMode(engine::TimelineDirector::UpdateMode::UnscaledTime);  // the slow flight costs the player no time

  sequence->timeCurve = Curve::Lines({{0, .35f}, {.4f, .35f}, {.6f, 1}, {1, 1}});
  const Ref<SequenceExposureOnEnter> flash = sequence->object->Add<SequenceExposureOnEnter>();
  flash->m_DurationIn = 0;  // together with the cut
  flash->m_Strength = .6f;
  return shot;
}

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
  // The camera looks at the car until it is behind the car.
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

  add("reveal", AddRevealSelector(root));
  race.SetIntros(sequence, set, AddFallbacks(root, anyRollingIntro, countdown));
  race.SetOutOfBounds(AddOutOfBounds(root));
}

}  // namespace content
