#pragma once
#include "engine/core/Transform.h"

// Keeps its object turned towards the target.
class LookTowards : public engine::Component {
 public:
  engine::Ref<engine::Transform> target;
  void SetTarget(engine::Ref<engine::Transform> to) { target = to; }

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};
