// The film with which the game opens: a helicopter drops the player's car on the road. All movements are in assets/animators.
// Positions are in m, relative to the parent object: x to the right, y up, z in the direction of travel.
#include "content/race/OpeningScenes.h"
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/race/HelicopterModel.h"
#include "content/race/RaceFilms.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/animation/Animator.h"
#include "engine/animation/VirtualCamera.h"
#include "game/race/cinematics/AnimatedCar.h"
#include "game/race/cinematics/EffectTriggers.h"
#include "game/race/effects/pauseParticles.h"
#include "game/race/track/TriggerActions.h"

using namespace KovraEngine;
using KovraEngine::Timeline::AnimatedCar;

namespace content {
namespace {

// The three shots. Their classes have these names in templates.
using ArrivalShot = introSequence_01;
using WaitingShot = introSequence_02;
using FallShot = introSequence_03;

// ---- the helicopter and the car that hangs under it, which all shots show

constexpr float hangingDistance = 8.5f;          // from the helicopter down to the car
constexpr float cableTop = hangingDistance - 1;  // where the cable is fixed to the helicopter, above the car
constexpr float hoverHeight = 14.5f;             // above the road, where the helicopter waits

struct OpeningFlight {
  Ref<SceneObject> helicopter;
  Ref<SceneObject> hook;        // below the helicopter, with the cables
  Ref<SceneObject> hangingCar;  // on the hook
  Ref<Animator> pilot;
};

// Adds a cable with a hook, and four ropes that spread from there to the car's roof.
void AddCables(SceneObject& hook) {
  constexpr float halfWidth = .75f, halfLength = 1.5f, roofY = .75f;  // where the ropes are fixed to the roof
  constexpr float ringY = 2.6f;                                       // where the ropes meet
  constexpr float hookY = 2.45f;                                      // lower end of the hook
  const Brush rope{0x23262B}, hookPaint = Brush::Lacquer(0xFFB000, {.roughness = .3f});
  const Vector3 ring(0, ringY, 0);
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  for (float x : {-halfWidth, halfWidth})
    for (float z : {-halfLength, halfLength}) builder.Beam({x, roofY, z}, ring, /*thickness=*/.05f, rope);
  builder.Beam(ring, {0, cableTop, 0}, /*thickness=*/.07f, rope);
  builder.Box({0, hookY, 0}, {.5f, .35f, .5f}, hookPaint);
  AddPiece(hook, "cables", std::move(mesh));
}

// Adds an effect whose particles rise from this place.
Ref<ParticleSystem> AddRisingEffect(Ref<SceneObject> parent, const char* effect, Vector3 position) {
  const Ref<ParticleSystem> particles = MakeEffect(effect, parent);
  particles->object->Transform()->SetLocalPosition(position);
  particles->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
  return particles;
}

// Adds dust that the rotor blows over the road. The helicopter's animation turns it on and off.
void AddDownwash(SceneObject& flight, SceneObject& helicopter) {
  flight.Add<pauseParticles>()->particles = {AddRisingEffect(&helicopter, "downwash", {0, -hoverHeight, 0})};
}

// Adds the effects below the player's car as it lands: sparks, and smoke at each tyre.
Ref<SceneObject> AddLanding(SceneObject& car) {
  constexpr float tyreX = 1.05f, tyreZ = 1.35f;
  const Ref<Cinematics::GenericEffectTriggerSet> landing =
      SceneObject::Create("Landing", &car)->Add<Cinematics::GenericEffectTriggerSet>();
  const Ref<TriggerParticles> burst = SceneObject::Create("Burst", landing->object)->Add<TriggerParticles>();
  const auto addEffect = [&](const char* effect, Vector3 position) {
    burst->m_ParticleEvents.push_back({.ParticleSystem = AddRisingEffect(burst->object, effect, position), .PlayOnTrigger = true});
  };
  const auto addParticles = [&](const char* effect, int count, Vector3 position) {  // emits all particles at once
    burst->m_ParticleEvents.push_back(
        {.ParticleSystem = AddRisingEffect(burst->object, effect, position), .PlayOnTrigger = false, .EmitCount = count});
  };
  addEffect("landingSideSparks", {0, .1f, 0});
  addParticles("landingSparks", 160, {0, .1f, -1.6f});
  for (float x : {-tyreX, tyreX})
    for (float z : {-tyreZ, tyreZ}) addParticles("tyreSmoke", 14, {x, .15f, z});
  landing->m_Triggers = {{.Triggerable = burst}};
  return landing->object;
}

OpeningFlight AddOpeningFlight(CinematicCutscene& scene) {
  const Ref<SceneObject> flight = SceneObject::Create("Flight", scene.object);
  const Ref<SceneObject> helicopter = SceneObject::Create("Helicopter", flight);
  flight->Transform()->SetLocalPosition({0, 12, 0});  // so high that the car doesn't touch the road before the animation begins
  AddHelicopter(*helicopter);
  AddDownwash(*flight, *helicopter);
  const Ref<SceneObject> hook = SceneObject::Create("Hook", helicopter);
  hook->Transform()->SetLocalPosition({0, -hangingDistance, 0});
  AddCables(*hook);

  // The player's real car takes the place of the stand-in, and moves with it.
  const Ref<SceneObject> hangingCar = SceneObject::Create("HangingCar", hook);
  const Ref<AnimatedCar> car = hangingCar->Add<AnimatedCar>();
  car->carTransform = SceneObject::Create("Car", hangingCar)->Transform();
  car->reparentCar = true;

  const Ref<Animator> pilot = flight->Add<Animator>();
  pilot->SetController("openingFlight");
  return {.helicopter = helicopter, .hook = hook, .hangingCar = hangingCar, .pilot = pilot};
}

// ---- the shots

// Adds the shot in which the helicopter arrives with the car, while a refinery explodes behind them.
Ref<ArrivalShot> AddArrivalShot(CinematicCutscene& scene, const OpeningFlight& flight) {
  const Ref<ArrivalShot> arrival = AddShot<ArrivalShot>(scene, "Arrival");
  // The cameras look at a point on the cable, so that the helicopter and the car are both in the picture.
  const Ref<SceneObject> cablePoint = SceneObject::Create("Cable", flight.hook);
  cablePoint->Transform()->SetLocalPosition({0, hangingDistance * .3f, 0});
  const Ref<VirtualCamera> roadCamera =
      AddVirtualCamera(*arrival->object, "Road", {.fieldOfView = 30, .lookAt = cablePoint->Transform()});
  const Ref<VirtualCamera> besideCamera =
      AddVirtualCamera(*arrival->object, "Beside", {.fieldOfView = 50, .lookAt = cablePoint->Transform()});
  besideCamera->follow = flight.helicopter->Transform();
  besideCamera->followOffset = {-13, -2.5f, -17};

  // openingArrival.json lets explosions burst at these places, by their names.
  const auto addBlast = [&](const char* name, Vector3 position) {
    SceneObject::Create(name, arrival->object)->Transform()->SetLocalPosition(position);
  };
  addBlast("near blast", {-13, 7, -150});
  addBlast("far blast", {-30, 14, -215});  // both far blasts explode at the same time
  addBlast("far blast", {14, 12, -230});

  AddShotTimeline(*arrival, "openingArrival", {{.camera = roadCamera}, {.camera = besideCamera, .from = 2.5f}});
  arrival->vorlanCableSnap = flight.pilot;  // the helicopter flies away as soon as the cable snaps
  arrival->cableSparks = MakeEffect("knockSparks", flight.hook);
  arrival->cableSparks->object->Transform()->SetLocalPosition({0, cableTop, 0});
  return arrival;
}

// Adds the shot in which the helicopter hovers over the road until the player lets the car fall.
Ref<WaitingShot> AddWaitingShot(CinematicCutscene& scene, const OpeningFlight& flight) {
  const Ref<WaitingShot> waiting = AddShot<WaitingShot>(scene, "Waiting");
  const Ref<VirtualCamera> underCamera =
      AddVirtualCamera(*waiting->object, "Under", {.fieldOfView = 52, .lookAt = flight.hook->Transform()});
  AddShotTimeline(*waiting, "openingWaiting", {{underCamera}});

  const Ref<TriggerAnimatorPlay> hover = SceneObject::Create("Hover", waiting->object)->Add<TriggerAnimatorPlay>();
  hover->m_Animator = flight.pilot;
  hover->m_StateName = "Hover";
  hover->m_CrossfadeDuration = 0;
  hover->m_TriggerOnEnable = true;
  return waiting;
}

// Adds the shot in which the car falls off its hook. arrival: the first shot, which has the operation that snaps the cable
Ref<FallShot> AddFallShot(CinematicCutscene& scene, const OpeningFlight& flight, SceneObject& arrival, SceneObject& level) {
  const Ref<FallShot> fall = AddShot<FallShot>(scene, "Fall");
  const Ref<Transform> player = AddPlayerAnchor(*fall->object);
  const Ref<VirtualCamera> sideCamera = AddVirtualCamera(*fall->object, "Aside", {.fieldOfView = 46, .lookAt = player});
  AddShotTimeline(*fall, "openingFall", {{sideCamera}});

  // openingFall.json performs these: they release the car, snap the cable, and set off the landing's effects.
  AddActions(*fall, {{"UnBind", flight.hangingCar}, {"TriggerAnimation", &arrival}, {"Trigger(0)", AddLanding(*player->object)}});

  // The gunship appears as the car falls.
  const Ref<SceneObject> gunship = TakeAwayGunship(level);
  const Ref<TriggerSceneObjectActivation> gunshipArrival =
      SceneObject::Create("Hunter", fall->object)->Add<TriggerSceneObjectActivation>();
  gunshipArrival->m_Items = {{gunship}};
  gunshipArrival->m_TriggerOnEnable = true;
  return fall;
}

}  // namespace

// The scene contains the flight, which all shots show, and beside it the shots with their cameras.
void AddOpeningScene(SceneObject& level) {
  const Ref<CinematicCutscene> scene = AddIntroFilm(level, "Opening");
  const OpeningFlight flight = AddOpeningFlight(*scene);
  const Ref<ArrivalShot> arrival = AddArrivalShot(*scene, flight);
  const Ref<WaitingShot> waiting = AddWaitingShot(*scene, flight);
  waiting->introSequence_03 = AddFallShot(*scene, flight, *arrival->object, level)->object;
  scene->skipToShot = waiting;     // shot with which the film continues if the player skips it
  scene->knownFromShot = waiting;  // where the film begins if the race is repeated
}

}  // namespace content
