#include "game/race/opponents/AISteering.h"
#include "core/ExtensionsGizmos.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Dot, engine::LogError, engine::Normalized, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(AISteering);

using Gizmos = Norv::Extensions::ExtensionsGizmos;

static constexpr float nearestNodeInterval = .33f;  // s between two searches for the nearest node

engine::Static<float> AISteering::_ncTimerGlobalOffset{0};

void AISteering::Declare(engine::Declaration& d) {
  CarInput::Declare(d);
  FIELD(canMakeAltPathDecisions);
  FIELD(targetingMode);
  FIELD(maxSteer);
  FIELD(easeIn);
  FIELD(easeInDuration);
}

// Starts each driver with different times and phases, so that drivers neither search for nodes in the same frame nor weave in step.
void AISteering::Setup() {
  constexpr float maxFarCheckDelay = .5f;   // s
  constexpr float nearCheckStagger = .05f;  // s between the searches of two drivers
  constexpr float maxPhase = 10;            // radians; covers the whole wave
  _farNodeRecheckTimer = RandomNorv::Value() * maxFarCheckDelay;
  _nearNodeCheckTimer = _ncTimerGlobalOffset;
  _ncTimerGlobalOffset = std::fmod(_ncTimerGlobalOffset + nearCheckStagger, nearestNodeInterval);  // for the next driver
  _wanderSine = RandomNorv::Value() * maxPhase;
  _wanderStrengthSine = RandomNorv::Value() * maxPhase;
  ResetLTP();
}

void AISteering::ResetLTP() {
  constexpr float distance = 50;  // m
  _lerpedTargetPosition = CarPosition() + object->Transform()->Forward() * distance;
}

bool AISteering::HasControl() const {
  if (_hasControl) return true;
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->CurrentScriptedSequenceHasAIControl();
}

// ---- each frame

void AISteering::EachFrame() {
  if (Timers::GameDT() > 0) AILogic();  // skipped while paused, since timers and random draws would change the driving afterwards
}

void AISteering::AILogic() {
  if (!Car() || !Car()->Handling()) return;
  AddMissingLevelNodes();
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Level() || Car()->DidCrash) return;

  // The nearest node may have been removed with its track piece, since a driver with a target object doesn't search for nodes.
  if (!_nearestNode) InitNodes();
  if (targetingMode == TARGETING_MODE::trackNodes) FollowTrack();
  else FollowObject();
  _lerpedTargetPosition += (_targetPosition - _lerpedTargetPosition) * Timers::Frac10();

  AnalyseForwardDanger();
  UseBoost();
  UpdateLastNodePassed();
  Steer();
  if (Gizmos::Show) DrawDebugArrows();
}

bool AISteering::CanSteer() const {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  return HasControl() && state != ENGINESTATE::loading && state != ENGINESTATE::raceIntro;
}

// Sets mCurrentSteerBase, which the car follows. After a reset, the steering fades in.
void AISteering::Steer() {
  if (CanSteer()) {
    CalculatePrimarySteeringAngle();
    if (!Car()->IsPlayer) CalculateVehicleAvoidance();
    CalculateCrashPreventionFromSideProbes();
  }
  constexpr float fadeInRate = .75f;  // per second
  _initialSteerBuffer = engine::Clamp01(_initialSteerBuffer + Timers::GameDT() * fadeInRate);
  mCurrentSteerBase *= _initialSteerBuffer;
}

// Debug view: a white arrow to the steering target, a red one along the velocity, a green one to the target node.
void AISteering::DrawDebugArrows() {
  constexpr engine::Vector2 head(1.2f, 2);
  constexpr float height = 3;  // m
  const Vector3 car = CarPosition() + engine::Vector3Up * height;
  const auto drawArrow = [&](Vector3 to, engine::Color color) {
    Gizmos::DrawDebugArrow(car, to + engine::Vector3Up * height, head, engine::Vector3Up, color, 0);
  };
  drawArrow(_lerpedTargetPosition, {1, 1, 1, 1});
  drawArrow(CarPosition() + Car()->Handling()->velocity(), {1, .25f, .2f, 1});
  if (_targetNode) drawArrow(_targetNode->Position(), {.3f, 1, .4f, 1});
}

// ---- target position

// Aims at a point 2 m to the right or left of the target object. The driver changes the side now and then.
void AISteering::FollowObject() {
  constexpr float sideChangeChance = .04f;  // per frame
  constexpr float sideOffset = 2;           // m
  if (!_targetTransform) return;
  if (Happens(sideChangeChance)) targetRHS = -targetRHS;
  _targetPosition = _targetTransform->Position() + _targetTransform->Right() * (sideOffset * targetRHS);
}

void AISteering::FollowTrack() {
  constexpr float nearbyNodesInterval = .5f;  // s
  constexpr size_t minNearbyNodes = 3;        // if fewer nodes are left, searches again at once
  _isOnAltPath = IsOnAltPath();

  _farNodeRecheckTimer += Timers::GameDT();
  if (_farNodeRecheckTimer > nearbyNodesInterval || _nearbyNodes.size() < minNearbyNodes) {
    _farNodeRecheckTimer = 0;
    UpdateNearbyNodes();
  }
  _targetNode = ChooseTargetNode();

  _nearNodeCheckTimer -= Timers::GameDT();
  if (_nearNodeCheckTimer < 0) {
    _nearNodeCheckTimer = nearestNodeInterval;
    UpdateNearestNode();
    if (_nearestNode) _currentSwerveRadius = _nearestNode->swerveRadius;
  }
  _targetPosition = _targetNode ? FindTargetPoint() : PointBeyondNearestNode();
}

// Returns the target for the case that no node ahead is in sight.
Vector3 AISteering::PointBeyondNearestNode() const {
  if (!_nearestNode) {
    LogError("AISteering::AILogic ### Navigation failed -- _targetNode and _nearestNode are both null > _targetNode with nulls");
    return CarPosition() + object->Transform()->Forward();
  }
  constexpr float minDistance = 25;  // m
  constexpr float margin = 25;       // m
  const float distance = std::max(engine::Distance(CarPosition(), _nearestNode->Position()), minDistance) + margin;
  return _nearestNode->Position() + _nearestNode->object->Transform()->Forward() * distance;
}

// Returns the point at which the driver aims. It lies on the line from the target node to the next one: 200 m beyond the target
// node if that point is in sight, otherwise at the furthest visible place within 50 m of the car.
Vector3 AISteering::FindTargetPoint() const {
  constexpr float straightDistance = 200;  // m beyond the target node
  constexpr float maxDistance = 50;        // m from the car
  constexpr float step = 20;               // m between the places that are tried
  constexpr int maxSteps = 10;

  const Vector3 nodePosition = _targetNode->Position();
  const Vector3 nodeForward = _targetNode->object->Transform()->Forward();
  const Node next = GetNextNode(_targetNode);
  const Vector3 direction = next ? Normalized(next->Position() - nodePosition) : nodeForward;
  const Vector3 farPoint = nodePosition + direction * straightDistance;
  if (CheckLOSToPoint(farPoint)) return farPoint;

  Vector3 target = nodePosition + nodeForward * _targetNode->swerveRadius * .5f;  // just beyond the node, usually by 4.5 m
  for (int i = 1; i <= maxSteps; ++i) {
    const Vector3 candidate = nodePosition + direction * (step * float(i));
    const bool isNear = engine::SqrMagnitude(candidate - CarPosition()) < maxDistance * maxDistance;
    if (!isNear || !CheckLOSToPoint(candidate)) break;
    target = candidate;
  }
  return target;
}

// ---- respawning

static Ref<AISteeringNode> NodeBehindPlayer() {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Ref<AISteering> navigator = player ? player->Navigator() : nullptr;
  if (!navigator || !navigator->NearestNode()) return nullptr;
  return navigator->NearestNode()->prevNode;
}

// Cars respawn at _lastNodePassed after a crash. In spite of its name, it is the last node that the car was about to reach, so that
// the car loses no distance.
void AISteering::UpdateLastNodePassed() {
  if (_nearestNode && _nearestNode->nextNode) {
    const Vector3 roadDirection = Normalized(_nearestNode->nextNode->Position() - _nearestNode->Position());
    const bool isNodeAhead = Dot(_nearestNode->Position() - CarPosition(), roadDirection) > 0;
    if (isNodeAhead) _lastNodePassed = _nearestNode;
    return;
  }
  if (_lastNodePassed) return;

  // The car hasn't come near any node yet.
  _lastNodePassed = NodeBehindPlayer();
  if (_lastNodePassed || _allNodes.empty()) return;
  LogError("AISteering::AILogic ### something went seriously wrong with the AI finding a node to respawn on");
  _lastNodePassed = _allNodes.front();
}

}  // namespace KovraEngine
