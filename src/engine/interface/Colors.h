#pragma once
#include <optional>
#include <string_view>
#include "engine/core/Color.h"

namespace engine {

// The interface's few colours. Templates use them by name: "accent", "#RRGGBB", "#RRGGBBAA", "accent/50" (percent). Colors.cpp has
// all names, also those for special purposes.
namespace colors {
inline constexpr Color White = Color::Hex(0xFFFFFF);
inline constexpr Color Ink = Color::Hex(0x10151C);        // texts and icons on bright areas
inline constexpr Color Accent = Color::Hex(0xFFDA00);     // what matters most: main buttons, the selected tab
inline constexpr Color AccentLow = Color::Hex(0xFAB700);  // lower end of gradients that begin with Accent
inline constexpr Color Link = Color::Hex(0x2BACFF);
inline constexpr Color Danger = Color::Hex(0xF40446);
inline constexpr Color Good = Color::Hex(0x60C360);
inline constexpr Color Quiet = Color::Hex(0x9FABB8);        // secondary and disabled texts
inline constexpr Color Panel = Color::Hex(0x10151C, .88f);  // background of panels over a scene
inline constexpr Color Raised = Color::Hex(0x232C38);       // plain buttons, disabled ones, and tracks on a panel
inline constexpr Color Line = Color::Hex(0xFFFFFF, .1f);    // separators
inline constexpr Color Popup = Color::Hex(0x1E2733);        // background of a popup, at its top
inline constexpr Color PopupLow = Color::Hex(0x12181F);     // background of a popup, at its bottom
inline constexpr Color Shade = Color::Hex(0x05070A);        // over the screen behind a popup
}  // namespace colors
std::optional<Color> FindColor(std::string_view name);  // empty if the name is unknown

}  // namespace engine
