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
  constexpr float maxFarCheckDelay = .5f, nearCheckStagger = .05f;  // s
  constexpr float maxPhase = 10;                                    // radians; covers the whole wave
  _farNodeRecheckTimer = RandomNorv::Value() * maxFarCheckDelay;
  _nearNodeCheckTimer = _ncTimerGlobalOffset;
  // Gives the next driver a different start time.
  _ncTimerGlobalOffset = std::fmod(_ncTimerGlobalOffset + nearCheckStagger, nearNodeCheckInterval);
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
bool AISteering::CanSteer() const {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  return HasControl() && state != ENGINESTATE::loading && state != ENGINESTATE::raceIntro;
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
  else if (_targetTransform) _targetPosition = PointBeside(*_targetTransform);
  _lerpedTargetPosition += (_targetPosition - _lerpedTargetPosition) * Timers::Frac10();

  AnalyseForwardDanger();
  UseBoost();
  UpdateLastNodePassed();
  Steer();
  if (Gizmos::Show) DrawDebugArrows();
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

// Returns a point 2 m to the right or left of the target. The driver changes the side now and then.
Vector3 AISteering::PointBeside(engine::Transform& target) {
  constexpr float sideChangeChance = .04f;  // per frame
  constexpr float sideOffset = 2;           // m
  if (Happens(sideChangeChance)) targetRHS = -targetRHS;
  return target.Position() + target.Right() * (sideOffset * targetRHS);
}

void AISteering::FollowTrack() {
  _isOnAltPath = IsOnAltPath();
  UpdateTrackNodes();
  _targetPosition = FindTargetPoint();
}

// Returns the target for the case that no node ahead is in sight.
Vector3 AISteering::PointBeyondNearestNode() const {
  if (!_nearestNode) {
    LogError("AISteering::AILogic ### Navigation failed -- _targetNode and _nearestNode are both null > _targetNode with nulls");
    return CarPosition() + object->Transform()->Forward();
  }
  constexpr float minDistance = 25, margin = 25;  // m
  const float distance = std::max(engine::Distance(CarPosition(), _nearestNode->Position()), minDistance) + margin;
  return _nearestNode->Position() + _nearestNode->object->Transform()->Forward() * distance;
}

// Returns the point at which the driver aims: 200 m beyond the target node if that point is in sight, otherwise the furthest
// visible point of the line within 50 m of the car.
Vector3 AISteering::FindTargetPoint() const {
  constexpr float straightDistance = 200;  // m beyond the target node
  constexpr float maxDistance = 50;        // m from the car
  constexpr float step = 20;               // m between the points that are tried
  constexpr int maxSteps = 10;
  if (!_targetNode) return PointBeyondNearestNode();

  const Vector3 nodePosition = _targetNode->Position();
  const Vector3 forward = _targetNode->object->Transform()->Forward();
  const Node next = GetNextNode(_targetNode);
  const Vector3 direction = next ? Normalized(next->Position() - nodePosition) : forward;
  const Vector3 farPoint = nodePosition + direction * straightDistance;
  if (CheckLOSToPoint(farPoint)) return farPoint;

  // Starts at a point just beyond the node, usually by 4.5 m, and moves it further while the next point is near and in sight.
  Vector3 target = nodePosition + forward * _targetNode->swerveRadius * .5f;
  for (int i = 1; i <= maxSteps; ++i) {
    const Vector3 candidate = nodePosition + direction * (step * float(i));
    const bool isNear = engine::SqrMagnitude(candidate - CarPosition()) < maxDistance * maxDistance;
    if (!isNear || !CheckLOSToPoint(candidate)) break;
    target = candidate;
  }
  return target;
}

// Returns true if the car hasn't reached the node yet.
static bool IsAhead(AISteeringNode& node, Vector3 car) {
  const Vector3 roadDirection = Normalized(node.nextNode->Position() - node.Position());
  return Dot(node.Position() - car, roadDirection) > 0;
}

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
    if (IsAhead(*_nearestNode, CarPosition())) _lastNodePassed = _nearestNode;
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
