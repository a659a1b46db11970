#include "ui/garage/GarageCarNode.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"

using namespace engine;

REGISTER(GarageCarNode);

void GarageCarNode::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(partType);
  FIELD(alphaDirection);
  FIELD(touchFocusDirection);
  FIELD(targetOnFocus);
  FIELD(zoomOnFocus);
  FIELD(handleIsUp);
}

void GarageCarNode::SetFocusPoint(Vector3 onLeftSide) {
  GoToSide(Side::Left);
  focusPoint = onLeftSide;
}

void GarageCarNode::GoToSide(Side to) {
  if (side == to) return;
  side = to;
  const Vector3 mirror(-1, 1, 1);
  alphaDirection *= mirror;
  touchFocusDirection *= mirror;
  // Unlike the directions, the point is in world space, and has to be converted.
  const Transform& workshop = *object->Parent()->Transform();
  focusPoint = workshop.TransformPoint(workshop.InverseTransformPoint(focusPoint) * mirror);
}
