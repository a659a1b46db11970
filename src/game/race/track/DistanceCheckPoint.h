#pragma once
#include "engine/core/Declaration.h"
#include "engine/core/Scene.h"

// A gate on an endless track: driving through it gives time, and at some health too.
class DistanceCheckPoint : public engine::Component {
 public:
  ENUM_IN_CLASS(Mode, TimeOnly, TimeRepair)
  engine::Ref<engine::SceneObject> spanners;  // shown where it repairs
  void SetMode(Mode mode) {
    if (spanners) spanners->SetActive(mode == Mode::TimeRepair);
  }
  void Declare(engine::Declaration& d) override {
    Component::Declare(d);
    FIELD(spanners);
  }
};
