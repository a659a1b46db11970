#pragma once
#include "engine/core/EnumNames.h"

namespace engine {

ENUM(eFill, None, Horizontal, Vertical, Radial);

// Which part of a picture is visible, for progress bars. By default, the whole picture is.
struct FillSettings {
  eFill direction = eFill::None;  // None: the picture isn't a progress bar
  float amount = 1;               // share of the picture, from 0 to 1
  bool backwards = false;         // true: fills from the right, from the top, or counterclockwise
  int quarters = 0;               // start of a radial fill, in quarter turns clockwise from the top
  bool operator==(const FillSettings&) const = default;
};

}  // namespace engine
