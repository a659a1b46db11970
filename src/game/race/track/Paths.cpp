#include "game/race/track/Paths.h"
#include "core/splines/BezierSpline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"

using engine::Clamp01, engine::Quaternion, engine::Vector3;

namespace KovraEngine {

REGISTER(PointPath);
REGISTER(TrajectoryPath);
REGISTER(CameraDollyPath);
REGISTER(PathFollower);

Quaternion PathBase::GetRotation(float normalizedTime) const {
  // Both are shares of the path. Looking further ahead than back anticipates the next bend.
  constexpr float lookAhead = .05f;
  constexpr float lookBack = .01f;
  constexpr float minSqrLength = .00001f;  // shorter vectors have no clear direction
  const Vector3 direction = GetPosition(normalizedTime + lookAhead) - GetPosition(normalizedTime - lookBack);
  if (engine::SqrMagnitude(direction) <= minSqrLength) return Quaternion(1, 0, 0, 0);  // no rotation
  return engine::LookRotation(direction);
}

engine::Matrix4 PathBase::GetTransform(float normalizedTime, Vector3 scale) const {
  engine::Matrix4 matrix = glm::mat4_cast(GetRotation(normalizedTime));
  for (int i = 0; i < 3; ++i) matrix[i] *= scale[i];
  matrix[3] = engine::Vector4(GetPosition(normalizedTime), 1);
  return matrix;
}

Vector3 PathBase::GetPositionAndTangent(float normalizedTime, Vector3 axis, Vector3& tangent) const {
  tangent = GetRotation(normalizedTime) * axis;
  return GetPosition(normalizedTime);
}

void PointPath::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(points);
}

// ---- trajectories

void TrajectoryPath::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(force);
  FIELD(gravityScale);
  FIELD(auxiliaryForce);
  FIELD(mass);
  FIELD(drag);
  FIELD(duration);
}

Vector3 TrajectoryPath::GetPosition(float normalizedTime) const {
  const Vector3 launchVelocity = object->Transform()->Forward() * (force / mass);
  const Vector3 acceleration = engine::Physics::Gravity * gravityScale + auxiliaryForce;
  const float time = Clamp01(normalizedTime) * duration;
  if (drag > 0) return PositionWithDrag(launchVelocity, acceleration, time);
  return object->Transform()->Position() + launchVelocity * time + acceleration * (time * time / 2);
}

// Returns the position after `time` seconds of flight with drag. Calculates it in the same steps as the physics engine does for
// rigid bodies.
Vector3 TrajectoryPath::PositionWithDrag(Vector3 launchVelocity, Vector3 acceleration, float time) const {
  const float step = engine::Clock::step;
  const float dragFactor = Clamp01(1 - step * drag);
  Vector3 position = object->Transform()->Position();
  Vector3 velocity = launchVelocity;
  for (float elapsed = 0; elapsed < time; elapsed += step) {
    velocity = (velocity + acceleration * step) * dragFactor;
    position += velocity * step;
  }
  return position;
}

// Approximates the trajectory by straight segments, and returns the time of the closest point on them.
float TrajectoryPath::GetNormalizedTime(Vector3 position) const {
  if (duration <= 0) return 0;
  constexpr float segmentsPerSecond = 5;
  constexpr int minSegments = 2;
  const int segments = minSegments + int(duration * segmentsPerSecond);
  float minDistanceSqr = engine::Infinity;
  float bestTime = 0;
  Vector3 start = GetPosition(0);
  for (int i = 1; i <= segments; ++i) {
    const Vector3 end = GetPosition(float(i) / float(segments));
    float distanceAlong = 0;  // m from `start` to the closest point
    const float distanceSqr = DistanceToLineSqr(position, start, end, distanceAlong);
    if (distanceSqr < minDistanceSqr) {
      const float length = engine::Distance(start, end);
      const float progress = length > 0 ? distanceAlong / length : 0;  // within the segment
      minDistanceSqr = distanceSqr;
      bestTime = (float(i - 1) + progress) / float(segments);
    }
    start = end;
  }
  return bestTime;
}

// ---- not used by the game yet

void CameraDollyPath::Declare(engine::Declaration& d) {
  PointPath::Declare(d);
  FIELD(stepsPerSegment);
}

void CameraDollyPath::AtCreation() {
  const engine::Ref<Norv::Splines::BezierSpline> spline = object->Get<Norv::Splines::BezierSpline>();
  if (!spline) return;
  const int steps = std::max(spline->CurveCount() * stepsPerSegment, 1);
  points.Clear();
  for (int i = 0; i <= steps; ++i) points.Add(spline->GetLocalPoint(float(i) / float(steps)));
}

void PathFollower::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(path);
  FIELD(speed);
  FIELD(rotate);
  FIELD(rotationEasing);
}

// Moves to the path's point that is closest to a place one step ahead of the object. The point that is closest to the object itself
// would be where it already is.
void PathFollower::EachFrame() {
  if (!path) return;
  engine::Transform& transform = *object->Transform();
  const float step = speed * engine::Clock::delta;
  const Vector3 pointAhead = transform.TransformPoint(engine::Vector3Forward * step);
  const float time = path->GetNormalizedTime(pointAhead);
  const Vector3 target = path->GetPosition(time);

  constexpr float minSqrLength = .001f;  // a shorter movement has no clear direction
  const Vector3 movement = target - transform.Position();
  const bool hasDirection = engine::SqrMagnitude(movement) > minSqrLength;
  if (rotate == RotateType::PathRotation) TurnTowards(path->GetRotation(time));
  if (rotate == RotateType::MoveVector && hasDirection) TurnTowards(engine::LookRotation(movement));

  transform.SetPosition(engine::MoveTowards(transform.Position(), target, step));
}

void PathFollower::TurnTowards(Quaternion rotation) {
  engine::Transform& transform = *object->Transform();
  if (rotationEasing > 0) rotation = engine::Slerp(transform.Rotation(), rotation, engine::Clock::delta * rotationEasing);
  transform.SetRotation(rotation);
}

}  // namespace KovraEngine
