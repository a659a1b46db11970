#pragma once
#include <optional>
#include <string_view>
#include "engine/core/Colour.h"

namespace engine {

// The interface's few colours. Templates use them by name: "accent", "#RRGGBB", "#RRGGBBAA", "accent/50" (percent).
namespace colours {
inline constexpr Colour White = Colour::Hex(0xFFFFFF), Ink = Colour::Hex(0x10151C), Accent = Colour::Hex(0xFFDA00),
                        AccentLow = Colour::Hex(0xFAB700), Link = Colour::Hex(0x2BACFF), Danger = Colour::Hex(0xF40446),
                        Good = Colour::Hex(0x60C360), Quiet = Colour::Hex(0x9FABB8), Panel = Colour::Hex(0x10151C, .88f),
                        Raised = Colour::Hex(0x232C38), Line = Colour::Hex(0xFFFFFF, .1f);
// A popup's background, from top to bottom, and the shade over the screen behind it.
inline constexpr Colour Popup = Colour::Hex(0x1E2733), PopupLow = Colour::Hex(0x12181F), Shade = Colour::Hex(0x05070A);
}  // namespace colours
std::optional<Colour> FindColour(std::string_view name);

}  // namespace engine
