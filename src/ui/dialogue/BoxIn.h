#pragma once
#include "engine/interface/RectTransform.h"

namespace UI::Popups {

// Returns the bounds of `rect` in the coordinates of `container`: in units from its pivot. The two can have different parents and
// scales, but must not be rotated against each other.
inline engine::Box BoxIn(const engine::RectTransform& container, const engine::RectTransform& rect) {
  const engine::Affine toScreen = rect.ToScreen();
  return {container.FromScreen(toScreen(rect.Rect().min)), container.FromScreen(toScreen(rect.Rect().max))};
}

}  // namespace UI::Popups
