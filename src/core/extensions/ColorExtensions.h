#pragma once
#include <string>
#include <string_view>
#include "engine/core/Color.h"

// Conversions of colours, not called by the game yet
namespace Norv::Extensions {

std::string ToHex24Bit(engine::Color color);  // "FF7F00"
// Reads "FF7F00". Further characters are ignored. Throws std::invalid_argument if the text doesn't begin with six digits, so also
// for "#FF7F00".
engine::Color HexToColor(std::string_view hexString);
// All parameters: 0 to 1. Hues above 1 give black.
engine::Color HsbToColor(float hue, float saturation, float brightness, float alpha = 1);
// Returns a strong colour of this hue, to tell similar objects apart.
inline engine::Color GetUniqueColorId(float hue) { return HsbToColor(hue, 1, .75f); }
// Returns the colour for a temperature: -1 is blue (cold), 0 white, 1 red (hot).
engine::Color GetColorTemperature(float p);

}  // namespace Norv::Extensions
