#pragma once
#include <string>
#include "engine/core/Colour.h"

namespace content {

// The colour that a name speaks of: "paint_gloss_bluedark", "rimSolidGlossWhite", "decal_redDouble_thin". alpha 0: of none.
engine::Colour ColourNamed(const std::string& name);

// Of a paint: looked at straight, and at a glancing angle.
struct PaintColours {
  engine::Colour base, glance;
};
PaintColours PaintColoursNamed(const std::string& name);

}  // namespace content
