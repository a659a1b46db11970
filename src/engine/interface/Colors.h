#pragma once
#include <optional>
#include <string_view>
#include "engine/core/Color.h"

namespace engine {

// The interface's few colours. Templates use them by name: "accent", "#RRGGBB", "#RRGGBBAA", "accent/50" (percent).
namespace colors {
inline constexpr Color White = Color::Hex(0xFFFFFF), Ink = Color::Hex(0x10151C), Accent = Color::Hex(0xFFDA00),
                       AccentLow = Color::Hex(0xFAB700), Link = Color::Hex(0x2BACFF), Danger = Color::Hex(0xF40446),
                       Good = Color::Hex(0x60C360), Quiet = Color::Hex(0x9FABB8), Panel = Color::Hex(0x10151C, .88f),
                       Raised = Color::Hex(0x232C38), Line = Color::Hex(0xFFFFFF, .1f);
// A popup's background, from top to bottom, and the shade over the screen behind it.
inline constexpr Color Popup = Color::Hex(0x1E2733), PopupLow = Color::Hex(0x12181F), Shade = Color::Hex(0x05070A);
}  // namespace colors
std::optional<Color> FindColor(std::string_view name);

}  // namespace engine
