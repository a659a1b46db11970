/*
 * Flies a helicopter around the player's car and lets it launch missiles, on its own schedule or
 * when a trigger in the level asks. Each frame it advances a patrol and attack cycle, moves
 * towards a swaying point near the car, tries to fire, and only then turns. Both ways of firing
 * meet in Fire, which copies the template and hands the missile its target and seeking values.
 * From then on the missile steers itself until it explodes. The spawner creates a helicopter and
 * overwrites its distance, missile and firing settings.
 */
#include "race/setpieces/BlackHawkOld.h"
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "data/sheets/audio/sounds.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/render/Lines.h"
#include "race/cameras/CarCamera.h"
#include "race/cinematics/ScriptedSequence.h"
#include "race/session/GameEngine.h"
#include "race/setpieces/BlackHawkMissile.h"
#include "race/track/AISteeringNode.h"
#include "race/track/LevelController.h"
#include "race/track/TrackManager.h"
#include "race/track/TrackPiece.h"
#include "vehicle/physics/CarCollisionResolver.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(BlackHawkOld);
REGISTER(BlackHawkMissileOld);
REGISTER(BlackhawkMissileEventTrigger);
REGISTER(EnemySpawner);

static Ref<AISteering> Driver() { return GameEngine::PlayerCar() ? GameEngine::PlayerCar()->Navigator() : nullptr; }
// Unit direction from the car to the point its navigator steers for, or world forward when there
// is no navigator.
static Vector3 WayAhead() { return Driver() ? engine::Normalized(Driver()->TargetPosition() - GameEngine::CarPosition()) : engine::Vector3Forward; }

// ---- the helicopter

void BlackHawkOld::Declare(engine::Declaration& d) {
  Component::Declare(d);
  // May be left empty: no missile is then made, and Fire returns null, which callers must expect.
  OPTIONAL(missileTemplate);
  OPTIONAL(missileExit);
  OPTIONAL(rotorMain);
  OPTIONAL(rotorTail);
  OPTIONAL(launchFlare);
  OPTIONAL(attackSequence);
  FIELD(distanceAheadOfPlayer);
  FIELD(missileLockLeadDistance);
  FIELD(missileLockSeekStrenth);
  FIELD(autoFire);
  CALL(ExitScene);
}
// Bound to the object's lifetime, not to its being enabled, so respawns are still heard while it
// is disabled. The removal below must match, or the static event would keep a handler for a
// destroyed object.
void BlackHawkOld::AtCreation() { DriftCar::PlayerRespawned.Add<&BlackHawkOld::OnPlayerRespawned>(this); }
void BlackHawkOld::AtDestruction() { DriftCar::PlayerRespawned.Remove<&BlackHawkOld::OnPlayerRespawned>(this); }
void BlackHawkOld::AtEnable() { Data_Audio::sounds().HelicopterLoop()->Play(object); }
void BlackHawkOld::AtDisable() { Data_Audio::sounds().HelicopterLoop()->Stop(object); }

void BlackHawkOld::OnPlayerRespawned(Vector3 place) {
  if (mLeaves) return object->SetActive(false);
  // The offset is along world axes, whichever way the car faces. Clearing the attack and the timer
  // below gives the player a full patrol phase before the next one.
  object->Transform()->SetPositionAndRotation(place + Vector3(0, 50, 100), {1, 0, 0, 0});
  mAttacks = false, mPhaseTimer = 0;
}

void BlackHawkOld::EachFrame() {
  constexpr float patrol = 7, aim = 4.5f, lost = 800;  // s, s, m
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const float dt = Timers::GameDT();
  // A frame without game time must stop here, because FlyTo divides by dt. HoverHeight and Attack
  // also rely on the level and the player found here.
  if (!player || !GameEngine::IsInstantiated() || !GameEngine::Instance()->Level() || dt <= 0) return;
  if (player->DidCrash) mAttacks = false;
  BlackHawk::TurnRotors(rotorMain, rotorTail, 800);
  Sway(dt);
  mPhaseTimer += dt;
  engine::Transform& place = *object->Transform();
  if (engine::Distance(place.Position(), GameEngine::CarPosition()) > lost) place.SetPosition(GameEngine::CarPosition() + Vector3(0, 50, -25));
  // Patrol lasts over 7 s, then the attack arms one missile. The attack ends only when 4.5 s have
  // passed and that missile is gone, so a helicopter that finds no chance to fire keeps attacking
  // until it does or the player crashes.
  if (!mAttacks && autoFire && !mLeaves && mPhaseTimer > patrol && !player->DidCrash) mAttacks = mPrepared = true, mPhaseTimer = mAttackTimer = 0;
  else if (mAttacks && mPhaseTimer > aim && !mPrepared) mAttacks = false, mPhaseTimer = 0;
  KeepAhead(dt);
  if (mAttacks) Attack();
  // Its nose dips the more, the faster it is.
  mLookTarget = mAttacks ? GameEngine::CarPosition() : place.Position() + engine::Normalized(mPace) * 10.f + mSway * (std::sin(mPhaseTimer * .7f) * .7f) - Vector3(0, std::min(engine::SqrMagnitude(mPace) * .0002f, 5.f), 0);
  const Vector3 way = mLookTarget - place.Position();
  // A target almost at its own position gives no usable direction, so the old rotation stays.
  if (engine::SqrMagnitude(way) > .01f) place.SetRotation(engine::Slerp(place.Rotation(), engine::LookRotation(way), Timers::Frac5() * .25f));
}

void BlackHawkOld::Sway(float dt) {
  if ((mSwayTimer += dt) > mSwayDuration) {
    // The old goal becomes the new start, so the sway changes course without a jump. It stays
    // level and reaches twice as far along world x as along z.
    mSwayFrom = mSwayTo, mSwayTo = {DzMath::rsplit() * 60, 0, DzMath::rsplit() * 30};
    mSwayTimer = 0, mSwayDuration = RandomNorv::Range(2.f, 4.f, false);
  }
  mSway = engine::Lerp(mSwayFrom, mSwayTo, engine::SmoothStep(0, 1, engine::Clamp01(mSwayTimer / mSwayDuration)));
}

// The distance breathes by a twentieth.
void BlackHawkOld::KeepAhead(float dt) {
  // A full breath takes about 35 s, 2 pi divided by 0.18.
  mBreath += .18f * dt;
  mHeight += (HoverHeight() - mHeight) * Timers::Frac5();
  const float distance = distanceAheadOfPlayer * (1 + .05f * std::sin(mBreath));
  // Sway is added before normalizing, so it swings the point around the car without changing its
  // distance: 50 sideways against 100 ahead turns it by about 27 degrees. A negative distance puts
  // the point behind the car.
  FlyTo(GameEngine::CarPosition() + engine::Normalized(WayAhead() * 100.f + mSway) * distance, mHeight, dt);
}

// It turns slowly, and is slow while it does.
void BlackHawkOld::FlyTo(Vector3 target, float height, float dt) {
  constexpr float fullSpeedFrom = 72, fastest = 125;   // m, m/s
  engine::Transform& place = *object->Transform();
  const Vector3 way = target - place.Position(), heading = engine::Normalized(way);
  mDirection = engine::Normalized(mDirection + heading * .05f);
  // Share grows with the square of the distance: 36 m gives a quarter, so at most 31.25 m/s. Off
  // is the gap between two unit vectors and reaches 1 at 60 degrees, where the wanted speed drops
  // to zero until the direction has come round.
  const float share = engine::Clamp01(engine::SqrMagnitude(way) / (fullSpeedFrom * fullSpeedFrom)), off = engine::Clamp01(engine::Magnitude(heading - mDirection));
  mSpeed += (share * (1 - off) * fastest - mSpeed) * Timers::Frac5();
  Vector3 next = place.Position() + mDirection * std::max(mSpeed * dt, 0.f);
  next.y += dt * (height - next.y);
  // Smoothed velocity, which EachFrame uses for the gaze and the dip of the nose. It must be taken
  // before the position is overwritten.
  mPace = engine::Lerp(mPace, (next - place.Position()) / dt, Timers::Frac5());
  place.SetPosition(next);
}

float BlackHawkOld::HoverHeight() const {
  constexpr float above = 45, reach = 100;             // m
  const Ref<TrackPiece> piece = GameEngine::Instance()->Level()->trackManager ? GameEngine::Instance()->Level()->trackManager->GetTrackPieceUnderObject(object) : nullptr;
  // Without a track piece below, this is a plain world height, not a height above ground.
  if (!piece) return above;
  const Vector3 own = engine::PlaceOf(*this);
  float height = piece->object->Transform()->Position().y + above;
  const auto rise = [&](Vector3 node, float radius, bool strongly) {
    const float far = (node.x - own.x) * (node.x - own.x) + (node.z - own.z) * (node.z - own.z);
    if (far >= radius * radius) return;
    // Both far and the radius are squared here: 50 m of 100 m gives 0.75, and the strong form
    // lifts that to 0.9375. At the node itself both give 1, which replaces the height reached so
    // far.
    const float weight = 1 - far / (radius * radius);
    height += (node.y + above - height) * (strongly ? weight + weight * (1 - weight) : weight);
  };
  for (const auto& node : piece->aiNodes()) if (node) rise(node->Place(), reach, false);
  // These nodes run last and so have the final say over the steering nodes. Their x scale is their
  // radius; a scale of 0 leaves through the early return, before any division.
  for (const auto& node : piece->object->All<BlackHawkHeightControlNode>(engine::Reach::Below)) rise(engine::PlaceOf(*node), node->object->Transform()->LocalScale().x, true);
  return height;
}

// ---- its missiles

void BlackHawkOld::Attack() {
  constexpr float aim = 4.5f, aside = 30, far = 135;   // s, degrees, m
  mAttackTimer += Timers::UIDT();
  const Vector3 way = engine::Normalized(GameEngine::CarPosition() - engine::PlaceOf(*this));
  // All must hold at once: missile unspent, more than 4.5 s of aiming, the car within 30 degrees
  // of the nose, and the player on the ground. Otherwise the next frame tries again. The nose is
  // still that of the previous frame, since EachFrame turns it after this call.
  if (!mPrepared || mAttackTimer <= aim || engine::Dot(way, object->Transform()->Forward()) < std::cos(aside * engine::Deg2Rad) || !GameEngine::PlayerCar()->Handling()->IsTouchingGround()) return;
  mPrepared = false;
  if (attackSequence) GameEngine::Instance()->SetScriptedSequence(attackSequence, true);
  // The first missile leads by 50 m more than the later ones; the exchange clears the flag as it
  // is read.
  Fire(GameEngine::CarPosition() + WayAhead() * far, missileLockLeadDistance + (std::exchange(mFirstMissile, false) ? 50 : 0));
}
// Skips the aiming conditions and leaves both the armed missile and the longer first lead for the
// helicopter's own attack.
Ref<BlackHawkMissileOld> BlackHawkOld::ManualFire(Vector3 target) { return Fire(target, missileLockLeadDistance); }

Ref<BlackHawkMissileOld> BlackHawkOld::Fire(Vector3 target, float lead) {
  if (!missileTemplate) return nullptr;
  const Ref<BlackHawkMissileOld> missile = missileTemplate->object->Copy(TrackManager::DynamicObjects())->Get<BlackHawkMissileOld>();
  missile->object->Transform()->SetPosition(missileExit ? missileExit->Position() : engine::PlaceOf(*this));
  // The direction depends on where the missile is, so it is placed first.
  missile->object->Transform()->LookAt(target);
  missile->targetPoint = target, missile->leadDistance = lead, missile->seekerStrength = missileLockSeekStrenth;
  if (launchFlare) launchFlare->Play();
  Data_Audio::sounds().HelicopterMissileFire()->Play(GameEngine::PlayerCar() ? GameEngine::PlayerCar()->object : object);
  return missile;
}

void BlackHawkMissileOld::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(IsHeatSeeking);
  FIELD(AutoExplodeWhenNearTargetPoint);
  FIELD(leadDistance);
  FIELD(seekerStrength);
  FIELD(shakemultiplier);
  OPTIONAL(missileTrail);
}
void BlackHawkMissileOld::EachFrame() {
  constexpr float armedAfter = .5f, below = 10;        // s, m
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!player || !race || !race->Level()) return;
  const float dt = Timers::GameDT();
  float ground = 0;
  // The car's heading is followed with a delay, so a sharp turn moves the aim gradually. The cap
  // at 1 keeps a long frame from overshooting.
  _latentPlayerVelocityNormal += (engine::Normalized(player->Handling()->velocity()) - _latentPlayerVelocityNormal) * std::min(Timers::Frac10() * 5, 1.f);
  if (IsHeatSeeking) {
    Vector3 aim = GameEngine::CarPosition();
    // Aims under the road so that the missile runs into it: ground at 5 puts the base aim at -5.
    // With no ground found, a car at 6 gives 6 - 25 - 10 = -29.
    aim.y = race->Level()->TryGetGroundHeightAt(aim, ground, 2) ? ground : aim.y - 25;
    aim += _latentPlayerVelocityNormal * leadDistance - Vector3(0, below, 0);
    targetPoint += (aim - targetPoint) * std::min(Timers::Frac5() * seekerStrength, 1.f);
  }
  engine::Transform& place = *object->Transform();
  place.LookAt(targetPoint);
  place.SetPosition(place.Position() + place.Forward() * (_speed * dt));
  // The margin is a little over one frame's travel, so that the missile does not fly past the
  // point: 100 m/s at 0.02 s moves 2 m and explodes within 2.2 m. This test does not wait for
  // arming.
  if (AutoExplodeWhenNearTargetPoint && engine::Distance(place.Position(), targetPoint) < _speed * 1.1f * dt) return Explode();
  if ((_armedTimer += dt) <= armedAfter) return;
  // Once armed, finding no ground counts as a hit too, which ends missiles that leave the track.
  if (!race->Level()->TryGetGroundHeightAt(place.Position(), ground, 5) || place.Position().y <= ground) Explode();
}
void BlackHawkMissileOld::Explode() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Camera()) race->Camera()->WallKnock(shakemultiplier * 2, 0, true, true, 1);
  object->DestroyAtFrameEnd();
}

// ---- where the level says

void BlackhawkMissileEventTrigger::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(targetTransform);
  OPTIONAL(originTransform);
  FIELD(missileOrigin);
  FIELD(missileOriginHeight);
  FIELD(missileSpeed);
}
void BlackhawkMissileEventTrigger::AtTriggerEnter(Ref<engine::Collider> other) {
  if (_didtrigger) return;
  if (!targetTransform) return engine::LogError("### MissileEventtrigger will not work because targetTransform is null.", this);
  if (!GameEngine::PlayerCar() || CarCollider::CarOf(*other) != GameEngine::PlayerCar()) return;
  // Set after the player test, so other cars do not use the trigger up, but before the helicopter
  // is looked for: one entry by the player spends it even if no missile results.
  _didtrigger = true;
  const Ref<GameEngine> race = GameEngine::Instance();
  const Ref<BlackHawkOld> helicopter = race->Level() ? race->Level()->object->Get<BlackHawkOld>(engine::Reach::Below) : nullptr;
  const Ref<BlackHawkMissileOld> missile = helicopter ? helicopter->ManualFire(targetTransform->Position()) : nullptr;
  if (!missile) return;
  missile->SetSpeed(missileSpeed);
  engine::Transform& place = *missile->object->Transform();
  // Fire has already put the missile at the helicopter, so a missing camera or origin simply
  // leaves it there. Moving it needs no new aim, as its own update turns it to the target before
  // it flies on.
  switch (missileOrigin) {
    case MISSILE_ORIGIN::behindCamera: if (race->Camera()) place.SetPosition(engine::PlaceOf(*race->Camera()) + Vector3(0, 2.5f, 0)); break;
    case MISSILE_ORIGIN::aboveTargetPoint: place.SetPosition(targetTransform->Position() + Vector3(0, missileOriginHeight, 0)); break;
    case MISSILE_ORIGIN::transform: if (originTransform) place.SetPosition(originTransform->Position()); break;
    case MISSILE_ORIGIN::blackhawk: break;
  }
}

void EnemySpawner::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(template_);
  FIELD(blackHawkBehindPlayer);
  FIELD(blackHawkAutofire);
  FIELD(hoverDistanceFromPlayer);
  FIELD(missileForwardTargetDistance);
  FIELD(missileSeekStrength);
}
void EnemySpawner::AtFirstFrame() {
  if (!template_) return engine::LogInfo("### EnemySpawner component has nothing to spawn -- " + object->name);
  const Ref<engine::SceneObject> made = template_->Copy(object);
  made->Transform()->SetPosition(engine::PlaceOf(*this));
  // A template without this component is still spawned, just not configured.
  const Ref<BlackHawkOld> helicopter = made->Get<BlackHawkOld>();
  if (!helicopter) return;
  // The sign alone chooses the side: 40 becomes -40, which KeepAhead turns into a point behind the
  // car.
  helicopter->distanceAheadOfPlayer = hoverDistanceFromPlayer * (blackHawkBehindPlayer ? -1.f : 1.f);
  helicopter->missileLockLeadDistance = missileForwardTargetDistance;
  helicopter->missileLockSeekStrenth = missileSeekStrength;
  helicopter->autoFire = blackHawkAutofire;
}

}  // namespace KovraEngine
