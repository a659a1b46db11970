#pragma once
#include <algorithm>
#include <ranges>
#include <string>
#include <vector>
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Texture.h"
#include "engine/window/Screen.h"

// Returns the element's area on the screen in pixels; y points up.
inline engine::Box BoxOnScreen(engine::RectTransform& rect) {
  const engine::Affine toScreen = rect.ToScreen();
  const engine::Vector2 corner = toScreen(rect.Rect().min);
  const engine::Vector2 oppositeCorner = toScreen(rect.Rect().max);
  return {glm::min(corner, oppositeCorner), glm::max(corner, oppositeCorner)};
}

// What the ancestors of an element leave visible of it.
struct Visibility {
  engine::Box area;  // pixels on the screen; everything outside is clipped
  float opacity = 1;
};

// The recursive part of ForEachVisible, below.
template <class F> void ForEachVisibleWithin(engine::RectTransform& rect, const Visibility& ancestors, const F& callback) {
  using namespace engine;
  constexpr float minOpacity = .1f;
  constexpr float minSize = 2;  // pixels
  const auto& parts = rect.parts;
  if (parts.canvas && !parts.canvas->IsEnabled()) return;
  const float groupOpacity = parts.group && parts.group->IsEnabled() ? parts.group->Alpha() : 1;
  const float opacity = ancestors.opacity * groupOpacity;
  if (opacity <= minOpacity) return;

  const Box visibleBox = BoxOnScreen(rect).Intersection(ancestors.area);
  const bool isInView = visibleBox.Size().x > minSize && visibleBox.Size().y > minSize;
  Graphic* const graphic = parts.graphic;
  if (isInView && graphic && graphic->IsEnabled()) {
    const float graphicOpacity = opacity * graphic->Alpha() * graphic->Multiplier().a;
    if (graphicOpacity > minOpacity) callback(*graphic, visibleBox);
  }

  const bool clipsChildren = parts.mask && parts.mask->IsEnabled();
  if (clipsChildren && !isInView) return;
  const Visibility ofChildren{.area = clipsChildren ? visibleBox : ancestors.area, .opacity = opacity};
  for (auto& child : rect.object->Children()) {
    if (!child->IsSwitchedOn()) continue;
    if (auto* childRect = dynamic_cast<RectTransform*>(child->Transform().Get()))
      ForEachVisibleWithin(*childRect, ofChildren, callback);
  }
}

// Calls `callback` with each graphic of the element and its descendants that a player can see, and with the visible part of its box
// in pixels.
template <class F> void ForEachVisible(engine::RectTransform& rect, const F& callback) {
  const engine::Box screen{{0, 0}, {float(engine::Screen::Width()), float(engine::Screen::Height())}};
  ForEachVisibleWithin(rect, {.area = screen}, callback);
}

// The same for the whole screen, from the lowest canvas to the topmost.
template <class F> void ForEachVisible(const F& callback) {
  const std::vector<engine::Canvas*> layers = engine::Canvas::Layers();  // the topmost first
  for (engine::Canvas* layer : std::views::reverse(layers))
    if (layer->IsRoot()) ForEachVisible(layer->rect, callback);
}

// Returns the name of the graphic's sprite or texture; "" if it has none.
inline std::string PictureName(const engine::Graphic& graphic) {
  if (const auto* image = dynamic_cast<const engine::Image*>(&graphic)) return image->Sprite();
  const auto* rawImage = dynamic_cast<const engine::RawImage*>(&graphic);
  return rawImage && rawImage->GetTexture() ? rawImage->GetTexture()->name : "";
}

// Describes a colour as a player would, to be appended to a description: " red". Returns "" for white and greys.
inline const char* ColorSuffix(engine::Color color) {
  const auto [min, max] = std::minmax({color.r, color.g, color.b});
  const bool isGrey = max - min < .2f;
  if (isGrey) return max < .3f ? " black" : "";
  if (color.r == max) {
    if (color.g > .75f * max) return " yellow";
    return color.g > .4f * max ? " orange" : " red";
  }
  if (color.g == max) return " green";
  return color.r > .6f * max ? " violet" : " blue";
}
