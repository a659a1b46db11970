#pragma once
#include <algorithm>
#include <ranges>
#include <string>
#include <vector>
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Texture.h"
#include "engine/window/Screen.h"

inline engine::Box BoxOnScreen(engine::RectTransform& rect) {  // returns the element's area on the screen in pixels; y points up
  const engine::Affine toScreen = rect.ToScreen();
  const engine::Vector2 corner = toScreen(rect.Rect().min), oppositeCorner = toScreen(rect.Rect().max);
  return {glm::min(corner, oppositeCorner), glm::max(corner, oppositeCorner)};
}

// Finds what a player can see of `rect` and its descendants: calls `callback` with each visible graphic, and with the visible part
// of its box on the screen.
//   clip: the part of the screen outside of which nothing is visible
//   opacity: the product of the opacities of all parents
template <class F> void ForEachVisible(engine::RectTransform& rect, engine::Box clip, const F& callback, float opacity = 1) {
  using namespace engine;
  constexpr float minOpacity = .1f;
  constexpr float minSize = 2;  // pixels
  const auto& parts = rect.parts;
  if (parts.canvas && !parts.canvas->IsEnabled()) return;
  if (parts.group && parts.group->IsEnabled()) opacity *= parts.group->Alpha();
  if (opacity <= minOpacity) return;

  const Box visibleBox = BoxOnScreen(rect).Intersection(clip);
  const bool isInView = visibleBox.Size().x > minSize && visibleBox.Size().y > minSize;
  Graphic* const graphic = parts.graphic;
  const bool isVisible =
      isInView && graphic && graphic->IsEnabled() && opacity * graphic->Alpha() * graphic->Multiplier().a > minOpacity;
  if (isVisible) callback(*graphic, visibleBox);

  const bool clipsChildren = parts.mask && parts.mask->IsEnabled();
  if (clipsChildren && !isInView) return;
  if (clipsChildren) clip = visibleBox;
  for (auto& child : rect.object->Children()) {
    if (!child->IsSwitchedOn()) continue;
    if (auto* childRect = dynamic_cast<RectTransform*>(child->Transform().Get()))
      ForEachVisible(*childRect, clip, callback, opacity);
  }
}

// Calls `callback` with each visible graphic on the whole screen, from the lowest canvas to the topmost.
template <class F> void ForEachVisible(const F& callback) {
  const engine::Box screen{{0, 0}, {float(engine::Screen::Width()), float(engine::Screen::Height())}};
  const std::vector<engine::Canvas*> layers = engine::Canvas::Layers();  // the topmost first
  for (engine::Canvas* layer : std::views::reverse(layers))
    if (layer->IsRoot()) ForEachVisible(layer->rect, screen, callback);
}

// Returns the name of the graphic's sprite or texture; "" if it has none.
inline std::string PictureName(const engine::Graphic& graphic) {
  if (const auto* image = dynamic_cast<const engine::Image*>(&graphic)) return image->Sprite();
  const engine::Ref<engine::Texture> texture = graphic.OwnTexture();
  return texture ? texture->name : "";
}

// Returns roughly what a player would call the colour, with a space before it, so that it can be appended to a description. Returns
// "" for white and light grey.
inline const char* Tint(engine::Color color) {
  const auto [min, max] = std::minmax({color.r, color.g, color.b});
  if (max - min < .2f) return max < .3f ? " black" : "";
  if (color.r == max) {
    if (color.g > .75f * max) return " yellow";
    return color.g > .4f * max ? " orange" : " red";
  }
  if (color.g == max) return " green";
  return color.r > .6f * max ? " violet" : " blue";
}
