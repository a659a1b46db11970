// Films before a race: the opening of the game, and the gunship's arrival. All movements are in assets/animators.
#include "content/cars/Models.h"
#include "content/effects/Effects.h"
#include "content/race/RaceTemplates.h"
#include "content/tracks/MeshBuilder.h"
#include "core/TextHash.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/cinematics/DirectorActions.h"
#include "game/race/cinematics/EffectTriggers.h"
#include "game/race/cinematics/GameTimeline.h"
#include "game/race/cinematics/IntroSequences.h"
#include "game/race/cinematics/PathTracks.h"
#include "game/race/cinematics/TimelineBinding.h"
#include "game/race/effects/pauseParticles.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawkAnimator.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/setpieces/ChopperFinaleEvents.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/Paths.h"
#include "game/race/track/TriggerActions.h"
#include "ui/hud/IntroUi.h"

using namespace KovraEngine;
using KovraEngine::Timeline::AnimatedCar, KovraEngine::Timeline::DirectorActionDelegate, KovraEngine::Timeline::TimelineObjectBind;

namespace content {
namespace {

// Adds a film that takes place on the track, which therefore stays visible.
Ref<CinematicCutscene> AddScene(SceneObject& level, const char* name) {
  const Ref<CinematicCutscene> scene = SceneObject::Create(name, &level)->Add<CinematicCutscene>();
  scene->disableLevelAndCarsWhileActive = false;
  level.Get<LevelController>()->cinematicIntro = scene;
  return scene;
}

template <class T> Ref<T> AddShot(CinematicCutscene& scene, const char* name) {
  const Ref<SceneObject> object = SceneObject::Create(name, scene.object);
  object->SetActive(false);
  const Ref<T> shot = object->Add<T>();
  scene.shotList.push_back(shot);
  return shot;
}
// Adds the shot's animation. This comes last, since the animator looks for the objects that it moves. The animation calls "Cut", or
// another operation that ends the shot.
void Animate(CinematicShot& shot, const char* animation) {
  shot.anim = shot.object->Add<Animator>();
  shot.anim->SetController(animation);
}
Ref<engine::TimelineDirector> AddShotTimeline(CinematicShot& shot, const char* animation, const std::vector<CameraTake>& takes) {
  constexpr float forever = 60;  // s: until the shot is cut
  const Ref<engine::TimelineDirector> director = AddCameraTimeline(*shot.object, takes, forever);
  director->SetPlayOnEnable(true);
  Animate(shot, animation);
  return director;
}

// Lets the animation call operations of other objects.
void SetActions(CinematicShot& shot, std::vector<DirectorActionDelegate::Action> actions) {
  shot.object->Add<DirectorActionDelegate>()->actions = std::move(actions);
}

// Adds an object that follows the player's car.
Ref<Transform> AddPlayerAnchor(SceneObject& parent) {
  const Ref<TimelineObjectBind> binding = SceneObject::Create("player", &parent)->Add<TimelineObjectBind>();
  binding->bind = TimelineObjectBind::Binding::PlayerCar;
  return binding->object->Transform();
}

// Deactivates the level's gunship until its arrival, and returns it.
Ref<SceneObject> DeactivateGunship(SceneObject& level) {
  const Ref<BlackHawkSpawner> spawner = level.Get<BlackHawkSpawner>(engine::Scope::Descendants);
  spawner->object->SetActive(false);
  return spawner->object;
}

void AddCables(SceneObject& hook, float length) {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  const Brush rope{0x23262B}, steel{0xFFB000, Surface::Car, .3f, 2};
  for (float x : {-.75f, .75f})
    for (float z : {-1.5f, 1.5f}) builder.Beam({x, .75f, z}, {0, 2.6f, 0}, .05f, rope);
  builder.Beam({0, 2.6f, 0}, {0, length, 0}, .07f, rope);
  builder.Box({0, 2.45f, 0}, {.5f, .35f, .5f}, steel);
  AddPiece(hook, "cables", std::move(mesh));
}

// Adds dust that the rotor blows over the road, while the helicopter's animation enables it.
void AddDownwash(SceneObject& pilot, SceneObject& helicopter, float height) {
  const Ref<ParticleSystem> dust = MakeEffect("downwash", &helicopter);
  dust->object->Transform()->SetLocalPosition({0, -height, 0});
  dust->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
  pilot.Add<pauseParticles>()->particles = {dust};
}

// Adds the effects below the player's car as it lands.
Ref<SceneObject> AddLanding(SceneObject& car) {
  const Ref<Cinematics::GenericEffectTriggerSet> landing =
      SceneObject::Create("Landing", &car)->Add<Cinematics::GenericEffectTriggerSet>();
  const Ref<TriggerParticles> burst = SceneObject::Create("Burst", landing->object)->Add<TriggerParticles>();
  const auto add = [&](const char* effect, int count, Vector3 position) {  // count: particles emitted at once; 0: plays the effect
    const Ref<ParticleSystem> particles = MakeEffect(effect, burst->object);
    particles->object->Transform()->SetLocalPosition(position);
    particles->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
    burst->m_ParticleEvents.push_back({.ParticleSystem = particles, .PlayOnTrigger = !count, .EmitCount = count});
  };
  add("landingSideSparks", 0, {0, .1f, 0});
  add("landingSparks", 160, {0, .1f, -1.6f});
  for (float x : {-1.05f, 1.05f})
    for (float z : {-1.35f, 1.35f}) add("tyreSmoke", 14, {x, .15f, z});
  landing->m_Triggers.emplace_back();
  landing->m_Triggers.back().Triggerable = burst;
  return landing->object;
}

}  // namespace

// ---- how the game opens

namespace {
constexpr float hangingDistance = 8.5f;  // m that the car hangs under the helicopter
struct OpeningFlight {
  Ref<SceneObject> helicopter;
  Ref<SceneObject> hook;  // below the helicopter
  Ref<SceneObject> load;  // on the hook: the car
  Ref<Animator> pilot;
};
}  // namespace

static OpeningFlight AddOpeningFlight(CinematicCutscene& scene) {
  const Ref<SceneObject> flight = SceneObject::Create("Flight", scene.object);
  const Ref<SceneObject> helicopter = SceneObject::Create("Helicopter", flight);
  flight->Transform()->SetLocalPosition({0, 12, 0});  // high enough for the car, which hangs there before the animation has begun
  AddHelicopter(*helicopter);
  AddDownwash(*flight, *helicopter, /*height=*/14.5f);
  const Ref<SceneObject> hook = SceneObject::Create("Hook", helicopter);
  hook->Transform()->SetLocalPosition({0, -hangingDistance, 0});
  AddCables(*hook, hangingDistance - 1);
  const Ref<SceneObject> load = SceneObject::Create("Load", hook), standIn = SceneObject::Create("Car", load);
  const Ref<AnimatedCar> car = load->Add<AnimatedCar>();
  car->carTransform = standIn->Transform();
  car->reparentCar = true;
  const Ref<Animator> pilot = flight->Add<Animator>();
  pilot->SetController("openingFlight");
  return {helicopter, hook, load, pilot};
}

static Ref<introSequence_01> AddArrivalShot(CinematicCutscene& scene, const OpeningFlight& flight) {
  const auto& [helicopter, hook, load, pilot] = flight;
  const Ref<introSequence_01> arrival = AddShot<introSequence_01>(scene, "Arrival");
  const Ref<engine::VirtualCamera> roadCamera = AddVirtualCamera(*arrival->object, "Road", {.fieldOfView = 30}),
                                   besideCamera = AddVirtualCamera(*arrival->object, "Beside", {.fieldOfView = 50});
  const Ref<SceneObject> cable = SceneObject::Create("Cable", hook);  // keeps both ends of the cable in the picture
  cable->Transform()->SetLocalPosition({0, hangingDistance * .3f, 0});
  roadCamera->lookAt = cable->Transform();
  besideCamera->lookAt = cable->Transform();
  besideCamera->follow = helicopter->Transform();
  besideCamera->followOffset = {-13, -2.5f, -17};
  const auto addBlast = [&](const char* name, Vector3 position) {
    SceneObject::Create(name, arrival->object)->Transform()->SetLocalPosition(position);
  };
  // These blasts are behind the helicopter.
  addBlast("near blast", {-13, 7, -150});
  addBlast("far blast", {-30, 14, -215});
  addBlast("far blast", {14, 12, -230});
  AddShotTimeline(*arrival, "openingArrival", {{.camera = roadCamera}, {.camera = besideCamera, .from = 2.5f}});
  arrival->vorlanCableSnap = pilot;
  arrival->cableSparks = MakeEffect("knockSparks", hook);
  arrival->cableSparks->object->Transform()->SetLocalPosition({0, hangingDistance - 1, 0});
  return arrival;
}

static Ref<introSequence_02> AddWaitingShot(CinematicCutscene& scene, const OpeningFlight& flight) {
  const Ref<introSequence_02> waiting = AddShot<introSequence_02>(scene, "Waiting");
  const Ref<engine::VirtualCamera> underCamera = AddVirtualCamera(*waiting->object, "Under", {.fieldOfView = 52});
  underCamera->lookAt = flight.hook->Transform();
  AddShotTimeline(*waiting, "openingWaiting", {{underCamera}});
  const Ref<TriggerAnimatorPlay> hover = SceneObject::Create("Hover", waiting->object)->Add<TriggerAnimatorPlay>();
  hover->m_Animator = flight.pilot;
  hover->m_StateName = "Hover";
  hover->m_CrossfadeDuration = 0;
  hover->m_TriggerOnEnable = true;
  return waiting;
}

// The car falls off its hook.
static Ref<introSequence_03> AddFallShot(
    CinematicCutscene& scene, const OpeningFlight& flight, SceneObject& arrival, SceneObject& level) {
  const Ref<introSequence_03> fall = AddShot<introSequence_03>(scene, "Fall");
  const Ref<engine::VirtualCamera> sideCamera = AddVirtualCamera(*fall->object, "Aside", {.fieldOfView = 46});
  sideCamera->lookAt = AddPlayerAnchor(*fall->object);
  AddShotTimeline(*fall, "openingFall", {{sideCamera}});
  SetActions(
      *fall, {{"UnBind", flight.load}, {"TriggerAnimation", &arrival}, {"Trigger(0)", AddLanding(*sideCamera->lookAt->object)}});
  const Ref<TriggerSceneObjectActivation> hunter = SceneObject::Create("Hunter", fall->object)->Add<TriggerSceneObjectActivation>();
  hunter->m_Items = {{DeactivateGunship(level)}};
  hunter->m_TriggerOnEnable = true;
  return fall;
}

void AddOpeningScene(SceneObject& level) {
  const Ref<CinematicCutscene> scene = AddScene(level, "Opening");
  const OpeningFlight flight = AddOpeningFlight(*scene);
  const Ref<introSequence_01> arrival = AddArrivalShot(*scene, flight);
  const Ref<introSequence_02> waiting = AddWaitingShot(*scene, flight);
  waiting->introSequence_03 = AddFallShot(*scene, flight, *arrival->object, level)->object;
  scene->skipToShot = waiting;
  scene->knownFromShot = waiting;
}

// ---- the gunship's arrival

// For the last hunt: shows the gunship with title cards that announce the race.
static Ref<CinematicShot> AddGunshipCards(CinematicCutscene& scene) {
  const Ref<CinematicShot> cards = AddShot<CinematicShot>(scene, "Cards");
  const Ref<SceneObject> helicopter = SceneObject::Create("Helicopter", cards->object);
  helicopter->Transform()->SetLocalPosition({0, 13, 150});
  helicopter->Transform()->SetLocalEulerAngles({0, 180, 0});
  AddHelicopter(*helicopter);
  helicopter->Add<BlackHawkAnimator>();  // for its sound
  const Ref<Transform> player = AddPlayerAnchor(*cards->object);
  player->object->Add<AnimatedCar>();  // keeps the car in its place
  const Ref<engine::VirtualCamera> camera = AddVirtualCamera(*cards->object, "Eye", {.fieldOfView = 46});
  camera->lookAt = helicopter->Transform();
  AddShotTimeline(*cards, "gunshipCards", {{camera}});
  cards->object->Add<UI::IntroUiShot>();
  return cards;
}

namespace {
// A variant of the gunship's arrival.
struct Approach {
  struct CameraSetup {
    float fieldOfView;  // degrees
    enum { FromRoad, FromPlayer, FromHelicopter } from = FromRoad;
    Vector3 offset{0};  // m
    enum { Helicopter, Player, Both } target = Helicopter;
  };
  const char* animation;
  std::vector<Vector3> path;
  CameraSetup first, second;
};
const Approach approaches[] = {
    // Flies over bridges and signs, to where it sees the car below.
    {"gunshipEntrance", {{22, 36, 330}, {13, 31, 275}, {5, 24, 225}, {-4, 17, 175}, {2, 14, 126}}, {30},
        {.fieldOfView = 41, .target = Approach::CameraSetup::Both}},
    // Comes from behind, over the car.
    {"gunshipFromBehind", {{-12, 31, -85}, {-8, 26, -40}, {-4, 21, 8}, {-1, 19, 68}, {2, 23, 138}},
        {46, Approach::CameraSetup::FromPlayer, {4, .9f, 13}},
        {62, Approach::CameraSetup::FromPlayer, {-2.6f, 1.5f, -12.5f}, Approach::CameraSetup::Both}},
    // Comes from the side, and down upon the car.
    {"gunshipFromAside", {{96, 44, 240}, {62, 38, 220}, {30, 32, 196}, {8, 21, 164}, {0, 13.5f, 124}},
        {36, Approach::CameraSetup::FromPlayer, {9, 11.5f, 44}},
        {40, Approach::CameraSetup::FromHelicopter, {4, 0, -22}, Approach::CameraSetup::Player}}};

// Selects an approach when the level is created for a race.
class GunshipApproach : public Component {
 public:
  Ref<CinematicShot> shot;
  Ref<PointPath> way;
  Ref<engine::VirtualCamera> first, second;
  Ref<Transform> helicopter, player, both;
  void Declare(engine::Declaration& d) override {
    Component::Declare(d);
    FIELD(shot);
    FIELD(way);
    FIELD(first);
    FIELD(second);
    FIELD(helicopter);
    FIELD(player);
    FIELD(both);
  }
  void AtCreation() override {
    constexpr uint32_t salt = 27;  // chosen so that successive races of the story differ
    const engine::Row<DRace> race = GameEngine::currentRace;
    const Approach& approach = approaches[race ? TextHash(race->id, salt) % std::size(approaches) : 0];
    way->points.Set(approach.path);
    way->points.SetSmoothing(1);
    Set(*first, approach.first);
    Set(*second, approach.second);
    shot->anim->SetController(approach.animation);
  }

 private:
  using CameraSetup = Approach::CameraSetup;
  Ref<Transform> FollowedBy(const CameraSetup& setup) const {
    switch (setup.from) {
      case CameraSetup::FromPlayer: return player;
      case CameraSetup::FromHelicopter: return helicopter;
      default: return nullptr;
    }
  }
  Ref<Transform> TargetOf(const CameraSetup& setup) const {
    switch (setup.target) {
      case CameraSetup::Helicopter: return helicopter;
      case CameraSetup::Player: return player;
      default: return both;
    }
  }
  void Set(engine::VirtualCamera& camera, const CameraSetup& setup) const {
    camera.lens.fieldOfView = setup.fieldOfView;
    camera.follow = FollowedBy(setup);
    camera.followOffset = setup.offset;
    camera.lookAt = TargetOf(setup);
  }
};
REGISTER(GunshipApproach);
}  // namespace

void AddGunshipEntrance(SceneObject& level) {
  const Ref<CinematicCutscene> scene = AddScene(level, "GunshipEntrance");
  const Ref<CinematicShot> shot = AddShot<CinematicShot>(*scene, "Approach");
  SceneObject& root = *shot->object;
  const Ref<GunshipApproach> approach = scene->object->Add<GunshipApproach>();
  approach->shot = shot;
  const Ref<SceneObject> helicopter = SceneObject::Create("Helicopter", &root);
  const Ref<SceneObject> attitude = SceneObject::Create("Attitude", helicopter);
  AddHelicopter(*attitude);
  helicopter->Add<BlackHawkAnimator>();  // for its sound
  approach->helicopter = helicopter->Transform();
  approach->way = SceneObject::Create("Path", &root)->Add<PointPath>();

  // The player's car stays where it is meanwhile.
  approach->player = AddPlayerAnchor(root);
  approach->player->object->Add<AnimatedCar>();
  approach->both = SceneObject::Create("Between", approach->player->object)->Transform();  // between the car below and the gunship
  approach->both->SetLocalPosition({1, 4.4f, 8});

  approach->first = AddVirtualCamera(root, "Road", {.fieldOfView = 30});
  approach->second = AddVirtualCamera(root, "Over", {.fieldOfView = 41});
  const Ref<engine::TimelineDirector> director =
      AddShotTimeline(*shot, approaches[0].animation, {{.camera = approach->first}, {.camera = approach->second, .from = 3}});
  auto flight = std::make_shared<KovraEngine::Timeline::PathFollowTrack>("Flight");
  flight->Add(0, 4, {.path = "path", .rotate = true});
  director->GetTimeline()->tracks.push_back(flight);
  director->SetBinding(*flight, helicopter);
  director->SetReference("path", approach->way);

  const Ref<CinematicShot> cards = level.Get<ChopperFinaleEvents>(engine::Scope::Descendants) ? AddGunshipCards(*scene) : nullptr;
  std::vector<DirectorActionDelegate::Action> title;
  if (!cards) title.push_back({"sendOverlayRequest(elSegundoIntroTitle)", scene->object});
  SetActions(*shot, std::move(title));
  const Ref<CinematicShot> end = AddShot<CinematicShot>(*scene, "End");
  end->hasNoPicture = true;
  const Ref<SceneObject> gunship = DeactivateGunship(level);
  gunship->Get<BlackHawkSpawner>()->m_AutoSpawn = false;  // spawns when the film's helicopter disappears
  SetActions(*end, {{"Trigger", gunship}});
  Animate(*end, "sceneEnd");
  scene->skipToShot = cards ? cards : end;
  scene->knownFromShot = end;
  end->enableObjectsOnPlay = {gunship};
}

}  // namespace content
