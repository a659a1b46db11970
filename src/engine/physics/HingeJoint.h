#pragma once
#include <memory>
#include "engine/physics/RigidBody.h"

class btHingeConstraint;

namespace engine {

// Connects the body of its object to another body, so that it only rotates about an axis, like a door. The two bodies don't collide
// with each other. The angle is 0 in the pose in which they are connected.
class HingeJoint : public Component {
 public:
  Ref<RigidBody> ConnectedBody() const { return connectedBody; }  // null: fixed in the world
  void SetConnectedBody(Ref<RigidBody> to);
  Vector3 Anchor() const { return anchor; }  // m, a point of the axis in the object's own space
  void SetAnchor(Vector3 to);
  Vector3 Axis() const { return axis; }  // direction in the object's own space
  void SetAxis(Vector3 to);

  float Angle() const;                   // degrees
  void SetUseLimits(bool on);            // by default, the joint turns freely
  void SetLimits(float min, float max);  // degrees, in either order

  void Declare(Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;
  HingeJoint();
  ~HingeJoint() override;

 private:
  friend class physics::Solver;
  void MarkChanged();
  void ApplyLimits();

  Ref<RigidBody> connectedBody;
  Vector3 anchor{0};
  Vector3 axis{1, 0, 0};
  bool useLimits = false;
  float min = 0;  // degrees
  float max = 0;  // degrees

  bool isOn = false;                         // true between AtEnable and AtDisable
  bool isQueued = false;                     // the joint is in the solver's list of changes
  std::unique_ptr<btHingeConstraint> hinge;  // null until the next step or query, and while one of the bodies is disabled
};

}  // namespace engine
