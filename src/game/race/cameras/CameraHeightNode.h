#pragma once
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

// A marker under a low bridge or a tunnel's roof. Lowers the chase camera while the camera is above the marker, and the camera or
// its car is near.
class CameraHeightNode : public engine::Component {
 public:
  static engine::Static<std::vector<engine::Ref<CameraHeightNode>>> AllNodes;  // all nodes of the loaded level

  float radius = 10;                                          // m within which the node has an effect
  engine::Curve falloff = engine::Curve::Linear(0, 0, 1, 1);  // strength of the effect, from the radius (0) to the node (1)
  bool ignoreIfCarAboveNode = false;                          // no effect on a car that drives over the bridge

  // Both effects add up.
  bool useHardLimiterAtTransformY = true;  // lowers the camera to the node's height, without a delay
  float yValueShift = 0;                   // m by which the camera moves gradually; negative: down

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { AllNodes.push_back(this); }
  void AtDestruction() override { std::erase(AllNodes, engine::Ref<CameraHeightNode>(this)); }

  // ---- not used by the game yet: borders beside the node, beyond which it has no effect
  bool useLeftBorder = false;
  float leftBorderOffset = 1;  // m
  bool useRightBorder = false;
  float rightBorderOffset = 1;  // m
  bool IsWithinBorders(engine::Vector3 position) const;
};
