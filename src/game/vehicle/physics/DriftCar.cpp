#include "game/vehicle/physics/DriftCar.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/audio/PlayerCarAudio.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/replays/DGhost.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/tutorials/TutorialSystem.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/CarStabiliser.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/PlayerCarInput.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(DriftCar);

engine::Static<engine::Event<>> DriftCar::TakenDownEvent;
engine::Static<engine::Event<Vector3>> DriftCar::PlayerRespawned;
engine::Static<bool> DriftCar::DBES_raceDebug;
engine::Static<int> DriftCar::testingRelativePIOverride;

void DriftCar::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(auxInput);
  FIELD(brakeLightTemplate);
  FIELD(surfaceSprayTemplate);
  FIELD(SkidLineTemplate);
  FIELD(IsWrongWayAllowed);
}

void DriftCar::AtCreation() {
  if (auxInput) auxInput->SetCar(this);
}
void DriftCar::AtDisable() { SetGlow(0); }

bool DriftCar::IsReplayMode() const { return _ghostDriver && _ghostDriver->IsReplayMode(); }
Ref<AISteering> DriftCar::Navigator() const {
  Ref<AISteering> primary = _primaryInput.As<AISteering>();
  return primary ? primary : auxInput;
}

// ---- set-up

void DriftCar::Setup(DRIVERTYPE type, const CarSetup& setup) {
  constexpr float initialBoost = .35f;
  carUpgradeData = setup.ghost->GetUpgradeData();
  opponentData = setup.opponentData;
  customiseData = setup.carData;
  _groundHeightCheckTimer = RandomNorv::Value() * .5f;  // so that not all cars look for the ground in the same frame

  // Components of the same object
  _primaryInput = object->Get<CarInput>();
  _primaryInput->Setup();
  _ghostDriver = object->Get<KovraEngine::GhostDriver>();
  if (_ghostDriver) _ghostDriver->Setup(this);
  _handling = object->Get<DriftHandling>();
  _handling->RefillBoost(initialBoost);
  ClearRaceState();

  // In this order: the stats depend on the body, and the level replaces some of them.
  driverType = finalDriverType = type;
  ghost = setup.ghost;
  BuildBody(setup.carData);
  if (driverType == DRIVERTYPE::Player) SetupPlayer(setup);
  else SetupOpponent(setup);
  _handling->SetLevelOverrideParams();
  if (Ref<LevelController> level = GameEngine::Instance()->Level(); level && Navigator())
    Navigator()->PreDetermineAltChoicesOnNodeList(level->object->All<AISteeringNode>(engine::Scope::Descendants));
  healthStarting = healthBase * (1 - ghost->initalDamage);
  healthCurrent = healthStarting;
  _respawnPosition = object->Transform()->Position();
  _respawnRotation = object->Transform()->Rotation();

  SetupBrakeLights();
  SetupCollisions();
  _audio = KovraAudio::EnsureCarAudio(*object, IsPlayer);
  if (_audio) _audio->Initialize();
  CreateSurfaceSpray();
  _colliders = object->All<engine::Collider>(engine::Scope::Descendants, engine::Inactive::Include);
  if (vehicle->CarData == Data_Cars::car().truckTrailer()) vehicle->SetFlappyDoors();
  SetupComplete(this);
}

// Resets what a pooled car keeps from its last race, such as its finish. Only Setup calls this. ResetState resets what can also
// happen repeatedly in one race, such as damage.
void DriftCar::ClearRaceState() {
  _isAnimated = _goingWrongWay = false;
  rewindSecondsMultiplier = 1;
  carFinalPlacement = NoFinalPlacement;
  _laptime = _theFinalLaptime = 0;
  _hasCompletedLap = false;
  _handling->isBigVehicle = false;
}

static DPurpose::ePurpose PurposeOfCar(DriftCar::DRIVERTYPE driver) {
  switch (driver) {
    case DriftCar::DRIVERTYPE::Ghost: return DPurpose::ePurpose::ghost;
    case DriftCar::DRIVERTYPE::AI: return DPurpose::ePurpose::opponent;
    default: return DPurpose::ePurpose::player;
  }
}

void DriftCar::BuildBody(const std::string& carData) {
  Row<DLevel> level = GameEngine::currentRace.Get() ? GameEngine::currentRace->Level() : nullptr;
  const auto environment = level ? level->environment : DLevel::eEnvironment::LosAngeles;
  Ref<Vehicles::Vehicle> newVehicle = Vehicles::VehicleBuilder::Build(carData,
      {.Purpose = PurposeOfCar(driverType),
          .Environment = environment,
          .Quality = UserSettingsData::Quality(),
          .OptimizeVisuals = true});
  if (!newVehicle) throw std::runtime_error("the car's body can't be built: " + carData);
  engine::Transform& transform = *newVehicle->object->Transform();
  newVehicle->object->SetParent(object, engine::KeptPose::Local);
  transform.SetLocalPosition(engine::Vector3Zero);
  transform.SetLocalRotation({1, 0, 0, 0});
  transform.SetLocalScale(engine::Vector3One);
  if (vehicle) vehicle->object->Destroy();
  vehicle = newVehicle;
}

void DriftCar::SetupPlayer(const CarSetup& setup) {
  _fxQualityModifier = 1;
  const Ref<AISteering> navigator = Navigator();
  const bool isNavigatorDriving = navigator && navigator == _primaryInput;
  if (isNavigatorDriving) navigator->SetHasControl(true);
  else if (navigator) navigator->Setup();  // the navigator still measures the player's progress
  if (navigator && _primaryInput.As<PlayerCarInput>()) navigator->canMakeAltPathDecisions = false;  // the player chooses the way
  pi = setup.carPI;
  _handling->SetUpgradeParams(*carUpgradeData);
}

void DriftCar::SetupOpponent(const CarSetup& setup) {
  _fxQualityModifier = .25f;
  SetOpponentStats(setup.carPI, setup.takedownHits, carUpgradeData);
  if (driverType == DRIVERTYPE::AI) {
    if (isTakedownTarget) SetupAsTakedownTarget();
    else SetupAsRaceOpponent();
    if (Navigator()) Navigator()->SetHasControl(true);
  } else if (_ghostDriver && ghost->Replay()) {
    _ghostDriver->SetReplay(ghost->Replay(), setup.ghostHeadstart);
    _ghostDriver->SwitchToReplay();
  } else {
    engine::LogInfo("[DriftCar] Ghost type has no replay data, switching to AI control");
    if (_ghostDriver) _ghostDriver->SwitchToAI({.forceChangeover = true, .setDriverType = true});
    else SwitchToAiControlled({.setDriverType = true});
    SetupAsRaceOpponent();
  }
}

void DriftCar::SetupBrakeLights() {
  constexpr float size = .75f;  // size of a brake light relative to its template
  brakeLights.clear();          // the old lights belonged to the previous body
  if (!brakeLightTemplate) return;
  for (Vector3 position : vehicle->BrakeLightPositions) {
    Ref<engine::SceneObject> light = brakeLightTemplate->Copy(vehicle->TransformBody->object);
    light->SetActive(false);
    light->Transform()->SetLocalPosition(position);
    light->Transform()->SetLocalScale(light->Transform()->LocalScale() * size);
    brakeLights.push_back(light->Transform());
  }
}

void DriftCar::SetupCollisions() {
  vehicle->TransformCollider->object->Add<CarCollider>()->car = this;
  _carCollider = vehicle->MeshCollider;
  ResetBodyCollider();
  if (Ref<LevelController> level = GameEngine::Instance()->Level(); level && level->object->Get<TutorialSystem>())
    allowBoost = allowBrake = false;
  _handling->SetupHandling(vehicle);
  collisionResolver = SceneObjectExtensions::GetOrAddComponent<CarCollisionResolver>(object);
  collisionResolver->Init(this, _handling, _handling->carRB);
  _handling->collisionResolver = collisionResolver;
  stabiliser = SceneObjectExtensions::GetOrAddComponent<CarStabiliser>(object);
  stabiliser->Init(this, _handling, _handling->carRB);
  _handling->stabiliser = stabiliser;
}

void DriftCar::ResetBodyCollider() {
  if (!_carCollider) return;
  _carCollider->object->layer = object->layer;
  _carCollider->SetEnabled(true);
}

void DriftCar::RestorePhysicMaterials() {
  for (Ref<engine::Collider> collider : _colliders)
    if (collider) collider->SetMaterial(_handling->pMaterial);
}

// ---- opponents

void DriftCar::SetOpponentStats(int carPI, int takedownHits, engine::Shared<CarUpgradeData> data) {
  SetOpponentStats(carPI, takedownHits, data, GameEngine::currentRace.Get() ? GameEngine::currentRace->aiDifficulity : 0);
}

// Returns the PI of the next opponent in an endless takedown race, after this number of opponents. It grows ever faster: 535 for
// the 10th, 785 for the 20th and 1535 for the 30th.
static int EndlessTakedownPI(int count) {
  int factor = 5;
  if (count > 30) factor = 4 * count - 85;
  else if (count > 20) factor = 2 * count - 25;
  else if (count > 10) factor = count - 5;
  return factor * count + 485;
}

// Returns the AIParityValue for a difference in PI in endless takedown races: from -1 (400 weaker than the player) to 1 (300
// stronger).
static float EndlessTakedownParity(int gap) {
  if (gap > 0) return std::min(float(gap) / 300, 1.f);
  const int halfGap = gap / 2;  // an int, since races are tuned for this rounding
  return std::max(float(halfGap) / 200, -1.f);
}
// The same for other races: from -1 (300 weaker) to 1 (250 stronger).
static float RaceParity(int gap) { return engine::Clamp(float(gap) / (gap > 0 ? 250 : 300), -1, 1); }

void DriftCar::SetOpponentStats(int carPI, int takedownHits, engine::Shared<CarUpgradeData> data, float difficulty) {
  constexpr float maxParityByDifficulty = .5f;  // is added to the AIParityValue at difficulty 100
  constexpr float handicap = .1f;               // makes rivals of the same strength a little slower than the player
  const int playerPI = GameEngine::PlayerCar()->PI();
  AIParityValue = difficulty / 100 * maxParityByDifficulty;
  if (GameEngine::Instance()->IsEndlessTakedownMode()) {
    const int opponentsSoFar = carPI;  // in these races, carPI is the number of earlier opponents
    pi = EndlessTakedownPI(opponentsSoFar);
    AIParityValue += EndlessTakedownParity(pi - playerPI);
  } else {
    const int relativePI = testingRelativePIOverride > 0 ? int(testingRelativePIOverride) : carPI;
    pi = playerPI + relativePI;
    AIParityValue += RaceParity(relativePI);
    if (AIParityValue < 0 && isTakedownTarget) AIParityValue /= 2;  // weak targets lose only half as much speed
    AIParityValue -= handicap;
  }
  _handling->SetUpgradeParams(*data);
  _handling->SetFullArmour();
  maxTakedownHits = takedownHitsRemaining = takedownHits;
}

// Replaces one opponent logic of the car by the other.
template <class Wanted, class Other> static Ref<Wanted> ReplaceLogic(DriftCar& car, Ref<Other>& other) {
  if (Ref<Other> old = car.object->Get<Other>()) old->Destroy();
  other = nullptr;
  Ref<Wanted> logic = car.object->Get<Wanted>();
  if (!logic) logic = car.object->Add<Wanted>();
  logic->Car = &car;
  logic->Navigator = car.Navigator();
  return logic;
}
void DriftCar::SetupAsTakedownTarget() {
  isTakedownTarget = true;
  TDLogic = ReplaceLogic<TakedownOpponentLogic>(*this, ROLogic);
}
void DriftCar::SetupAsRaceOpponent() {
  isTakedownTarget = false;
  ROLogic = ReplaceLogic<RaceOpponentLogic>(*this, TDLogic);
}

// ---- change of drivers

void DriftCar::SwitchToAiControlled(AiControlOptions options) {
  driverType = DRIVERTYPE::AI;
  if (options.setDriverType) finalDriverType = DRIVERTYPE::AI;
  if (Ref<AISteering> navigator = Navigator()) {
    navigator->SetHasControl(true);
    navigator->easeIn = 0;
    navigator->easeInDuration = 1;
  }
  _handling->InitRigidBody();
}
void DriftCar::SwitchToPlayerControlled() {
  if (!IsPlayer) return;
  if (Navigator()) Navigator()->SetHasControl(false);
  _handling->InitRigidBody();
}
void DriftCar::SetAnimationControlled() {
  _primaryInput->SetEnabled(false);
  _isAnimated = true;
}
void DriftCar::SetPhysicsControlled() {
  _primaryInput->SetEnabled(true);
  _isAnimated = false;
}

void DriftCar::collectInitialSteeringNodes() {
  Ref<AISteering> navigator = Navigator();
  if (!navigator) return;
  std::vector<Ref<AISteeringNode>> nodes;
  if (Ref<LevelController> level = GameEngine::Instance()->Level())
    nodes = level->object->All<AISteeringNode>(engine::Scope::Descendants, engine::Inactive::Include);
  if (nodes.empty())
    engine::LogError("DriftCar::collectInitialSteeringNodes - AISteeringNodes is empty from GameEngine.Instance.Level");
  else navigator->AddTrackNodeRange(nodes);
  navigator->InitNodes();
}
void DriftCar::addNewTrackNodes(const std::vector<Ref<AISteeringNode>>& nodes) {
  if (Navigator()) Navigator()->AddTrackNodeRange(nodes);
}

// ---- collisions with others

void DriftCar::SetAllowCollisions(bool allow) {
  _allowCollisions = allow;
  if (!IsPlayer) {
    SceneObjectHelpers::SetLayer(object, allow ? Layers::EngineRivalCar : Layers::EngineGhost);
    // ResetBodyCollider later gives the collider the car's layer.
    if (_carCollider) SceneObjectHelpers::SetLayer(_carCollider->object, allow ? Layers::Vehicle : Layers::EngineGhost);
  }
  VerifyShadowLayer();
}

// Templates can give a car a flat shadow, the object "shadowDummy". Like all shadows of cars, it has a layer of its own.
void DriftCar::VerifyShadowLayer() {
  Ref<engine::SceneObject> parent = _carCollider ? _carCollider->object->Parent() : nullptr;
  if (Ref<engine::SceneObject> dummy = parent ? parent->Child("Shadow/shadowDummy") : nullptr)
    SceneObjectHelpers::SetLayer(dummy, Layers::GlobalProjectionLayer);
}

void DriftCar::SetAllowCollisionsWithPlayer(bool allow) {
  if (IsPlayer || !GameEngine::PlayerCar()) return;
  for (Ref<engine::Collider> ownCollider : _colliders)
    for (Ref<engine::Collider> playerCollider : GameEngine::PlayerCar()->_colliders)
      if (ownCollider && playerCollider) engine::Physics::IgnoreCollision(ownCollider, playerCollider, !allow);
}

// ---- reuse

// Returns the car to its start position. The pool calls this when it hands out the car.
void DriftCar::Reset() {
  PooledObject::Reset();
  object->Transform()->SetPositionAndRotation(InitialSpawnPosition, InitialSpawnRotation);
  _respawnPosition = InitialSpawnPosition;
  _respawnRotation = InitialSpawnRotation;
  if (!_handling) return;  // not yet set up
  ResetState();
  _handling->SnapToGround();
  collectInitialSteeringNodes();
  CalculatePositionOnTrack();
  SetEnabled(true);
}

// Repairs the car and resets its progress and timers. Called by Reset, and when a takedown target is used again.
void DriftCar::ResetState() {
  if (vehicle) vehicle->ResetCrash();
  _handling->Reset();
  _handling->KnockFriction(0);
  _primaryInput->KnockSteering(0);
  if (Navigator()) Navigator()->Reset();
  if (TDLogic) TDLogic->ResetState();
  DidCrash = DidFallThroughLevel = DidGetTakenDown = false;
  invincible = _isAnimated = false;
  invincibleTime = _respawnGraceTimer = 0;
  _trackProgress = _trackProgressP = 0;
  _trackProgressMaxThisRace = _trackProgressPrevDistanceTracking = 0;
  _damageCooldown = _explosionShockwaveCooldown = 0;
  _bumpDamageBuffer = _bumpDamageSecondaryBuffer = 0;
  _takedownHitFlashTimer = _aiDidCrashTimer = 0;
  _timeAtLastHit = engine::Infinity;
  _hitCivilianIDs.clear();
  _snapshots.clear();
  _closeCalls = {};
  _timeLastTookDamage = _timeOfLastCivilianHit = 0;
  ResetBodyCollider();
  RestorePhysicMaterials();
  healthCurrent = healthStarting;
  SetEnabled(true);
}

bool DriftCar::IsInFuryMode() const {
  const Ref<Gameplay::EndlessTakedown::FuryMode> fury = object->Get<Gameplay::EndlessTakedown::FuryMode>();
  return fury && fury->State().Active();
}
int DriftCar::UpgradeLevel() const {
  if (!IsPlayer || !vehicle) return 0;
  const auto owned = Storage::User().GarageData().GetTypeOfCarFromGarage(vehicle->CarData, LoanedCars::Include);
  return owned ? owned->GetUpgradeLevel() : 0;
}

float DriftCar::GetTopSpeed() const { return std::max(_handling->TopSpeedBase(), .001f); }  // callers divide by it
float DriftCar::GetLocalizedVisualSpeed() const {
  const float speed = _handling ? float(_handling->VisualSpeed()) : 1;
  return UserSettingsData::MetricUnits() ? speed : speed * DzMath::KMToMiles;
}

}  // namespace KovraEngine
