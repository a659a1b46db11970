// Camera positions for the shots of scripted sequences: above a wreck, ahead of two cars, or beside a target.
#include <algorithm>
#include <cmath>
#include <optional>
#include "core/DzMath.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/SequenceCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Lerp, engine::Normalized, engine::Transform, engine::Vector3;

namespace KovraEngine {

// Returns the position to which the camera moves, according to the sequence's cameraPlacement.
Vector3 SequenceCamera::PositionFor(const ScriptedSequence& sequence) {
  using enum ScriptedSequence::CameraPlacement;
  if (sequence.customLookTarget && sequence.cameraPlacement == BeforeBoth) return PositionAheadOfBothCars(sequence);
  if (sequence.customLookTarget && sequence.cameraPlacement == BesideTarget) return PositionBesideTarget(sequence);
  const Vector3 position = sequence.staysOverRoad ? WreckPosition(sequence) : sequence.PositionCurrent();
  return sequence.cameraPlacement == AroundCar ? FindUnobstructedPosition(sequence, Car(), position) : position;
}

// ---- positions above the road. linePoint: the nearest point of the driving line, on which the AI drives

// Returns the position, moved to within this horizontal distance of linePoint.
static Vector3 LimitSideDistance(Vector3 linePoint, Vector3 position, float maxDistance) {
  const Vector3 lateral = DzMath::Horizontal(position - linePoint);
  const float distance = engine::Magnitude(lateral);
  return distance > maxDistance ? position - lateral * (1 - maxDistance / distance) : position;
}

// Limits the position to the free space above the road: between trees and walls, above the traffic, below signs and bridges.
static Vector3 ClampToRoad(Vector3 linePoint, Vector3 position) {
  constexpr float maxDistance = 5, minHeight = 3.4f, maxHeight = 4.6f;  // m from linePoint
  position.y = engine::Clamp(position.y, linePoint.y + minHeight, linePoint.y + maxHeight);
  return LimitSideDistance(linePoint, position, maxDistance);
}

// Returns the horizontal direction of the driving line near this position: that between two of its points, which are `range` m
// before and after the position.
static Vector3 RoadDirection(const AISteeringNode& node, Vector3 position, float range) {
  const Vector3 step = node.segmentNormalForward * range;
  return Normalized(DzMath::Horizontal(node.NearestPointOnLine(position + step) - node.NearestPointOnLine(position - step)));
}

// ---- the player's own wreck

// Moves the camera's position above the road. If the car would then fill the picture, also moves the camera away along the road.
// The camera stays on the same side of the car, ahead or behind, as in the last frame. previousOffset: from the car to the camera
// in the last frame; 0 in the first frame
static Vector3 MoveAboveRoad(const DriftCar& car, Vector3 position, Vector3 previousOffset) {
  constexpr float minDistance = 10;  // m, horizontally
  const auto node = car.Navigator() ? car.Navigator()->NearestNode() : nullptr;
  if (!node) return position;
  position = ClampToRoad(node->NearestPointOnLine(position), position);
  const Vector3 offset = DzMath::Horizontal(position - car.object->Transform()->Position());
  const float missing = minDistance * minDistance - engine::SqrMagnitude(offset);  // m²
  if (missing <= 0) return position;

  const Vector3 roadDirection = RoadDirection(*node, position, minDistance);
  const float ahead = engine::Dot(offset, roadDirection);
  const float previousAhead = engine::Dot(previousOffset == engine::Vector3Zero ? offset : previousOffset, roadDirection);
  // Uses Pythagoras' theorem to increase the distance along the road; the sideways distance stays the same. Keeps the previous
  // sign, so that the camera doesn't jump from one end of the car to the other.
  const float requiredAhead = std::copysign(std::sqrt(ahead * ahead + missing), previousAhead);
  position += roadDirection * (requiredAhead - ahead);
  return ClampToRoad(node->NearestPointOnLine(position), position);
}

// Returns the camera's position for a view of the wreck. position: where the sequence wants the camera
Vector3 SequenceCamera::WreckCameraPosition(const WreckView& view, Vector3 position) const {
  constexpr float distanceFactor = .5f;  // share of the sequence's distance beside the road, where towers and rocks are close
  const Vector3 wreck = Car().Position();
  const Vector3 offset = engine::AngleAxis(view.orbitAngle, engine::Vector3Up) * (position - wreck);
  if (!view.isOverRoad) return wreck + offset * distanceFactor;
  return MoveAboveRoad(*chaseCamera.cameraSubject, wreck + offset, view.offsetFromCar);
}

// Returns the camera's position for the current view of the wreck, and remembers it for the next frame.
Vector3 SequenceCamera::WreckPosition(const ScriptedSequence& sequence) {
  const Vector3 position = WreckCameraPosition(wreckView, sequence.PositionCurrent());
  wreckView.offsetFromCar = position - Car().Position();
  return position;
}

// ---- shots of a target

// Returns the camera's offset from the filmed car at this moment of the shot, in m: x to its right, y up, z ahead.
static Vector3 ShotOffset(const ScriptedSequence& sequence) {
  return Lerp(sequence.cameraDeviationPositionA, sequence.cameraDeviationPositionB, sequence.SequenceP());
}
static Vector3 RightOf(Vector3 forward) { return engine::Cross(engine::Vector3Up, forward); }

// Returns a position in line with both cars and in front of them. Which car is in front is decided when the shot begins.
Vector3 SequenceCamera::PositionAheadOfBothCars(const ScriptedSequence& sequence) {
  constexpr float sideBySideDistance = 4;                                                     // m
  const Vector3 forward = Normalized(DzMath::Horizontal(chaseCamera.EasedSubjectForward()));  // smoothed, since either car may spin
  const Vector3 toTarget = DzMath::Horizontal(sequence.customLookTarget->Position() - Car().Position());
  const float ahead = engine::Dot(toTarget, forward);
  if (sequence.CurrentTime() <= 0) isTargetBehind = ahead < 0;

  // The direction from the rear car to the front one. While the cars are side by side, it points along the road, and so changes
  // gradually when one car overtakes the other.
  const float order = engine::Clamp(ahead / sideBySideDistance, -1, 1);  // 1: the target is ahead
  const Vector3 direction = Normalized(forward * sideBySideDistance + toTarget * order);

  const Vector3 offset = ShotOffset(sequence);
  const Transform& frontCar = isTargetBehind ? Car() : *sequence.customLookTarget;
  const Vector3 position =
      frontCar.Position() + direction * offset.z + engine::Vector3Up * offset.y + RightOf(direction) * offset.x;
  return FindUnobstructedPosition(sequence, frontCar, position);
}

// Returns the size of the wreck compared with a car. At the usual distance a lorry would show nothing but its bonnet.
static float SizeFactor(const Transform& wreck) {
  constexpr float halfLength = 2.5f, halfHeight = .8f;  // m, of a car
  constexpr float maxFactor = 2;
  const auto car = wreck.object->Get<DriftCar>(engine::Scope::Ancestors);
  if (!car || !car->vehicle || !car->vehicle->MeshCollider || !car->vehicle->MeshCollider->Mesh()) return 1;
  const Vector3 halfExtents = car->vehicle->MeshCollider->Mesh()->bounds.extents;
  return engine::Clamp(std::max(halfExtents.z / halfLength, halfExtents.y / halfHeight), 1, maxFactor);
}

// Returns a position beside the target. The camera stays above the road, since signs and trunks beside it would fill the picture.
Vector3 SequenceCamera::PositionBesideTarget(const ScriptedSequence& sequence) {
  constexpr float maxSideDistance = 6.5f;  // m from the driving line
  const Transform& target = *sequence.customLookTarget;
  const Vector3 offset = ShotOffset(sequence) * SizeFactor(target);
  const Vector3 forward = Normalized(DzMath::Horizontal(chaseCamera.EasedSubjectForward()));
  Vector3 position = target.Position() + forward * offset.z + RightOf(forward) * offset.x;
  const DriftCar& car = *chaseCamera.cameraSubject;
  if (const auto node = car.Navigator() ? car.Navigator()->NearestNode() : nullptr)
    position = LimitSideDistance(node->NearestPointOnLine(position), position, maxSideDistance);

  // If a wreck is thrown high, the camera rises just far enough to see more than its underside.
  constexpr float heightFactor = .6f;  // the camera rises by this share of the height at which the target flies
  const auto level = GameEngine::Instance()->Level();
  const std::optional<float> foundHeight = level ? level->getGroundHeightAt(position, offset.y) : std::nullopt;
  const float groundHeight = foundHeight.value_or(target.Position().y);
  position.y = std::max(groundHeight + offset.y, Lerp(groundHeight, target.Position().y, heightFactor));
  return FindUnobstructedPosition(sequence, target, position);
}

}  // namespace KovraEngine
