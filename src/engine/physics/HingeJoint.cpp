#include "engine/physics/HingeJoint.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/SolverHinges.h"

namespace engine {

REGISTER(HingeJoint);

HingeJoint::HingeJoint() = default;
HingeJoint::~HingeJoint() = default;

void HingeJoint::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(connectedBody);
  FIELD(anchor);
  FIELD(axis);
  FIELD(useLimits);
  FIELD(min);
  FIELD(max);
}

void HingeJoint::AtEnable() { Solver::Get().MarkChanged(*this); }
void HingeJoint::AtDisable() { Solver::Get().Remove(*this); }

void HingeJoint::SetConnectedBody(Ref<RigidBody> to) {
  connectedBody = to;
  MarkChanged();
}
void HingeJoint::SetAnchor(Vector3 to) {
  if (CheckFinite(to, "a hinge's anchor", this)) {
    anchor = to;
    MarkChanged();
  }
}
void HingeJoint::SetAxis(Vector3 to) {
  if (CheckFinite(to, "a hinge's axis", this)) {
    axis = to;
    MarkChanged();
  }
}
void HingeJoint::SetUseLimits(bool on) {
  useLimits = on;
  ApplyLimits();
}
void HingeJoint::SetLimits(float from, float to) {
  if (CheckFinite(std::isfinite(from) && std::isfinite(to), "a hinge's limit", this)) {
    min = from;
    max = to;
    ApplyLimits();
  }
}

void HingeJoint::MarkChanged() {
  if (isOn) Solver::Get().MarkChanged(*this);
}
void HingeJoint::ApplyLimits() {
  if (!hinge) return;
  // The library's usual softness and bias. The last value, its relaxation, is 0 to prevent a bounce at the limits.
  if (useLimits) hinge->setLimit(std::min(min, max) * Deg2Rad, std::max(min, max) * Deg2Rad, .9f, .3f, 0);
  else hinge->setLimit(1, -1);  // free
}
float HingeJoint::Angle() const { return hinge ? hinge->getHingeAngle() * Rad2Deg : 0; }

}  // namespace engine
