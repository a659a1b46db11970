#pragma once
#include "engine/core/Transform.h"

// Moves its object on to the driving line when the race begins to run, and shows the object's children.
class PlaceOnDrivingLine : public engine::Component {
 public:
  float distance = 0;  // m along the track
  float aside = 0;     // m to the right of the driving line
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;
};
