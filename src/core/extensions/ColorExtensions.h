#pragma once
#include <string>
#include <string_view>
#include "engine/core/Color.h"

// Conversions of colours, not called by the game yet
namespace Norv::Extensions {

std::string ToHex24Bit(engine::Color color);  // "FF7F00"
// Without "#"; ignores what follows the first six digits; throws std::invalid_argument.
engine::Color HexToColor(std::string_view hexString);
engine::Color HsbToColor(float hue, float saturation, float brightness, float alpha = 1);  // hue: 0 to 1
// Returns a strong colour of this hue, to tell similar objects apart.
inline engine::Color GetUniqueColorId(float hue) { return HsbToColor(hue, 1, .75f); }
engine::Color GetColorTemperature(float p);  // -1: cold blue; 0: white; 1: red

}  // namespace Norv::Extensions
