#pragma once
#include <vector>
#include "engine/core/Scene.h"

namespace KovraEngine {

class TrafficNode;

// A road block for traffic. Cars that drive towards one of its nodes brake within its radius, and stop in front of it. No new cars
// appear at these nodes.
class CivilianRoadBlock : public engine::Component {
 public:
  float slowdownRadius = 20;  // m
  std::vector<engine::Ref<TrafficNode>> affectedNodes;

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
};

}  // namespace KovraEngine
