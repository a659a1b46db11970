// Collisions between race cars. "Targets" are rivals that the player has to take down.
#include "core/DzMath.h"
#include "core/DzTools.h"
#include "game/audio/CarAudio.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/CarDamageProcessor.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Contact, engine::Dot, engine::Normalized, engine::Ref, engine::Vector3;

namespace KovraEngine {

// All race cars bounce off each other, also before and after the race. While it runs, the player's car also rams its rivals, and
// rivals drive through wrecks.
void CarCollisionResolver::HitRival(const Contact& contact) {
  const Ref<GameEngine> race = GameEngine::Instance();
  BounceOff(contact.points[0].position);
  if (race->EngineState() != ENGINESTATE::running) return;
  const Ref<engine::SceneObject> searchEnd = race->CarManager() ? race->CarManager()->object : nullptr;
  const Ref<DriftCar> other = DzTools::findComponentInParentHeirarchy<DriftCar>(contact.object, searchEnd);
  if (!other || other == car) return;
  if (car->IsPlayer) RamRival(other, contact);
  else if (other->IsDead()) RestoreVelocity();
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

// ---- the player's car rams a rival

// Returns the strength of the camera's shaking, from 0 to 1. impactSpeed: m/s.
static float ShakeOfRivalHit(float impactSpeed) {
  constexpr float fullShakeSpeed = 25;
  return Clamp01(impactSpeed / fullShakeSpeed);
}

void CarCollisionResolver::RamRival(Ref<DriftCar> rival, const Contact& contact) {
  const Vector3 point = contact.points[0].position;
  const float impactSpeed = engine::Magnitude(contact.relativeVelocity);
  const float strength = Clamp(impactSpeed, minImpact, maxImpact) / maxImpact;
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera()) camera->HitRival(ShakeOfRivalHit(impactSpeed));
  rival->HitByPlayer();
  const bool isWreck = rival->IsDead();
  KnockBackRival(*rival, strength);
  if (isWreck) RestoreVelocity();
  else {
    PushRival(*rival, impactSpeed);
    SteerRivalAside(*rival, strength);
    DamageRival(rival, strength);
    RetainMotion(*rival, strength);
  }
  ApplyImpactSpin(*rival);

  constexpr float sparks = 1.5f;
  car->SparksCollision(strength * sparks, point);
  for (Ref<DriftCar> each : {car, rival})
    if (each->Audio()) each->Audio()->CarKnock(strength, point, /*isBigVehicle=*/rival->Handling()->isBigVehicle);
}

void CarCollisionResolver::KnockBackRival(const DriftCar& rival, float strength) {
  constexpr float knockback = 10;           // m/s
  constexpr float fullKnockbackSpeed = 60;  // m/s of the player's car from which the knockback is complete
  constexpr float knockbackFactorOfMuscle = 1.25f;
  DriftHandling& rivalHandling = *rival.Handling();
  const float speed = knockback * Clamp01(handling->VelocityMagnitude() / fullKnockbackSpeed) * strength;
  const float classFactor = IsMuscle() ? knockbackFactorOfMuscle : 1;
  rivalHandling.AddVelocity(Normalized(PositionOf(rival) - PositionOf(*car)) * (speed * classFactor));
  rivalHandling.ResetCachedVelocity();
  if (!rival.isTakedownTarget) return rivalHandling.KnockFriction(strength);

  // The target stays at the player's height, so that the next hit doesn't miss it.
  constexpr float gripLoss = 2, baseGripLoss = .25f;
  const Vector3 velocity = rivalHandling.velocity();
  rivalHandling.SetVelocity({velocity.x, handling->CachedVelocity().y, velocity.z});
  rivalHandling.KnockFriction(strength * gripLoss + baseGripLoss);
}

// Returns the vector from the car to a point in front of the rival's centre, towards which a hit pushes the rival.
static Vector3 OffsetToPushedPoint(const DriftCar& car, const DriftCar& rival) {
  constexpr float distanceAhead = 1.75f;  // m
  const Vector3 offset = PositionOf(rival) - PositionOf(car);
  return offset + rival.object->Transform()->Forward() * distanceAhead;
}

// Pushes the rival away, and the player's car back.
void CarCollisionResolver::PushRival(const DriftCar& rival, float impactSpeed) {
  constexpr float acceleration = 75, accelerationOfTarget = 300;  // m/s²
  const DriftHandling& rivalHandling = *rival.Handling();
  const Vector3 direction = Normalized(OffsetToPushedPoint(*car, rival));
  const Vector3 push = direction * (rival.isTakedownTarget ? accelerationOfTarget : acceleration);
  rivalHandling.carRB->AddForce(push * rivalHandling.carRB->Mass());

  // The recoil is horizontal, so that a car on another's roof isn't thrown upwards.
  const Vector3 recoil = -DzMath::Horizontal(push) * carRB->Mass();
  if (rivalHandling.isBigVehicle) {
    constexpr float additionalRecoil = 3, additionalShake = 1.5f;
    carRB->AddForce(recoil * additionalRecoil);
    if (Ref<CarCamera> camera = GameEngine::Instance()->Camera()) camera->HitRival(ShakeOfRivalHit(impactSpeed) * additionalShake);
  }

  // The first hit on a target slows the player down most. Further hits within half a second count as the same attack.
  constexpr float recoilFactor = 1.5f, firstRecoilFactor = 3;
  constexpr float attackTime = .5f;  // s
  const bool isFirstHit = rival.isTakedownTarget && _tdBumpSpeedLossBuffer <= 0 && !rival.DidCrash;
  carRB->AddForce(recoil * (isFirstHit ? firstRecoilFactor : recoilFactor));
  if (isFirstHit) _tdBumpSpeedLossBuffer = attackTime;
}

// Makes a rival in front of the car steer out of the way, to the side on which it drives.
void CarCollisionResolver::SteerRivalAside(const DriftCar& rival, float strength) {
  const engine::Transform& ownTransform = *car->object->Transform();
  const Vector3 offset = PositionOf(rival) - ownTransform.Position();
  if (Dot(offset, ownTransform.Forward()) <= 0) return;

  // A rival that drives straight away from the player isn't affected; one at an angle of 60 degrees or more is affected fully.
  constexpr float misalignmentGain = 2;
  const float alignment = Dot(Normalized(offset), rival.object->Transform()->Forward());
  const float misalignment = Clamp01(std::abs(1 - alignment) * misalignmentGain);

  constexpr float knock = .8f, baseKnock = .25f;
  constexpr float factorOfRival = .5f, factorOfTarget = 1.25f;
  const float size = strength * knock + baseKnock;
  const float sidewaysKnock = Dot(offset, ownTransform.Right()) > 0 ? size : -size;
  rival.CInput()->KnockSteering((rival.isTakedownTarget ? factorOfTarget : factorOfRival) * misalignment * sidewaysKnock);
}

// Damages the rival, unless it has run into the player from behind.
void CarCollisionResolver::DamageRival(Ref<DriftCar> rival, float strength) {
  constexpr float minFacing = -.25f;        // cosine of 104 degrees: a rival that is further behind the player takes no damage
  constexpr float damagePerFacing = 1.25f;  // damage for each unit above minFacing
  const Vector3 offset = Normalized(DzMath::Horizontal(OffsetToPushedPoint(*car, *rival)));
  const float facing = Dot(offset, Normalized(DzMath::Horizontal(handling->CachedVelocity())));
  if (facing > minFacing)
    damageProcessor->processDamageAgainstRivalCar(Clamp01((facing - minFacing) * damagePerFacing) * strength, rival);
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
void CarCollisionResolver::RetainMotion(const DriftCar& rival, float strength) {
  constexpr float spinRetained = .8f;
  constexpr float steerLoss = .25f;
  RetainSpin(spinRetained);
  handling->ReduceSteerControl(strength * steerLoss);
  rival.Handling()->LerpAngularVelocity(rival.Handling()->CachedAngularVelocity(), spinRetained);
  if (rival.isTakedownTarget) handling->LerpVelocity(handling->CachedVelocity(), SpeedReturnedTo(handling->CarType()));
}

// Reduces pitching and rolling by a third, and moves the yaw rate in rad/s towards this one by the same share.
static void KeepUpright(DriftHandling& handling, float yawRate) {
  constexpr float tiltDamping = .33f;
  handling.LerpAngularVelocity({0, yawRate, 0}, tiltDamping);
  handling.ResetCachedAngularVelocity();
}

// Turns both cars without tipping them over. The rival takes on most of the player's rotation, and then regains a third of its yaw.
void CarCollisionResolver::ApplyImpactSpin(const DriftCar& rival) {
  constexpr float spinGivenToRival = .92f;
  if (handling->IsTouchingGround() && !car->IsDead()) KeepUpright(*handling, carRB->AngularVelocity().y);

  DriftHandling& rivalHandling = *rival.Handling();
  if (!rivalHandling.IsTouchingGround() || rival.IsDead()) return;
  const float yawRate = rivalHandling.carRB->AngularVelocity().y;
  rivalHandling.LerpAngularVelocity(handling->CachedAngularVelocity(), spinGivenToRival);
  KeepUpright(rivalHandling, yawRate);
}

}  // namespace KovraEngine
