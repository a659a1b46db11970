#include "core/DzMath.h"
#include "core/DzTools.h"
#include "core/RandomNorv.h"
#include "engine/animation/Animator.h"
#include "game/audio/CarAudio.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/CarDamageProcessor.h"
#include "game/race/track/SmashableObject.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/HitTuning.h"

using engine::Clamp, engine::Clamp01, engine::Contact, engine::Dot, engine::ForceMode, engine::Normalized, engine::Ref,
    engine::RigidBody, engine::Vector3;

namespace KovraEngine {

static constexpr TrafficHitTuning trafficHitTuning;
static constexpr RivalHitTuning rivalHitTuning;
static constexpr SmashTuning smashTuning;
static constexpr WreckTuning wreckTuning;

static float RandomBetween(float from, float to) { return RandomNorv::Range(from, to); }

// ---- traffic

void CarCollisionResolver::HitCivilian(const Contact& contact) {
  const auto& tuning = trafficHitTuning;
  Ref<CivilianCar> civilian = contact.object->Get<CivilianCar>();
  if (!civilian) return;
  Ref<GameEngine> race = GameEngine::Instance();
  const float speed = engine::Magnitude(contact.relativeVelocity) / tuning.framesPerSecond, force = Clamp01(speed);
  float lastHitTime = 0;
  const bool wasHitBefore = car->HasHitCivilianBefore(civilian, lastHitTime), wasCrashed = civilian->IsCrashed();
  if (wasHitBefore) {
    if (race->TimeElapsed() - lastHitTime > tuning.minSoundInterval && car->Audio())
      car->Audio()->CivilianCollision(civilian->object, force * tuning.repeatedHitVolume);
  } else {
    ThrowCivilian(*civilian);
    car->registerCivilianHit(civilian);
    if (car->Audio()) car->Audio()->CivilianCollision(civilian->object, force);
    if (car->IsPlayer) {
      damageProcessor->processCivilianDamage(speed, *civilian);
      const float push = speed * tuning.push * tuning.push2 * handling->CurrentSpeedRatio();
      carRB->AddForce(Normalized(PositionOf(*car) - PositionOf(*civilian)) * push);
      handling->ReduceGearSpeed((IsMuscle() ? tuning.gearLossOfMuscle : 1) * speed / maxImpact * tuning.gearLoss);
      handling->ReduceSteerControl(speed / maxImpact * tuning.steerLoss);
    }
    if (Ref<CarCamera> camera = race->Camera(); camera && camera->cameraSubject == car)
      camera->WallKnock(Clamp(force * tuning.shake, tuning.minShake, tuning.maxShake));
  }
  if (IsMuscle()) {
    handling->LerpVelocity(handling->CachedVelocity(), tuning.speedRetainedByMuscle);
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), tuning.spinRetainedByMuscle);
  }
  if (wasHitBefore || wasCrashed) return RestoreVelocity();
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), tuning.spinRetained);
  handling->ResetCachedAngularVelocity();
}

void CarCollisionResolver::ThrowCivilian(CivilianCar& civilian) const {
  civilian.SendFlyingB(carCollisionFlipScale);
  const Ref<RigidBody> body = civilian.RB();
  if (!body) return;
  const Vector3 v = body->Velocity();
  body->SetVelocity(
      {carCollisionImpulseScale * v.x, carCollisionVerticalSpeed * RandomBetween(0, 1), carCollisionImpulseScale * v.z});
  const float side = engine::Sign(body->object->Transform()->InverseTransformDirection(carRB->Velocity()).x);
  const float pitch = carCollisionPitchRoll * RandomBetween(0, 1), yaw = -side * carCollisionAngularRate * RandomBetween(1, 1.5f);
  body->SetAngularVelocity({pitch, yaw, carCollisionPitchRoll * RandomBetween(0, 1)});
}

// ---- rivals

void CarCollisionResolver::HitRival(const Contact& contact) {
  const auto& tuning = rivalHitTuning;
  Ref<GameEngine> race = GameEngine::Instance();
  const Vector3 position = PositionOf(*car), point = contact.points[0].position;
  const float alignment = Dot(car->object->Transform()->Forward(), Normalized(point - position));
  const float bounce = handling->VelocityMagnitude() * tuning.bounce * Clamp(alignment, tuning.minBounceFactor, 1);
  handling->AddVelocity(Normalized(DzMath::Horizontal(position - point)) * bounce);
  if (race->EngineState() != ENGINESTATE::running) return;
  Ref<DriftCar> other =
      DzTools::findComponentInParentHeirarchy<DriftCar>(contact.object, race->CarManager() ? race->CarManager()->object : nullptr);
  if (!other || other == car) return;
  const bool isWreck = other->IsDead() || other->DidGetTakenDown;
  if (!car->IsPlayer) {
    if (isWreck) RestoreVelocity();
    return;
  }

  const float speed = engine::Magnitude(contact.relativeVelocity), force = Clamp(speed, minImpact, maxImpact) / maxImpact;
  if (race->Camera()) race->Camera()->HitRival(Clamp01(speed / tuning.fullShakeSpeed));
  other->HitByPlayer();
  KnockBackRival(*other, force);
  if (isWreck) RestoreVelocity();
  else ShoveRival(contact, other, force);
  ApplyImpactSpin(*other);
  car->SparksCollision(force * tuning.sparks, point);
  for (Ref<DriftCar> each : {car, other})
    if (each->Audio()) each->Audio()->CarKnock(force, point, other->Handling()->isBigVehicle);
}

void CarCollisionResolver::KnockBackRival(const DriftCar& other, float force) {
  const auto& tuning = rivalHitTuning;
  DriftHandling& otherHandling = *other.Handling();
  const float knock = tuning.knockback * Clamp01(handling->VelocityMagnitude() / tuning.fullKnockbackSpeed) * force;
  const float classFactor = IsMuscle() ? tuning.knockbackFactorOfMuscle : 1;
  otherHandling.AddVelocity(Normalized(PositionOf(other) - PositionOf(*car)) * (knock * classFactor));
  otherHandling.ResetCachedVelocity();
  if (!other.isTakedownTarget) return otherHandling.KnockFriction(force);
  const Vector3 v = otherHandling.velocity();
  otherHandling.SetVelocity({v.x, handling->CachedVelocity().y, v.z});
  otherHandling.KnockFriction(force * tuning.gripLossOfTarget + tuning.baseGripLossOfTarget);
}

// Turns both cars without tipping them over.
void CarCollisionResolver::ApplyImpactSpin(const DriftCar& other) {
  const auto& tuning = rivalHitTuning;
  if (handling->IsTouchingGround() && !car->IsDead()) {
    // 0 if the car leans by 20 degrees or more, 0.25 if it stands upright.
    const float uprightness = Clamp(Clamp01(car->object->Transform()->Up().y - .75f) * 4 - .75f, 0, .25f);
    const float yaw = carRB->AngularVelocity().y;
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), -tuning.spinWhenUpright * uprightness);
    handling->LerpAngularVelocity({0, yaw, 0}, tuning.tiltDamping);
    handling->ResetCachedAngularVelocity();
  }
  DriftHandling& otherHandling = *other.Handling();
  if (otherHandling.IsTouchingGround() && !other.IsDead()) {
    const float yaw = otherHandling.carRB->AngularVelocity().y;
    otherHandling.LerpAngularVelocity(handling->CachedAngularVelocity(), tuning.spinRetainedByRival);
    otherHandling.LerpAngularVelocity({0, yaw, 0}, tuning.tiltDamping);
    otherHandling.ResetCachedAngularVelocity();
  }
}

// Share of the speed lost in a hit on a takedown target that the car gets back at once.
static float SpeedRetainedBy(eCarType type) {
  switch (type) {
    case eCarType::Classic: return rivalHitTuning.speedRetainedByClassic;
    case eCarType::Muscle: return rivalHitTuning.speedRetainedByMuscle;
    case eCarType::Super: return rivalHitTuning.speedRetainedBySuper;
    default: return 0;
  }
}

void CarCollisionResolver::ShoveRival(const Contact& contact, Ref<DriftCar> other, float force) {
  const auto& tuning = rivalHitTuning;
  DriftHandling& otherHandling = *other->Handling();
  const Vector3 offset = PositionOf(*other) - PositionOf(*car);
  const Vector3 aim = offset + other->object->Transform()->Forward() * tuning.aimDistanceAhead;
  const Vector3 push = Normalized(aim) * (other->isTakedownTarget ? tuning.pushOfTarget : tuning.push);
  // The recoil is horizontal, so that a car on another's roof isn't thrown upwards.
  const Vector3 recoil = -DzMath::Horizontal(push) * carRB->Mass();
  otherHandling.carRB->AddForce(push * otherHandling.carRB->Mass());
  if (otherHandling.isBigVehicle) {
    carRB->AddForce(recoil * tuning.recoilFromBigVehicle);
    if (Ref<CarCamera> camera = GameEngine::Instance()->Camera())
      camera->HitRival(
          Clamp01(engine::Magnitude(contact.relativeVelocity) / tuning.fullShakeSpeed) * tuning.shakeFactorOfBigVehicle);
  }
  SteerRivalAside(*other, force);
  const bool isFirstHit = other->isTakedownTarget && _tdBumpSpeedLossBuffer <= 0 && !other->DidCrash;
  carRB->AddForce(recoil * (isFirstHit ? tuning.firstRecoil : tuning.recoil));
  if (isFirstHit) _tdBumpSpeedLossBuffer = tuning.firstHitInterval;

  const float facing = Dot(Normalized(DzMath::Horizontal(aim)), Normalized(DzMath::Horizontal(handling->CachedVelocity())));
  if (facing > tuning.minFacing)
    damageProcessor->processDamageAgainstRivalCar(Clamp01((facing - tuning.minFacing) * tuning.damagePerFacing) * force, other);
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), tuning.spinRetained);
  handling->ResetCachedAngularVelocity();
  handling->ReduceSteerControl(force * tuning.steerLoss);
  otherHandling.LerpAngularVelocity(otherHandling.CachedAngularVelocity(), tuning.spinRetained);
  if (other->isTakedownTarget) handling->LerpVelocity(handling->CachedVelocity(), SpeedRetainedBy(handling->CarType()));
}

// A rival in front of the car steers out of the way, to the side on which it drives.
void CarCollisionResolver::SteerRivalAside(const DriftCar& other, float force) {
  const auto& tuning = rivalHitTuning;
  const engine::Transform& ownTransform = *car->object->Transform();
  const Vector3 offset = PositionOf(other) - ownTransform.Position();
  if (Dot(offset, ownTransform.Forward()) <= 0) return;
  const float alignment = Dot(Normalized(offset), other.object->Transform()->Forward());
  const float misalignment = Clamp01(std::abs(1 - alignment) * tuning.misalignmentGain);
  const float strength = force * tuning.steerKnock + tuning.baseSteerKnock;
  const float knock = Dot(offset, ownTransform.Right()) > 0 ? strength : -strength;
  const float factor = other.isTakedownTarget ? tuning.steerKnockOfTarget : tuning.steerKnockOfRival;
  other.CInput()->KnockSteering(factor * misalignment * knock);
}

// ---- breakable objects

void CarCollisionResolver::HitSmashable(const Contact& contact) {
  const auto& tuning = smashTuning;
  RestoreVelocity();
  handling->ResetCachedVelocity();
  handling->ResetCachedAngularVelocity();
  Ref<SmashableObject> smashable = contact.object->Get<SmashableObject>();
  Ref<RigidBody> body = contact.object->Get<RigidBody>();
  if (!smashable || !body) return;
  if (Ref<engine::Animator> animation = contact.object->Get<engine::Animator>()) animation->SetEnabled(false);
  car->SparksHitCollision(
      engine::Magnitude(contact.relativeVelocity) * tuning.sparks + tuning.baseSparks, contact.points[0].position);
  if (Ref<CarCollisionForceModifier> modifier = contact.object->Get<CarCollisionForceModifier>())
    modifier->HandleCollisionEnter(contact, car, carRB);
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera();
      camera && camera->cameraSubject == car && !smashable->didShakeCamera)
    camera->HitSmashable(Clamp01(handling->VelocityMagnitude() / tuning.fullShakeSpeed) * tuning.shake);
  const float x = RandomBetween(-1, 1), y = RandomBetween(-1, 1), z = RandomBetween(-1, 1);
  body->SetAngularVelocity(Vector3(x, y, z) * smashCollisionAngularRate);
  const Vector3 v = body->Velocity() * smashCollisionImpulseScale;
  body->SetVelocity(
      carRB->Velocity() * tuning.speedTransfer + Vector3(v.x, smashCollisionVerticalSpeed * RandomBetween(0, 1), v.z));
}

// ---- wrecks

void CarCollisionResolver::RigidFlip(Vector3 sourcePoint) {
  const auto& tuning = wreckTuning;
  SetRigidBodyMasses(tuning.doorMass);
  const float mass = carRB->Mass(), x = DzMath::rflip(), y = DzMath::rflip(), z = DzMath::rflip();
  carRB->AddTorque(
      Vector3(x * tuning.tumbleTorque, y * tuning.tumbleTorque, z * tuning.rollTorque) / mass, ForceMode::VelocityChange);
  const Vector3 direction = Normalized(PositionOf(*car) - sourcePoint) + engine::Vector3Up * tuning.flingUpwards;
  carRB->AddForce(direction * tuning.flingImpulse / mass, ForceMode::VelocityChange);
}

void CarCollisionResolver::TakedownFlip() {
  if (!AllowFlipOnTakedown) return;
  const auto& tuning = wreckTuning;
  SetRigidBodyMasses(tuning.doorMass);
  engine::Transform& transform = *car->object->Transform();
  const Vector3 away = Normalized(DzMath::Horizontal(transform.Position() - PositionOf(*GameEngine::PlayerCar())));
  const float side = engine::Sign(Dot(engine::Cross(away, engine::Vector3Up), transform.Forward()));
  handling->SetVelocity(DzMath::Horizontal(handling->CachedVelocity()) + away * tuning.awaySpeed +
      Normalized(engine::Cross(engine::Vector3Up, away)) * (side * tuning.sidewaysSpeed) + Vector3(0, tuning.upwardSpeed, 0));
  transform.SetRotation(transform.Rotation() * engine::AngleAxis(side * -tuning.tiltAngle, transform.Forward()));
  constexpr float spin = 376.99112f;  // rad/s; exceeds the limit of all bodies, so the car turns as fast as possible
  carRB->SetAngularVelocity(
      transform.Right() * (spin * 30) + transform.Up() * (spin * side * 1.5f) + transform.Forward() * (side * -spin * 30));
  handling->ResetCachedAngularVelocity();
  handling->ResetCachedVelocity();
}

}  // namespace KovraEngine
