#include "engine/interface/Colors.h"
#include <charconv>
#include "engine/core/Declaration.h"
#include "engine/core/Text.h"

namespace engine {

static constexpr std::pair<std::string_view, Color> namedColors[] = {
    {"white", colors::White},
    {"ink", colors::Ink},
    {"accent", colors::Accent},
    {"accent-low", colors::AccentLow},
    {"link", colors::Link},
    {"danger", colors::Danger},
    {"good", colors::Good},
    {"quiet", colors::Quiet},
    {"panel", colors::Panel},
    {"raised", colors::Raised},
    {"line", colors::Line},
    {"popup", colors::Popup},
    {"popup-low", colors::PopupLow},
    {"shade", colors::Shade},
    {"none", {0, 0, 0, 0}},
    // Rarities of cases and other items
    {"stock", Color::Hex(0x97A3AC)},
    {"performance", Color::Hex(0x46A3F4)},
    {"custom", Color::Hex(0xFB6E07)},
    {"epic", Color::Hex(0xB950FF)},
    {"legendary", Color::Hex(0xE8CF44)},
    // names that the texts of dialogues use for the interface's own colours
    {"yellow", colors::Accent},
    {"red", colors::Danger},
};

static bool ReadHex(std::string_view digits, uint32_t& number) {
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number, /*base=*/16);
  return error == std::errc() && end == digits.data() + digits.size();
}

std::optional<Color> FindColor(std::string_view name) {
  if (name.starts_with('#')) {  // "#RRGGBB" or "#RRGGBBAA"
    uint32_t hex = 0;
    if ((name.size() != 7 && name.size() != 9) || !ReadHex(name.substr(1), hex)) return {};
    return name.size() == 7 ? Color::Hex(hex) : Color::Hex(hex >> 8, float(hex & 255) / 255);
  }
  int percent = 100;
  if (size_t slash = name.find('/'); slash != name.npos) {  // "accent/50": 50 % opaque
    if (!ReadNumber(name.substr(slash + 1), percent)) return {};
    name = name.substr(0, slash);
  }
  for (auto& [known, color] : namedColors)
    if (known == name) return color.Alpha(float(percent) / 100);
  return {};
}

bool ReadField(Color& to, std::string_view text, SceneObject&) {
  const auto color = FindColor(text);
  if (color) to = *color;
  return color.has_value();
}

}  // namespace engine
