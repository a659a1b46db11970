#pragma once
#include <string>
#include "engine/core/Color.h"

namespace content {

// Returns the colour in a name such as "paint_gloss_bluedark", "rimSolidGlossWhite" or "decal_redDouble_thin"; alpha 0: no colour.
engine::Color ColorNamed(const std::string& name);

// A paint's colours, seen head-on and at a glancing angle.
struct PaintColors {
  engine::Color base;
  engine::Color glance;
};
PaintColors PaintColorsNamed(const std::string& name);

}  // namespace content
