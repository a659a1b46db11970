#pragma once
#include "game/race/session/ITachoDataProvider.h"

// The green zone of a rev counter, and the red zones beside it. All values are fractions of the dial.
struct TachoZones {
  float greenStart;
  float greenSize;
  float redLeft = 0;   // size of the red zone before the green one
  float redRight = 0;  // size of the red zone after the green one
};

// A rev counter with the zones that the test chooses.
struct TachoDial : KovraEngine::ITachoDataProvider {
  explicit TachoDial(const TachoZones& zones) : zones(zones) {}
  float TachoGreenStart() const override { return zones.greenStart; }
  float TachoGreenSize() const override { return zones.greenSize; }
  float TachoRedLeftSize() const override { return zones.redLeft; }
  float TachoRedRightSize() const override { return zones.redRight; }
  float TachoAcceleration() const override { return 1; }
  float TachoDeceleration() const override { return 1; }
  const TachoZones zones;
};
