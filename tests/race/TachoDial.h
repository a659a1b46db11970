#pragma once
#include "game/race/session/ITachoDataProvider.h"

// A rev counter with the zones that the test chooses, as fractions of the dial.
struct TachoDial : KovraEngine::ITachoDataProvider {
  TachoDial(float start, float size, float left, float right) : start(start), size(size), left(left), right(right) {}
  float TachoGreenStart() const override { return start; }
  float TachoGreenSize() const override { return size; }
  float TachoRedLeftSize() const override { return left; }
  float TachoRedRightSize() const override { return right; }
  float TachoAcceleration() const override { return 1; }
  float TachoDeceleration() const override { return 1; }
  float start;
  float size;
  float left;
  float right;
};
