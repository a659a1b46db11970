// The race controller, "GameEngine", which holds all parts of a race apart from its level.
#include "content/effects/Effects.h"
#include "content/race/Gates.h"
#include "content/race/Intros.h"
#include "content/race/RaceShots.h"
#include "content/race/Sequences.h"
#include "content/race/TruckBoss.h"
#include "content/tracks/PieceModel.h"
#include "core/Layers.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/meta/missions/EngineHintManager.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/effects/GlobalShadowModifier.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "game/race/setpieces/TankGroupController.h"
#include "game/race/takedowns/EndlessTakedownLogic.h"
#include "game/race/track/CollectableFX.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/PerformanceCurves.h"

using engine::Curve, engine::Owned, engine::Ref, engine::SceneObject, KovraEngine::ScriptedSequence;

namespace content {

// Adds hints during which time nearly stops, until the player has done what the hint says, or EngineHintManager ends the hint.
static void AddHints(SceneObject& parent) {
  const Ref<EngineHintManager> hints = SceneObject::Create("Hints", &parent)->Add<EngineHintManager>();
  const auto addHint = [&](const char* name, SEQUENCE_WAIT_FLAG until) {
    Ref<ScriptedSequence> hint = AddSequence(*hints->object, name, {.duration = .8f});
    hint->waitFlag = until;
    hint->waitPoint = .5f;  // the middle of the sequence, where time is slowest
    hint->timeCurve = Curve::Lines({{0, 1}, {.3f, .03f}, {.6f, .03f}, {1, 1}});
    hint->playerInvincibleInSequence = true;
    hint->playSlowMotionAudio = true;
    hint->BroadcastOnSequenceEnd = true;
    return hint;
  };
  hints->brakeHintSequence = addHint("Brake", SEQUENCE_WAIT_FLAG::tutorial_brake);
  hints->badDriverHintSequence = addHint("Steering", SEQUENCE_WAIT_FLAG::waitIndefinitely);
  hints->boostReminderHintSequence = addHint("Boost", SEQUENCE_WAIT_FLAG::boostReminder);
}

namespace {
struct TrafficCar {
  const char* path;
  int frequency;  // relative to the other traffic cars
};
}  // namespace

static constexpr TrafficCar trafficCars[] = {
    {"Vehicle/Civilian/Hatch", 1000},
    {"Vehicle/Civilian/Saloon", 1000},
    {"Vehicle/Civilian/Cruiser", 400},
    {"Vehicle/Civilian/Pickup", 600},
    {"Vehicle/Civilian/Van", 500},
    {"Vehicle/Civilian/Police", 120},
};

static Ref<CivilianTrafficManager> AddTraffic(SceneObject& parent) {
  const Ref<CivilianTrafficManager> traffic = SceneObject::Create("Traffic", &parent)->Add<CivilianTrafficManager>();
  for (const auto& [path, frequency] : trafficCars)
    traffic->CarSet.push_back({engine::Resources::Load<KovraEngine::CivilianCar>(path), frequency});
  return traffic;
}

// Gives the race the curves that translate a car's stats into its handling.
static void SetPerformanceCurves(GameEngine& race) {
  using Curves = KovraEngine::PerformanceCurves;
  race.performanceCurve_TopSpeed = Curves::TopSpeed;
  race.performanceCurve_Accel = Curves::Accel;
  race.performanceCurve_Handling = Curves::Handling;
  race.performanceCurve_TireGrip = Curves::TireGrip;
  race.performanceCurve_Boost = Curves::Boost;
  race.performanceCurve_BoostRefillRate = Curves::BoostRefillRate;
}

// Adds a pool of explosions, and the managers that use them.
static void AddExplosions(SceneObject& controller) {
  const Ref<Explosion> explosion = engine::Resources::Load<Explosion>("Race/Explosion");
  SceneObject::Create("DynamicObjectPool", &controller)->Add<Norv::Pooling::Pool>()->m_PoolDescriptors = {
      {.Template = explosion->object->Transform(), .Count = 4, .GrowSize = 2}};
  const Ref<SceneObject> effects = SceneObject::Create("Effects", &controller);
  effects->Add<EffectsManager>();
  const Ref<PyrotechnicsManager> pyrotechnics = effects->Add<PyrotechnicsManager>();
  pyrotechnics->defaultExplosion = explosion;
  pyrotechnics->explosionShake = ImpulseOf("explosion");
}

// Adds the controllers of races against tanks, and of those in which targets are taken down until the time is up.
static void AddTakedownModes(SceneObject& controller) {
  SceneObject::Create("Tanks", &controller)->Add<KovraEngine::TankGroupController>();
  const Ref<SceneObject> endlessTakedown = SceneObject::Create("EndlessTakedown", &controller);
  AddTruckBoss(*endlessTakedown);
  const auto takedowns = endlessTakedown->Add<KovraEngine::Gameplay::EndlessTakedown::EndlessTakedownLogic>();
  // Teleports overtaken targets ahead of the player, above all the heavy boss.
  takedowns->m_OpponentTeleportDistance = 50;        // m behind the player
  takedowns->m_OpponentTeleportAheadDistance = 180;  // m ahead
}

static Owned<SceneObject> MakeRaceController(const std::string&) {
  Owned<SceneObject> controller = SceneObject::CreateTemplate("GameEngine");
  const Ref<GameEngine> race = controller->Add<GameEngine>();
  race->gameplaySetupCar = engine::Resources::Load<KovraEngine::DriftCar>("Race/PlayerCar");
  race->aiCar = engine::Resources::Load<KovraEngine::DriftCar>("Race/RivalCar");
  race->gameplaySetupCamera = engine::Resources::Load<CarCamera>("Race/ChaseCamera");
  race->collectionFXTemplate = engine::Resources::Load<CollectableFX>("Race/PickUpLight");
  SetPerformanceCurves(*race);
  race->takedownFlashCurve = Curve::Lines({{0, 1}, {.2f, .2f}, {.4f, .8f}, {1, 0}});
  using enum Kovra::RoadSurfaceType;
  for (auto surface : {Asphalt, Dirt, Water, Ice}) race->AddSurface(GroundMaterial(surface), surface);
  race->skidLineContainer = SceneObject::Create("SkidLines", controller.get())->Transform();

  AddRaceShots(*race, *SceneObject::Create("Sequences", controller.get()));
  AddHints(*controller);
  race->SetTraffic(AddTraffic(*controller));
  AddExplosions(*controller);
  AddTakedownModes(*controller);
  AddIntros(*race);
  race->SetFinishMesh(AddFinishLine(*controller));

  AddNearShadows(*controller, /*distance=*/87);
  controller->Get<KovraEngine::GlobalShadowModifier>()->SetEnabled(false);  // the race enables it during its intro
  return controller;
}

static std::vector<std::string> TrafficCarPaths() {
  std::vector<std::string> paths;
  for (const TrafficCar& car : trafficCars) paths.push_back(car.path);
  return paths;
}

static const engine::ResourceMaker raceController("GameEngine", &MakeRaceController,
    engine::ResourceMaker::From<engine::SceneObject>(TrafficCarPaths()));  // the cars are loaded first, in the background

// ---- the light of a collected pick-up

static const engine::ResourceMaker pickUpLight("Race/PickUpLight", [](const std::string&) {
  Owned<SceneObject> object = SceneObject::CreateTemplate("PickUpLight");
  object->Add<CollectableFX>()->particles = MakeEffect("pickUp", object.get());
  return object;
});

}  // namespace content
