#include "vehicle/physics/CarCollisionResolver.h"
#include "audio/CarAudio.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "race/cameras/CarCamera.h"
#include "race/session/GameEngine.h"
#include "race/takedowns/CarDamageProcessor.h"
#include "race/track/LevelController.h"
#include "race/traffic/CivilianCar.h"
#include "vehicle/physics/CarInput.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Contact, engine::Dot, engine::ForceMode, engine::Normalized, engine::Ref,
    engine::RigidBody, engine::Vector3;

namespace KovraEngine {

REGISTER(CarCollider);
REGISTER(CarCollisionForceModifier);
REGISTER(CarCollisionResolver);

// ---- what stands in a level and pushes

Ref<DriftCar> CarCollider::CarOf(const engine::Collider& collider) {
  const Ref<CarCollider> part = collider.object->Get<CarCollider>(engine::Reach::Below);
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
  for (Ref<RigidBody> body : HangingBodies()) _originalRBMasses[body] = body->Mass();
}

void CarCollisionResolver::Reset() {
  _airTimeCameraLandingBuffer = _sparksLandingBuffer = _initialSpawnBuffer = _averageWallCrashesPerMinute =
      _manualRespawnButtonHideBuffer = 0;
  _stuckBufferInitialImmobile = _stuckBufferTimerImmobile = _stuckBufferInitialVerySlow = _stuckBufferTimerVerySlow = 0;
  ResetRigidBodyMasses();
}

bool CarCollisionResolver::IsMuscle() const { return handling->CarType() == eCarType::Muscle; }

std::vector<Ref<RigidBody>> CarCollisionResolver::HangingBodies() const {
  auto bodies = car->object->All<RigidBody>(engine::Reach::Below, true);
  std::erase_if(bodies, [this](Ref<RigidBody> body) { return body->object == car->object; });
  return bodies;
}
void CarCollisionResolver::SetRigidBodyMasses(float mass) {
  for (Ref<RigidBody> body : HangingBodies()) body->SetMass(mass);
}
void CarCollisionResolver::ResetRigidBodyMasses() {
  for (auto& [body, mass] : _originalRBMasses)
    if (body) body->SetMass(mass);
}

// With what its engine did meanwhile: a touch that lasts would hold the car in its speed and way.
void CarCollisionResolver::RestoreVelocity() {
  handling->SetVelocity(carRB->UntouchedVelocity());
  handling->SetAngularVelocity(carRB->UntouchedAngularVelocity());
}

bool CarCollisionResolver::IsIgnored(const Contact& contact) const {
  return !car || !carRB || !GameEngine::InstanceOrDefault() || car->IsReplayMode() || car->DidCrash || !contact.object;
}

void CarCollisionResolver::AtContactBegin(const Contact& contact) {
  if (IsIgnored(contact) || contact.points.empty()) return;
  switch (contact.object->layer) {
    case Layers::EngineCivilian: return HitCivilian(contact);
    case Layers::EngineWall:
    case Layers::EngineInvisibleWall: return handleWallPhysicsResponse(contact, false);
    case Layers::EngineGround:
      return contact.points[0].normal.y > .5f ? handleGroundPhysicsResponse(contact) : handleWallPhysicsResponse(contact, false);
    case Layers::EngineRivalCar: return HitRival(contact);
    case Layers::EngineSmashable: return HitSmashable(contact);
  }
}

// ---- walls and ground

// The first touch is a crash, what lasts a scrape; one that changes the speed by much counts as a crash again.
void CarCollisionResolver::handleWallPhysicsResponse(const Contact& contact, bool isStayEvent) {
  const Vector3 point = contact.points[0].position, v = carRB->Velocity(), cached = handling->CachedVelocity();
  const bool muscle = IsMuscle();
  const float speed = handling->VelocityMagnitude(), impact = Clamp(engine::Magnitude(contact.relativeVelocity), 5, 50);
  auto heading = [](Vector3 way) { return DzMath::getXZVec3DiffRadians(engine::Vector3Zero, way); };
  const float angle = std::abs(DzMath::getShortestAngleDiff(heading(handling->VelDirectionCached()), heading(v)));
  const float reduce = Clamp(angle / DzMath::R180, 0, .8f), angleFactor = Clamp(angle / DzMath::R90, .05f, 1.5f);
  const float change = engine::SqrMagnitude((cached - v) * Vector3(1, 0, 1)) / 400;
  const bool scrape = isStayEvent && change <= 1;
  const engine::Transform& place = *car->object->Transform();

  if (scrape) {
    const float side = Dot(place.Right(), Normalized(place.Position() + place.Forward() * 2.f - point));
    car->CInput()->KnockSteering(side > 0 ? .035f : -.035f);
  } else if (car->IsPlayer && _timeSinceLastWallCrash > .1f) {
    _averageWallCrashesPerMinute += (std::min(60 / _timeSinceLastWallCrash, 10.f) - _averageWallCrashesPerMinute) * .1f;
    _timeSinceLastWallCrash = 0;
  }
  WallGrind(impact * Clamp(reduce * (speed - 7.5f) / 50, .025f, 1.5f), point);
  handling->LimitStraightLineSpeed(scrape ? (muscle ? .999f : .95f) : (muscle ? .995f : .9f));
  if (car->Audio() && car->IsPlayer) car->Audio()->WallKnock(std::max(angleFactor, change), point);

  if (scrape) handling->ReduceGearSpeed(reduce * (muscle ? .005f : .01f));
  else {
    damageProcessor->processWallDamage(angleFactor, change);
    if (Ref<CarCamera> camera = GameEngine::Instance()->Camera(); camera && camera->cameraSubject == car)
      camera->WallKnock(reduce * std::max(angleFactor, change) * handling->CurrentSpeedRatio() * 2.75f, 0, false, true, 1);
    car->SparksHitCollision(impact, point);
    const float loss = muscle ? .4f : 1;
    handling->ReduceSteerControl(impact / 50);
    handling->ReduceGearSpeed(impact / 50 * .4f * loss);
    handling->ReduceGearSpeed(reduce * .5f * loss);
  }
  handling->HoldOffWall(contact.points[0].normal);

  // Pitching and rolling are damped, in the car's own heading; a wall never lifts it.
  const engine::Quaternion turn =
      engine::AngleAxis(std::atan2(place.Forward().x, place.Forward().z) * engine::Rad2Deg, engine::Vector3Up);
  const Vector3 spin = engine::Inverse(turn) * carRB->AngularVelocity();
  handling->SetAngularVelocity(turn *
      (handling->IsTouchingGround() ? Vector3(spin.x * .25f, spin.y, spin.z * .1f) : Vector3(spin.x * .1f, spin.y, spin.z * .05f)));
  const float fall = handling->IsTouchingGround() ? 0 : cached.y;  // begun anew each step, it would press the car to a halt
  handling->SetVelocity({v.x, std::min({fall, 0.f, v.y}), v.z});
}

void CarCollisionResolver::WallGrind(float magnitude, Vector3 impactPoint) {
  _grindTime = 1;
  Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (handling->linkHandlingToCamera && camera && car->IsPlayer) camera->WallGrind(magnitude);
  if (handling->VelocityMagnitude() > 20) car->SparksCollision(magnitude * 50, impactPoint);
  if (car->Audio() && car->IsPlayer) car->Audio()->WallGrind(magnitude, impactPoint);
}

void CarCollisionResolver::handleGroundPhysicsResponse(const Contact&) {
  const Vector3 cached = handling->CachedVelocity();
  const float solved = carRB->Velocity().y;
  Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (handling->linkHandlingToCamera && camera && car->IsPlayer && _airTimeCameraLandingBuffer > .1f) {
    camera->GroundSlam(std::abs(cached.y * .1f * Clamp01(_airTimeCameraLandingBuffer - .2f)));
    _airTimeCameraLandingBuffer = 0;
  }
  handling->SetAngularVelocity(handling->CachedAngularVelocity());
  float rising = cached.y;
  if (solved > cached.y) rising += Clamp(solved - cached.y, 0, 2.5f);
  if (cached.y < -10) rising = solved;
  if (cached.y < 0 && rising < solved) rising += Clamp(solved - rising, 0, 1);
  handling->SetVelocity({cached.x, rising, cached.z});
}

// ---- lasting contacts

void CarCollisionResolver::AtContactStay(const Contact& contact) {
  if (IsIgnored(contact) || GameEngine::Instance()->EngineState() == ENGINESTATE::paused) return;
  const float speed = handling->VelocityMagnitude();
  if (speed < 2) _stuckBufferInitialImmobile = .1f;
  if (car->IsPlayer && speed < 6) _stuckBufferInitialVerySlow = .1f;
  if (contact.points.empty()) return;

  const int layer = contact.object->layer;
  const Vector3 place = PlaceOf(*car), up = car->object->Transform()->Up();
  if (layer == Layers::EngineCivilian) {
    if (Ref<CivilianCar> civilian = contact.object->Get<CivilianCar>()) {
      if (civilian->RB()) civilian->RB()->AddForce(Normalized(PlaceOf(*civilian) - place) * 30.f, ForceMode::Acceleration);
      RestoreVelocity();
    }
  } else if (contact.collider->object->layer == Layers::Vehicle && contact.body) {  // a wreck: nobody has to push it down the road
    const Vector3 way = PlaceOf(*contact.body) - place, right = car->object->Transform()->Right();
    contact.body->AddForce(Normalized(way) * 30.f + right * (Dot(way, right) < 0 ? -60.f : 60.f), ForceMode::Acceleration);
    RestoreVelocity();
  } else if (layer == Layers::EngineSmashable) {
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), .85f);
    handling->ResetCachedAngularVelocity();
    if (Ref<RigidBody> body = contact.object->Get<RigidBody>(engine::Reach::Above))
      body->AddForce(Normalized(contact.points[0].position - place) * .5f);
    if (Ref<CarCollisionForceModifier> modifier = contact.object->Get<CarCollisionForceModifier>())
      modifier->HandleCollisionStay(contact, car, carRB);
  }
  if (speed > 7.5f)
    for (const engine::ContactPoint& at : contact.points) {
      if (Dot(up, at.normal) < .5f) car->SparksHitCollision(speed * 10, at.position);
      if (up.y < 0) car->SparksHitCollision(speed * 10, at.position);
    }
  if (!handling->IsTouchingGround() && (up.y < 0 || (up.y < .33f && handling->CurrentSpeedRatio() < .1f)))
    _flippedScrapeBuffer = .5f;
  if (layer == Layers::EngineWall || layer == Layers::EngineInvisibleWall ||
      (layer == Layers::EngineGround && contact.points[0].normal.y <= .5f))
    handleWallPhysicsResponse(contact, true);
}

void CarCollisionResolver::EachStep() {
  _flippedScrapeBuffer -= engine::Clock::delta;
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !car || !handling->IsTouchingGround()) return;
  const float fall = Clamp01(std::abs(handling->CachedVelocity().y * .1f));
  const bool settled = _initialSpawnBuffer > (race->Level() ? race->Level()->BufferInitialSparks : 0);
  if (_sparksLandingBuffer > .15f && settled) {
    const float force = std::max(Clamp01(_sparksLandingBuffer * 1.25f), fall);
    car->GroundReconnect(force, _sparksLandingBuffer > .5f);
    const auto& wheels = handling->WheelData();
    if (wheels[2].SurfaceType == Kovra::RoadSurfaceType::Asphalt || wheels[3].SurfaceType == Kovra::RoadSurfaceType::Asphalt)
      car->SparksLanding(force);
  }
  if (_airTimeCameraLandingBuffer > .4f && settled && handling->linkHandlingToCamera && car->IsPlayer && race->Camera()) {
    float slam = std::max(Clamp01(_airTimeCameraLandingBuffer * 1.25f), fall);
    if (slam > .1f) slam = std::max(slam, .2f);
    race->Camera()->GroundSlam(slam * Clamp01(_airTimeCameraLandingBuffer));
  }
  _airTimeCameraLandingBuffer = _sparksLandingBuffer = 0;
}

// ---- stuck

void CarCollisionResolver::EachFrame() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !car || race->TimeElapsed() < .174f) return;
  const float delta = Timers::GameDT();
  _timeSinceLastWallCrash += delta;
  _tdBumpSpeedLossBuffer -= delta;
  if (race->IsCarEngineEnabled()) _initialSpawnBuffer += delta;
  if (!handling->IsTouchingGround()) {
    _airTimeCameraLandingBuffer += delta;
    _sparksLandingBuffer += delta;
  }
  _grindTime -= delta;
  WatchStuck(delta);
  WatchCrawling(delta);
}

void CarCollisionResolver::WatchStuck(float delta) {
  _flippedScrapeTimer = _flippedScrapeBuffer > 0 ? _flippedScrapeTimer + engine::Clock::delta : 0;
  if (_flippedScrapeTimer > 3) {
    _flippedScrapeTimer = 0;
    car->Respawn(true);
  }
  if (_stuckBufferInitialImmobile <= 0) return;
  _stuckBufferTimerImmobile += delta;
  if (_stuckBufferTimerImmobile > 3) {
    _stuckBufferInitialImmobile = _stuckBufferTimerImmobile = 0;
    car->Respawn(true);
  }
  _stuckBufferInitialImmobile -= delta;
}

void CarCollisionResolver::WatchCrawling(float delta) {
  Ref<GameEngine> race = GameEngine::Instance();
  if (car->IsPlayer && _stuckBufferInitialVerySlow > 0) {
    _stuckBufferTimerVerySlow += delta;
    if (_stuckBufferTimerVerySlow > 1 && _manualRespawnButtonHideBuffer <= 0) {
      race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::showManualRespawnButton});
      _manualRespawnButtonHideBuffer = 2;
    }
    _stuckBufferInitialVerySlow -= delta;
  } else if (_manualRespawnButtonHideBuffer >= 0 && handling->VelocityMagnitude() > 10) {
    _manualRespawnButtonHideBuffer -= delta;
    if (_manualRespawnButtonHideBuffer < 0 && car->IsPlayer)
      race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::hideManualRespawnButton});
  }
}

}  // namespace KovraEngine
