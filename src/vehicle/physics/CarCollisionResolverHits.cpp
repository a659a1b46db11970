#include "audio/CarAudio.h"
#include "core/DzMath.h"
#include "core/DzTools.h"
#include "core/RandomNorv.h"
#include "race/cameras/CarCamera.h"
#include "race/session/CarManager.h"
#include "race/session/GameEngine.h"
#include "race/takedowns/CarDamageProcessor.h"
#include "race/track/SmashableObject.h"
#include "race/traffic/CivilianCar.h"
#include "vehicle/physics/CarCollisionResolver.h"
#include "vehicle/physics/CarInput.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Contact, engine::Dot, engine::ForceMode, engine::Normalized, engine::Ref,
    engine::RigidBody, engine::Vector3;

namespace KovraEngine {

static Vector3 Flat(Vector3 v) { return {v.x, 0, v.z}; }
static float Draw(float from, float to) { return RandomNorv::Range(from, to, false); }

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
