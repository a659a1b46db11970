#pragma once
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

// Placed under low bridges and in tunnels: keeps the chase camera low nearby.
class CameraHeightNode : public engine::Component {
 public:
  static engine::Static<std::vector<engine::Ref<CameraHeightNode>>> AllNodes;
  float radius = 10;  // m

  // The node has no effect beyond these borders.
  bool useLeftBorder = false;
  bool useRightBorder = false;

  float leftBorderOffset = 1;                                 // m
  float rightBorderOffset = 1;                                // m
  engine::Curve falloff = engine::Curve::Linear(0, 0, 1, 1);  // from 0 at the edge to 1 at the centre
  bool ignoreIfCarAboveNode = false;
  bool useHardLimiterAtTransformY = true;  // pulls the camera down to the node's height
  float yValueShift = 0;                   // additional shift in m, eased

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { AllNodes.push_back(this); }
  void AtDestruction() override { std::erase(AllNodes, engine::Ref<CameraHeightNode>(this)); }
};
