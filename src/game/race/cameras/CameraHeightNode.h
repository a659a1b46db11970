#pragma once
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

// Placed under low bridges and in tunnels: keeps the chase camera low nearby.
class CameraHeightNode : public engine::Component {
 public:
  static engine::Static<std::vector<engine::Ref<CameraHeightNode>>> AllNodes;  // all nodes of the loaded level
  float radius = 10;                                                           // m
  engine::Curve falloff = engine::Curve::Linear(0, 0, 1, 1);                   // effect, by the nearness to the centre
  bool ignoreIfCarAboveNode = false;                                           // no effect on a car that drives over the bridge
  bool useHardLimiterAtTransformY = true;                                      // lowers the camera to the node's height at once
  float yValueShift = 0;  // m by which the camera then moves gradually; negative: down

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { AllNodes.push_back(this); }
  void AtDestruction() override { std::erase(AllNodes, engine::Ref<CameraHeightNode>(this)); }

  // ---- not used by the game yet: no node has borders, beyond which it has no effect
  bool useLeftBorder = false;
  float leftBorderOffset = 1;  // m
  bool useRightBorder = false;
  float rightBorderOffset = 1;  // m
  bool IsWithinBorders(engine::Vector3 position) const;
};
