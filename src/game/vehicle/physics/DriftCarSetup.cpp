// Prepares a new car for a race. A car can also be set up again for another race, which the game doesn't do yet.
#include "core/RandomNorv.h"
#include "core/extensions/SceneExtensions.h"
#include "game/audio/PlayerCarAudio.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/replays/DGhost.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/tutorials/TutorialSystem.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/CarStabiliser.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/PlayerCarInput.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

void DriftCar::Setup(DRIVERTYPE type, const CarSetup& setup) {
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
  constexpr float initialBoost = .35f;  // share of the full meter
  _handling->RefillBoost(initialBoost);
  ClearRaceState();

  // In this order: the stats depend on the body, and the level replaces some of them.
  driverType = finalDriverType = type;
  ghost = setup.ghost;
  BuildBody(setup.carData);
  if (driverType == DRIVERTYPE::Player) SetupPlayer(setup);
  else SetupOpponent(setup);
  _handling->SetLevelOverrideParams();

  ChooseAlternativePaths();
  healthStarting = healthBase * (1 - ghost->initalDamage);
  healthCurrent = healthStarting;
  _respawnPosition = object->Transform()->Position();
  _respawnRotation = object->Transform()->Rotation();

  SetupBrakeLights();
  DisableControlsForTutorial();
  SetupCollisions();
  _audio = KovraAudio::AdaptCarAudio(*object, IsPlayer);
  if (_audio) _audio->Initialize();
  CreateSurfaceSpray();
  _colliders = object->All<engine::Collider>(engine::Scope::Descendants, engine::Inactive::Include);
  if (vehicle->CarData == Data_Cars::car().truckTrailer()) vehicle->SetFlappyDoors();
  SetupComplete(this);
}

// Resets what a car that is set up again keeps from its last race, such as its finish. ResetState resets what can also happen
// repeatedly in one race, such as damage.
void DriftCar::ClearRaceState() {
  _isAnimated = _goingWrongWay = false;
  rewindSecondsMultiplier = 1;
  carFinalPlacement = NoFinalPlacement;
  _laptime = _theFinalLaptime = 0;
  _hasCompletedLap = false;
  _handling->isBigVehicle = false;
}

// ---- body

static DPurpose::ePurpose PurposeOfCar(DriftCar::DRIVERTYPE driver) {
  switch (driver) {
    case DriftCar::DRIVERTYPE::Ghost: return DPurpose::ePurpose::ghost;
    case DriftCar::DRIVERTYPE::AI: return DPurpose::ePurpose::opponent;
    default: return DPurpose::ePurpose::player;
  }
}

void DriftCar::BuildBody(const std::string& carData) {
  const Row<DLevel> level = GameEngine::currentRace.Get() ? GameEngine::currentRace->Level() : nullptr;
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

// ---- drivers

void DriftCar::SetupPlayer(const CarSetup& setup) {
  _fxQualityModifier = 1;
  const Ref<AISteering> navigator = Navigator();
  const bool isNavigatorDriving = navigator && navigator == _primaryInput;  // only if the race has useAIPlayer
  if (isNavigatorDriving) navigator->SetHasControl(true);
  else if (navigator) navigator->Setup();  // the navigator still measures the player's progress
  if (navigator && _primaryInput.As<PlayerCarInput>()) navigator->canMakeAltPathDecisions = false;  // the player chooses the way
  pi = setup.carPI;
  _handling->SetUpgradeParams(*carUpgradeData);
}

void DriftCar::SetupOpponent(const CarSetup& setup) {
  _fxQualityModifier = .25f;
  SetOpponentStats(setup.carPI, setup.takedownHits, carUpgradeData);
  if (driverType == DRIVERTYPE::Ghost) return SetupGhost(setup.ghostHeadstart);
  if (isTakedownTarget) SetupAsTakedownTarget();
  else SetupAsRaceOpponent();
  if (Navigator()) Navigator()->SetHasControl(true);
}

// Replays the recorded drive. Without a recording, the AI drives the car.
void DriftCar::SetupGhost(float headstart) {
  if (_ghostDriver && ghost->Replay()) {
    _ghostDriver->SetReplay(ghost->Replay(), headstart);
    _ghostDriver->SwitchToReplay();
    return;
  }
  engine::LogInfo("[DriftCar] Ghost type has no replay data, switching to AI control");
  if (_ghostDriver) _ghostDriver->SwitchToAI({.forceChangeover = true, .setDriverType = true});
  else SwitchToAiControlled({.setDriverType = true});
  SetupAsRaceOpponent();
}

// Decides in advance which way the AI takes where the road forks.
void DriftCar::ChooseAlternativePaths() {
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  if (level && Navigator())
    Navigator()->PreDetermineAltChoicesOnNodeList(level->object->All<AISteeringNode>(engine::Scope::Descendants));
}

// ---- parts

void DriftCar::SetupBrakeLights() {
  constexpr float size = .75f;  // relative to the template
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

// In a tutorial, the player can't boost or brake before the lessons about it, and rivals can't boost at all.
void DriftCar::DisableControlsForTutorial() {
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  if (level && level->object->Get<TutorialSystem>()) allowBoost = allowBrake = false;
}

void DriftCar::SetupCollisions() {
  vehicle->TransformCollider->object->Add<CarCollider>()->car = this;
  _carCollider = vehicle->MeshCollider;
  ResetBodyCollider();
  _handling->SetupHandling(vehicle);
  collisionResolver = SceneObjectExtensions::GetOrAddComponent<CarCollisionResolver>(object);
  collisionResolver->Init(this, _handling, _handling->carRB);
  _handling->collisionResolver = collisionResolver;
  stabiliser = SceneObjectExtensions::GetOrAddComponent<CarStabiliser>(object);
  stabiliser->Init(this, _handling, _handling->carRB);
  _handling->stabiliser = stabiliser;
}

}  // namespace KovraEngine
