#pragma once
#include "engine/interface/Canvas.h"
#include "engine/window/Screen.h"

// Finds what a player can see below "rect": calls look(graphic, box) for each visible graphic, with the box that it fills on the
// screen, in pixels. "clip" is the visible part of the screen, "strength" the opacity that the parents leave.
template <class F> void ForEachVisible(engine::RectTransform& rect, engine::Box clip, const F& look, float strength = 1) {
  using namespace engine;
  constexpr float least = .1f, speck = 2;  // least visible opacity; size in pixels
  const auto& parts = rect.parts;
  if (parts.canvas && !parts.canvas->IsEnabled()) return;
  if (parts.group && parts.group->IsEnabled()) strength *= parts.group->Alpha();
  if (strength <= least) return;
  const Affine to = rect.ToScreen();
  const Vector2 one = to(rect.Rect().min), other = to(rect.Rect().max);
  const Box box{{std::min(one.x, other.x), std::min(one.y, other.y)}, {std::max(one.x, other.x), std::max(one.y, other.y)}};
  const Box shown = box.Intersection(clip);
  const bool isInside = shown.Size().x > speck && shown.Size().y > speck;
  if (Graphic* const graphic = parts.graphic; graphic && graphic->IsEnabled() && isInside)
    if (strength * graphic->Alpha() * graphic->Multiplier().a > least) look(*graphic, shown);
  if (parts.mask && parts.mask->IsEnabled()) clip = shown;
  if (!isInside && parts.mask) return;
  for (auto& child : rect.object->Children())
    if (auto* next = child->IsSwitchedOn() ? dynamic_cast<RectTransform*>(child->Transform().Get()) : nullptr)
      ForEachVisible(*next, clip, look, strength);
}
template <class F> void ForEachVisible(const F& look) {  // on the whole screen, from the lowest canvas to the topmost
  const engine::Box screen{{0, 0}, {float(engine::Screen::Width()), float(engine::Screen::Height())}};
  const std::vector<engine::Canvas*> layers = engine::Canvas::Layers();
  for (size_t i = layers.size(); i-- > 0;)
    if (layers[i]->IsRoot()) ForEachVisible(layers[i]->rect, screen, look);
}

inline const char* Tint(engine::Colour colour) {  // empty for white and grey
  const auto [least, most] = std::minmax({colour.r, colour.g, colour.b});
  if (most - least < .2f) return most < .3f ? " black" : "";
  if (colour.r == most) return colour.g > .75f * most ? " yellow" : colour.g > .4f * most ? " orange" : " red";
  return colour.g == most ? " green" : colour.r > .6f * most ? " violet" : " blue";
}
