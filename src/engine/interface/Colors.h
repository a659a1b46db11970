#pragma once
#include <optional>
#include <string_view>
#include "engine/core/Color.h"

namespace engine {

// The interface's few colours. Templates use them by name, see FindColor. Colors.cpp has further names for special purposes.
namespace colors {
// Highlights
inline constexpr Color Accent = Color::Hex(0xFFDA00);     // what matters most: main buttons, the selected tab
inline constexpr Color AccentLow = Color::Hex(0xFAB700);  // lower end of gradients that begin with Accent
inline constexpr Color Link = Color::Hex(0x2BACFF);
inline constexpr Color Danger = Color::Hex(0xF40446);
inline constexpr Color Good = Color::Hex(0x60C360);

// Texts and icons
inline constexpr Color White = Color::Hex(0xFFFFFF);
inline constexpr Color Ink = Color::Hex(0x10151C);    // on bright areas
inline constexpr Color Quiet = Color::Hex(0x9FABB8);  // secondary and disabled texts and icons

// Areas
inline constexpr Color Panel = Color::Hex(0x10151C, .88f);  // background of panels over a scene
inline constexpr Color Raised = Color::Hex(0x232C38);       // on a panel: plain buttons, disabled buttons, and tracks
inline constexpr Color Line = Color::Hex(0xFFFFFF, .1f);    // separators
inline constexpr Color Popup = Color::Hex(0x1E2733);        // background of a popup, at its top
inline constexpr Color PopupLow = Color::Hex(0x12181F);     // background of a popup, at its bottom
inline constexpr Color Shade = Color::Hex(0x05070A);        // over the screen behind a popup
}  // namespace colors

// Reads a colour as templates write it: "accent", "accent/50" (50 % opaque), "#RRGGBB" or "#RRGGBBAA". Empty if the text is
// invalid.
std::optional<Color> FindColor(std::string_view text);

}  // namespace engine
