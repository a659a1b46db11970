#pragma once
#include "engine/core/Declaration.h"
#include "engine/core/Scene.h"

// A gate on an endless track. Driving through it adds time; some gates also repair the car. See TrackManagerCheckpoints.cpp.
class DistanceCheckPoint : public engine::Component {
 public:
  ENUM_IN_CLASS(Mode, TimeOnly, TimeRepair)
  engine::Ref<engine::SceneObject> spanners;  // shown if the gate repairs
  void SetMode(Mode mode) {                   // only changes the gate's look; the track piece decides what the gate does
    if (spanners) spanners->SetActive(mode == Mode::TimeRepair);
  }
  void Declare(engine::Declaration& d) override {
    Component::Declare(d);
    FIELD(spanners);
  }
};
