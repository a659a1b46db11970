#pragma once
#include "engine/core/EnumNames.h"

namespace engine {

ENUM(eFill, None, Horizontal, Vertical, Radial);

// The visible part of a picture, as for progress bars. By default, all of it is visible.
struct FillSettings {
  eFill direction = eFill::None;  // None: all of it
  float amount = 1;               // 0 to 1
  bool backwards = false;         // true: fills from the right, from the top, or counterclockwise
  int quarters = 0;               // start of a radial fill in quarter turns, clockwise from the top
  bool hollow = false;            // true: leaves out the middle of a sprite whose corners keep their size, for frames
  bool operator==(const FillSettings&) const = default;
};

}  // namespace engine
