// The position of a car on the track: its progress, the road beside it, and its place after a head start.
#include "core/DzMath.h"
#include "core/QuonLog.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

// ---- segment of the driving line

static bool IsPast(Vector3 position, const AISteeringNode& node) {
  return Dot(position - node.Position(), node.segmentNormalForward) > 0;
}

// Projects the position onto the line between two nodes. Returns false if it isn't beside that line, or if a node is missing, in
// which case outPosition becomes the position itself.
bool DriftCar::TryGetPathSegmentPosition(
    Vector3 inPosition, Ref<AISteeringNode> prevNode, Ref<AISteeringNode> nextNode, Vector3& outPosition) {
  outPosition = inPosition;
  if (!prevNode || !nextNode) return false;
  outPosition = engine::Vector3Zero;
  const Vector3 from = prevNode->Position();
  const Vector3 to = nextNode->Position();
  if (IsPast(inPosition, *nextNode) || Dot(inPosition - from, prevNode->segmentNormalForward) < 0) return false;
  outPosition = from + engine::Project(inPosition - from, to - from);
  return true;
}

// Finds the segment that begins or ends at hintNode and is closest to the position.
bool DriftCar::TryGetClosestTrackSegment(Vector3 inPosition, Ref<AISteeringNode> hintNode, TrackPositionSegmentData& segment) {
  segment = {};
  if (!hintNode) return false;
  float best = engine::Infinity;
  const auto compare = [&](Ref<AISteeringNode> from, Ref<AISteeringNode> to) {
    Vector3 point;
    if (!from || !to || !TryGetPathSegmentPosition(inPosition, from, to, point)) return;
    const float distance = engine::SqrMagnitude(point - inPosition);
    if (distance < best) {
      best = distance;
      segment = {from, to, point};
    }
  };
  compare(hintNode->prevNode, hintNode);
  compare(hintNode->altPrevNode, hintNode);
  compare(hintNode, hintNode->nextNode);
  compare(hintNode, hintNode->altNextNode);
  return bool(segment.NodeFrom);
}

static Ref<AISteeringNode> NearerNode(Vector3 position, Ref<AISteeringNode> a, Ref<AISteeringNode> b) {
  if (!a || !b) return a ? a : b;
  return engine::SqrMagnitude(a->Position() - position) < engine::SqrMagnitude(b->Position() - position) ? a : b;
}

// Finds the segment of the driving line at this place, starting from the node that the navigator knows. The navigator updates that
// node only a few times a second, so a fast car may be two nodes further on, or further back if it drives the wrong way.
static bool TryGetSegmentNear(Vector3 position, Ref<AISteeringNode> node, DriftCar::TrackPositionSegmentData& segment) {
  const bool isPast = node && IsPast(position, *node);
  while (node && !DriftCar::TryGetClosestTrackSegment(position, node, segment)) {
    if (isPast) node = NearerNode(position, node->altNextNode, node->nextNode);
    else node = NearerNode(position, node->altPrevNode, node->prevNode);
    // The car may be outside of a bend, beside the node itself, so that no segment contains its position.
    if (node && IsPast(position, *node) != isPast) return false;
  }
  return bool(node);
}

// ---- progress

// Returns where a position between two nodes lies: 0 beside the first, 1 beside the second. The way is measured at the position's
// distance from the driving line, since a bend is shorter on its inside.
static float FractionBetween(Vector3 position, const AISteeringNode& from, const AISteeringNode& to) {
  const Vector3 start = from.Position() + engine::Project(position - from.Position(), from.segmentNormalRight);
  const Vector3 end = to.Position() + engine::Project(position - to.Position(), to.segmentNormalRight);
  const float length = engine::Distance(start, end);
  return length > 0 ? engine::Magnitude(engine::Project(position - start, end - start)) / length : 0;
}

// Returns the progress in m of a place between two nodes. On an alternative branch, it is spread evenly over the branch: halfway
// along it, a car has half of the progress between the branch's ends. The nodes' own values jump where the branch ends, so cars
// side by side on both ways would swap positions.
static float ProgressBetween(Vector3 position, Ref<AISteeringNode> from, Ref<AISteeringNode> to) {
  const float length = engine::Distance(from->Position(), to->Position());
  float distanceDone = FractionBetween(position, *from, *to) * length;
  float distanceLeft = length - distanceDone;
  while (from->isAltPath && from->prevNode) {
    distanceDone += engine::Distance(from->Position(), from->prevNode->Position());
    from = from->prevNode;
  }
  while (to->isAltPath && to->nextNode) {
    distanceLeft += engine::Distance(to->Position(), to->nextNode->Position());
    to = to->nextNode;
  }
  const float pathLength = distanceDone + distanceLeft;
  const float fraction = pathLength > 0 ? distanceDone / pathLength : 0;
  return engine::LerpUnclamped(from->trackProgressValue, to->trackProgressValue, fraction);
}

void DriftCar::LocateOnDrivingLine() {
  const Vector3 position = object->Transform()->Position();
  _trackProgress = 0;
  if (!Navigator()) {
    _closestPointOnTrack = position;
    return;
  }
  const Ref<AISteeringNode> hint = Navigator()->NearestNode();
  TrackPositionSegmentData segment;
  if (TryGetSegmentNear(position, hint, segment)) {
    _trackProgress = ProgressBetween(position, segment.NodeFrom, segment.NodeTo);
    _closestPointOnTrack = segment.Position;
  } else if (hint) {
    _trackProgress = hint->trackProgressValue;
    _closestPointOnTrack = hint->Position();
  } else {
    if (!_currentTrackPiece) UpdateCurrentTrackPiece();
    engine::LogError("CalculatePositionOnTrack::closestNode is null" +
        (_currentTrackPiece ? " on: [" + _currentTrackPiece->object->name + "]" : ""));
  }
}

void DriftCar::CalculatePositionOnTrack(TrackProgressOptions options) {
  constexpr float maxDropAtFork = 3;         // m by which the progress of a car can drop where the road forks
  constexpr float defaultTrackLength = 174;  // m, without a level
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  const bool isSecondChance = options.resetMax && race->EngineState() == ENGINESTATE::playerDied;
  if (!isSecondChance && race->EngineState() != ENGINESTATE::running) return;

  const float previousProgress = _trackProgress;
  LocateOnDrivingLine();

  // At a fork, the progress can drop by a few metres although the car drives forwards. It then keeps the higher value.
  const bool drivesForwards = Dot(_handling->VelocityNormal(), GetPlanarTrackForward()) > 0;
  const bool isAtFork = drivesForwards && previousProgress - _trackProgress < maxDropAtFork;
  if (options.useHighestProgress || isAtFork) _trackProgress = std::max(_trackProgress, previousProgress);

  _trackProgressP = _trackProgress / (race->Level() ? race->Level()->EndNodeDistanceValue() : defaultTrackLength);
  _trackProgressMaxThisRace = options.resetMax ? _trackProgress : std::max(_trackProgressMaxThisRace, _trackProgress);
}

// ---- head start

static engine::Quaternion RotationOf(Ref<AISteeringNode> node) { return node->object->Transform()->Rotation(); }

void DriftCar::SetCarHeadstart(int headStartProgress, Vector3 fallbackPosition, engine::Quaternion fallbackRotation) {
  HeadStartProgress = float(headStartProgress);
  collectInitialSteeringNodes();
  Ref<AISteering> driver = _primaryInput.As<AISteering>();
  Ref<AISteeringNode> node = driver ? driver->NearestNodeInFront() : nullptr;
  if (!node) return;

  constexpr int maxSteps = 50;  // nodes; more road isn't built at the start
  for (int steps = 0; steps < maxSteps && node->trackProgressValue < HeadStartProgress && node->nextNode; ++steps)
    node = node->nextNode;

  Vector3 position = fallbackPosition;
  engine::Quaternion rotation = fallbackRotation;
  if (Ref<AISteeringNode> previousNode = node->prevNode) {
    const float fraction = engine::InverseLerp(previousNode->trackProgressValue, node->trackProgressValue, HeadStartProgress);
    position = engine::Lerp(previousNode->Position(), node->Position(), fraction);
    rotation = engine::Slerp(RotationOf(previousNode), RotationOf(node), fraction);
  } else QuonLog::LogError("node.prevNode is NULL! SPAWNING AT STARTLINE");

  // The new position must differ from the car's place at the start.
  if (object->Transform()->Position() == position) QuonLog::LogError("Forward spawning of AI car FAILED");
  object->Transform()->SetPositionAndRotation(position, rotation);
}

// ---- road beside the car

void DriftCar::UpdateCurrentTrackPiece() {
  Ref<LevelController> level = GameEngine::Instance()->Level();
  _currentTrackPiece = level && level->trackManager ? level->trackManager->GetTrackPieceUnderObject(object) : nullptr;
}

Ref<TrackPiece> DriftCar::NextTrackPiece() const { return _currentTrackPiece ? _currentTrackPiece->nextTrackPiece : nullptr; }

Vector3 DriftCar::GetPlanarTrackForward() const {
  if (!Navigator()) return engine::Vector3Forward;
  const Ref<AISteeringNode> node = Navigator()->NearestNode();
  const engine::SceneObject& directed = node ? *node->object : *object;
  return engine::Normalized(DzMath::Horizontal(directed.Transform()->Forward()));
}

bool DriftCar::IsFacingCorrectDirection() const {
  constexpr float minAlignment = .25f;  // cosine of 76 degrees
  if (!Navigator()) return false;
  const engine::Transform& transform = *object->Transform();
  const Vector3 targetDirection = engine::Normalized(Navigator()->TargetPosition() - transform.Position());
  return Dot(transform.Forward(), targetDirection) > minAlignment;
}

}  // namespace KovraEngine
