#pragma once
#include "engine/core/Curve.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

// Under low bridges and in tunnels: keeps the chase camera low near it.
class CameraHeightNode : public engine::Component {
 public:
  static engine::Static<std::vector<engine::Ref<CameraHeightNode>>> AllNodes;
  float radius = 10;                                          // m
  bool useLeftBorder = false, useRightBorder = false;         // beyond these it has no effect
  float leftBorderOffset = 1, rightBorderOffset = 1;          // m
  engine::Curve falloff = engine::Curve::Linear(0, 0, 1, 1);  // over 0 at its edge to 1 at its centre
  bool ignoreIfCarAboveNode = false;
  bool useHardLimiterAtTransformY = true;  // pulls the camera down to its own height
  float yValueShift = 0;                   // m, eased

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { AllNodes.push_back(this); }
  void AtDestruction() override { std::erase(AllNodes, engine::Ref<CameraHeightNode>(this)); }
};
