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
#include "game/vehicle/physics/CarCollisionForceModifier.h"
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

// Returns a random number that needn't be whole. RandomNorv::Range would return a whole number if both limits are whole.
static float RandomBetween(float from, float to) { return RandomNorv::Range(from, to); }

// ---- traffic

void CarCollisionResolver::HitCivilian(const Contact& contact) {
  const auto& tuning = trafficHitTuning;
  Ref<CivilianCar> civilian = contact.object->Get<CivilianCar>();
  if (!civilian) return;
  constexpr float framesPerSecond = 60;
  const float approach = engine::Magnitude(contact.relativeVelocity) / framesPerSecond;  // see TrafficHitTuning
  float lastHitTime = 0;
  const bool wasHitBefore = car->HasHitCivilianBefore(civilian, lastHitTime), wasCrashed = civilian->IsCrashed();
  if (!wasHitBefore) HitNewCivilian(*civilian, approach);
  else if (GameEngine::Instance()->TimeElapsed() - lastHitTime > tuning.minSoundInterval && car->Audio())
    car->Audio()->CivilianCollision(civilian->object, Clamp01(approach) * tuning.repeatedHitVolume);
  if (IsMuscle()) {
    handling->LerpVelocity(handling->CachedVelocity(), tuning.speedRetainedByMuscle);
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), tuning.spinRetainedByMuscle);
  }
  if (wasHitBefore || wasCrashed) return RestoreVelocity();  // drives on as if nothing was there
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), tuning.spinRetained);
  handling->ResetCachedAngularVelocity();
}

void CarCollisionResolver::HitNewCivilian(CivilianCar& civilian, float approach) {
  const auto& tuning = trafficHitTuning;
  ThrowCivilian(civilian);
  car->registerCivilianHit(&civilian);
  if (car->Audio()) car->Audio()->CivilianCollision(civilian.object, Clamp01(approach));
  if (car->IsPlayer) {
    damageProcessor->processCivilianDamage(approach, civilian);
    const float push = approach * tuning.push * handling->CurrentSpeedRatio();
    carRB->AddForce(Normalized(PositionOf(*car) - PositionOf(civilian)) * push);
    handling->ReduceGearSpeed((IsMuscle() ? tuning.gearLossOfMuscle : 1) * approach / maxImpact * tuning.gearLoss);
    handling->ReduceSteerControl(approach / maxImpact * tuning.steerLoss);
  }
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera(); camera && camera->cameraSubject == car)
    camera->WallKnock(std::max(Clamp01(approach) * tuning.shake, tuning.minShake));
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
  const Vector3 point = contact.points[0].position;
  BounceOff(point);
  if (race->EngineState() != ENGINESTATE::running) return;
  Ref<DriftCar> other =
      DzTools::findComponentInParentHeirarchy<DriftCar>(contact.object, race->CarManager() ? race->CarManager()->object : nullptr);
  if (!other || other == car) return;
  const bool isWreck = other->IsDead() || other->DidGetTakenDown;
  if (!car->IsPlayer) {
    if (isWreck) RestoreVelocity();
    return;
  }

  const float impactSpeed = engine::Magnitude(contact.relativeVelocity);  // m/s
  const float strength = Clamp(impactSpeed, minImpact, maxImpact) / maxImpact;
  if (race->Camera()) race->Camera()->HitRival(Clamp01(impactSpeed / tuning.fullShakeSpeed));
  other->HitByPlayer();
  KnockBackRival(*other, strength);
  if (isWreck) RestoreVelocity();
  else ShoveRival(other, impactSpeed, strength);
  ApplyImpactSpin(*other);
  car->SparksCollision(strength * tuning.sparks, point);
  for (Ref<DriftCar> each : {car, other})
    if (each->Audio()) each->Audio()->CarKnock(strength, point, other->Handling()->isBigVehicle);
}

// Throws the car back after a collision: strongly if it was hit at the front, and hardly if it was hit at the side.
void CarCollisionResolver::BounceOff(Vector3 point) {
  const auto& tuning = rivalHitTuning;
  const Vector3 position = PositionOf(*car);
  const float alignment = Dot(car->object->Transform()->Forward(), Normalized(point - position));
  const float bounce = handling->VelocityMagnitude() * tuning.bounce * Clamp(alignment, tuning.minBounceFactor, 1);
  handling->AddVelocity(Normalized(DzMath::Horizontal(position - point)) * bounce);
}

void CarCollisionResolver::KnockBackRival(const DriftCar& other, float strength) {
  const auto& tuning = rivalHitTuning;
  DriftHandling& otherHandling = *other.Handling();
  const float speed = tuning.knockback * Clamp01(handling->VelocityMagnitude() / tuning.fullKnockbackSpeed) * strength;
  const float classFactor = IsMuscle() ? tuning.knockbackFactorOfMuscle : 1;
  otherHandling.AddVelocity(Normalized(PositionOf(other) - PositionOf(*car)) * (speed * classFactor));
  otherHandling.ResetCachedVelocity();
  if (other.isTakedownTarget) {  // stays at the player's height, so that the next hit doesn't miss it
    const Vector3 v = otherHandling.velocity();
    otherHandling.SetVelocity({v.x, handling->CachedVelocity().y, v.z});
    otherHandling.KnockFriction(strength * tuning.gripLossOfTarget + tuning.baseGripLossOfTarget);
  } else otherHandling.KnockFriction(strength);
}

// Returns the share of the lost speed that a car gets back at once after hitting a takedown target.
static float SpeedRetainedBy(eCarType type) {
  switch (type) {
    case eCarType::Classic: return rivalHitTuning.speedRetainedByClassic;
    case eCarType::Muscle: return rivalHitTuning.speedRetainedByMuscle;
    case eCarType::Super: return rivalHitTuning.speedRetainedBySuper;
    default: return 0;
  }
}

void CarCollisionResolver::ShoveRival(Ref<DriftCar> other, float impactSpeed, float strength) {
  const auto& tuning = rivalHitTuning;
  DriftHandling& otherHandling = *other->Handling();
  const Vector3 offset = PositionOf(*other) - PositionOf(*car);
  const Vector3 aim = offset + other->object->Transform()->Forward() * tuning.aimDistanceAhead;
  const Vector3 push = Normalized(aim) * (other->isTakedownTarget ? tuning.pushOfTarget : tuning.push);
  otherHandling.carRB->AddForce(push * otherHandling.carRB->Mass());

  // The recoil is horizontal, so that a car on another's roof isn't thrown upwards.
  const Vector3 recoil = -DzMath::Horizontal(push) * carRB->Mass();
  if (otherHandling.isBigVehicle) {
    carRB->AddForce(recoil * tuning.recoilFromBigVehicle);
    if (Ref<CarCamera> camera = GameEngine::Instance()->Camera())
      camera->HitRival(Clamp01(impactSpeed / tuning.fullShakeSpeed) * tuning.shakeFactorOfBigVehicle);
  }
  const bool isFirstHit = other->isTakedownTarget && _tdBumpSpeedLossBuffer <= 0 && !other->DidCrash;
  carRB->AddForce(recoil * (isFirstHit ? tuning.firstRecoil : tuning.recoil));
  if (isFirstHit) _tdBumpSpeedLossBuffer = tuning.firstHitInterval;

  SteerRivalAside(*other, strength);
  DamageRival(other, aim, strength);
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), tuning.spinRetained);
  handling->ResetCachedAngularVelocity();
  handling->ReduceSteerControl(strength * tuning.steerLoss);
  otherHandling.LerpAngularVelocity(otherHandling.CachedAngularVelocity(), tuning.spinRetained);
  if (other->isTakedownTarget) handling->LerpVelocity(handling->CachedVelocity(), SpeedRetainedBy(handling->CarType()));
}

// direction: from the player to the rival
void CarCollisionResolver::DamageRival(Ref<DriftCar> other, Vector3 direction, float strength) {
  const auto& tuning = rivalHitTuning;
  const float facing = Dot(Normalized(DzMath::Horizontal(direction)), Normalized(DzMath::Horizontal(handling->CachedVelocity())));
  if (facing > tuning.minFacing)
    damageProcessor->processDamageAgainstRivalCar(Clamp01((facing - tuning.minFacing) * tuning.damagePerFacing) * strength, other);
}

// Makes a rival in front of the car steer out of the way, to the side on which it drives.
void CarCollisionResolver::SteerRivalAside(const DriftCar& other, float strength) {
  const auto& tuning = rivalHitTuning;
  const engine::Transform& ownTransform = *car->object->Transform();
  const Vector3 offset = PositionOf(other) - ownTransform.Position();
  if (Dot(offset, ownTransform.Forward()) <= 0) return;
  const float alignment = Dot(Normalized(offset), other.object->Transform()->Forward());
  const float misalignment = Clamp01(std::abs(1 - alignment) * tuning.misalignmentGain);  // 0 if it drives straight away
  const float size = strength * tuning.steerKnock + tuning.baseSteerKnock;
  const float knock = Dot(offset, ownTransform.Right()) > 0 ? size : -size;
  const float factor = other.isTakedownTarget ? tuning.steerKnockOfTarget : tuning.steerKnockOfRival;
  other.CInput()->KnockSteering(factor * misalignment * knock);
}

// Turns both cars without tipping them over. The rival takes on most of the player's rotation.
void CarCollisionResolver::ApplyImpactSpin(const DriftCar& other) {
  const auto keepUpright = [](DriftHandling& turned, float yaw) {
    turned.LerpAngularVelocity({0, yaw, 0}, rivalHitTuning.tiltDamping);
    turned.ResetCachedAngularVelocity();
  };
  if (handling->IsTouchingGround() && !car->IsDead()) keepUpright(*handling, carRB->AngularVelocity().y);
  DriftHandling& otherHandling = *other.Handling();
  if (!otherHandling.IsTouchingGround() || other.IsDead()) return;
  const float yaw = otherHandling.carRB->AngularVelocity().y;
  otherHandling.LerpAngularVelocity(handling->CachedAngularVelocity(), rivalHitTuning.spinGivenToRival);
  keepUpright(otherHandling, yaw);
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
  const float mass = carRB->Mass(), signX = DzMath::rflip(), signY = DzMath::rflip(), signZ = DzMath::rflip();
  const Vector3 torque(signX * tuning.tumbleTorque, signY * tuning.tumbleTorque, signZ * tuning.rollTorque);
  carRB->AddTorque(torque / mass, ForceMode::VelocityChange);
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
  // Far more than a body's limit of 7 rad/s, so only the direction counts: the car somersaults and rolls, and hardly turns.
  constexpr float spin = 376.99112f;  // rad/s
  carRB->SetAngularVelocity(
      transform.Right() * (spin * 30) + transform.Up() * (spin * side * 1.5f) + transform.Forward() * (side * -spin * 30));
  handling->ResetCachedAngularVelocity();
  handling->ResetCachedVelocity();
}

}  // namespace KovraEngine
