#include "engine/interface/Colours.h"
#include <charconv>
#include "engine/core/Declaration.h"

namespace engine {

static constexpr std::pair<std::string_view, Colour> names[] = {{"white", colours::White}, {"ink", colours::Ink},
    {"accent", colours::Accent}, {"accent-low", colours::AccentLow}, {"link", colours::Link}, {"danger", colours::Danger},
    {"good", colours::Good}, {"quiet", colours::Quiet}, {"panel", colours::Panel}, {"raised", colours::Raised},
    {"line", colours::Line}, {"popup", colours::Popup}, {"popup-low", colours::PopupLow}, {"shade", colours::Shade},
    {"none", {0, 0, 0, 0}}, {"stock", Colour::Hex(0x97A3AC)}, {"performance", Colour::Hex(0x46A3F4)},
    {"custom", Colour::Hex(0xFB6E07)}, {"epic", Colour::Hex(0xB950FF)}, {"legendary", Colour::Hex(0xE8CF44)},
    {"yellow", colours::Accent}, {"red", colours::Danger}};

template <class N> static bool Read(std::string_view text, N& number, int base) {
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
  return error == std::errc() && end == text.data() + text.size();
}

std::optional<Colour> FindColour(std::string_view name) {
  if (name.starts_with('#')) {
    uint32_t hex = 0;
    if ((name.size() != 7 && name.size() != 9) || !Read(name.substr(1), hex, /*base=*/16)) return {};
    return name.size() == 7 ? Colour::Hex(hex) : Colour::Hex(hex >> 8, float(hex & 255) / 255);
  }
  int percent = 100;
  if (size_t slash = name.find('/'); slash != name.npos) {
    if (!Read(name.substr(slash + 1), percent, /*base=*/10)) return {};
    name = name.substr(0, slash);
  }
  for (auto& [known, colour] : names)
    if (known == name) return colour.Alpha(float(percent) / 100);
  return {};
}

bool ReadField(Colour& to, std::string_view text, SceneObject&) {
  const auto colour = FindColour(text);
  if (colour) to = *colour;
  return colour.has_value();
}

}  // namespace engine
