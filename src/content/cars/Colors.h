#pragma once
#include <optional>
#include <string>
#include "engine/core/Color.h"

namespace content {

// Returns the colour in the name of a paint or a rim, such as "paint_gloss_bluedark" or "rimSolidGlossWhite".
std::optional<engine::Color> ColorNamed(const std::string& name);

// A paint's colours, seen head-on and at a glancing angle.
struct PaintColors {
  engine::Color base;
  engine::Color glance;
};
PaintColors PaintColorsNamed(const std::string& name);  // light grey if the name contains no colour

}  // namespace content
