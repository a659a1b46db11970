#pragma once

namespace UI {

// When a widget updates its texts: only if the value has changed, or always. Always also skips effects and minimum intervals.
enum class Redraw { IfChanged, Always };

}  // namespace UI
