#include "game/race/setpieces/BlackHawkOld.h"
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Lines.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(BlackHawkOld);
REGISTER(BlackHawkMissileOld);
REGISTER(BlackhawkMissileEventTrigger);
REGISTER(EnemySpawner);

static constexpr float rotorSpeed = 800;  // degrees per second

static Ref<AISteering> PlayerNavigator() { return GameEngine::PlayerCar() ? GameEngine::PlayerCar()->Navigator() : nullptr; }
static Vector3 DirectionAhead() {
  return PlayerNavigator() ? engine::Normalized(PlayerNavigator()->TargetPosition() - GameEngine::CarPosition())
                           : engine::Vector3Forward;
}

// ---- the helicopter

void BlackHawkOld::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(proxyTargetPoint_test);
  OPTIONAL(missileTemplate);
  OPTIONAL(missileExit);
  OPTIONAL(rotorMain);
  OPTIONAL(rotorTail);
  OPTIONAL(launchSmoke);
  OPTIONAL(launchFlare);
  OPTIONAL(attackSequence);
  FIELD(distanceAheadOfPlayer);
  FIELD(missileLockLeadDistance);
  FIELD(missileLockSeekStrenth);
  FIELD(autoFire);
  CALL(ExitScene);
}
void BlackHawkOld::AtCreation() {
  if (proxyTargetPoint_test) _currentPhase = BLACKHAWK_PHASE::Test;
  DriftCar::PlayerRespawned.Add<&BlackHawkOld::OnPlayerRespawned>(this);
}
void BlackHawkOld::AtDestruction() { DriftCar::PlayerRespawned.Remove<&BlackHawkOld::OnPlayerRespawned>(this); }
void BlackHawkOld::AtEnable() {
  if (_canPlayLoopAudio) Data_Audio::sounds().HelicopterLoop()->Play(object);
}
void BlackHawkOld::AtDisable() { Data_Audio::sounds().HelicopterLoop()->Stop(object); }

void BlackHawkOld::ExitScene() {
  engine::LogInfo("set current phase to eit scene");
  _currentPhase = BLACKHAWK_PHASE::ExitScene;
}
void BlackHawkOld::OnPlayerRespawned(Vector3 position) {
  if (_currentPhase == BLACKHAWK_PHASE::ExitScene) return object->SetActive(false);
  object->Transform()->SetPositionAndRotation(position + Vector3(0, 50, 100), {1, 0, 0, 0});
  SetPhase(BLACKHAWK_PHASE::TrackingPlayer);
  engine::LogInfo("copper responded to respawn");
}

void BlackHawkOld::EachFrame() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race && !proxyTargetPoint_test) {
    engine::LogError("### chopper exists, engine does not exist", this);
    return object->DestroyAtFrameEnd();
  }
  const float dt = Timers::GameDT();
  if (dt <= 0 || (!GameEngine::PlayerCar() && !proxyTargetPoint_test)) return;
  if (!_canPlayLoopAudio && race &&
      (race->EngineState() == ENGINESTATE::raceIntro || race->EngineState() == ENGINESTATE::running)) {
    _canPlayLoopAudio = true;
    Data_Audio::sounds().HelicopterLoop()->Play(object);
  }
  BlackHawk::TurnRotors(rotorMain, rotorTail, rotorSpeed);
  Sway(dt);
  _phaseTimer += dt;
  UpdatePhase(dt);
  const Vector3 toLookTarget = _lookTarget - engine::PositionOf(*this);
  if (engine::SqrMagnitude(toLookTarget) > .01f)
    object->Transform()->SetRotation(
        engine::Slerp(object->Transform()->Rotation(), engine::LookRotation(toLookTarget), Timers::Frac5() * .25f));
}

void BlackHawkOld::UpdatePhase(float dt) {
  constexpr float patrolDuration = 7, aimDuration = 4.5f, maxPlayerDistance = 800;  // durations in s, distance in m
  using enum BLACKHAWK_PHASE;
  if (_currentPhase == Test) {
    if (proxyTargetPoint_test) FlyTo(proxyTargetPoint_test->Position(), proxyTargetPoint_test->Position().y, dt);
    _lookTarget = GetLookAheadPoint(.7f);
    return;
  }
  // After a crash or the finish, a cutscene is shown.
  const bool canAttack = !GameEngine::PlayerCar()->DidCrash && GameEngine::Instance()->EngineState() == ENGINESTATE::running;
  if (!canAttack && _currentPhase == AttackingPlayer) _currentPhase = TrackingPlayer;
  if (_currentPhase == TrackingPlayer) {
    if (engine::Distance(engine::PositionOf(*this), GameEngine::CarPosition()) > maxPlayerDistance)
      object->Transform()->SetPosition(GameEngine::CarPosition() + Vector3(0, 50, -25));
    _lookTarget = GetLookAheadPoint(.7f);
    if (_phaseTimer > patrolDuration && autoFire && canAttack) {
      SetPhase(AttackingPlayer);
      _attackTimer = 0;
      _attackPrepped = true;
    }
  } else if (_currentPhase == AttackingPlayer) {
    _lookTarget = GameEngine::CarPosition();
    if (_phaseTimer > aimDuration && !_attackPrepped) SetPhase(TrackingPlayer);
  }
  StayAhead(dt);
  if (_currentPhase == AttackingPlayer) Attack();
}

// The faster it flies, the lower its nose.
Vector3 BlackHawkOld::GetLookAheadPoint(float swayAmount) const {
  const float noseDrop = std::min(engine::SqrMagnitude(_smoothedVelocity) * .0002f, 5.f);  // m
  return engine::PositionOf(*this) + engine::Normalized(_smoothedVelocity) * 10.f +
      _sway * (std::sin(_phaseTimer * .7f) * swayAmount) - Vector3(0, noseDrop, 0);
}

void BlackHawkOld::Sway(float dt) {
  _swayTimer += dt;
  if (_swayTimer > _swayDuration) {
    _swayFrom = _swayTo;
    _swayTo = {DzMath::rsplit() * 60, 0, DzMath::rsplit() * 30};
    _swayTimer = 0;
    _swayDuration = RandomNorv::Range(2.f, 4.f);
  }
  _sway = engine::Lerp(_swayFrom, _swayTo, engine::SmoothStep(0, 1, engine::Clamp01(_swayTimer / _swayDuration)));
}

// The distance varies by 5 %.
void BlackHawkOld::StayAhead(float dt) {
  if (!PlayerNavigator() || !PlayerNavigator()->NearestNode() || !PlayerNavigator()->NearestNode()->nextNode ||
      !GameEngine::Instance()->Level())
    return;
  _advancementSin += .18f * dt;
  _idealHoverHeightEased += (HoverHeight() - _idealHoverHeightEased) * Timers::Frac5();
  const float distance = distanceAheadOfPlayer * (1 + .05f * std::sin(_advancementSin));
  const Vector3 direction = engine::Normalized(PlayerNavigator()->TargetPosition() + _sway - GameEngine::CarPosition());
  FlyTo(GameEngine::CarPosition() + direction * distance, _idealHoverHeightEased, dt);
}

// The helicopter turns slowly, and flies slowly while it turns.
void BlackHawkOld::FlyTo(Vector3 target, float height, float dt) {
  constexpr float fullSpeedDistance = 72, maxSpeed = 125;  // distance in m, speed in m/s
  engine::Transform& transform = *object->Transform();
  const Vector3 toTarget = target - transform.Position(), direction = engine::Normalized(toTarget);
  _directionalVel = engine::Normalized(_directionalVel + direction * (3 * dt));
  const float distanceFactor = engine::Clamp01(engine::SqrMagnitude(toTarget) / (fullSpeedDistance * fullSpeedDistance));
  const float turnFactor = engine::Clamp01(engine::Magnitude(direction - _directionalVel));
  _lateralSpeed += (distanceFactor * (1 - turnFactor) * maxSpeed - _lateralSpeed) * Timers::Frac5();
  constexpr float maxStep = 10;  // m per frame, however long the frame is
  Vector3 nextPosition = transform.Position() + _directionalVel * engine::Clamp(_lateralSpeed * dt, 0, maxStep);
  nextPosition.y += dt * (height - nextPosition.y);
  const Vector3 velocity = (nextPosition - transform.Position()) / dt;
  _smoothedVelocity = engine::Lerp(_smoothedVelocity, velocity, Timers::Frac5());
  if (engine::Dot(_smoothedVelocity, velocity) < 0)
    _smoothedVelocity = engine::Lerp(_smoothedVelocity, velocity, Timers::Frac20());  // it has reversed
  transform.SetPosition(nextPosition);
}

float BlackHawkOld::HoverHeight() const {
  constexpr float clearance = 45, nodeRadius = 100;  // m
  const Ref<TrackPiece> piece = GameEngine::Instance()->Level()->trackManager
      ? GameEngine::Instance()->Level()->trackManager->GetTrackPieceUnderObject(object)
      : nullptr;
  if (!piece) return clearance;
  const Vector3 position = engine::PositionOf(*this);
  float height = piece->object->Transform()->Position().y + clearance;
  const auto weightAt = [&](Vector3 nodePosition, float radius) {  // 1 above the node, 0 outside its radius
    const float distanceSqr = (nodePosition.x - position.x) * (nodePosition.x - position.x) +
        (nodePosition.z - position.z) * (nodePosition.z - position.z);
    return distanceSqr < radius * radius ? 1 - distanceSqr / (radius * radius) : 0;
  };
  const auto raiseAbove = [&](Vector3 nodePosition, float weight) { height += (nodePosition.y + clearance - height) * weight; };
  for (const auto& node : piece->aiNodes())
    if (node) raiseAbove(node->Position(), weightAt(node->Position(), nodeRadius));
  for (const auto& node : piece->object->All<BlackHawkHeightControlNode>(engine::Scope::Descendants)) {
    const float weight = weightAt(engine::PositionOf(*node), node->object->Transform()->LocalScale().x);
    raiseAbove(engine::PositionOf(*node), weight + weight * (1 - weight));  // stronger than the nodes of the road
  }
  return height;
}

// ---- its missiles

void BlackHawkOld::Attack() {
  constexpr float aimDuration = 4.5f, maxAngle = 30, targetDistance = 135;  // duration in s, angle in degrees, distance in m
  _attackTimer += Timers::UIDT();
  _idealHoverHeightEased += (HoverHeight() - _idealHoverHeightEased) * Timers::Frac10();  // it adapts its height faster
  const Vector3 toPlayer = engine::Normalized(GameEngine::CarPosition() - engine::PositionOf(*this));
  if (!_attackPrepped || _attackTimer <= aimDuration ||
      engine::Dot(toPlayer, object->Transform()->Forward()) < std::cos(maxAngle * engine::Deg2Rad) ||
      !GameEngine::PlayerCar()->Handling()->IsTouchingGround())
    return;
  _attackPrepped = false;
  if (attackSequence) GameEngine::Instance()->SetScriptedSequence(attackSequence, {.forceReset = true});
  // The first missile comes down farther ahead of the player.
  const float leadDistance = missileLockLeadDistance + (_firstMissile ? 50 : 0);
  _firstMissile = false;
  Fire(GameEngine::CarPosition() + DirectionAhead() * targetDistance, leadDistance);
}
Ref<BlackHawkMissileOld> BlackHawkOld::ManualFire(Vector3 target) {
  engine::LogInfo("manual fire");
  return Fire(target, missileLockLeadDistance);
}

Ref<BlackHawkMissileOld> BlackHawkOld::Fire(Vector3 target, float leadDistance) {
  if (!missileTemplate) return nullptr;
  const Ref<BlackHawkMissileOld> missile =
      missileTemplate->object->Copy(TrackManager::DynamicObjects())->Get<BlackHawkMissileOld>();
  missile->object->Transform()->SetPosition(missileExit ? missileExit->Position() : engine::PositionOf(*this));
  missile->object->Transform()->LookAt(target);
  missile->targetPoint = target;
  missile->leadDistance = leadDistance;
  missile->seekerStrength = missileLockSeekStrenth;
  if (launchSmoke) launchSmoke->Emit(30);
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
  constexpr float armingDelay = .5f, trailDelay = .1f;  // s
  constexpr float targetDepth = 10;                     // m
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!player || !race || !race->Level()) return;
  const float dt = Timers::GameDT();
  float groundHeight = 0;
  _latentPlayerVelocityNormal +=
      (engine::Normalized(player->Handling()->velocity()) - _latentPlayerVelocityNormal) * std::min(Timers::Frac10() * 5, 1.f);
  if (IsHeatSeeking) {
    Vector3 aimPoint = GameEngine::CarPosition();
    aimPoint.y = race->Level()->TryGetGroundHeightAt(aimPoint, groundHeight, {.heightOffset = 2}) ? groundHeight : aimPoint.y - 25;
    aimPoint += _latentPlayerVelocityNormal * leadDistance - Vector3(0, targetDepth, 0);
    targetPoint += (aimPoint - targetPoint) * std::min(Timers::Frac5() * seekerStrength, 1.f);
  }
  engine::Transform& transform = *object->Transform();
  transform.LookAt(targetPoint);
  transform.SetPosition(transform.Position() + transform.Forward() * (_speed * dt));
  if (AutoExplodeWhenNearTargetPoint && engine::Distance(transform.Position(), targetPoint) < _speed * 1.1f * dt) return Explode();
  if (missileTrail && !missileTrail->object->IsActive()) {
    _trailTimer += dt;
    if (_trailTimer > trailDelay) {
      missileTrail->object->SetActive(true);
      missileTrail->Clear();
    }
  }
  _armedTimer += dt;
  if (_armedTimer <= armingDelay) return;
  if (!race->Level()->TryGetGroundHeightAt(transform.Position(), groundHeight, {.heightOffset = 5}) ||
      transform.Position().y <= groundHeight)
    Explode();
}
void BlackHawkMissileOld::Explode() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Camera()) race->Camera()->WallKnock(shakemultiplier * 2);
  object->DestroyAtFrameEnd();
}

// ---- triggers and spawner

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
  _didtrigger = true;
  const Ref<GameEngine> race = GameEngine::Instance();
  const Ref<BlackHawkOld> helicopter =
      race->Level() ? race->Level()->object->Get<BlackHawkOld>(engine::Scope::Descendants) : nullptr;
  const Ref<BlackHawkMissileOld> missile = helicopter ? helicopter->ManualFire(targetTransform->Position()) : nullptr;
  if (!missile) return;
  missile->SetSpeed(missileSpeed);
  engine::Transform& transform = *missile->object->Transform();
  switch (missileOrigin) {
    case MISSILE_ORIGIN::behindCamera:
      if (race->Camera()) transform.SetPosition(engine::PositionOf(*race->Camera()) + Vector3(0, 2.5f, 0));
      break;
    case MISSILE_ORIGIN::aboveTargetPoint:
      transform.SetPosition(targetTransform->Position() + Vector3(0, missileOriginHeight, 0));
      break;
    case MISSILE_ORIGIN::transform:
      if (originTransform) transform.SetPosition(originTransform->Position());
      break;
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
  const Ref<engine::SceneObject> enemy = template_->Copy(object);
  enemy->Transform()->SetPosition(engine::PositionOf(*this));
  const Ref<BlackHawkOld> helicopter = enemy->Get<BlackHawkOld>();
  if (!helicopter) return;
  helicopter->distanceAheadOfPlayer = hoverDistanceFromPlayer * (blackHawkBehindPlayer ? -1.f : 1.f);
  helicopter->missileLockLeadDistance = missileForwardTargetDistance;
  helicopter->missileLockSeekStrenth = missileSeekStrength;
  helicopter->autoFire = blackHawkAutofire;
}

}  // namespace KovraEngine
