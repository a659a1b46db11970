#pragma once
#include "engine/interface/RectTransform.h"

namespace UI::Popups {

// Returns the bounds of a rectangle in the coordinates of another one, which may have a different scale or parent.
inline engine::Box BoxIn(const engine::RectTransform& container, const engine::RectTransform& rect) {
  const engine::Affine toScreen = rect.ToScreen();
  return {container.FromScreen(toScreen(rect.Rect().min)), container.FromScreen(toScreen(rect.Rect().max))};
}

}  // namespace UI::Popups
