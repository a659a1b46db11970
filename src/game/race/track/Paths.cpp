#include "game/race/track/Paths.h"
#include "core/splines/BezierSpline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"

using engine::Clamp01, engine::Quaternion, engine::Vector3;

namespace KovraEngine {

REGISTER(PointPath);
REGISTER(CameraDollyPath);
REGISTER(TrajectoryPath);
REGISTER(PathFollower);

Quaternion PathBase::GetRotation(float normalizedTime) const {
  constexpr float lookAhead = .05f, lookBack = .01f;  // anticipates the next bend slightly; both are limited to the path's ends
  const Vector3 direction = GetPosition(normalizedTime + lookAhead) - GetPosition(normalizedTime - lookBack);
  constexpr float minSqrLength = .00001f;  // shorter vectors have no clear direction
  return engine::SqrMagnitude(direction) > minSqrLength ? engine::LookRotation(direction) : Quaternion(1, 0, 0, 0);  // no rotation
}

Vector3 PathBase::GetPositionAndTangent(float normalizedTime, Vector3 axis, Vector3& tangent) const {
  tangent = GetRotation(normalizedTime) * axis;
  return GetPosition(normalizedTime);
}

engine::Matrix4 PathBase::GetTransform(float normalizedTime, Vector3 scale) const {
  engine::Matrix4 matrix = glm::mat4_cast(GetRotation(normalizedTime));
  for (int i = 0; i < 3; ++i) matrix[i] *= scale[i];
  matrix[3] = engine::Vector4(GetPosition(normalizedTime), 1);
  return matrix;
}

void PointPath::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(points);
}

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

// ---- flight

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
  constexpr float segmentsPerSecond = 5;
  constexpr int minSegments = 2;
  const int segments = duration > 0 ? int(duration * segmentsPerSecond) + minSegments : 0;
  float minDistanceSqr = engine::Infinity;
  float bestTime = 0;
  Vector3 start = GetPosition(0);
  for (int i = 1; i <= segments; ++i) {
    const Vector3 end = GetPosition(float(i) / float(segments));
    const float length = engine::Distance(start, end);
    float distanceAlong = 0;  // m from `start`
    const float distanceSqr = DistanceToLineSqr(position, start, end, distanceAlong);
    if (distanceSqr < minDistanceSqr) {
      minDistanceSqr = distanceSqr;
      bestTime = (float(i - 1) + (length > 0 ? distanceAlong / length : 0)) / float(segments);
    }
    start = end;
  }
  return bestTime;
}

// ---- a follower

void PathFollower::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(path);
  FIELD(speed);
  FIELD(rotate);
  FIELD(rotationEasing);
}

// Looks for the point of the path that is closest to a point in front of the object, and moves there.
void PathFollower::EachFrame() {
  if (!path) return;
  engine::Transform& transform = *object->Transform();
  const float step = speed * engine::Clock::delta;
  const float time = path->GetNormalizedTime(transform.TransformPoint(engine::Vector3Forward * step));
  const Vector3 target = path->GetPosition(time);
  const Vector3 toTarget = target - transform.Position();
  if (rotate != RotateType::None) {
    constexpr float minSqrLength = .001f;  // a shorter movement has no clear direction
    Quaternion rotation = transform.Rotation();
    if (rotate == RotateType::PathRotation) rotation = path->GetRotation(time);
    else if (engine::SqrMagnitude(toTarget) > minSqrLength) rotation = engine::LookRotation(toTarget);
    if (rotationEasing > 0) rotation = engine::Slerp(transform.Rotation(), rotation, engine::Clock::delta * rotationEasing);
    transform.SetRotation(rotation);
  }
  transform.SetPosition(engine::MoveTowards(transform.Position(), target, step));
}

}  // namespace KovraEngine
