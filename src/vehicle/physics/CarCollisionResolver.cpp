#include "vehicle/physics/CarCollisionResolver.h"
#include "audio/CarAudio.h"
#include "core/DzMath.h"
#include "core/DzTools.h"
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "race/cameras/CarCamera.h"
#include "race/session/CarManager.h"
#include "race/session/GameEngine.h"
#include "race/takedowns/CarDamageProcessor.h"
#include "race/track/LevelController.h"
#include "race/track/SmashableObject.h"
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

static Vector3 Flat(Vector3 v) { return {v.x, 0, v.z}; }
static float Draw(float from, float to) { return RandomNorv::Range(from, to, false); }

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

// ---- traffic

void CarCollisionResolver::HitCivilian(const Contact& contact) {
  Ref<CivilianCar> civilian = contact.object->Get<CivilianCar>();
  if (!civilian) return;
  Ref<GameEngine> race = GameEngine::Instance();
  const float speed = engine::Magnitude(contact.relativeVelocity) / 60, force = Clamp01(speed);  // m in 1/60 s
  float lastHitTime = 0;
  const bool hitBefore = car->HasHitCivilianBefore(civilian, lastHitTime), wasCrashed = civilian->IsCrashed();
  if (hitBefore) {
    if (race->TimeElapsed() - lastHitTime > .25f && car->Audio()) car->Audio()->CivilianCollision(civilian->object, force * .1f);
  } else {
    civilian->SendFlyingB(carCollisionFlipScale);
    if (Ref<RigidBody> body = civilian->RB()) {
      const Vector3 v = body->Velocity();
      body->SetVelocity({carCollisionImpulseScale * v.x, carCollisionVerticalSpeed * Draw(0, 1), carCollisionImpulseScale * v.z});
      const float side = engine::Sign(body->object->Transform()->InverseTransformDirection(carRB->Velocity()).x);
      const float pitch = carCollisionPitchRoll * Draw(0, 1), yaw = -side * carCollisionAngularRate * Draw(1, 1.5f);
      body->SetAngularVelocity({pitch, yaw, carCollisionPitchRoll * Draw(0, 1)});
    }
    car->registerCivilianHit(civilian);
    if (car->Audio()) car->Audio()->CivilianCollision(civilian->object, force);
    if (car->IsPlayer) {
      damageProcessor->processCivilianDamage(speed, *civilian);
      carRB->AddForce(Normalized(PlaceOf(*car) - PlaceOf(*civilian)) * (speed * 1.65f * 1.5f * handling->CurrentSpeedRatio()));
      handling->ReduceGearSpeed((IsMuscle() ? .5f : 1) * speed / 50 * .5f);
      handling->ReduceSteerControl(speed / 50 * .1f);
    }
    if (Ref<CarCamera> camera = race->Camera(); camera && camera->cameraSubject == car)
      camera->WallKnock(Clamp(force * 12, 10, 35), 0, false, true, 1);
  }
  if (IsMuscle()) {
    handling->LerpVelocity(handling->CachedVelocity(), .7f);
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), .9f);
  }
  if (hitBefore || wasCrashed) return RestoreVelocity();
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), .8f);
  handling->ResetCachedAngularVelocity();
}

// ---- rivals

void CarCollisionResolver::HitRival(const Contact& contact) {
  Ref<GameEngine> race = GameEngine::Instance();
  const Vector3 place = PlaceOf(*car), point = contact.points[0].position;
  const float ahead = Dot(car->object->Transform()->Forward(), Normalized(point - place));
  handling->AddVelocity(Normalized(Flat(place - point)) * (handling->VelocityMagnitude() * .1f * Clamp(ahead, .1f, 1)));
  if (race->EngineState() != ENGINESTATE::running) return;
  Ref<DriftCar> other =
      DzTools::findComponentInParentHeirarchy<DriftCar>(contact.object, race->CarManager() ? race->CarManager()->object : nullptr);
  if (!other || other == car) return;
  if (!car->IsPlayer) {
    if (other->IsDead() || other->DidGetTakenDown) RestoreVelocity();
    return;
  }
  DriftHandling& others = *other->Handling();
  const float speed = engine::Magnitude(contact.relativeVelocity), strength = Clamp(speed, 5, 50) / 50, force = Clamp01(strength);
  if (race->Camera()) race->Camera()->HitRival(Clamp01(speed / 25));
  other->HitByPlayer();
  others.AddVelocity(
      Normalized(PlaceOf(*other) - place) * (10 * Clamp01(handling->VelocityMagnitude() / 60) * force * (IsMuscle() ? 1.25f : 1)));
  others.ResetCachedVelocity();
  if (other->isTakedownTarget) {
    const Vector3 v = others.velocity();
    others.SetVelocity({v.x, handling->CachedVelocity().y, v.z});
    others.KnockFriction(force * 2 + .25f);
  } else others.KnockFriction(force);

  if (other->IsDead() || other->DidGetTakenDown) RestoreVelocity();
  else ShoveRival(contact, other, force, strength);

  if (handling->IsTouchingGround() && !car->IsDead()) {
    const float upright = Clamp(Clamp01(car->object->Transform()->Up().y - .75f) * 4 - .75f, 0, .25f),
                yaw = carRB->AngularVelocity().y;
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), -4 * upright);
    handling->LerpAngularVelocity({0, yaw, 0}, .33f);
    handling->ResetCachedAngularVelocity();
  }
  if (others.IsTouchingGround() && !other->IsDead()) {
    const float yaw = others.carRB->AngularVelocity().y;
    others.LerpAngularVelocity(handling->CachedAngularVelocity(), .92f);
    others.LerpAngularVelocity({0, yaw, 0}, .33f);
    others.ResetCachedAngularVelocity();
  }
  car->SparksCollision(force * 1.5f, point);
  for (Ref<DriftCar> each : {car, other})
    if (each->Audio()) each->Audio()->CarKnock(force, point, others.isBigVehicle);
}

void CarCollisionResolver::ShoveRival(const Contact& contact, Ref<DriftCar> other, float force, float strength) {
  DriftHandling& others = *other->Handling();
  const engine::Transform &own = *car->object->Transform(), &theirs = *other->object->Transform();
  const Vector3 between = theirs.Position() - own.Position(), aim = between + theirs.Forward() * 1.75f;
  const Vector3 push = Normalized(aim) * (other->isTakedownTarget ? 300.f : 75.f);
  const float mass = carRB->Mass();
  others.carRB->AddForce(push * others.carRB->Mass());
  if (others.isBigVehicle) {
    carRB->AddForce(-push * (mass * 2 * 1.5f));
    if (Ref<CarCamera> camera = GameEngine::Instance()->Camera())
      camera->HitRival(Clamp01(engine::Magnitude(contact.relativeVelocity) / 25) * 1.5f);
  }
  if (Dot(between, own.Forward()) > 0) {  // out of its way, to the side on which it drives
    const float askew = Clamp01(std::abs(1 - Dot(Normalized(between), theirs.Forward())) * 2);
    const float knock = Dot(between, own.Right()) > 0 ? force * .8f + .25f : -.25f - force * .8f;
    other->CInput()->KnockSteering((other->isTakedownTarget ? 1.25f : .5f) * askew * knock);
  }
  const bool fresh = other->isTakedownTarget && _tdBumpSpeedLossBuffer <= 0 && !other->DidCrash;
  carRB->AddForce(-push * (mass * (fresh ? 2 : 1) * 1.5f));
  if (fresh) _tdBumpSpeedLossBuffer = .5f;

  const float facing = Dot(Normalized(Flat(aim)), Normalized(Flat(handling->CachedVelocity())));
  if (facing > -.25f) damageProcessor->processDamageAgainstRivalCar(Clamp01((facing + .25f) * 1.25f) * Clamp01(strength), other);
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), .8f);
  handling->ResetCachedAngularVelocity();
  handling->ReduceSteerControl(strength * .25f);
  others.LerpAngularVelocity(others.CachedAngularVelocity(), .8f);
  if (!other->isTakedownTarget) return;
  const float follow = handling->CarType() == eCarType::Classic ? .33f
      : IsMuscle()                                              ? .66f
      : handling->CarType() == eCarType::Super                  ? .5f
                                                                : 0;
  handling->LerpVelocity(handling->CachedVelocity(), follow);
}

// ---- things that break

void CarCollisionResolver::HitSmashable(const Contact& contact) {
  RestoreVelocity();
  handling->ResetCachedVelocity();
  handling->ResetCachedAngularVelocity();
  Ref<SmashableObject> thing = contact.object->Get<SmashableObject>();
  Ref<RigidBody> body = contact.object->Get<RigidBody>();
  if (!thing || !body) return;
  car->SparksHitCollision(engine::Magnitude(contact.relativeVelocity) * 50 + 20, contact.points[0].position);
  if (Ref<CarCollisionForceModifier> modifier = contact.object->Get<CarCollisionForceModifier>())
    modifier->HandleCollisionEnter(contact, car, carRB);
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera(); camera && camera->cameraSubject == car && !thing->didShakeCamera)
    camera->HitSmashable(Clamp01(handling->VelocityMagnitude() / 75) * .42f);
  const float x = Draw(-1, 1), y = Draw(-1, 1), z = Draw(-1, 1);
  body->SetAngularVelocity(Vector3(x, y, z) * smashCollisionAngularRate);
  const Vector3 v = body->Velocity() * smashCollisionImpulseScale;
  body->SetVelocity(carRB->Velocity() * .5f + Vector3(v.x, smashCollisionVerticalSpeed * Draw(0, 1), v.z));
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
  const float change = engine::SqrMagnitude(Flat(cached) - Flat(v)) / 400;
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

// ---- thrown about

void CarCollisionResolver::RigidFlip(Vector3 sourcePoint) {
  SetRigidBodyMasses(.05f);
  const float mass = carRB->Mass(), x = DzMath::rflip(), y = DzMath::rflip(), z = DzMath::rflip();
  carRB->AddTorque(Vector3(x * 100, y * 100, z * 250) / mass, ForceMode::VelocityChange);
  carRB->AddForce((Normalized(PlaceOf(*car) - sourcePoint) + engine::Vector3Up * 2.5f) * 5.f / mass, ForceMode::VelocityChange);
}

void CarCollisionResolver::TakedownFlip() {
  if (!AllowFlipOnTakedown) return;
  SetRigidBodyMasses(.05f);
  engine::Transform& place = *car->object->Transform();
  const Vector3 away = Normalized(Flat(place.Position() - PlaceOf(*GameEngine::PlayerCar())));
  const float side = engine::Sign(Dot(engine::Cross(away, engine::Vector3Up), place.Forward()));
  handling->SetVelocity(Flat(handling->CachedVelocity()) + away * 10.f +
      Normalized(engine::Cross(engine::Vector3Up, away)) * (side * 20) + Vector3(0, 5, 0));
  place.SetRotation(place.Rotation() * engine::AngleAxis(side * -6, place.Forward()));
  constexpr float spin = 376.99112f;  // rad/s: far above what a body may turn at, so it turns as fast as it can
  carRB->SetAngularVelocity(
      place.Right() * (spin * 30) + place.Up() * (spin * side * 1.5f) + place.Forward() * (side * -spin * 30));
  handling->ResetCachedAngularVelocity();
  handling->ResetCachedVelocity();
}

}  // namespace KovraEngine
