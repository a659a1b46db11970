#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

class TrafficNode;

// Where the road is blocked for traffic: cars that head for one of its nodes brake within its radius and stop short of it, and
// none appear there.
class CivilianRoadBlock : public engine::Component {
 public:
  float slowdownRadius = 20;  // m
  std::vector<engine::Ref<TrafficNode>> affectedNodes;

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
};

}  // namespace KovraEngine
