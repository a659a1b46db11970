#pragma once
#include <algorithm>
#include "core/splines/PointPathArray.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

// A path through a level. normalizedTime is a position on the path, from 0 at its start to 1 at its end.
class PathBase : public engine::Component {
 public:
  // Returns the normalizedTime of the point that is closest to this position.
  virtual float GetNormalizedTime(engine::Vector3 position) const = 0;
  virtual engine::Vector3 GetPosition(float normalizedTime) const = 0;
  virtual engine::Quaternion GetRotation(float normalizedTime) const;  // its z axis points along the path
  engine::Matrix4 GetTransform(float normalizedTime, engine::Vector3 scale) const;

  // ---- not called by the game yet
  engine::Vector3 GetClosestPoint(engine::Vector3 fromPosition) const { return GetPosition(GetNormalizedTime(fromPosition)); }
  // Returns the position, and sets `tangent` to the direction that `axis` has there. Vector3Forward gives the path's direction.
  engine::Vector3 GetPositionAndTangent(float normalizedTime, engine::Vector3 axis, engine::Vector3& tangent) const;
};

// A path through points in the local space of its object, initially 10 m straight ahead.
class PointPath : public PathBase {
 public:
  PointPathArray points{{engine::Vector3(0), engine::Vector3(0, 0, 10)}};
  float GetNormalizedTime(engine::Vector3 position) const override {
    return points.GetNormalizedTime(object->Transform()->InverseTransformPoint(position));
  }
  engine::Vector3 GetPosition(float normalizedTime) const override {
    return object->Transform()->TransformPoint(points.GetPoint(normalizedTime));
  }
  void Declare(engine::Declaration& d) override;
};

// The trajectory of something that is thrown along the z axis of the object, such as a pick-up.
class TrajectoryPath : public PathBase {
 public:
  float force = 1;                             // m/s at the start, for a mass of 1
  float Duration() const { return duration; }  // s of flight
  void SetDuration(float to) { duration = std::max(to, 0.f); }

  float GetNormalizedTime(engine::Vector3 position) const override;
  engine::Vector3 GetPosition(float normalizedTime) const override;
  void Declare(engine::Declaration& d) override;

  // ---- not used by templates yet
  static constexpr float MIN_MASS = .001f;
  engine::Vector3 gravityScale{1};
  engine::Vector3 auxiliaryForce{0};  // m/s² in addition to gravity
  float Mass() const { return mass; }
  void SetMass(float to) { mass = std::max(to, MIN_MASS); }
  float Drag() const { return drag; }  // fraction of the speed lost per second
  void SetDrag(float to) { drag = std::max(to, 0.f); }

 private:
  engine::Vector3 PositionWithDrag(engine::Vector3 launchVelocity, engine::Vector3 acceleration, float time) const;
  float mass = 1;
  float drag = 0;
  float duration = 1;
};

// ---- not used by the game yet; --demo road shows them

// A path for cameras along the spline on its object.
class CameraDollyPath : public PointPath {
 public:
  int stepsPerSegment = 10;  // number of points sampled from each curve of the spline
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};

// Moves its object along a path.
class PathFollower : public engine::Component {
 public:
  // PathRotation: turns like the path. MoveVector: looks in the direction of its movement.
  ENUM_IN_CLASS(RotateType, None, PathRotation, MoveVector)
  engine::Ref<PathBase> path;
  float speed = 1;  // m/s
  RotateType rotate = RotateType::MoveVector;
  float rotationEasing = 5;  // share of the remaining turn per second; 0: turns immediately
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void TurnTowards(engine::Quaternion rotation);  // by as much as rotationEasing allows in a frame
};

}  // namespace KovraEngine
