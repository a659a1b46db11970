#pragma once
#include "engine/core/EnumNames.h"

namespace engine {

ENUM(eFill, None, Horizontal, Vertical, Radial);

// The visible part of a picture, as for progress bars.
struct FillSettings {
  eFill direction = eFill::None;  // None: all of it
  float amount = 1;               // 0 to 1
  bool backwards = false;         // true: fills from the right, from the top, or anticlockwise
  int quarters = 0;               // start of a radial fill in quarter turns, clockwise from the top
};

}  // namespace engine
