#pragma once
#include "engine/core/Scene.h"
#include "engine/interface/RectTransform.h"

namespace UI::Popups {

// The side of a box from which a hand points at it.
struct PointingSide {
  engine::Vector2 toHand;  // unit vector from the box to the hand; y points up
  float handAngle;         // rotation of the hand in degrees, counter-clockwise; 0: it points up
  bool operator==(const PointingSide&) const = default;
};

// A way of pointing at a box. The default is from below, at the middle of the lower edge.
struct PointingDirection {
  PointingSide side{.toHand = {0, -1}, .handAngle = 0};
  float edgeOffset = 0;  // place of the fingertip: how far to the hand's right of the edge's middle, as a fraction of the edge

  engine::Vector2 TipPosition(const engine::Box& box) const;  // where the fingertip touches the box
  engine::Box HandBounds(const engine::Box& box) const;       // area that the hand covers while it taps
  bool operator==(const PointingDirection&) const = default;

 private:
  engine::Vector2 Right() const { return {-side.toHand.y, side.toHand.x}; }  // direction to the right, as seen from the hand
};

// Returns the direction in which the hand stays on the screen and covers the least of texts and other buttons. targetBox: bounds of
// the target, in units of the container. current: the present direction. It is kept unless another direction is clearly better.
PointingDirection FindBestDirection(const engine::RectTransform& container, const engine::Box& targetBox,
    const engine::SceneObject& target, const PointingDirection& current);

}  // namespace UI::Popups
