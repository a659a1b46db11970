/*
 * Declares the node's settings to the engine and tests whether a position lies between two
 * optional borders beside the node.
 */
#include "game/race/cameras/CameraHeightNode.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

REGISTER(CameraHeightNode);

engine::Static<std::vector<engine::Ref<CameraHeightNode>>> CameraHeightNode::AllNodes;

void CameraHeightNode::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(radius);
  FIELD(falloff);
  FIELD(ignoreIfCarAboveNode);
  FIELD(useHardLimiterAtTransformY);
  FIELD(yValueShift);

  // ---- not used by the game yet: borders
  FIELD(useLeftBorder);
  FIELD(leftBorderOffset);
  FIELD(useRightBorder);
  FIELD(rightBorderOffset);
}

bool CameraHeightNode::IsWithinBorders(engine::Vector3 position) const {
  const engine::Transform& node = *object->Transform();
  // Measured along the node's own right axis, so the borders turn with the node.
  const float side = engine::Dot(position - node.Position(), node.Right());  // m to the right of the node
  // With an offset of 1, a side of -1 is still within, -1.2 is not.
  const bool isBeyondLeft = useLeftBorder && side < -leftBorderOffset;
  const bool isBeyondRight = useRightBorder && side > rightBorderOffset;
  return !isBeyondLeft && !isBeyondRight;
}
