// Collisions with traffic and breakable objects, which hardly slow a race car down.
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "engine/animation/Animator.h"
#include "game/audio/CarAudio.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/CarDamageProcessor.h"
#include "game/race/track/SmashableObject.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/CarCollisionForceModifier.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Contact, engine::Normalized, engine::Ref, engine::RigidBody, engine::Vector3;

namespace KovraEngine {

// ---- traffic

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
  if (wasHitBefore || wasCrashed) return RestoreVelocity();  // the collision doesn't change the car's velocity

  constexpr float speedRetainedByMuscle = .7f, spinRetainedByMuscle = .9f;  // shares of the velocities before the collision
  constexpr float spinRetained = .8f;
  if (IsMuscle()) {
    handling->LerpVelocity(handling->CachedVelocity(), speedRetainedByMuscle);
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), spinRetainedByMuscle);
  }
  RetainSpin(spinRetained);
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
    SlowPlayerDown(civilian, approach);
  }

  constexpr float shake = 12, minShake = 10;
  if (Ref<CarCamera> camera = CameraOnCar()) camera->WallKnock(std::max(Clamp01(approach) * shake, minShake));
}

void CarCollisionResolver::ThrowCivilian(CivilianCar& civilian) const {
  civilian.SendFlyingB(carCollisionFlipScale);  // only marks the traffic car as crashed; the lines below set its motion
  const Ref<RigidBody> body = civilian.RB();
  if (!body) return;
  const Vector3 velocity = body->Velocity();
  const float upwardSpeed = carCollisionVerticalSpeed * RandomNorv::Range(0.f, 1.f);
  body->SetVelocity({carCollisionImpulseScale * velocity.x, upwardSpeed, carCollisionImpulseScale * velocity.z});

  // Turns the traffic car to the left if the race car passes from its left to its right, and vice versa.
  const float side = engine::Sign(body->object->Transform()->InverseTransformDirection(carRB->Velocity()).x);
  const float pitch = carCollisionPitchRoll * RandomNorv::Range(0.f, 1.f);
  const float yaw = -side * carCollisionAngularRate * RandomNorv::Range(1.f, 1.5f);
  const float roll = carCollisionPitchRoll * RandomNorv::Range(0.f, 1.f);
  body->SetAngularVelocity({pitch, yaw, roll});
}

void CarCollisionResolver::SlowPlayerDown(const CivilianCar& civilian, float approach) {
  constexpr float push = 1.65f, pushFactor = 1.5f;  // kN; multiplied separately, since races depend on the rounding
  const float force = approach * push * pushFactor * handling->CurrentSpeedRatio();
  carRB->AddForce(Normalized(PositionOf(*car) - PositionOf(civilian)) * force);

  // The losses are for an approach of 50. Usual approaches are about 1, so a single hit costs the player little.
  constexpr float lossApproach = 50;
  constexpr float gearLoss = .5f;   // of the gear speed, which scales the car's thrust
  constexpr float steerLoss = .1f;  // of the control over the steering
  const float muscleFactor = IsMuscle() ? .5f : 1;
  handling->ReduceGearSpeed(muscleFactor * approach / lossApproach * gearLoss);
  handling->ReduceSteerControl(approach / lossApproach * steerLoss);
}

// ---- breakable objects

void CarCollisionResolver::HitSmashable(const Contact& contact) {
  RestoreVelocity();
  handling->ResetCachedVelocity();
  handling->ResetCachedAngularVelocity();
  const Ref<SmashableObject> smashable = contact.object->Get<SmashableObject>();
  const Ref<RigidBody> body = contact.object->Get<RigidBody>();
  if (!smashable || !body) return;
  if (Ref<engine::Animator> animation = contact.object->Get<engine::Animator>()) animation->SetEnabled(false);

  constexpr float baseSparks = 20, sparksPerSpeed = 50;
  car->SparksHitCollision(engine::Magnitude(contact.relativeVelocity) * sparksPerSpeed + baseSparks, contact.points[0].position);
  if (Ref<CarCollisionForceModifier> modifier = contact.object->Get<CarCollisionForceModifier>())
    modifier->HandleCollisionEnter(contact, car, carRB);

  constexpr float shake = .42f;
  constexpr float fullShakeSpeed = 75;  // m/s
  if (Ref<CarCamera> camera = CameraOnCar(); camera && !smashable->didShakeCamera)
    camera->HitSmashable(Clamp01(handling->VelocityMagnitude() / fullShakeSpeed) * shake);
  ThrowSmashable(*body);
}

void CarCollisionResolver::ThrowSmashable(RigidBody& body) const {
  constexpr float speedTransfer = .5f;  // share of the car's velocity that the object gets in addition to its own
  const float x = RandomNorv::Range(-1.f, 1.f), y = RandomNorv::Range(-1.f, 1.f), z = RandomNorv::Range(-1.f, 1.f);
  body.SetAngularVelocity(Vector3(x, y, z) * smashCollisionAngularRate);
  const Vector3 ownVelocity = body.Velocity() * smashCollisionImpulseScale;
  const float upwardSpeed = smashCollisionVerticalSpeed * RandomNorv::Range(0.f, 1.f);
  body.SetVelocity(carRB->Velocity() * speedTransfer + Vector3(ownVelocity.x, upwardSpeed, ownVelocity.z));
}

// ---- obstacles that the car pushes along

// Called in each physics step in which the car touches something. Pushes traffic, wrecks and breakable objects aside.
void CarCollisionResolver::PushObstacle(const Contact& contact) {
  switch (contact.object->layer) {
    case Layers::EngineCivilian:
      if (Ref<CivilianCar> civilian = contact.object->Get<CivilianCar>()) PushCar(*civilian, civilian->RB());
      break;
    case Layers::EngineRivalCar:
      if (Ref<DriftCar> rival = contact.object->Get<DriftCar>(engine::Scope::Ancestors); rival && rival->IsDead())
        PushCar(*rival, rival->Handling()->carRB);
      break;
    case Layers::EngineSmashable: PushSmashable(contact); break;
  }
}

void CarCollisionResolver::PushCar(const engine::Component& other, Ref<RigidBody> body) {
  constexpr float acceleration = 30;  // m/s²
  const Vector3 direction = Normalized(PositionOf(other) - PositionOf(*car));
  if (body) body->AddForce(direction * acceleration, engine::ForceMode::Acceleration);
  RestoreVelocity();
}

void CarCollisionResolver::PushSmashable(const Contact& contact) {
  constexpr float force = .5f;  // kN
  constexpr float spinRetained = .85f;
  RetainSpin(spinRetained);
  if (Ref<RigidBody> body = contact.object->Get<RigidBody>(engine::Scope::Ancestors))
    body->AddForce(Normalized(contact.points[0].position - PositionOf(*car)) * force);
  if (Ref<CarCollisionForceModifier> modifier = contact.object->Get<CarCollisionForceModifier>())
    modifier->HandleCollisionStay(contact, car, carRB);
}

}  // namespace KovraEngine
