#include "engine/interface/Colors.h"
#include <charconv>
#include "engine/core/Declaration.h"
#include "engine/core/Text.h"

namespace engine {

static constexpr std::pair<std::string_view, Color> namedColors[] = {
    {"accent", colors::Accent},
    {"accent-low", colors::AccentLow},
    {"link", colors::Link},
    {"danger", colors::Danger},
    {"good", colors::Good},
    {"white", colors::White},
    {"ink", colors::Ink},
    {"quiet", colors::Quiet},
    {"panel", colors::Panel},
    {"raised", colors::Raised},
    {"line", colors::Line},
    {"popup", colors::Popup},
    {"popup-low", colors::PopupLow},
    {"shade", colors::Shade},
    {"none", {0, 0, 0, 0}},
    // rarities of cases and other items
    {"stock", Color::Hex(0x97A3AC)},
    {"performance", Color::Hex(0x46A3F4)},
    {"custom", Color::Hex(0xFB6E07)},
    {"epic", Color::Hex(0xB950FF)},
    {"legendary", Color::Hex(0xE8CF44)},
    // other names for the interface's own colours, for the texts of dialogues
    {"yellow", colors::Accent},
    {"red", colors::Danger},
};

// Reads "RRGGBB" or "RRGGBBAA".
static std::optional<Color> ReadHexColor(std::string_view digits) {
  const bool hasAlpha = digits.size() == 8;
  if (digits.size() != 6 && !hasAlpha) return {};
  uint32_t number = 0;
  const char* const end = digits.data() + digits.size();
  const auto [firstUnread, error] = std::from_chars(digits.data(), end, number, /*base=*/16);
  if (error != std::errc() || firstUnread != end) return {};
  if (!hasAlpha) return Color::Hex(number);
  const uint32_t alpha = number & 255;
  return Color::Hex(number >> 8, float(alpha) / 255);
}

std::optional<Color> FindColor(std::string_view text) {
  if (text.starts_with('#')) return ReadHexColor(text.substr(1));
  const size_t slash = text.find('/');
  int percent = 100;
  if (slash != text.npos && !ReadNumber(text.substr(slash + 1), percent)) return {};
  const std::string_view name = text.substr(0, slash);
  for (auto& [known, color] : namedColors)
    if (known == name) return color.TimesAlpha(float(percent) / 100);
  return {};
}

bool ReadField(Color& to, std::string_view text, SceneObject&) {
  const auto color = FindColor(text);
  if (color) to = *color;
  return color.has_value();
}

}  // namespace engine
