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

static Vector3 Flat(Vector3 v) { return {v.x, 0, v.z}; }
static float Draw(float from, float to) { return RandomNorv::Range(from, to, false); }

// ---- traffic

void CarCollisionResolver::HitCivilian(const Contact& contact) {
  const auto& tuning = trafficHitTuning;
  Ref<CivilianCar> civilian = contact.object->Get<CivilianCar>();
  if (!civilian) return;
  Ref<GameEngine> race = GameEngine::Instance();
  const float speed = engine::Magnitude(contact.relativeVelocity) / tuning.frames, force = Clamp01(speed);
  float lastHitTime = 0;
  const bool hitBefore = car->HasHitCivilianBefore(civilian, lastHitTime), wasCrashed = civilian->IsCrashed();
  if (hitBefore) {
    if (race->TimeElapsed() - lastHitTime > tuning.minSoundInterval && car->Audio())
      car->Audio()->CivilianCollision(civilian->object, force * tuning.repeatedSoundVolume);
  } else {
    ThrowCivilian(*civilian);
    car->registerCivilianHit(civilian);
    if (car->Audio()) car->Audio()->CivilianCollision(civilian->object, force);
    if (car->IsPlayer) {
      damageProcessor->processCivilianDamage(speed, *civilian);
      const float push = speed * tuning.push * tuning.push2 * handling->CurrentSpeedRatio();
      carRB->AddForce(Normalized(PlaceOf(*car) - PlaceOf(*civilian)) * push);
      handling->ReduceGearSpeed((IsMuscle() ? tuning.gearLossOfMuscle : 1) * speed / maxImpact * tuning.gearLoss);
      handling->ReduceSteerControl(speed / maxImpact * tuning.steerLoss);
    }
    if (Ref<CarCamera> camera = race->Camera(); camera && camera->cameraSubject == car)
      camera->WallKnock(Clamp(force * tuning.shake, tuning.minShake, tuning.maxShake), 0, false, true, 1);
  }
  if (IsMuscle()) {
    handling->LerpVelocity(handling->CachedVelocity(), tuning.keptByMuscle);
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), tuning.spinKeptByMuscle);
  }
  if (hitBefore || wasCrashed) return RestoreVelocity();
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), tuning.spinKept);
  handling->ResetCachedAngularVelocity();
}

void CarCollisionResolver::ThrowCivilian(CivilianCar& civilian) const {
  civilian.SendFlyingB(carCollisionFlipScale);
  const Ref<RigidBody> body = civilian.RB();
  if (!body) return;
  const Vector3 v = body->Velocity();
  body->SetVelocity({carCollisionImpulseScale * v.x, carCollisionVerticalSpeed * Draw(0, 1), carCollisionImpulseScale * v.z});
  const float side = engine::Sign(body->object->Transform()->InverseTransformDirection(carRB->Velocity()).x);
  const float pitch = carCollisionPitchRoll * Draw(0, 1), yaw = -side * carCollisionAngularRate * Draw(1, 1.5f);
  body->SetAngularVelocity({pitch, yaw, carCollisionPitchRoll * Draw(0, 1)});
}

// ---- rivals

void CarCollisionResolver::HitRival(const Contact& contact) {
  const auto& tuning = rivalHitTuning;
  Ref<GameEngine> race = GameEngine::Instance();
  const Vector3 place = PlaceOf(*car), point = contact.points[0].position;
  const float ahead = Dot(car->object->Transform()->Forward(), Normalized(point - place));
  const float bounce = handling->VelocityMagnitude() * tuning.bounce * Clamp(ahead, tuning.minBounce, 1);
  handling->AddVelocity(Normalized(Flat(place - point)) * bounce);
  if (race->EngineState() != ENGINESTATE::running) return;
  Ref<DriftCar> other =
      DzTools::findComponentInParentHeirarchy<DriftCar>(contact.object, race->CarManager() ? race->CarManager()->object : nullptr);
  if (!other || other == car) return;
  const bool isWreck = other->IsDead() || other->DidGetTakenDown;
  if (!car->IsPlayer) {
    if (isWreck) RestoreVelocity();
    return;
  }
  DriftHandling& others = *other->Handling();
  const float speed = engine::Magnitude(contact.relativeVelocity), force = Clamp(speed, minImpact, maxImpact) / maxImpact;
  if (race->Camera()) race->Camera()->HitRival(Clamp01(speed / tuning.shakeSpeed));
  other->HitByPlayer();
  const float knock = tuning.knock * Clamp01(handling->VelocityMagnitude() / tuning.knockSpeed) * force;
  others.AddVelocity(Normalized(PlaceOf(*other) - place) * (knock * (IsMuscle() ? tuning.knockByMuscle : 1)));
  others.ResetCachedVelocity();
  if (other->isTakedownTarget) {
    const Vector3 v = others.velocity();
    others.SetVelocity({v.x, handling->CachedVelocity().y, v.z});
    others.KnockFriction(force * tuning.gripLossOfTarget + tuning.minGripLossOfTarget);
  } else others.KnockFriction(force);

  if (isWreck) RestoreVelocity();
  else ShoveRival(contact, other, force);
  TurnByHit(*other);
  car->SparksCollision(force * tuning.sparks, point);
  for (Ref<DriftCar> each : {car, other})
    if (each->Audio()) each->Audio()->CarKnock(force, point, others.isBigVehicle);
}

// Turns both cars without tipping them over.
void CarCollisionResolver::TurnByHit(const DriftCar& other) {
  const auto& tuning = rivalHitTuning;
  if (handling->IsTouchingGround() && !car->IsDead()) {
    // 0 if the car leans by 20 degrees or more, 0.25 if it stands upright.
    const float firm = Clamp(Clamp01(car->object->Transform()->Up().y - .75f) * 4 - .75f, 0, .25f);
    const float yaw = carRB->AngularVelocity().y;
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), -tuning.turnWhenUpright * firm);
    handling->LerpAngularVelocity({0, yaw, 0}, tuning.upright);
    handling->ResetCachedAngularVelocity();
  }
  DriftHandling& others = *other.Handling();
  if (others.IsTouchingGround() && !other.IsDead()) {
    const float yaw = others.carRB->AngularVelocity().y;
    others.LerpAngularVelocity(handling->CachedAngularVelocity(), tuning.spinKeptByRival);
    others.LerpAngularVelocity({0, yaw, 0}, tuning.upright);
    others.ResetCachedAngularVelocity();
  }
}

void CarCollisionResolver::ShoveRival(const Contact& contact, Ref<DriftCar> other, float force) {
  const auto& tuning = rivalHitTuning;
  DriftHandling& others = *other->Handling();
  const engine::Transform &own = *car->object->Transform(), &theirs = *other->object->Transform();
  const Vector3 between = theirs.Position() - own.Position(), aim = between + theirs.Forward() * tuning.pushAhead;
  const Vector3 push = Normalized(aim) * (other->isTakedownTarget ? tuning.pushOfTarget : tuning.push);
  const Vector3 recoil = -Flat(push) * carRB->Mass();  // horizontal, so that a car on another's roof isn't thrown upwards
  others.carRB->AddForce(push * others.carRB->Mass());
  if (others.isBigVehicle) {
    carRB->AddForce(recoil * tuning.recoilOfBig);
    if (Ref<CarCamera> camera = GameEngine::Instance()->Camera())
      camera->HitRival(Clamp01(engine::Magnitude(contact.relativeVelocity) / tuning.shakeSpeed) * tuning.shakeOfBig);
  }
  if (Dot(between, own.Forward()) > 0) {  // the rival steers out of the way, to the side on which it drives
    const float askew = Clamp01(std::abs(1 - Dot(Normalized(between), theirs.Forward())) * tuning.askew);
    const float aside = force * tuning.aside + tuning.minAside, knock = Dot(between, own.Right()) > 0 ? aside : -aside;
    other->CInput()->KnockSteering((other->isTakedownTarget ? tuning.asideOfTarget : tuning.asideOfRival) * askew * knock);
  }
  const bool fresh = other->isTakedownTarget && _tdBumpSpeedLossBuffer <= 0 && !other->DidCrash;
  carRB->AddForce(recoil * (fresh ? tuning.firstRecoil : tuning.recoil));
  if (fresh) _tdBumpSpeedLossBuffer = tuning.firstPause;

  const float facing = Dot(Normalized(Flat(aim)), Normalized(Flat(handling->CachedVelocity())));
  if (facing > tuning.minFacing)
    damageProcessor->processDamageAgainstRivalCar(Clamp01((facing - tuning.minFacing) * tuning.damagePerFacing) * force, other);
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), tuning.spinKept);
  handling->ResetCachedAngularVelocity();
  handling->ReduceSteerControl(force * tuning.steerLoss);
  others.LerpAngularVelocity(others.CachedAngularVelocity(), tuning.spinKept);
  if (!other->isTakedownTarget) return;
  const float kept = handling->CarType() == eCarType::Classic ? tuning.keptByClassic
      : IsMuscle()                                            ? tuning.keptByMuscle
      : handling->CarType() == eCarType::Super                ? tuning.keptBySuper
                                                              : 0;
  handling->LerpVelocity(handling->CachedVelocity(), kept);
}

// ---- breakable objects

void CarCollisionResolver::HitSmashable(const Contact& contact) {
  const auto& tuning = smashTuning;
  RestoreVelocity();
  handling->ResetCachedVelocity();
  handling->ResetCachedAngularVelocity();
  Ref<SmashableObject> thing = contact.object->Get<SmashableObject>();
  Ref<RigidBody> body = contact.object->Get<RigidBody>();
  if (!thing || !body) return;
  if (Ref<engine::Animator> animation = contact.object->Get<engine::Animator>()) animation->SetEnabled(false);
  car->SparksHitCollision(
      engine::Magnitude(contact.relativeVelocity) * tuning.sparks + tuning.minSparks, contact.points[0].position);
  if (Ref<CarCollisionForceModifier> modifier = contact.object->Get<CarCollisionForceModifier>())
    modifier->HandleCollisionEnter(contact, car, carRB);
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera(); camera && camera->cameraSubject == car && !thing->didShakeCamera)
    camera->HitSmashable(Clamp01(handling->VelocityMagnitude() / tuning.shakeSpeed) * tuning.shake);
  const float x = Draw(-1, 1), y = Draw(-1, 1), z = Draw(-1, 1);
  body->SetAngularVelocity(Vector3(x, y, z) * smashCollisionAngularRate);
  const Vector3 v = body->Velocity() * smashCollisionImpulseScale;
  body->SetVelocity(carRB->Velocity() * tuning.taken + Vector3(v.x, smashCollisionVerticalSpeed * Draw(0, 1), v.z));
}

// ---- wrecks

void CarCollisionResolver::RigidFlip(Vector3 sourcePoint) {
  const auto& tuning = wreckTuning;
  SetRigidBodyMasses(tuning.doorMass);
  const float mass = carRB->Mass(), x = DzMath::rflip(), y = DzMath::rflip(), z = DzMath::rflip();
  carRB->AddTorque(Vector3(x * tuning.tumble, y * tuning.tumble, z * tuning.roll) / mass, ForceMode::VelocityChange);
  const Vector3 way = Normalized(PlaceOf(*car) - sourcePoint) + engine::Vector3Up * tuning.flungUp;
  carRB->AddForce(way * tuning.flung / mass, ForceMode::VelocityChange);
}

void CarCollisionResolver::TakedownFlip() {
  if (!AllowFlipOnTakedown) return;
  const auto& tuning = wreckTuning;
  SetRigidBodyMasses(tuning.doorMass);
  engine::Transform& place = *car->object->Transform();
  const Vector3 away = Normalized(Flat(place.Position() - PlaceOf(*GameEngine::PlayerCar())));
  const float side = engine::Sign(Dot(engine::Cross(away, engine::Vector3Up), place.Forward()));
  handling->SetVelocity(Flat(handling->CachedVelocity()) + away * tuning.away +
      Normalized(engine::Cross(engine::Vector3Up, away)) * (side * tuning.aside) + Vector3(0, tuning.up, 0));
  place.SetRotation(place.Rotation() * engine::AngleAxis(side * -tuning.tilt, place.Forward()));
  constexpr float spin = 376.99112f;  // rad/s; exceeds the limit of all bodies, so the car turns as fast as possible
  carRB->SetAngularVelocity(
      place.Right() * (spin * 30) + place.Up() * (spin * side * 1.5f) + place.Forward() * (side * -spin * 30));
  handling->ResetCachedAngularVelocity();
  handling->ResetCachedVelocity();
}

}  // namespace KovraEngine
