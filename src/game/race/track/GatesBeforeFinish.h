#pragma once
#include "engine/core/Scene.h"

class AISteeringNode;

// Stand over the last of a road and count down to its finish, so that a boost can be kept for the sprint. They belong to the finish
// line, and come with it.
class GatesBeforeFinish : public engine::Component {
 public:
  std::vector<engine::Ref<engine::SceneObject>> gates;  // the last one first
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;

 private:
  engine::Routine Place();
};
