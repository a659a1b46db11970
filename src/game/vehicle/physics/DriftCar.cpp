/*
 * Hands a car from one driver to another, switches its collisions, and makes it ready for reuse.
 * Navigator finds the AI driver of rivals and of the player's car alike, so the methods for
 * control and for nodes go through it. Collisions are switched by layer for the car as a whole, or
 * by pairs of colliders against the player's car alone. Reset puts the car back at its start and
 * calls ResetState, which also works alone and leaves the car where it is. Apart from Reset, the
 * methods that change the driver or the state need a car that has been set up.
 */
#include "game/vehicle/physics/DriftCar.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftHandling.h"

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
  // Car() would otherwise look for the DriftCar on the navigator's own object.
  if (auxInput) auxInput->SetCar(this);
}

void DriftCar::AtDisable() { SetGlow(0); }

// ---- state

bool DriftCar::IsReplayMode() const { return _ghostDriver && _ghostDriver->IsReplayMode(); }

// A car whose primary input is an AISteering is driven by it. For other cars this falls back to
// auxInput, which may be null, so callers check the result.
Ref<AISteering> DriftCar::Navigator() const {
  Ref<AISteering> primary = _primaryInput.As<AISteering>();
  return primary ? primary : auxInput;
}

bool DriftCar::IsInFuryMode() const {
  const Ref<Gameplay::EndlessTakedown::FuryMode> fury = object->Get<Gameplay::EndlessTakedown::FuryMode>();
  return fury && fury->State().Active();
}

// Loaned cars count, too. A car that the garage doesn't know has level 0.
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

// ---- drivers and their controls

void DriftCar::SwitchToAiControlled(AiControlOptions options) {
  driverType = DRIVERTYPE::AI;
  // Without setDriverType, the results go on showing the previous type of driver, although the AI
  // drives from now on.
  if (options.setDriverType) finalDriverType = DRIVERTYPE::AI;
  if (Ref<AISteering> navigator = Navigator()) {
    navigator->SetHasControl(true);
    navigator->easeIn = 0;
    navigator->easeInDuration = 1;
  }
  _handling->InitRigidBody();
}

// Leaves driverType as it is, so that it can't tell whether the player has control again.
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

void DriftCar::SetAllowBoost(bool isAllowed) {
  allowBoost = isAllowed;
  if (!isAllowed) _handling->EndBoost({.resetMeter = true});
}

// ---- nodes of the driving line, which the AI follows and which measure the progress

void DriftCar::collectInitialSteeringNodes() {
  Ref<AISteering> navigator = Navigator();
  if (!navigator) return;
  std::vector<Ref<AISteeringNode>> nodes;
  if (Ref<LevelController> level = GameEngine::Instance()->Level())
    nodes = level->object->All<AISteeringNode>(engine::Scope::Descendants, engine::Inactive::Include);
  if (nodes.empty())
    engine::LogError("DriftCar::collectInitialSteeringNodes - AISteeringNodes is empty from GameEngine.Instance.Level");
  else navigator->AddTrackNodeRange(nodes);
  // Comes after the nodes have been added, and also runs if none were found.
  navigator->InitNodes();
}

void DriftCar::addNewTrackNodes(const std::vector<Ref<AISteeringNode>>& nodes) {
  if (Navigator()) Navigator()->AddTrackNodeRange(nodes);
}

// ---- collisions with other cars

void DriftCar::SetAllowCollisions(bool allow) {
  _allowCollisions = allow;
  if (!IsPlayer) {
    SceneObjectHelpers::SetLayer(object, allow ? Layers::EngineRivalCar : Layers::EngineGhost);
    // ResetBodyCollider later gives the collider the car's layer.
    if (_carCollider) SceneObjectHelpers::SetLayer(_carCollider->object, allow ? Layers::Vehicle : Layers::EngineGhost);
  }
  // Has to follow the changes of layers above, since it puts the shadow back on its own layer.
  VerifyShadowLayer();
}

// Templates can give a car a flat shadow, the object "shadowDummy". Like all shadows of cars, it has a layer of its own.
void DriftCar::VerifyShadowLayer() {
  Ref<engine::SceneObject> parent = _carCollider ? _carCollider->object->Parent() : nullptr;
  if (Ref<engine::SceneObject> dummy = parent ? parent->Child("Shadow/shadowDummy") : nullptr)
    SceneObjectHelpers::SetLayer(dummy, Layers::GlobalProjectionLayer);
}

// Covers only the colliders that both cars have at the time of the call: with 3 of its own and 4
// of the player's, it sets 12 pairs. Call it again if either car gets new ones.
void DriftCar::SetAllowCollisionsWithPlayer(bool allow) {
  if (IsPlayer || !GameEngine::PlayerCar()) return;
  for (Ref<engine::Collider> ownCollider : _colliders)
    for (Ref<engine::Collider> playerCollider : GameEngine::PlayerCar()->_colliders)
      if (ownCollider && playerCollider) engine::Physics::IgnoreCollision(ownCollider, playerCollider, !allow);
}

// Takes the layer from the car's object, so a rival that SetAllowCollisions has made a ghost
// remains one.
void DriftCar::ResetBodyCollider() {
  if (!_carCollider) return;
  _carCollider->object->layer = object->layer;
  _carCollider->SetEnabled(true);
}

void DriftCar::RestorePhysicMaterials() {
  for (Ref<engine::Collider> collider : _colliders)
    if (collider) collider->SetMaterial(_handling->pMaterial);
}

// ---- reuse

// Returns the car to its start position. The pool calls this when it hands out the car.
void DriftCar::Reset() {
  PooledObject::Reset();
  object->Transform()->SetPositionAndRotation(InitialSpawnPosition, InitialSpawnRotation);
  // Moves the respawn point along with the car, so that it doesn't stay where the last drive left
  // it.
  _respawnPosition = InitialSpawnPosition;
  _respawnRotation = InitialSpawnRotation;
  if (!_handling) return;  // not yet set up
  ResetState();
  _handling->SnapToGround();
  // The order matters: ResetState resets the navigator, so the nodes are added afterwards, and the
  // position on the track is calculated last, when the progress has been cleared and the road is
  // known.
  collectInitialSteeringNodes();
  CalculatePositionOnTrack();
  SetEnabled(true);
}

// Repairs the car and resets its progress and timers. Called by Reset, and when a takedown target is used again.
void DriftCar::ResetState() {
  if (vehicle) RepairBody();
  _handling->Reset();
  _handling->KnockFriction(0);
  // Replaces the knock by 0. Otherwise the rest of an old knock would still turn the car while it
  // fades.
  _primaryInput->KnockSteering(0);
  _isAnimated = false;
  if (Navigator()) Navigator()->Reset();
  if (TDLogic) TDLogic->ResetState();

  _trackProgress = _trackProgressP = 0;
  _trackProgressMaxThisRace = _trackProgressPrevDistanceTracking = 0;
  // Snapshots from before the reset would let a rewind lead back into the previous drive.
  _snapshots.clear();

  // IsDead checks two of these flags as well as the health, so flags and health have to be reset
  // together.
  DidCrash = DidFallThroughLevel = DidGetTakenDown = false;
  _aiDidCrashTimer = 0;
  // Not always 100: a car that began the race with a health of 60 gets 60 again.
  healthCurrent = healthStarting;
  _damageCooldown = _explosionShockwaveCooldown = 0;
  _bumpDamageBuffer = _bumpDamageSecondaryBuffer = 0;
  invincible = false;
  invincibleTime = _respawnGraceTimer = _takedownHitFlashTimer = 0;

  // Infinity means that the player has never hit the car. With 0, HasBeenHitByPlayer would be true
  // for a rival, as after a fresh hit.
  _timeAtLastHit = engine::Infinity;
  _timeLastTookDamage = _timeOfLastCivilianHit = 0;
  _hitCivilianIDs.clear();
  // Also sets the time of the last pass back to -1. If a pass at 40 s were kept, no close call
  // could count in a new race before 40.2 s.
  _closeCalls = {};
  SetEnabled(true);
}

}  // namespace KovraEngine
