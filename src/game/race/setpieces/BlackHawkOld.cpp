#include "game/race/setpieces/BlackHawkOld.h"
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/BlackHawkMissileLaunchEffect.h"
#include "game/race/setpieces/BlackHawkMissileOld.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(BlackHawkOld);

static Ref<AISteering> PlayerNavigator() { return GameEngine::PlayerCar() ? GameEngine::PlayerCar()->Navigator() : nullptr; }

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

void BlackHawkOld::AtEnable() {
  if (_canPlayLoopAudio) StartLoopSound();
}

void BlackHawkOld::AtDisable() { Data_Audio::sounds().HelicopterLoop()->Stop(object); }

void BlackHawkOld::StartLoopSound() {
  _canPlayLoopAudio = true;
  Data_Audio::sounds().HelicopterLoop()->Play(object);
}

void BlackHawkOld::OnPlayerRespawned(Vector3 position) {
  if (_currentPhase == BLACKHAWK_PHASE::ExitScene) return object->SetActive(false);
  const Vector3 offsetFromPlayer(0, 50, 100);  // m
  object->Transform()->SetPositionAndRotation(position + offsetFromPlayer, /*rotation=*/{1, 0, 0, 0});
  SetPhase(BLACKHAWK_PHASE::TrackingPlayer);
  engine::LogInfo("copper responded to respawn");
}

// ---- phases

void BlackHawkOld::EachFrame() {
  using enum BLACKHAWK_PHASE;
  constexpr float rotorSpeed = 800;  // degrees per second
  const bool isTest = bool(proxyTargetPoint_test);
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race && !isTest) {  // the helicopter needs a race
    engine::LogError("### chopper exists, engine does not exist", this);
    return object->DestroyAtFrameEnd();
  }
  const float dt = Timers::GameDT();
  if (dt <= 0 || (!GameEngine::PlayerCar() && !isTest)) return;
  const bool hasRaceBegun = race && (race->EngineState() == ENGINESTATE::raceIntro || race->EngineState() == ENGINESTATE::running);
  if (hasRaceBegun && !_canPlayLoopAudio) StartLoopSound();

  BlackHawk::TurnRotors(rotorMain, rotorTail, rotorSpeed);
  Sway(dt);
  _phaseTimer += dt;
  switch (_currentPhase) {
    case TrackingPlayer: TrackPlayer(dt); break;
    case AttackingPlayer: Attack(dt); break;
    case ExitScene: StayAhead(dt); break;
    case Test: FlyToTestTarget(dt); break;
  }
  TurnToLookTarget();
}

// Returns false after a crash or the finish, when a cutscene is shown instead of attacks.
static bool CanAttack() {
  return !GameEngine::PlayerCar()->DidCrash && GameEngine::Instance()->EngineState() == ENGINESTATE::running;
}

void BlackHawkOld::TrackPlayer(float dt) {
  constexpr float duration = 7;             // time in s until the next attack
  constexpr float maxPlayerDistance = 800;  // m
  const Vector3 returnOffset(0, 50, -25);   // where a helicopter that is too far away returns to, in m from the player
  if (engine::Distance(engine::PositionOf(*this), GameEngine::CarPosition()) > maxPlayerDistance)
    object->Transform()->SetPosition(GameEngine::CarPosition() + returnOffset);
  _lookTarget = GetLookAheadPoint();
  if (_phaseTimer > duration && autoFire && CanAttack()) {
    SetPhase(BLACKHAWK_PHASE::AttackingPlayer);
    _attackTimer = 0;
    _attackPrepped = true;
  }
  StayAhead(dt);
}

// Faces the player for some seconds, fires, and then flies on as before.
void BlackHawkOld::Attack(float dt) {
  constexpr float aimDuration = 4.5f;  // s
  if (!CanAttack()) {
    _currentPhase = BLACKHAWK_PHASE::TrackingPlayer;  // SetPhase would also restart the timer until the next attack
    return TrackPlayer(dt);
  }
  _lookTarget = GameEngine::CarPosition();
  StayAhead(dt);
  // StayAhead has already changed the height by 5 % of the difference. Together they change it about three times as fast as usual.
  _idealHoverHeightEased += (HoverHeight() - _idealHoverHeightEased) * Timers::Frac10();
  _attackTimer += Timers::UIDT();
  const bool hasFired = !_attackPrepped;
  if (!hasFired && _attackTimer > aimDuration && CanHitPlayer()) return FireAhead();
  if (hasFired && _phaseTimer > aimDuration) SetPhase(BLACKHAWK_PHASE::TrackingPlayer);
}

// ---- flight

void BlackHawkOld::TurnToLookTarget() {
  constexpr float slowdown = .25f;  // the helicopter turns at a quarter of the rate of Frac5
  const Vector3 toLookTarget = _lookTarget - engine::PositionOf(*this);
  if (engine::SqrMagnitude(toLookTarget) <= .01f) return;
  engine::Transform& transform = *object->Transform();
  const engine::Quaternion targetRotation = engine::LookRotation(toLookTarget);
  transform.SetRotation(engine::Slerp(transform.Rotation(), targetRotation, Timers::Frac5() * slowdown));
}

// Returns the point at which the helicopter's nose points. The faster the helicopter flies, the lower its nose.
Vector3 BlackHawkOld::GetLookAheadPoint() const {
  constexpr float distance = 10;              // m
  constexpr float noseDropPerSpeed = .0002f;  // the nose points lower by this many m, times the square of the speed in m/s
  constexpr float maxNoseDrop = 5;            // m
  constexpr float viewSwayRate = .7f;         // rad/s; the nose swings from side to side
  constexpr float viewSwayShare = .7f;        // share of the flight's current sway
  const float noseDrop = std::min(engine::SqrMagnitude(_smoothedVelocity) * noseDropPerSpeed, maxNoseDrop);
  const Vector3 viewSway = _sway * (std::sin(_phaseTimer * viewSwayRate) * viewSwayShare);
  return engine::PositionOf(*this) + engine::Normalized(_smoothedVelocity) * distance + viewSway - Vector3(0, noseDrop, 0);
}

// Moves the helicopter slowly from one random offset to the next.
void BlackHawkOld::Sway(float dt) {
  constexpr float maxSideways = 60, maxForwards = 30;  // m
  _swayTimer += dt;
  if (_swayTimer > _swayDuration) {
    _swayFrom = _swayTo;
    _swayTo = {DzMath::rsplit() * maxSideways, 0, DzMath::rsplit() * maxForwards};
    _swayTimer = 0;
    _swayDuration = RandomNorv::Range(2.f, 4.f);
  }
  _sway = engine::Lerp(_swayFrom, _swayTo, engine::SmoothStep(0, 1, engine::Clamp01(_swayTimer / _swayDuration)));
}

// Keeps the helicopter ahead of the player, at a slowly varying distance.
void BlackHawkOld::StayAhead(float dt) {
  constexpr float variation = .05f;      // share of the distance
  constexpr float variationRate = .18f;  // rad/s
  const Ref<AISteeringNode> nearestNode = PlayerNavigator() ? PlayerNavigator()->NearestNode() : nullptr;
  if (!nearestNode || !nearestNode->nextNode || !GameEngine::Instance()->Level()) return;
  _advancementSin += variationRate * dt;
  _idealHoverHeightEased += (HoverHeight() - _idealHoverHeightEased) * Timers::Frac5();
  const float distance = distanceAheadOfPlayer * (1 + variation * std::sin(_advancementSin));
  const Vector3 direction = engine::Normalized(PlayerNavigator()->TargetPosition() + _sway - GameEngine::CarPosition());
  FlyTo(GameEngine::CarPosition() + direction * distance, _idealHoverHeightEased, dt);
}

// Flies to the target. The helicopter turns slowly, and flies slowly while it turns.
void BlackHawkOld::FlyTo(Vector3 target, float height, float dt) {
  constexpr float fullSpeedDistance = 72;  // m
  constexpr float maxSpeed = 125;          // m/s
  constexpr float turnRate = 3;            // per second
  constexpr float maxStep = 10;            // longest way in m that the helicopter moves in a frame, however long the frame is
  engine::Transform& transform = *object->Transform();
  const Vector3 toTarget = target - transform.Position();
  const Vector3 direction = engine::Normalized(toTarget);
  _directionalVel = engine::Normalized(_directionalVel + direction * (turnRate * dt));
  const float distanceFactor = engine::Clamp01(engine::SqrMagnitude(toTarget) / (fullSpeedDistance * fullSpeedDistance));
  const float turnFactor = engine::Clamp01(engine::Magnitude(direction - _directionalVel));
  _forwardSpeed += (distanceFactor * (1 - turnFactor) * maxSpeed - _forwardSpeed) * Timers::Frac5();

  Vector3 nextPosition = transform.Position() + _directionalVel * engine::Clamp(_forwardSpeed * dt, 0, maxStep);
  nextPosition.y += dt * (height - nextPosition.y);

  const Vector3 velocity = (nextPosition - transform.Position()) / dt;
  _smoothedVelocity = engine::Lerp(_smoothedVelocity, velocity, Timers::Frac5());
  const bool hasReversed = engine::Dot(_smoothedVelocity, velocity) < 0;
  if (hasReversed) _smoothedVelocity = engine::Lerp(_smoothedVelocity, velocity, Timers::Frac20());
  transform.SetPosition(nextPosition);
}

// Returns the height at which the helicopter flies: 45 m above the road and above obstacles nearby. The closer a node of the road
// or an obstacle is, the more its height counts.
float BlackHawkOld::HoverHeight() const {
  constexpr float clearance = 45, nodeRadius = 100;  // m
  const Ref<TrackManager> track = GameEngine::Instance()->Level()->trackManager;
  const Ref<TrackPiece> piece = track ? track->GetTrackPieceUnderObject(object) : nullptr;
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
    const float strongerWeight = weight + weight * (1 - weight);  // obstacles count more than the nodes of the road
    raiseAbove(engine::PositionOf(*node), strongerWeight);
  }
  return height;
}

// ---- firing

// Returns true if the player is in front of the helicopter, and on the road.
bool BlackHawkOld::CanHitPlayer() const {
  constexpr float maxAngle = 30;  // degrees between its nose and the player
  const Vector3 toPlayer = engine::Normalized(GameEngine::CarPosition() - engine::PositionOf(*this));
  const bool facesPlayer = engine::Dot(toPlayer, object->Transform()->Forward()) >= std::cos(maxAngle * engine::Deg2Rad);
  return facesPlayer && GameEngine::PlayerCar()->Handling()->IsTouchingGround();
}

void BlackHawkOld::FireAhead() {
  // The missile sets off towards a point this many m ahead of the player. In flight, it turns towards a point at leadDistance.
  constexpr float targetDistance = 135;
  // The first missile comes down this many m farther ahead of the player than later missiles.
  constexpr float firstMissileLead = 50;
  _attackPrepped = false;
  if (attackSequence) GameEngine::Instance()->SetScriptedSequence(attackSequence, {.forceReset = true});
  const float leadDistance = missileLockLeadDistance + (_firstMissile ? firstMissileLead : 0);
  _firstMissile = false;
  const Vector3 carPosition = GameEngine::CarPosition();
  const Vector3 direction =
      PlayerNavigator() ? engine::Normalized(PlayerNavigator()->TargetPosition() - carPosition) : engine::Vector3Forward;
  Fire(carPosition + direction * targetDistance, leadDistance);
}

Ref<BlackHawkMissileOld> BlackHawkOld::Fire(Vector3 target, float leadDistance) {
  constexpr int smokeParticles = 30;
  if (!missileTemplate) return nullptr;
  const Ref<BlackHawkMissileOld> missile =
      missileTemplate->object->Copy(TrackManager::DynamicObjects())->Get<BlackHawkMissileOld>();
  missile->object->Transform()->SetPosition(missileExit ? missileExit->Position() : engine::PositionOf(*this));
  missile->object->Transform()->LookAt(target);
  missile->targetPoint = target;
  missile->leadDistance = leadDistance;
  missile->seekerStrength = missileLockSeekStrenth;

  if (launchSmoke) launchSmoke->Emit(smokeParticles);
  if (launchFlare) launchFlare->Play();
  // The helicopter is far away and the car is loud, so the sound is played at the car.
  Data_Audio::sounds().HelicopterMissileFire()->Play(GameEngine::PlayerCar() ? GameEngine::PlayerCar()->object : object);
  return missile;
}

Ref<BlackHawkMissileOld> BlackHawkOld::ManualFire(Vector3 target) {
  engine::LogInfo("manual fire");
  return Fire(target, missileLockLeadDistance);
}

// ---- not used by levels yet

void BlackHawkOld::FlyToTestTarget(float dt) {
  _lookTarget = GetLookAheadPoint();
  if (proxyTargetPoint_test) FlyTo(proxyTargetPoint_test->Position(), proxyTargetPoint_test->Position().y, dt);
}

void BlackHawkOld::ExitScene() {
  engine::LogInfo("set current phase to eit scene");
  _currentPhase = BLACKHAWK_PHASE::ExitScene;
}

}  // namespace KovraEngine
