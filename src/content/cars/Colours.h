#pragma once
#include <string>
#include "engine/core/Colour.h"

namespace content {

// Returns the colour in a name such as "paint_gloss_bluedark", "rimSolidGlossWhite" or "decal_redDouble_thin"; alpha 0: no colour.
engine::Colour ColourNamed(const std::string& name);

// A paint's colours, seen head-on and at a glancing angle.
struct PaintColours {
  engine::Colour base, glance;
};
PaintColours PaintColoursNamed(const std::string& name);

}  // namespace content
