#include "game/vehicle/physics/CarCollisionResolver.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/audio/CarAudio.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/CarDamageProcessor.h"
#include "game/race/track/LevelController.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/HitTuning.h"

using engine::Clamp, engine::Clamp01, engine::Contact, engine::Dot, engine::ForceMode, engine::Normalized, engine::Ref,
    engine::RigidBody, engine::Vector3;

namespace KovraEngine {

REGISTER(CarCollider);
REGISTER(CarCollisionForceModifier);
REGISTER(CarCollisionResolver);

static constexpr WallTuning wallTuning;
static constexpr LandingTuning landingTuning;
static constexpr StuckTuning stuckTuning;

// ---- objects that push cars

Ref<DriftCar> CarCollider::CarOf(const engine::Collider& collider) {
  const Ref<CarCollider> part = collider.object->Get<CarCollider>(engine::Scope::Descendants);
  return part ? part->car : nullptr;
}

void CarCollisionForceModifier::ForceProfile::Declare(engine::Declaration& d) {
  FIELD(Force);
  FIELD(Mode);
}
void CarCollisionForceModifier::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_ForceOnEnter);
  FIELD(m_TorqueOnEnter);
  FIELD(m_ForceOnStay);
  FIELD(m_TorqueOnStay);
}
void CarCollisionForceModifier::HandleCollisionEnter(const Contact& contact, Ref<DriftCar> car, Ref<RigidBody> body) {
  body->AddForce(m_ForceOnEnter.Force, m_ForceOnEnter.Mode);
  body->AddTorque(m_TorqueOnEnter.Force, m_TorqueOnEnter.Mode);
  CollisionEnter(contact, car, body);
}
void CarCollisionForceModifier::HandleCollisionStay(const Contact& contact, Ref<DriftCar> car, Ref<RigidBody> body) {
  body->AddForce(m_ForceOnStay.Force, m_ForceOnStay.Mode);
  body->AddTorque(m_TorqueOnStay.Force, m_TorqueOnStay.Mode);
  CollisionStay(contact, car, body);
}

// ---- the resolver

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

// Steeper surfaces count as walls.
static bool IsFlat(const Contact& contact) { return contact.points[0].normal.y > .5f; }

bool CarCollisionResolver::IsIgnored(const Contact& contact) const {
  return !car || !carRB || !GameEngine::InstanceOrDefault() || car->IsReplayMode() || car->DidCrash || !contact.object;
}

void CarCollisionResolver::AtContactBegin(const Contact& contact) {
  if (IsIgnored(contact) || contact.points.empty()) return;
  switch (contact.object->layer) {
    case Layers::EngineCivilian: return HitCivilian(contact);
    case Layers::EngineWall:
    case Layers::EngineInvisibleWall: return handleWallPhysicsResponse(contact, ContactPhase::Begin);
    case Layers::EngineGround:
      if (IsFlat(contact)) return handleGroundPhysicsResponse(contact);
      return handleWallPhysicsResponse(contact, ContactPhase::Begin);
    case Layers::EngineRivalCar: return HitRival(contact);
    case Layers::EngineSmashable: return HitSmashable(contact);
  }
}

// ---- walls and ground

// The first contact counts as a crash, a continuing one as a scrape. If a scrape changes the speed strongly, it is another crash.
void CarCollisionResolver::handleWallPhysicsResponse(const Contact& contact, ContactPhase phase) {
  const auto& tuning = wallTuning;
  const Vector3 point = contact.points[0].position;
  const Vector3 velocity = carRB->Velocity(), cachedVelocity = handling->CachedVelocity();
  const float impact = Clamp(engine::Magnitude(contact.relativeVelocity), minImpact, maxImpact);
  auto heading = [](Vector3 direction) { return DzMath::getXZVec3DiffRadians(engine::Vector3Zero, direction); };
  const float angle = std::abs(DzMath::getShortestAngleDiff(heading(handling->VelDirectionCached()), heading(velocity)));
  const float directionChange = Clamp(angle / DzMath::R180, 0, tuning.maxDirectionChange);
  const float speedChange = engine::SqrMagnitude(DzMath::Horizontal(cachedVelocity - velocity)) / tuning.crashSpeedChangeSquared;
  const bool isScrape = phase == ContactPhase::Stay && speedChange <= 1, isMuscle = IsMuscle();

  if (isScrape) SteerOffWall(point);
  else UpdateWallCrashRate();
  const float grind = directionChange * (handling->VelocityMagnitude() - tuning.minGrindSpeed) / maxImpact;
  WallGrind(impact * Clamp(grind, tuning.minGrind, tuning.maxGrind), point);
  float speedRetained = isMuscle ? tuning.speedRetainedByMuscle : tuning.speedRetained;
  if (!isScrape) speedRetained = isMuscle ? tuning.speedRetainedInCrashByMuscle : tuning.speedRetainedInCrash;
  handling->LimitStraightLineSpeed(speedRetained);
  const float angleFactor = Clamp(angle / DzMath::R90, tuning.minAngle, tuning.maxAngle);
  const float strength = std::max(angleFactor, speedChange);
  if (car->Audio() && car->IsPlayer) car->Audio()->WallKnock(strength, point);

  if (isScrape) handling->ReduceGearSpeed(directionChange * (isMuscle ? tuning.gearLossOfMuscle : tuning.gearLoss));
  else {
    damageProcessor->processWallDamage(angleFactor, speedChange);
    if (Ref<CarCamera> camera = GameEngine::Instance()->Camera(); camera && camera->cameraSubject == car)
      camera->WallKnock(directionChange * strength * handling->CurrentSpeedRatio() * tuning.shake);
    car->SparksHitCollision(impact, point);
    const float loss = isMuscle ? tuning.crashLossOfMuscle : 1;
    handling->ReduceSteerControl(impact / maxImpact);
    handling->ReduceGearSpeed(impact / maxImpact * tuning.gearLossByForce * loss);
    handling->ReduceGearSpeed(directionChange * tuning.gearLossByTurn * loss);
  }
  DampSpin();
  // A car on its wheels isn't pressed down, which would stop it.
  const float fallVelocity = handling->IsTouchingGround() ? 0 : cachedVelocity.y;
  handling->SetVelocity({velocity.x, std::min({fallVelocity, 0.f, velocity.y}), velocity.z});
}

void CarCollisionResolver::SteerOffWall(Vector3 point) {
  const engine::Transform& transform = *car->object->Transform();
  const Vector3 aimPoint = transform.Position() + transform.Forward() * wallTuning.aimDistanceAhead;
  const float side = Dot(transform.Right(), Normalized(aimPoint - point));
  car->CInput()->KnockSteering(side > 0 ? wallTuning.steerKnock : -wallTuning.steerKnock);
}

// Measures how often the player crashes, for the hint about bad driving.
void CarCollisionResolver::UpdateWallCrashRate() {
  constexpr float minInterval = .1f, minute = 60,  // s
      maxRate = 10,                                // per minute
      easing = .1f;                                // weight of the latest crash
  if (!car->IsPlayer || _timeSinceLastWallCrash <= minInterval) return;
  _averageWallCrashesPerMinute += (std::min(minute / _timeSinceLastWallCrash, maxRate) - _averageWallCrashesPerMinute) * easing;
  _timeSinceLastWallCrash = 0;
}

// Suppresses pitching and rolling along a wall.
void CarCollisionResolver::DampSpin() {
  const Vector3 angularVelocity = carRB->AngularVelocity();
  const auto [pitch, roll] = handling->IsTouchingGround() ? wallTuning.spinRetained : wallTuning.spinRetainedInAir;
  handling->SetAngularVelocity({angularVelocity.x * pitch, angularVelocity.y, angularVelocity.z * roll});
}

void CarCollisionResolver::WallGrind(float magnitude, Vector3 impactPoint) {
  _grindTime = 1;
  Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (handling->linkHandlingToCamera && camera && car->IsPlayer) camera->WallGrind(magnitude);
  if (handling->VelocityMagnitude() > wallTuning.minSparksSpeed) car->SparksCollision(magnitude * wallTuning.sparks, impactPoint);
  if (car->Audio() && car->IsPlayer) car->Audio()->WallGrind(magnitude, impactPoint);
}

void CarCollisionResolver::handleGroundPhysicsResponse(const Contact&) {
  const auto& tuning = landingTuning;
  const Vector3 cachedVelocity = handling->CachedVelocity();
  const float solvedVerticalVelocity = carRB->Velocity().y;
  Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (handling->linkHandlingToCamera && camera && car->IsPlayer && _airTimeCameraLandingBuffer > tuning.minSlamAirTime) {
    camera->GroundSlam(std::abs(
        cachedVelocity.y * tuning.strengthPerFallSpeed * Clamp01(_airTimeCameraLandingBuffer - tuning.softLandingAirTime)));
    _airTimeCameraLandingBuffer = 0;
  }
  handling->SetAngularVelocity(handling->CachedAngularVelocity());
  float verticalVelocity = cachedVelocity.y;
  if (solvedVerticalVelocity > cachedVelocity.y)
    verticalVelocity += Clamp(solvedVerticalVelocity - cachedVelocity.y, 0, tuning.maxBounce);
  if (cachedVelocity.y < tuning.hardFallVelocity) verticalVelocity = solvedVerticalVelocity;
  if (cachedVelocity.y < 0 && verticalVelocity < solvedVerticalVelocity)
    verticalVelocity += Clamp(solvedVerticalVelocity - verticalVelocity, 0, tuning.maxBounceWhileFalling);
  handling->SetVelocity({cachedVelocity.x, verticalVelocity, cachedVelocity.z});
}

// ---- continuing contacts

void CarCollisionResolver::AtContactStay(const Contact& contact) {
  if (IsIgnored(contact) || GameEngine::Instance()->EngineState() == ENGINESTATE::paused) return;
  const auto& tuning = stuckTuning;
  const float speed = handling->VelocityMagnitude();
  if (speed < tuning.stationarySpeed) _stuckBufferInitialImmobile = tuning.contactMemory;
  if (car->IsPlayer && speed < tuning.crawlingSpeed) _stuckBufferInitialVerySlow = tuning.contactMemory;
  if (contact.points.empty()) return;

  PushObstacle(contact);
  const Vector3 up = car->object->Transform()->Up();
  if (speed > tuning.minSparksSpeed)
    for (const engine::ContactPoint& point : contact.points) {
      if (Dot(up, point.normal) < .5f) car->SparksHitCollision(speed * tuning.sparks, point.position);
      if (up.y < 0) car->SparksHitCollision(speed * tuning.sparks, point.position);
    }
  const bool isOnItsSide = up.y < tuning.maxUprightOnItsSide && handling->CurrentSpeedRatio() < tuning.maxSpeedRatioOnItsSide;
  if (!handling->IsTouchingGround() && (up.y < 0 || isOnItsSide)) _flippedScrapeBuffer = tuning.roofContactMemory;
  const int layer = contact.object->layer;
  if (layer == Layers::EngineWall || layer == Layers::EngineInvisibleWall || (layer == Layers::EngineGround && !IsFlat(contact)))
    handleWallPhysicsResponse(contact, ContactPhase::Stay);
}

// Pushes aside what blocks the car: traffic, wrecks and breakable objects.
void CarCollisionResolver::PushObstacle(const Contact& contact) {
  const Vector3 position = PositionOf(*car);
  const auto pushAway = [&](const engine::Component& other, Ref<RigidBody> body) {
    constexpr float shove = 30;  // m/s²
    if (body) body->AddForce(Normalized(PositionOf(other) - position) * shove, ForceMode::Acceleration);
    RestoreVelocity();
  };
  if (contact.object->layer == Layers::EngineCivilian) {
    if (Ref<CivilianCar> civilian = contact.object->Get<CivilianCar>()) pushAway(*civilian, civilian->RB());
  } else if (contact.object->layer == Layers::EngineRivalCar) {
    const Ref<DriftCar> rival = contact.object->Get<DriftCar>(engine::Scope::Ancestors);
    if (rival && (rival->IsDead() || rival->DidGetTakenDown)) pushAway(*rival, rival->Handling()->carRB);
  } else if (contact.object->layer == Layers::EngineSmashable) {
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), .85f);
    handling->ResetCachedAngularVelocity();
    if (Ref<RigidBody> body = contact.object->Get<RigidBody>(engine::Scope::Ancestors))
      body->AddForce(Normalized(contact.points[0].position - position) * .5f);
    if (Ref<CarCollisionForceModifier> modifier = contact.object->Get<CarCollisionForceModifier>())
      modifier->HandleCollisionStay(contact, car, carRB);
  }
}

void CarCollisionResolver::EachStep() {
  const auto& tuning = landingTuning;
  _flippedScrapeBuffer -= engine::Clock::delta;
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !car || !handling->IsTouchingGround()) return;
  const float fallStrength = Clamp01(std::abs(handling->CachedVelocity().y * tuning.strengthPerFallSpeed));
  const bool hasSettled = _initialSpawnBuffer > (race->Level() ? race->Level()->BufferInitialSparks : 0);
  if (_sparksLandingBuffer > tuning.minSoundAirTime && hasSettled) {
    const float force = std::max(Clamp01(_sparksLandingBuffer * tuning.strengthPerAirTime), fallStrength);
    car->GroundReconnect(force, _sparksLandingBuffer > tuning.minLoudAirTime);
    const auto& wheels = handling->WheelData();
    if (wheels[2].SurfaceType == Kovra::RoadSurfaceType::Asphalt || wheels[3].SurfaceType == Kovra::RoadSurfaceType::Asphalt)
      car->SparksLanding(force);
  }
  const bool canShakeCamera = handling->linkHandlingToCamera && car->IsPlayer && race->Camera();
  if (_airTimeCameraLandingBuffer > tuning.minShakeAirTime && hasSettled && canShakeCamera) {
    float slam = std::max(Clamp01(_airTimeCameraLandingBuffer * tuning.strengthPerAirTime), fallStrength);
    if (slam > .1f) slam = std::max(slam, tuning.minShake);
    race->Camera()->GroundSlam(slam * Clamp01(_airTimeCameraLandingBuffer));
  }
  _airTimeCameraLandingBuffer = _sparksLandingBuffer = 0;
}

// ---- stuck cars

void CarCollisionResolver::EachFrame() {
  constexpr float settlingTime = .174f;  // s after the start, in which the cars drop onto the road
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !car || race->TimeElapsed() < settlingTime) return;
  const float delta = Timers::GameDT();
  _timeSinceLastWallCrash += delta;
  _tdBumpSpeedLossBuffer -= delta;
  if (race->IsCarEngineEnabled()) _initialSpawnBuffer += delta;
  if (!handling->IsTouchingGround()) {
    _airTimeCameraLandingBuffer += delta;
    _sparksLandingBuffer += delta;
  }
  _grindTime -= delta;
  UpdateStuckTimers(delta);
  UpdateCrawlingTimer(delta);
}

void CarCollisionResolver::UpdateStuckTimers(float delta) {
  _flippedScrapeTimer = _flippedScrapeBuffer > 0 ? _flippedScrapeTimer + engine::Clock::delta : 0;
  if (_flippedScrapeTimer > stuckTuning.respawnDelay) {
    _flippedScrapeTimer = 0;
    car->Respawn({.enableCameraSequence = true});
  }
  if (_stuckBufferInitialImmobile <= 0) return;
  _stuckBufferTimerImmobile += delta;
  if (_stuckBufferTimerImmobile > stuckTuning.respawnDelay) {
    _stuckBufferInitialImmobile = _stuckBufferTimerImmobile = 0;
    car->Respawn({.enableCameraSequence = true});
  }
  _stuckBufferInitialImmobile -= delta;
}

void CarCollisionResolver::UpdateCrawlingTimer(float delta) {
  const auto& tuning = stuckTuning;
  Ref<GameEngine> race = GameEngine::Instance();
  if (car->IsPlayer && _stuckBufferInitialVerySlow > 0) {
    _stuckBufferTimerVerySlow += delta;
    if (_stuckBufferTimerVerySlow > tuning.buttonDelay && _manualRespawnButtonHideBuffer <= 0) {
      race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::showManualRespawnButton});
      _manualRespawnButtonHideBuffer = tuning.buttonDuration;
    }
    _stuckBufferInitialVerySlow -= delta;
  } else if (_manualRespawnButtonHideBuffer >= 0 && handling->VelocityMagnitude() > tuning.freedSpeed) {
    _manualRespawnButtonHideBuffer -= delta;
    if (_manualRespawnButtonHideBuffer < 0 && car->IsPlayer)
      race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::hideManualRespawnButton});
  }
}

}  // namespace KovraEngine
