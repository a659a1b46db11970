#pragma once
#include "engine/core/Declaration.h"
#include "engine/core/Scene.h"

// The gate of a checkpoint on an endless track, which adds time and may repair the car. This class only changes the gate's look.
// The checkpoint's effects belong to its piece of road, see TrackPiece::isDistanceModeCheckpoint.
class DistanceCheckPoint : public engine::Component {
 public:
  ENUM_IN_CLASS(Mode, TimeOnly, TimeRepair)
  engine::Ref<engine::SceneObject> spanners;  // a sign above the gate, shown if the checkpoint repairs the car

  void SetMode(Mode mode) {
    if (spanners) spanners->SetActive(mode == Mode::TimeRepair);
  }
  void Declare(engine::Declaration& d) override {
    Component::Declare(d);
    FIELD(spanners);
  }
};
