/*
 * Walks a tree of interface elements and reports what a player could make out of it. ForEachSeen
 * hands the strength and the clip area down from parent to child, so a faded group or a mask
 * affects everything below it; the overload without an element starts this walk at the root
 * canvases. Tint names a colour with a leading space, ready to be appended to a description.
 */
#pragma once
#include "engine/interface/Canvas.h"
#include "engine/window/Screen.h"

// What of an interface can be seen: calls back with each graphic, how strong it is from 0 to 1, and the pixels that it fills.
template <class F> void ForEachSeen(engine::RectTransform& rect, engine::Box clip, const F& look, float strength = 1) {
  using namespace engine;
  constexpr float least = .1f, speck = 2;  // pixels
  const auto& parts = rect.parts;
  if (parts.canvas && !parts.canvas->IsEnabled()) return;
  if (parts.group && parts.group->IsEnabled()) strength *= parts.group->Alpha();
  if (strength <= least) return;
  const Affine to = rect.ToScreen();
  const Vector2 one = to(rect.Rect().min), other = to(rect.Rect().max);
  // A mirrored or rotated element can swap its corners on the screen, so they are sorted again for
  // each axis.
  const Box box{{std::min(one.x, other.x), std::min(one.y, other.y)}, {std::max(one.x, other.x), std::max(one.y, other.y)}};
  const Box shown = box.Common(clip);
  const bool isInside = shown.Size().x > speck && shown.Size().y > speck;
  if (Graphic* const graphic = parts.graphic; graphic && graphic->IsEnabled() && isInside)
    if (strength * graphic->Alpha() * graphic->Multiplier().a > least) look(*graphic, shown);
  if (parts.mask && parts.mask->IsEnabled()) clip = shown;
  // Without a mask the walk goes on, since children may lie outside their parent's box.
  if (!isInside && parts.mask) return;
  for (auto& child : rect.object->Children())
    if (auto* next = child->IsSwitchedOn() ? dynamic_cast<RectTransform*>(child->Transform().Get()) : nullptr)
      ForEachSeen(*next, clip, look, strength);
}
template <class F> void ForEachSeen(const F& look) {  // on the whole screen, the lowest first
  const engine::Box screen{{0, 0}, {float(engine::Screen::Width()), float(engine::Screen::Height())}};
  const std::vector<engine::Canvas*> layers = engine::Canvas::Layers();
  for (size_t i = layers.size(); i-- > 0;)
    if (layers[i]->IsRoot()) ForEachSeen(layers[i]->rect, screen, look);
}

inline const char* Tint(engine::Colour colour) {  // "": white and greys
  const auto [least, most] = std::minmax({colour.r, colour.g, colour.b});
  if (most - least < .2f) return most < .3f ? " black" : "";
  // For (1, .5, 0), green is above .4 but not above .75 of red, which gives orange.
  if (colour.r == most) return colour.g > .75f * most ? " yellow" : colour.g > .4f * most ? " orange" : " red";
  return colour.g == most ? " green" : colour.r > .6f * most ? " violet" : " blue";
}
