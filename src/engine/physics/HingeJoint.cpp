#include "engine/physics/HingeJoint.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/Solver.h"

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

void HingeJoint::AtEnable() {
  isOn = true;
  Solver::Get().MarkChanged(*this);
}
void HingeJoint::AtDisable() {
  isOn = false;
  Solver::Get().Remove(*this);
}

void HingeJoint::SetConnectedBody(Ref<RigidBody> to) {
  connectedBody = to;
  MarkChanged();
}
void HingeJoint::SetAnchor(Vector3 to) {
  if (!CheckFinite(to, "a hinge's anchor", this)) return;
  anchor = to;
  MarkChanged();
}
void HingeJoint::SetAxis(Vector3 to) {
  if (!CheckFinite(to, "a hinge's axis", this)) return;
  axis = to;
  MarkChanged();
}
void HingeJoint::SetUseLimits(bool on) {
  useLimits = on;
  ApplyLimits();
}
void HingeJoint::SetLimits(float newMin, float newMax) {
  if (!CheckFinite(std::isfinite(newMin) && std::isfinite(newMax), "a hinge's limit", this)) return;
  min = newMin;
  max = newMax;
  ApplyLimits();
}

void HingeJoint::MarkChanged() {
  if (isOn) Solver::Get().MarkChanged(*this);
}
void HingeJoint::ApplyLimits() {
  if (!hinge) return;
  constexpr float softness = .9f, bias = .3f;  // the library's usual values
  constexpr float relaxation = 0;              // no bounce at the limits
  if (useLimits) hinge->setLimit(std::min(min, max) * Deg2Rad, std::max(min, max) * Deg2Rad, softness, bias, relaxation);
  else hinge->setLimit(1, -1);  // turns freely: the library ignores limits whose lower one is above the upper one
}
float HingeJoint::Angle() const { return hinge ? hinge->getHingeAngle() * Rad2Deg : 0; }

}  // namespace engine
