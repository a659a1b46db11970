#pragma once
#include "engine/core/Scene.h"

// The glare of a traffic car's lamps, which are the children of its object. The glare is on by day, too, since white lamps reveal
// oncoming cars from afar. It is off beyond 350 m from the camera, and at low quality.
class TrafficLamps : public engine::Component {
 public:
  void AtFirstFrame() override;
  void AfterFrame() override;
};
