#pragma once
#include <algorithm>
#include <string>
#include <vector>
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Texture.h"
#include "engine/window/Screen.h"

// Finds what a player can see below `rect`: calls `callback` with each visible graphic and the box that it fills on the screen, in
// pixels. clip: the visible part of the screen; opacity: what the parents leave
template <class F> void ForEachVisible(engine::RectTransform& rect, engine::Box clip, const F& callback, float opacity = 1) {
  using namespace engine;
  constexpr float minOpacity = .1f, minSize = 2;  // size in pixels
  const auto& parts = rect.parts;
  if (parts.canvas && !parts.canvas->IsEnabled()) return;
  if (parts.group && parts.group->IsEnabled()) opacity *= parts.group->Alpha();
  if (opacity <= minOpacity) return;
  const Affine toScreen = rect.ToScreen();
  const Vector2 firstCorner = toScreen(rect.Rect().min);
  const Vector2 secondCorner = toScreen(rect.Rect().max);
  const Box box{{std::min(firstCorner.x, secondCorner.x), std::min(firstCorner.y, secondCorner.y)},
      {std::max(firstCorner.x, secondCorner.x), std::max(firstCorner.y, secondCorner.y)}};
  const Box visibleBox = box.Intersection(clip);
  const bool isInView = visibleBox.Size().x > minSize && visibleBox.Size().y > minSize;
  Graphic* const graphic = parts.graphic;
  if (graphic && graphic->IsEnabled() && isInView) {
    if (opacity * graphic->Alpha() * graphic->Multiplier().a > minOpacity) callback(*graphic, visibleBox);
  }
  if (parts.mask && parts.mask->IsEnabled()) clip = visibleBox;
  if (!isInView && parts.mask) return;
  for (auto& child : rect.object->Children()) {
    if (!child->IsSwitchedOn()) continue;
    if (auto* childRect = dynamic_cast<RectTransform*>(child->Transform().Get()))
      ForEachVisible(*childRect, clip, callback, opacity);
  }
}
template <class F> void ForEachVisible(const F& callback) {  // on the whole screen, from the lowest canvas to the topmost
  const engine::Box screen{{0, 0}, {float(engine::Screen::Width()), float(engine::Screen::Height())}};
  const std::vector<engine::Canvas*> layers = engine::Canvas::Layers();
  for (size_t i = layers.size(); i-- > 0;)
    if (layers[i]->IsRoot()) ForEachVisible(layers[i]->rect, screen, callback);
}

inline std::string PictureName(const engine::Graphic& graphic) {  // of its sprite or texture; empty without one
  if (const auto* image = dynamic_cast<const engine::Image*>(&graphic)) return image->Sprite();
  const engine::Ref<engine::Texture> texture = graphic.OwnTexture();
  return texture ? texture->name : "";
}

inline const char* Tint(engine::Color color) {  // empty for white and grey
  const auto [min, max] = std::minmax({color.r, color.g, color.b});
  if (max - min < .2f) return max < .3f ? " black" : "";
  if (color.r == max) {
    if (color.g > .75f * max) return " yellow";
    return color.g > .4f * max ? " orange" : " red";
  }
  if (color.g == max) return " green";
  return color.r > .6f * max ? " violet" : " blue";
}
