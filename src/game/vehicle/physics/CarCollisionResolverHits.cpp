#include "core/DzMath.h"
#include "core/DzTools.h"
#include "core/RandomNorv.h"
#include "engine/animation/Animator.h"
#include "game/audio/CarAudio.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/FxDoor.h"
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

using engine::Clamp, engine::Clamp01, engine::Contact, engine::Dot, engine::ForceMode, engine::Normalized, engine::Ref,
    engine::RigidBody, engine::Vector3;

namespace KovraEngine {

// Constants named gearLoss reduce the gear speed (0.1 to 1), which rises while the car drives straight, and increases its thrust.
// Those named steerLoss reduce the player's control over the steering (0 to 1). Those named shake are passed to CarCamera, whose
// functions have different scales.

// Returns a random number that needn't be whole. RandomNorv::Range would return a whole number if both limits are whole.
static float RandomBetween(float from, float to) { return RandomNorv::Range(from, to); }

// Strength of the camera's shaking, 0 to 1, for a relative speed in m/s.
static float ShakeOfRivalHit(float impactSpeed) {
  constexpr float fullShakeSpeed = 25;
  return Clamp01(impactSpeed / fullShakeSpeed);
}

// ---- traffic

// Collisions with traffic hardly slow the car down.
void CarCollisionResolver::HitCivilian(const Contact& contact) {
  const Ref<CivilianCar> civilian = contact.object->Get<CivilianCar>();
  if (!civilian) return;
  constexpr float framesPerSecond = 60;
  const float approach = engine::Magnitude(contact.relativeVelocity) / framesPerSecond;  // m in 1/60 s
  float lastHitTime = 0;
  const bool wasHitBefore = car->HasHitCivilianBefore(civilian, lastHitTime);
  const bool wasCrashed = civilian->IsCrashed();
  if (wasHitBefore) PlayRepeatedHit(*civilian, approach, lastHitTime);
  else HitNewCivilian(*civilian, approach);

  constexpr float speedRetainedByMuscle = .7f, spinRetainedByMuscle = .9f;  // shares of the velocities before the collision
  if (IsMuscle()) {
    handling->LerpVelocity(handling->CachedVelocity(), speedRetainedByMuscle);
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), spinRetainedByMuscle);
  }

  if (wasHitBefore || wasCrashed) return RestoreVelocity();  // keeps its velocity, as if it had hit nothing
  constexpr float spinRetained = .8f;
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), spinRetained);
  handling->ResetCachedAngularVelocity();
}

// Plays a quiet sound, unless the last hit of the same car has just been heard.
void CarCollisionResolver::PlayRepeatedHit(const CivilianCar& civilian, float approach, float lastHitTime) {
  constexpr float minInterval = .25f;  // s
  constexpr float volume = .1f;
  if (GameEngine::Instance()->TimeElapsed() - lastHitTime > minInterval && car->Audio())
    car->Audio()->CivilianCollision(civilian.object, Clamp01(approach) * volume);
}

void CarCollisionResolver::HitNewCivilian(CivilianCar& civilian, float approach) {
  ThrowCivilian(civilian);
  car->registerCivilianHit(&civilian);
  if (car->Audio()) car->Audio()->CivilianCollision(civilian.object, Clamp01(approach));
  if (car->IsPlayer) {
    damageProcessor->processCivilianDamage(approach, civilian);
    constexpr float push = 1.65f, pushFactor = 1.5f;  // kN; multiplied separately, since races depend on the rounding
    const float force = approach * push * pushFactor * handling->CurrentSpeedRatio();
    carRB->AddForce(Normalized(PositionOf(*car) - PositionOf(civilian)) * force);
    // An approach of 1 costs 1 % of the gear speed, and 0.2 % of the control over the steering.
    constexpr float gearLoss = .5f, gearLossFactorOfMuscle = .5f, steerLoss = .1f;
    handling->ReduceGearSpeed((IsMuscle() ? gearLossFactorOfMuscle : 1) * approach / maxImpact * gearLoss);
    handling->ReduceSteerControl(approach / maxImpact * steerLoss);
  }
  constexpr float shake = 12, minShake = 10;
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera(); camera && camera->cameraSubject == car)
    camera->WallKnock(std::max(Clamp01(approach) * shake, minShake));
}

void CarCollisionResolver::ThrowCivilian(CivilianCar& civilian) const {
  civilian.SendFlyingB(carCollisionFlipScale);  // only marks the traffic car as crashed; the lines below set its motion
  const Ref<RigidBody> body = civilian.RB();
  if (!body) return;
  const Vector3 v = body->Velocity();
  body->SetVelocity(
      {carCollisionImpulseScale * v.x, carCollisionVerticalSpeed * RandomBetween(0, 1), carCollisionImpulseScale * v.z});
  const float side = engine::Sign(body->object->Transform()->InverseTransformDirection(carRB->Velocity()).x);
  const float pitch = carCollisionPitchRoll * RandomBetween(0, 1), yaw = -side * carCollisionAngularRate * RandomBetween(1, 1.5f);
  body->SetAngularVelocity({pitch, yaw, carCollisionPitchRoll * RandomBetween(0, 1)});
}

// ---- rivals. "Targets" are rivals to be taken down.

// All race cars bounce off each other, also before and after the race. Everything else is for collisions with the player's car.
void CarCollisionResolver::HitRival(const Contact& contact) {
  Ref<GameEngine> race = GameEngine::Instance();
  const Vector3 point = contact.points[0].position;
  BounceOff(point);
  if (race->EngineState() != ENGINESTATE::running) return;
  Ref<DriftCar> other =
      DzTools::findComponentInParentHeirarchy<DriftCar>(contact.object, race->CarManager() ? race->CarManager()->object : nullptr);
  if (!other || other == car) return;
  const bool isWreck = other->IsDead();
  if (!car->IsPlayer) {  // rivals only bounce off each other, and drive through wrecks
    if (isWreck) RestoreVelocity();
    return;
  }

  const float impactSpeed = engine::Magnitude(contact.relativeVelocity);        // m/s
  const float strength = Clamp(impactSpeed, minImpact, maxImpact) / maxImpact;  // 0.1 to 1
  if (race->Camera()) race->Camera()->HitRival(ShakeOfRivalHit(impactSpeed));
  other->HitByPlayer();
  KnockBackRival(*other, strength);
  if (isWreck) RestoreVelocity();
  else {
    PushRival(*other, impactSpeed);
    SteerRivalAside(*other, strength);
    DamageRival(other, strength);
    RetainMotion(*other, strength);
  }
  ApplyImpactSpin(*other);

  constexpr float sparks = 1.5f;
  car->SparksCollision(strength * sparks, point);
  for (Ref<DriftCar> each : {car, other})
    if (each->Audio()) each->Audio()->CarKnock(strength, point, /*isBigVehicle=*/other->Handling()->isBigVehicle);
}

// Throws the car back after a collision: strongly if it was hit at the front, and hardly if it was hit at the side.
void CarCollisionResolver::BounceOff(Vector3 point) {
  constexpr float bounce = .1f;           // share of the car's speed
  constexpr float minBounceFactor = .1f;  // for a hit from the side
  const Vector3 position = PositionOf(*car);
  const float alignment = Dot(car->object->Transform()->Forward(), Normalized(point - position));
  const float bounceSpeed = handling->VelocityMagnitude() * bounce * Clamp(alignment, minBounceFactor, 1);
  handling->AddVelocity(Normalized(DzMath::Horizontal(position - point)) * bounceSpeed);
}

void CarCollisionResolver::KnockBackRival(const DriftCar& other, float strength) {
  constexpr float knockback = 10;           // m/s
  constexpr float fullKnockbackSpeed = 60;  // m/s of the player's car from which the knockback is complete
  constexpr float knockbackFactorOfMuscle = 1.25f;
  DriftHandling& otherHandling = *other.Handling();
  const float speed = knockback * Clamp01(handling->VelocityMagnitude() / fullKnockbackSpeed) * strength;
  const float classFactor = IsMuscle() ? knockbackFactorOfMuscle : 1;
  otherHandling.AddVelocity(Normalized(PositionOf(other) - PositionOf(*car)) * (speed * classFactor));
  otherHandling.ResetCachedVelocity();
  if (other.isTakedownTarget) {  // the target stays at the player's height, so that the next hit doesn't miss it
    const Vector3 v = otherHandling.velocity();
    otherHandling.SetVelocity({v.x, handling->CachedVelocity().y, v.z});
    constexpr float gripLoss = 2, baseGripLoss = .25f;
    otherHandling.KnockFriction(strength * gripLoss + baseGripLoss);
  } else otherHandling.KnockFriction(strength);
}

// Vector from the car to a point in front of the rival's centre, towards which a hit pushes the rival.
static Vector3 OffsetToPushedPoint(const DriftCar& car, const DriftCar& rival) {
  constexpr float distanceAhead = 1.75f;  // m
  const Vector3 offset = PositionOf(rival) - PositionOf(car);
  return offset + rival.object->Transform()->Forward() * distanceAhead;
}

// Pushes the rival away, and the player's car back.
void CarCollisionResolver::PushRival(const DriftCar& other, float impactSpeed) {
  constexpr float acceleration = 75, accelerationOfTarget = 300;  // m/s²
  const DriftHandling& otherHandling = *other.Handling();
  const Vector3 direction = Normalized(OffsetToPushedPoint(*car, other));
  const Vector3 push = direction * (other.isTakedownTarget ? accelerationOfTarget : acceleration);
  otherHandling.carRB->AddForce(push * otherHandling.carRB->Mass());

  // The recoil is horizontal, so that a car on another's roof isn't thrown upwards.
  constexpr float recoilFactor = 1.5f;
  constexpr float firstRecoilFactor = 3;                         // for a hit on a target that wasn't hit in the last half second
  constexpr float firstHitInterval = .5f;                        // s
  constexpr float bigVehicleRecoil = 3, bigVehicleShake = 1.5f;  // added if the rival is a big vehicle
  const Vector3 recoil = -DzMath::Horizontal(push) * carRB->Mass();
  if (otherHandling.isBigVehicle) {
    carRB->AddForce(recoil * bigVehicleRecoil);
    if (Ref<CarCamera> camera = GameEngine::Instance()->Camera()) camera->HitRival(ShakeOfRivalHit(impactSpeed) * bigVehicleShake);
  }
  const bool isFirstHit = other.isTakedownTarget && _tdBumpSpeedLossBuffer <= 0 && !other.DidCrash;
  carRB->AddForce(recoil * (isFirstHit ? firstRecoilFactor : recoilFactor));
  if (isFirstHit) _tdBumpSpeedLossBuffer = firstHitInterval;
}

// Makes a rival in front of the car steer out of the way, to the side on which it drives.
void CarCollisionResolver::SteerRivalAside(const DriftCar& other, float strength) {
  const engine::Transform& ownTransform = *car->object->Transform();
  const Vector3 offset = PositionOf(other) - ownTransform.Position();
  if (Dot(offset, ownTransform.Forward()) <= 0) return;

  // A rival that drives straight away from the player isn't affected; one at an angle of 60 degrees or more is affected fully.
  constexpr float misalignmentGain = 2;
  const float alignment = Dot(Normalized(offset), other.object->Transform()->Forward());
  const float misalignment = Clamp01(std::abs(1 - alignment) * misalignmentGain);

  constexpr float knock = .8f, baseKnock = .25f;
  constexpr float factorOfRival = .5f, factorOfTarget = 1.25f;
  const float size = strength * knock + baseKnock;
  const float sidewaysKnock = Dot(offset, ownTransform.Right()) > 0 ? size : -size;
  other.CInput()->KnockSteering((other.isTakedownTarget ? factorOfTarget : factorOfRival) * misalignment * sidewaysKnock);
}

// Damages the rival, unless it has run into the player from behind.
void CarCollisionResolver::DamageRival(Ref<DriftCar> other, float strength) {
  constexpr float minFacing = -.25f;        // cosine of 104 degrees: a rival that is further behind the player takes no damage
  constexpr float damagePerFacing = 1.25f;  // damage for each unit above minFacing
  const Vector3 offset = Normalized(DzMath::Horizontal(OffsetToPushedPoint(*car, *other)));
  const float facing = Dot(offset, Normalized(DzMath::Horizontal(handling->CachedVelocity())));
  if (facing > minFacing)
    damageProcessor->processDamageAgainstRivalCar(Clamp01((facing - minFacing) * damagePerFacing) * strength, other);
}

// Returns the share of the lost speed that a car gets back at once after hitting a target.
static float SpeedReturnedTo(eCarType type) {
  switch (type) {
    case eCarType::Classic: return .33f;
    case eCarType::Muscle: return .66f;
    case eCarType::Super: return .5f;
    default: return 0;
  }
}

// Undoes a part of what the collision has done to both cars.
void CarCollisionResolver::RetainMotion(const DriftCar& other, float strength) {
  constexpr float spinRetained = .8f;
  constexpr float steerLoss = .25f;
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), spinRetained);
  handling->ResetCachedAngularVelocity();
  handling->ReduceSteerControl(strength * steerLoss);
  other.Handling()->LerpAngularVelocity(other.Handling()->CachedAngularVelocity(), spinRetained);
  if (other.isTakedownTarget) handling->LerpVelocity(handling->CachedVelocity(), SpeedReturnedTo(handling->CarType()));
}

// Turns both cars without tipping them over. The rival takes on most of the player's rotation, and then regains a third of its yaw.
void CarCollisionResolver::ApplyImpactSpin(const DriftCar& other) {
  constexpr float spinGivenToRival = .92f;
  const auto keepUpright = [](DriftHandling& turned, float yaw) {
    constexpr float tiltDamping = .33f;
    turned.LerpAngularVelocity({0, yaw, 0}, tiltDamping);
    turned.ResetCachedAngularVelocity();
  };
  if (handling->IsTouchingGround() && !car->IsDead()) keepUpright(*handling, carRB->AngularVelocity().y);
  DriftHandling& otherHandling = *other.Handling();
  if (!otherHandling.IsTouchingGround() || other.IsDead()) return;
  const float yaw = otherHandling.carRB->AngularVelocity().y;
  otherHandling.LerpAngularVelocity(handling->CachedAngularVelocity(), spinGivenToRival);
  keepUpright(otherHandling, yaw);
}

// ---- breakable objects

void CarCollisionResolver::HitSmashable(const Contact& contact) {
  RestoreVelocity();
  handling->ResetCachedVelocity();
  handling->ResetCachedAngularVelocity();
  Ref<SmashableObject> smashable = contact.object->Get<SmashableObject>();
  Ref<RigidBody> body = contact.object->Get<RigidBody>();
  if (!smashable || !body) return;
  if (Ref<engine::Animator> animation = contact.object->Get<engine::Animator>()) animation->SetEnabled(false);

  constexpr float baseSparks = 20, sparksPerSpeed = 50;
  car->SparksHitCollision(engine::Magnitude(contact.relativeVelocity) * sparksPerSpeed + baseSparks, contact.points[0].position);
  if (Ref<CarCollisionForceModifier> modifier = contact.object->Get<CarCollisionForceModifier>())
    modifier->HandleCollisionEnter(contact, car, carRB);

  constexpr float shake = .42f, fullShakeSpeed = 75;  // m/s
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera();
      camera && camera->cameraSubject == car && !smashable->didShakeCamera)
    camera->HitSmashable(Clamp01(handling->VelocityMagnitude() / fullShakeSpeed) * shake);

  constexpr float speedTransfer = .5f;  // share of the car's speed with which the object flies off
  const float x = RandomBetween(-1, 1), y = RandomBetween(-1, 1), z = RandomBetween(-1, 1);
  body->SetAngularVelocity(Vector3(x, y, z) * smashCollisionAngularRate);
  const Vector3 v = body->Velocity() * smashCollisionImpulseScale;
  body->SetVelocity(carRB->Velocity() * speedTransfer + Vector3(v.x, smashCollisionVerticalSpeed * RandomBetween(0, 1), v.z));
}

// ---- wrecks

void CarCollisionResolver::RigidFlip(Vector3 sourcePoint) {
  // How strongly the car somersaults and rolls. The body's limit of 7 rad/s is far exceeded, so only the ratio of the two counts.
  constexpr float tumble = 100, roll = 250;
  constexpr float fling = 5;            // m/s away from the cause, also divided by the mass
  constexpr float upwardsRatio = 2.5f;  // upward speed, relative to `fling`
  SetRigidBodyMasses(FxDoor::looseMass);
  const float mass = carRB->Mass(), signX = DzMath::rflip(), signY = DzMath::rflip(), signZ = DzMath::rflip();
  carRB->AddTorque(Vector3(signX * tumble, signY * tumble, signZ * roll) / mass, ForceMode::VelocityChange);
  const Vector3 direction = Normalized(PositionOf(*car) - sourcePoint) + engine::Vector3Up * upwardsRatio;
  carRB->AddForce(direction * fling / mass, ForceMode::VelocityChange);
}

// Throws the wreck away from the player's car, upwards and to the side, and lets it spin.
void CarCollisionResolver::TakedownFlip() {
  if (!AllowFlipOnTakedown) return;
  constexpr float awaySpeed = 10, sidewaysSpeed = 20, upwardSpeed = 5;  // m/s
  constexpr float rollAngle = 6;                                        // degrees
  SetRigidBodyMasses(FxDoor::looseMass);
  engine::Transform& transform = *car->object->Transform();
  const Vector3 away = Normalized(DzMath::Horizontal(transform.Position() - PositionOf(*GameEngine::PlayerCar())));
  const float side = engine::Sign(Dot(engine::Cross(away, engine::Vector3Up), transform.Forward()));
  const Vector3 sideways = Normalized(engine::Cross(engine::Vector3Up, away)) * side;
  handling->SetVelocity(
      DzMath::Horizontal(handling->CachedVelocity()) + away * awaySpeed + sideways * sidewaysSpeed + Vector3(0, upwardSpeed, 0));
  transform.SetRotation(transform.Rotation() * engine::AngleAxis(side * -rollAngle, engine::Vector3Forward));

  // The car somersaults and rolls, and hardly turns. The speed exceeds a body's limit, so that the car spins as fast as it can.
  constexpr float maxSpin = 1000;  // rad/s
  constexpr float tumble = 20;     // somersaults and rolls are this many times as fast as turns
  const Vector3 axis = transform.Right() * tumble + transform.Up() * side - transform.Forward() * (side * tumble);
  carRB->SetAngularVelocity(axis * maxSpin);
  handling->ResetCachedAngularVelocity();
  handling->ResetCachedVelocity();
}

}  // namespace KovraEngine
