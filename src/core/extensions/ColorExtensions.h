#pragma once
#include <string>
#include <string_view>
#include "engine/core/Color.h"

// Not called by the game yet: conversions of colours
namespace Norv::Extensions {

std::string ToHex24Bit(engine::Color color);           // "FF7F00"
engine::Color HexToColor(std::string_view hexString);  // without "#"; ignores all but six digits; throws std::invalid_argument
engine::Color HsbToColor(float hue, float saturation, float brightness, float alpha = 1);  // hue: 0 to 1
// Returns a colour that tells a thing apart from similar ones.
inline engine::Color GetUniqueColorId(float hue) { return HsbToColor(hue, 1, .75f); }
engine::Color GetColorTemperature(float p);  // -1: cold blue; 0: white; 1: red

}  // namespace Norv::Extensions
