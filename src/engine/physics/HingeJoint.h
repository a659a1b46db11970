#pragma once
#include "engine/physics/RigidBody.h"

class btHingeConstraint;

namespace engine {

// Holds the body of its object to another one, so that it only swings about an axis, like a door. The two ignore each
// other's colliders. The joint begins as the bodies stand when it is first stepped; angles count from there.
class HingeJoint : public Component {
 public:
  Ref<RigidBody> ConnectedBody() const { return connectedBody; }  // none: held by the world
  void SetConnectedBody(Ref<RigidBody> to);
  Vector3 Anchor() const { return anchor; }  // m, a point of the axis in the object's own space
  void SetAnchor(Vector3 to);
  Vector3 Axis() const { return axis; }  // direction in the object's own space
  void SetAxis(Vector3 to);
  bool UseLimits() const { return useLimits; }
  void SetUseLimits(bool on);
  float Min() const { return min; }  // degrees; when above Max, the two change places
  float Max() const { return max; }
  void SetLimits(float min, float max);
  float Angle() const;  // degrees

  void Declare(Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;
  HingeJoint();
  ~HingeJoint() override;

 private:
  friend class physics::Solver;
  void Change();
  void Limit();

  Ref<RigidBody> connectedBody;
  Vector3 anchor{0}, axis{1, 0, 0};
  bool useLimits = false;
  float min = 0, max = 0;
  bool isOn = false, noted = false;          // noted: waits in the solver's list
  std::unique_ptr<btHingeConstraint> hinge;  // none until it is first stepped
};

}  // namespace engine
