/*
 * Converts colours to and from hex digits, and computes them from hue, saturation and brightness
 * or from a temperature. HsbToColor leaves the hue to FromHue and then limits the channels.
 */
#include "core/extensions/ColorExtensions.h"
#include <charconv>
#include <stdexcept>
#include "engine/core/Curve.h"
#include "engine/core/Maths.h"

using engine::Color;

namespace Norv::Extensions {

std::string ToHex24Bit(Color color) {
  char text[40];  // room for channels above 1, which have more than two digits
  // The conversion to int cuts off the fraction: 0.5 gives 127.5 and so 7F.
  std::snprintf(text, sizeof text, "%02X%02X%02X", int(color.r * 255), int(color.g * 255), int(color.b * 255));
  return text;
}

Color HexToColor(std::string_view hexString) {
  const std::string digits(hexString.substr(0, 6));
  uint32_t rgb = 0;
  const char* endOfNumber = std::from_chars(digits.data(), digits.data() + digits.size(), rgb, 16).ptr;
  // Parsing stops at the first character that isn't a hex digit, so this rejects short texts as
  // well as wrong characters.
  if (endOfNumber - digits.data() != 6) throw std::invalid_argument("invalid color: " + std::string(hexString));
  return Color::Hex(rgb);
}

// Within each 60 degrees of the hue, one channel rises or falls between low and high, and the two others stay.
static Color FromHue(float degrees, float low, float high) {
  const auto rise = [&](float from) { return low + (high - low) * (degrees - from) / 60; };
  const auto fall = [&](float to) { return low + (high - low) * (to - degrees) / 60; };
  if (degrees < 60) return {high, rise(0), low};
  // The first matching test wins, so each covers only its own 60 degrees. At 90 degrees, fall(120)
  // is halfway between low and high.
  if (degrees < 120) return {fall(120), high, low};
  if (degrees < 180) return {low, high, rise(120)};
  if (degrees < 240) return {low, fall(240), high};
  if (degrees < 300) return {rise(240), low, high};
  if (degrees <= 360) return {high, low, fall(360)};
  return {0, 0, 0};
}

Color HsbToColor(float hue, float saturation, float brightness, float alpha) {
  const float darkestChannel = brightness * (1 - saturation);
  const Color gray{brightness, brightness, brightness};
  // Without saturation the hue has no effect, so even a hue above 1 gives gray here, not black.
  const Color color = saturation == 0 ? gray : FromHue(hue * 360, darkestChannel, brightness);
  return {engine::Clamp01(color.r), engine::Clamp01(color.g), engine::Clamp01(color.b), alpha};
}

Color GetColorTemperature(float p) {
  static const engine::Gradient fromBlueToRed({
      {0, Color::Hex(0x1E419B)},
      {.25f, Color::Hex(0x9DCBEC)},
      {.5f, Color::Hex(0xFFFFFF)},
      {.75f, Color::Hex(0xFED116)},
      {1, Color::Hex(0xEE1C25)},
  });
  // Maps -1..1 to the gradient's 0..1: a p of -0.5 becomes 0.25, exactly the second key.
  return fromBlueToRed.Evaluate((p + 1) * .5f);
}

}  // namespace Norv::Extensions
