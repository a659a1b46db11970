#pragma once
#include "engine/core/Scene.h"
#include "engine/interface/RectTransform.h"

namespace UI::Popups {

// A direction from which a hand points at a box: the side from which the hand comes, its rotation, and where it touches that edge.
struct PointingDirection {
  engine::Vector2 side;                                       // unit vector from the target to the hand
  float angle;                                                // rotation of the hand in degrees, counter-clockwise; 0: it points up
  float edgeOffset;                                           // fraction of the edge, from its middle
  engine::Vector2 TipPosition(const engine::Box& box) const;  // where the fingertip touches the box
  engine::Box HandBounds(const engine::Box& box) const;       // area that the hand covers while it taps
  bool operator==(const PointingDirection&) const = default;

 private:
  engine::Vector2 Right() const { return {-side.y, side.x}; }  // direction to the right, as seen from the hand
};

inline constexpr PointingDirection fromBelow{.side = {0, -1}, .angle = 0, .edgeOffset = 0};

// Returns the direction in which the hand stays on the screen and covers the least of texts and other buttons. Boxes are in units
// of the container. current: the present direction, which is kept unless another one is clearly better.
PointingDirection FindBestDirection(const engine::RectTransform& container, const engine::Box& targetBox,
    const engine::SceneObject& target, const PointingDirection& current);

}  // namespace UI::Popups
