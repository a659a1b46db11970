#include "game/vehicle/physics/CarCollisionResolver.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/CarDamageProcessor.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/CarCollisionForceModifier.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Contact, engine::Dot, engine::ForceMode, engine::Normalized, engine::Ref,
    engine::RigidBody, engine::Vector3;

namespace KovraEngine {

REGISTER(CarCollisionResolver);

CarCollisionResolver::CarCollisionResolver() = default;
CarCollisionResolver::~CarCollisionResolver() = default;

void CarCollisionResolver::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(smashCollisionImpulseScale);
  FIELD(smashCollisionVerticalSpeed);
  FIELD(smashCollisionAngularRate);
  FIELD(carCollisionImpulseScale);
  FIELD(carCollisionVerticalSpeed);
  FIELD(carCollisionPitchRoll);
  FIELD(carCollisionAngularRate);
  FIELD(carCollisionFlipScale);
  FIELD(AllowFlipOnTakedown);
}

void CarCollisionResolver::Init(Ref<DriftCar> inCar, Ref<DriftHandling> inHandling, Ref<RigidBody> inRB) {
  car = inCar;
  handling = inHandling;
  carRB = inRB;
  damageProcessor = std::make_unique<CarDamageProcessor>(handling, car);
  std::erase_if(_originalRBMasses, [](auto& entry) { return !entry.first; });
  for (Ref<RigidBody> body : AttachedBodies()) _originalRBMasses[body] = body->Mass();
}

// Called when the car respawns or is reused. Doesn't reset countdowns, except those for stuck cars.
void CarCollisionResolver::Reset() {
  _airTimeCameraLandingBuffer = _sparksLandingBuffer = _initialSpawnBuffer = 0;
  _averageWallCrashesPerMinute = _manualRespawnButtonHideBuffer = 0;
  _stuckBufferInitialImmobile = _stuckBufferTimerImmobile = 0;
  _stuckBufferInitialVerySlow = _stuckBufferTimerVerySlow = 0;
  ResetRigidBodyMasses();
}

bool CarCollisionResolver::IsMuscle() const { return handling->CarType() == eCarType::Muscle; }

std::vector<Ref<RigidBody>> CarCollisionResolver::AttachedBodies() const {
  auto bodies = car->object->All<RigidBody>(engine::Scope::Descendants, engine::Inactive::Include);
  std::erase_if(bodies, [this](Ref<RigidBody> body) { return body->object == car->object; });
  return bodies;
}

void CarCollisionResolver::SetRigidBodyMasses(float mass) {
  for (Ref<RigidBody> body : AttachedBodies()) body->SetMass(mass);
}

void CarCollisionResolver::ResetRigidBodyMasses() {
  for (auto& [body, mass] : _originalRBMasses)
    if (body) body->SetMass(mass);
}

void CarCollisionResolver::RestoreVelocity() {
  handling->SetVelocity(handling->CachedVelocity());
  handling->SetAngularVelocity(handling->CachedAngularVelocity());
}

// Ground that is steeper than 60 degrees is a wall.
static bool IsWall(const Contact& contact) {
  const int layer = contact.object->layer;
  const bool isSteep = contact.points[0].normal.y <= .5f;
  return layer == Layers::EngineWall || layer == Layers::EngineInvisibleWall || (layer == Layers::EngineGround && isSteep);
}

bool CarCollisionResolver::IsIgnored(const Contact& contact) const {
  return !car || !carRB || !GameEngine::InstanceOrDefault() || car->IsReplayMode() || car->DidCrash || !contact.object;
}

// The responses are in CarCollisionResolverWalls.cpp and CarCollisionResolverHits.cpp.
void CarCollisionResolver::AtContactBegin(const Contact& contact) {
  if (IsIgnored(contact) || contact.points.empty()) return;
  if (IsWall(contact)) return handleWallPhysicsResponse(contact, ContactPhase::Begin);
  switch (contact.object->layer) {
    case Layers::EngineGround: return handleGroundPhysicsResponse();
    case Layers::EngineCivilian: return HitCivilian(contact);
    case Layers::EngineRivalCar: return HitRival(contact);
    case Layers::EngineSmashable: return HitSmashable(contact);
  }
}

// ---- continuing contacts

// Called in each step in which a contact lasts. Notes that the car may be stuck, pushes obstacles away, and lets the car scrape
// along walls.
void CarCollisionResolver::AtContactStay(const Contact& contact) {
  if (IsIgnored(contact) || GameEngine::Instance()->EngineState() == ENGINESTATE::paused) return;
  constexpr float stationarySpeed = 2, crawlingSpeed = 6, minSparksSpeed = 7.5f;  // m/s
  constexpr float contactMemory = .1f, roofContactMemory = .5f;                   // s for which a contact counts after its end
  const float speed = handling->VelocityMagnitude();
  if (speed < stationarySpeed) _stuckBufferInitialImmobile = contactMemory;
  if (car->IsPlayer && speed < crawlingSpeed) _stuckBufferInitialVerySlow = contactMemory;
  if (contact.points.empty()) return;

  PushObstacle(contact);
  if (speed > minSparksSpeed) EmitContactSparks(contact);
  if (LiesOnRoof()) _flippedScrapeBuffer = roofContactMemory;
  if (IsWall(contact)) handleWallPhysicsResponse(contact, ContactPhase::Stay);
}

// Creates sparks where the car's body touches something. The underside causes no sparks, since it may touch kerbs.
void CarCollisionResolver::EmitContactSparks(const Contact& contact) {
  constexpr float minUndersideAlignment = .5f;  // cosine of the angle between the contact's normal and the car's upward direction
  constexpr float sparksPerSpeed = 10;          // number of sparks for each m/s
  const Vector3 up = car->object->Transform()->Up();
  const float amount = handling->VelocityMagnitude() * sparksPerSpeed;
  for (const engine::ContactPoint& point : contact.points)
    if (up.y < 0 || Dot(up, point.normal) < minUndersideAlignment) car->SparksHitCollision(amount, point.position);
}

// Returns true if the car lies on its roof, or if it is slow and lies on its side.
bool CarCollisionResolver::LiesOnRoof() const {
  constexpr float maxUprightOnItsSide = .33f;  // cosine of 71 degrees
  constexpr float slowSpeedRatio = .1f;
  const float uprightness = car->object->Transform()->Up().y;
  const bool isOnItsSide = uprightness < maxUprightOnItsSide && handling->CurrentSpeedRatio() < slowSpeedRatio;
  return !handling->IsTouchingGround() && (uprightness < 0 || isOnItsSide);
}

// Pushes aside what blocks the car: traffic, wrecks and breakable objects.
void CarCollisionResolver::PushObstacle(const Contact& contact) {
  constexpr float shove = 30;            // m/s²
  constexpr float smashableForce = .5f;  // kN
  constexpr float spinRetained = .85f;   // share of its spin that the car keeps when it touches a breakable object
  const Vector3 position = PositionOf(*car);
  const auto pushAway = [&](const engine::Component& other, Ref<RigidBody> body) {
    if (body) body->AddForce(Normalized(PositionOf(other) - position) * shove, ForceMode::Acceleration);
    RestoreVelocity();
  };
  if (contact.object->layer == Layers::EngineCivilian) {
    if (Ref<CivilianCar> civilian = contact.object->Get<CivilianCar>()) pushAway(*civilian, civilian->RB());
  } else if (contact.object->layer == Layers::EngineRivalCar) {
    const Ref<DriftCar> rival = contact.object->Get<DriftCar>(engine::Scope::Ancestors);
    if (rival && rival->IsDead()) pushAway(*rival, rival->Handling()->carRB);
  } else if (contact.object->layer == Layers::EngineSmashable) {
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), spinRetained);
    handling->ResetCachedAngularVelocity();
    if (Ref<RigidBody> body = contact.object->Get<RigidBody>(engine::Scope::Ancestors))
      body->AddForce(Normalized(contact.points[0].position - position) * smashableForce);
    if (Ref<CarCollisionForceModifier> modifier = contact.object->Get<CarCollisionForceModifier>())
      modifier->HandleCollisionStay(contact, car, carRB);
  }
}

// ---- each frame

void CarCollisionResolver::EachFrame() {
  // At the start of a race, nothing is timed until the cars have dropped onto the road. See also HasSettled.
  constexpr float settlingTime = .174f;  // s
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !car || race->TimeElapsed() < settlingTime) return;
  const float delta = Timers::GameDT();
  UpdateTimers(delta);
  UpdateRoofTimer(delta);
  UpdateImmobileTimer(delta);
  UpdateRespawnButton(delta);
}

// Counts the times of collisions and landings, which CarCollisionResolverWalls.cpp and CarCollisionResolverHits.cpp evaluate.
void CarCollisionResolver::UpdateTimers(float delta) {
  _timeSinceLastWallCrash += delta;
  if (GameEngine::Instance()->IsCarEngineEnabled()) _initialSpawnBuffer += delta;
  if (!handling->IsTouchingGround()) {
    _airTimeCameraLandingBuffer += delta;
    _sparksLandingBuffer += delta;
  }

  _tdBumpSpeedLossBuffer -= delta;
  _grindTime -= delta;
}

// ---- stuck cars

static constexpr float respawnDelay = 3;  // s for which a car has to be stuck, or lie on its roof

// Respawns a car that slides on its roof. For cars that turn over without touching anything, see
// DriftHandling::RespawnIfUpsideDown.
void CarCollisionResolver::UpdateRoofTimer(float delta) {
  float& timeOnRoof = _flippedScrapeTimer;
  const bool hasTouchedGround = _flippedScrapeBuffer > 0;  // contacts set this buffer, and EachStep reduces it
  timeOnRoof = hasTouchedGround ? timeOnRoof + delta : 0;
  if (timeOnRoof <= respawnDelay) return;
  timeOnRoof = 0;
  car->Respawn({.enableCameraSequence = true});
}

// Respawns a car that is stuck. It counts as stuck for a moment after each contact while it stands. The total of these moments is
// only reset by a respawn, since a car that gets stuck repeatedly needs help, too.
void CarCollisionResolver::UpdateImmobileTimer(float delta) {
  float& momentLeft = _stuckBufferInitialImmobile;
  float& totalTimeStuck = _stuckBufferTimerImmobile;
  if (momentLeft <= 0) return;
  totalTimeStuck += delta;
  if (totalTimeStuck > respawnDelay) {
    momentLeft = totalTimeStuck = 0;
    car->Respawn({.enableCameraSequence = true});
  }
  momentLeft -= delta;
}

// Shows the respawn button when the player has been very slow for a second. Several shorter moments are added up until the car
// respawns, as in UpdateImmobileTimer. The button disappears when the car has driven fast for two seconds.
void CarCollisionResolver::UpdateRespawnButton(float delta) {
  constexpr float buttonDelay = 1, fastTimeUntilHidden = 2;  // s
  constexpr float fastSpeed = 10;                            // m/s
  if (!car->IsPlayer) return;
  Ref<GameEngine> race = GameEngine::Instance();
  float& momentLeft = _stuckBufferInitialVerySlow;
  float& totalTimeSlow = _stuckBufferTimerVerySlow;
  float& timeUntilHidden = _manualRespawnButtonHideBuffer;
  const bool isButtonShown = timeUntilHidden > 0;
  if (momentLeft > 0) {
    totalTimeSlow += delta;
    momentLeft -= delta;
    if (isButtonShown || totalTimeSlow <= buttonDelay) return;
    race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::showManualRespawnButton});
    timeUntilHidden = fastTimeUntilHidden;
  } else if (isButtonShown && handling->VelocityMagnitude() > fastSpeed) {
    timeUntilHidden -= delta;
    if (timeUntilHidden <= 0) race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::hideManualRespawnButton});
  }
}

}  // namespace KovraEngine
