#pragma once

namespace UI {

// Whether a widget also redraws a value that hasn't changed. Always is for the first display: it skips effects and minimum
// intervals.
enum class Redraw { IfChanged, Always };

}  // namespace UI
