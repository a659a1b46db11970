#include "game/race/cameras/CameraHeightNode.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

REGISTER(CameraHeightNode);

engine::Static<std::vector<engine::Ref<CameraHeightNode>>> CameraHeightNode::AllNodes;

void CameraHeightNode::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(radius);
  FIELD(useLeftBorder);
  FIELD(leftBorderOffset);
  FIELD(useRightBorder);
  FIELD(rightBorderOffset);
  FIELD(falloff);
  FIELD(ignoreIfCarAboveNode);
  FIELD(useHardLimiterAtTransformY);
  FIELD(yValueShift);
}
