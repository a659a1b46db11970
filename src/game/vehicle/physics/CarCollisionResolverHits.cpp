#include "core/DzMath.h"
#include "core/DzTools.h"
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "engine/animation/Animator.h"
#include "game/audio/AudioManager.h"
#include "game/audio/CarAudio.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/CarDamageProcessor.h"
#include "game/race/takedowns/TakedownSkill.h"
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

// How far aside of each other's middle the two meet.
static float Offset(const Contact& contact, const DriftCar& car, const CivilianCar& civilian) {
  const Vector3 way = Normalized(Flat(contact.relativeVelocity)), between = Flat(PlaceOf(civilian) - PlaceOf(car));
  return engine::Magnitude(between - way * Dot(between, way));
}

void CarCollisionResolver::HitCivilian(const Contact& contact) {
  const auto& tuning = trafficHitTuning;
  Ref<CivilianCar> civilian = contact.object->Get<CivilianCar>();
  if (!civilian) return;
  Ref<GameEngine> race = GameEngine::Instance();
  float lastHitTime = 0;
  const bool hitBefore = car->HasHitCivilianBefore(civilian, lastHitTime), wasCrashed = civilian->IsCrashed();
  if (hitBefore) {
    if (race->TimeElapsed() - lastHitTime > tuning.soundPause && car->Audio())
      car->Audio()->CivilianCollision(civilian->object, tuning.soundAgain);
    return RestoreVelocity();
  }
  constexpr float lorry = 3;  // t, from which on only another one stops it
  const bool isBrush = Offset(contact, *car, *civilian) > tuning.corner;
  const bool stops = civilian->m_IsHeavy || (civilian->IsOncoming() && carRB->Mass() < lorry);
  const TrafficHit& hit = isBrush ? tuning.brush : stops ? tuning.crash : tuning.shunt;
  const TrafficHit& cost = !handling->IsBoosting() ? hit : stops && !isBrush ? tuning.shunt : tuning.brush;
  // head-on, weight helps nobody
  const bool crashes = &cost == &tuning.crash;
  const float left = 1 - cost.taken / (crashes ? 1 : handling->Character().heavy);
  ThrowCivilian(*civilian, hit);
  car->SparksHitCollision(hit.sparks, contact.points[0].position);
  car->registerCivilianHit(civilian);
  if (car->Audio()) car->Audio()->CivilianCollision(civilian->object, hit.loud);
  if (&hit == &tuning.crash) {
    handling->LoseBoost(boostLostHeadOn);
    if (car->IsPlayer) KovraAudio::AudioManager::Play("collision/headOn");
    car->SparksCrash();
  }
  if (Ref<CarCamera> camera = race->Camera(); camera && camera->cameraSubject == car)
    camera->WallKnock(hit.shake, 0, false, true, 1);
  if (car->IsPlayer) {
    const float speed = engine::Magnitude(contact.relativeVelocity) / tuning.frames;
    damageProcessor->processCivilianDamage(speed, *civilian);
    const float push = speed * tuning.push * tuning.pushToo * handling->CurrentSpeedRatio();
    carRB->AddForce(Normalized(PlaceOf(*car) - PlaceOf(*civilian)) * push);
    handling->ReduceGearSpeed((IsMuscle() ? tuning.gearLossOfMuscle : 1) * speed / hardestHit * tuning.gearLoss);
    handling->ReduceSteerControl(speed / hardestHit * tuning.steerLoss);
    handling->HelpBackTo(engine::Magnitude(handling->CachedVelocity()));
    if (hit.sinks > 0) handling->Squat(hit.sinks);
  }
  if (wasCrashed) return RestoreVelocity();
  if (car->IsPlayer) {
    const Vector3 right = car->object->Transform()->Right();
    const float away = Dot(PlaceOf(*civilian) - PlaceOf(*car), right) > 0 ? -1 : 1;
    handling->SetVelocity(handling->CachedVelocity() * Vector3(left, 1, left) + right * (crashes ? away * tuning.thrown : 0));
    if (crashes) handling->SpinRound(away);
  } else if (IsMuscle()) handling->LerpVelocity(handling->CachedVelocity(), tuning.keptByMuscularRival);
  const float spinKept = isBrush ? 1 : IsMuscle() ? tuning.spinKeptByMuscle : tuning.spinKept;
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), spinKept);
  handling->ResetCachedAngularVelocity();
}

// Out of the player's way.
void CarCollisionResolver::ThrowCivilian(CivilianCar& civilian, const TrafficHit& hit) const {
  constexpr float least = .7f;  // of how high it flies
  civilian.SendFlyingB(carCollisionFlipScale * trafficHitTuning.flips);
  civilian.object->layer = Layers::EngineGhost;  // or it would be carried along on the bonnet, and thrown by each who follows
  const Ref<RigidBody> body = civilian.RB();
  if (!body) return;
  const Vector3 way = Flat(handling->CachedVelocity()), right = engine::Cross(engine::Vector3Up, Normalized(way));
  const Vector3 aside = right * engine::Sign(Dot(PlaceOf(civilian) - PlaceOf(*car), right));
  const float share = car->IsPlayer ? hit.onwards : std::min(hit.onwards, trafficHitTuning.onwardsByOthers);
  const Vector3 onwards = engine::ClampMagnitude(Flat(body->Velocity()) * carCollisionImpulseScale, share * engine::Magnitude(way));
  body->SetVelocity(onwards + aside * hit.aside + engine::Vector3Up * (carCollisionVerticalSpeed * hit.up * Draw(least, 1)));
  const float side = engine::Sign(body->object->Transform()->InverseTransformDirection(carRB->Velocity()).x);
  const float pitch = carCollisionPitchRoll * Draw(0, 1), yaw = -side * carCollisionAngularRate * Draw(.5f, 1);
  const Vector3 rolls = engine::Cross(engine::Vector3Up, aside) * hit.rolls;
  body->SetAngularVelocity(rolls + Vector3(pitch, yaw, carCollisionPitchRoll * Draw(0, 1)));
}

// ---- rivals

static Ref<DriftCar> RivalIn(const Contact& contact) {
  const Ref<::CarManager> cars = GameEngine::Instance()->CarManager();
  return DzTools::findComponentInParentHeirarchy<DriftCar>(contact.object, cars ? cars->object : nullptr);
}

static float ShrugsOff(const DriftCar& other) { return other.TDLogic ? other.TDLogic->ShrugsOff() : 0; }

void CarCollisionResolver::HitRival(const Contact& contact) {
  const auto& tuning = rivalHitTuning;
  Ref<GameEngine> race = GameEngine::Instance();
  const Vector3 place = PlaceOf(*car), point = contact.points[0].position;
  const float ahead = Dot(car->object->Transform()->Forward(), Normalized(point - place));
  const float bounce = handling->VelocityMagnitude() * tuning.bounce * Clamp(ahead, tuning.leastBounce, 1);
  // never more than they came together by, or whoever pushes would be the slower one
  handling->AddVelocity(Normalized(Flat(place - point)) * std::min(bounce, engine::Magnitude(contact.relativeVelocity)));
  if (race->EngineState() != ENGINESTATE::running) return;
  Ref<DriftCar> other = RivalIn(contact);
  if (!other || other == car) return;
  const bool isWreck = other->IsDead() || other->DidGetTakenDown;
  if (!car->IsPlayer) {
    if (isWreck) RestoreVelocity();
    return;
  }
  DriftHandling& others = *other->Handling();
  const float speed = engine::Magnitude(contact.relativeVelocity), force = Clamp(speed, softestHit, hardestHit) / hardestHit;
  if (race->Camera()) race->Camera()->HitRival(Clamp01(speed / tuning.shakeSpeed));
  other->HitByPlayer(SkillOfBlow(*handling));
  handling->HelpBackTo(engine::Magnitude(handling->CachedVelocity()));
  const float knock = tuning.knock * Clamp01(handling->VelocityMagnitude() / tuning.knockSpeed) * force;
  others.AddVelocity(
      Normalized(PlaceOf(*other) - place) * (knock * (IsMuscle() ? tuning.knockByMuscle : 1) * handling->Character().heavy));
  others.ResetCachedVelocity();
  if (other->isTakedownTarget) {
    const Vector3 v = others.velocity();
    others.SetVelocity({v.x, handling->CachedVelocity().y, v.z});
    others.KnockFriction((force * tuning.gripLossOfTarget + tuning.leastGripLossOfTarget) * (1 - ShrugsOff(*other)));
  } else others.KnockFriction(force);

  if (isWreck) RestoreVelocity();
  else ShoveRival(contact, other, force);
  TurnByHit(*other);
  if (other->isTakedownTarget && !others.isBigVehicle && !other->IsDead()) ThrowTail(*other, point, force);
  car->SparksCollision(force * tuning.sparks, point);
  for (Ref<DriftCar> each : {car, other})
    if (each->Audio()) each->Audio()->CarKnock(force, point, others.isBigVehicle);
  PressOn(*other, tuning.pushPerTouch);
}

void CarCollisionResolver::StayAtRival(const Contact& contact) {
  if (!car->IsPlayer || GameEngine::Instance()->EngineState() != ENGINESTATE::running) return;
  if (const Ref<DriftCar> other = RivalIn(contact); other && other != car) PressOn(*other, engine::Clock::delta);
}

// Whoever is in the way, or whom the player steers at.
void CarCollisionResolver::PressOn(DriftCar& other, float seconds) {
  const auto& tuning = rivalHitTuning;
  const engine::Transform& own = *car->object->Transform();
  const Vector3 to = PlaceOf(other) - own.Position(), right = own.Right();
  const float aside = Dot(to, right), side = engine::Sign(aside);
  const bool isBeside = std::abs(aside) > tuning.beside;
  if (other.isTakedownTarget || other.IsDead() || other.Handling()->isBigVehicle) return;
  if (isBeside ? car->CInput()->CurrentSteer() * side < tuning.steered : Dot(to, own.Forward()) < 0) return;
  const float now = GameEngine::Instance()->TimeElapsed();
  if (now - std::exchange(_pushedAt, now) > tuning.forgets) _pushed = 0;
  _pushed += seconds * (handling->IsBoosting() ? tuning.pushInBoost : 1);
  if (_pushed < tuning.holdsOut) return;
  _pushed = 0;
  DriftHandling& others = *other.Handling();
  others.SetVelocity(others.velocity() * (1 - tuning.slowed) + right * (side * tuning.putWide));
  others.SetAngularVelocity({0, side * tuning.tailOut, 0});
  others.ResetCachedVelocity();
  others.ResetCachedAngularVelocity();
  others.KnockFriction(1);
  others.ReduceSteerControl(1);
  handling->AddVelocity(Flat(own.Forward()) * tuning.through);
  car->SparksCollision(tuning.sparks, own.Position() + to / 2.f);
}

// The hit turns them round, but neither tips over.
void CarCollisionResolver::TurnByHit(const DriftCar& other) {
  const auto& tuning = rivalHitTuning;
  if (handling->IsTouchingGround() && !car->IsDead()) {
    // 0 for a car that leans by 20 degrees or more, .25 for one that stands
    const float firm = Clamp(Clamp01(car->object->Transform()->Up().y - .75f) * 4 - .75f, 0, .25f);
    const float yaw = carRB->AngularVelocity().y;
    handling->LerpAngularVelocity(handling->CachedAngularVelocity(), -tuning.turnedWhenFirm * firm);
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

// A target that survives the blow has to catch its car first: the tail steps out to where it was pushed. One that is on its guard is
// only driven on, and whoever pushed it is held up.
void CarCollisionResolver::ThrowTail(const DriftCar& other, Vector3 point, float force) {
  const auto& tuning = rivalHitTuning;
  DriftHandling& others = *other.Handling();
  const Vector3 arm = point - PlaceOf(other), push = Flat(handling->CachedVelocity() - others.velocity());
  const float side = engine::Cross(arm, push).y > 0 ? 1 : -1;
  const float shrugsOff = ShrugsOff(other), thrown = 1 - shrugsOff;
  others.ReduceSteerControl(thrown);
  others.SetAngularVelocity({0, side * thrown * engine::Lerp(tuning.leastTail, tuning.tail, force * thrown), 0});
  others.AddVelocity(Flat(other.object->Transform()->Forward()) * (tuning.drivenOn * shrugsOff));
  handling->AddVelocity(Flat(car->object->Transform()->Forward()) * (-tuning.heldUp * shrugsOff));
  others.ResetCachedAngularVelocity();
}

void CarCollisionResolver::ShoveRival(const Contact& contact, Ref<DriftCar> other, float force) {
  const auto& tuning = rivalHitTuning;
  DriftHandling& others = *other->Handling();
  const engine::Transform &own = *car->object->Transform(), &theirs = *other->object->Transform();
  const Vector3 between = theirs.Position() - own.Position(), aim = between + theirs.Forward() * tuning.pushAhead;
  const Vector3 push = Normalized(aim) * (other->isTakedownTarget ? tuning.pushOfTarget : tuning.push);
  // It only slows down: whoever is hit from behind isn't fired onwards, and whoever lands on a roof isn't thrown into the sky
  const Vector3 back = -Flat(push) * carRB->Mass(), onwards = Normalized(Flat(own.Forward()));
  const bool isPloughed = other->isTakedownTarget && handling->IsBoosting();  // by whoever boosts: only the other pays
  const Vector3 recoil = isPloughed ? engine::Vector3Zero : back - onwards * std::max(Dot(back, onwards), 0.f);
  others.carRB->AddForce(push * others.carRB->Mass());
  if (others.isBigVehicle) {
    carRB->AddForce(recoil * tuning.recoilOfBig);
    if (Ref<CarCamera> camera = GameEngine::Instance()->Camera())
      camera->HitRival(Clamp01(engine::Magnitude(contact.relativeVelocity) / tuning.shakeSpeed) * tuning.shakeOfBig);
  }
  if (Dot(between, own.Forward()) > 0) {  // out of its way, to the side on which it drives
    const float askew = Clamp01(std::abs(1 - Dot(Normalized(between), theirs.Forward())) * tuning.askew);
    const float aside = force * tuning.aside + tuning.leastAside, knock = Dot(between, own.Right()) > 0 ? aside : -aside;
    const float turned = other->isTakedownTarget ? tuning.asideOfTarget * (1 - ShrugsOff(*other)) : tuning.asideOfRival;
    other->CInput()->KnockSteering(turned * askew * knock);
  }
  const bool fresh = other->isTakedownTarget && _tdBumpSpeedLossBuffer <= 0 && !other->DidCrash;
  carRB->AddForce(recoil * (fresh ? tuning.firstRecoil : tuning.recoil));
  if (fresh) _tdBumpSpeedLossBuffer = tuning.firstPause;

  const float facing = Dot(Normalized(Flat(aim)), Normalized(Flat(handling->CachedVelocity())));
  if (facing > tuning.leastFacing)
    damageProcessor->processDamageAgainstRivalCar(Clamp01((facing - tuning.leastFacing) * tuning.harmPerFacing) * force, other);
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), tuning.spinKept);
  handling->ResetCachedAngularVelocity();
  handling->ReduceSteerControl(force * tuning.steerLoss);
  others.LerpAngularVelocity(others.CachedAngularVelocity(), tuning.spinKept);
  if (!other->isTakedownTarget) return;
  const float kept = isPloughed                  ? 1
      : handling->CarType() == eCarType::Classic ? tuning.keptByClassic
      : IsMuscle()                               ? tuning.keptByMuscle
      : handling->CarType() == eCarType::Super   ? tuning.keptBySuper
                                                 : 0;
  handling->LerpVelocity(handling->CachedVelocity(), kept);
}

// ---- things that break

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
      engine::Magnitude(contact.relativeVelocity) * tuning.sparks + tuning.leastSparks, contact.points[0].position);
  if (Ref<CarCollisionForceModifier> modifier = contact.object->Get<CarCollisionForceModifier>())
    modifier->HandleCollisionEnter(contact, car, carRB);
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera(); camera && camera->cameraSubject == car && !thing->didShakeCamera)
    camera->HitSmashable(Clamp01(handling->VelocityMagnitude() / tuning.shakeSpeed) * tuning.shake);
  const float x = Draw(-1, 1), y = Draw(-1, 1), z = Draw(-1, 1);
  body->SetAngularVelocity(Vector3(x, y, z) * smashCollisionAngularRate);
  const Vector3 v = body->Velocity() * smashCollisionImpulseScale;
  body->SetVelocity(carRB->Velocity() * tuning.taken + Vector3(v.x, smashCollisionVerticalSpeed * Draw(0, 1), v.z));
}

// ---- thrown about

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
  constexpr float spin = 376.99112f;  // rad/s: far above what a body may turn at, so it turns as fast as it can
  carRB->SetMaxAngularVelocity(tuning.turnsOver);
  carRB->SetAngularVelocity(
      place.Right() * (spin * 30) + place.Up() * (spin * side * 1.5f) + place.Forward() * (side * -spin * 30));
  handling->ResetCachedAngularVelocity();
  handling->ResetCachedVelocity();
}

}  // namespace KovraEngine
