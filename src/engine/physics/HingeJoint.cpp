/*
 * Holds the settings of a hinge and passes changes to the solver. A new body, anchor or axis puts
 * the joint in the solver's queue, while limits are written straight to the Bullet constraint if
 * there is one. The angle is also read from that constraint.
 */
#include "engine/physics/HingeJoint.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/CheckFinite.h"
#include "engine/physics/Solver.h"

namespace engine {

REGISTER(HingeJoint);

// Defined here because the header only declares btHingeConstraint, and unique_ptr needs the
// complete type to delete it.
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

// ---- settings

void HingeJoint::MarkChanged() {
  // While the joint is off, a setter only stores its value; AtEnable queues the joint later.
  if (isOn) Solver::Get().MarkChanged(*this);
}

void HingeJoint::SetConnectedBody(Ref<RigidBody> to) {
  connectedBody = to;
  MarkChanged();
}

void HingeJoint::SetAnchor(Vector3 to) {
  if (!CheckFinite("a hinge's anchor", this, to)) return;
  anchor = to;
  MarkChanged();
}

void HingeJoint::SetAxis(Vector3 to) {
  if (!CheckFinite("a hinge's axis", this, to)) return;
  axis = to;
  MarkChanged();
}

// ---- the angle

float HingeJoint::Angle() const { return hinge ? hinge->getHingeAngle() * Rad2Deg : 0; }

void HingeJoint::SetUseLimits(bool on) {
  useLimits = on;
  ApplyLimits();
}

void HingeJoint::SetLimits(float newMin, float newMax) {
  if (!CheckFinite("a hinge's limit", this, Vector2(newMin, newMax))) return;
  min = newMin;
  max = newMax;
  ApplyLimits();
}

void HingeJoint::ApplyLimits() {
  // Without a constraint, the limits just stay in the fields.
  if (!hinge) return;
  if (!useLimits) {
    hinge->setLimit(/*low=*/1, /*high=*/-1);  // Bullet ignores limits in the wrong order
    return;
  }
  constexpr float softness = .9f;  // softness and bias have Bullet's usual values
  constexpr float bias = .3f;
  constexpr float relaxation = 0;  // no bounce at the limits
  // Limits of 30 and -10 become -10 to 30 degrees, about -0.17 to 0.52 radians. Equal limits, such
  // as the initial zeros, lock the hinge.
  hinge->setLimit(std::min(min, max) * Deg2Rad, std::max(min, max) * Deg2Rad, softness, bias, relaxation);
}

}  // namespace engine
