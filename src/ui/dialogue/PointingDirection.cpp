#include "ui/dialogue/PointingDirection.h"
#include <ranges>
#include <vector>
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/BoxIn.h"

using namespace engine;

namespace UI::Popups {

Vector2 PointingDirection::TipPosition(const Box& box) const {
  constexpr float overlap = 20;  // units by which the fingertip overlaps the target's edge; the target's middle stays readable
  const Vector2 toEdge = side * glm::max(box.Size() / 2.f - overlap, Vector2(0));
  const Vector2 alongEdge = Right() * box.Size() * edgeOffset;
  return box.Center() + toEdge + alongEdge;
}
Box PointingDirection::HandBounds(const Box& box) const {
  // Opposite corners of the hand, in units from the fingertip. The hand reaches from 60 to its left to 110 to its right, and 190
  // away from the target.
  constexpr Vector2 palm{-60, 190}, thumb{110, 0};
  const Vector2 tip = TipPosition(box);
  const Vector2 a = tip + Right() * palm.x + side * palm.y;
  const Vector2 b = tip + Right() * thumb.x + side * thumb.y;
  return {glm::min(a, b), glm::max(a, b)};
}

// Each direction: the side of the target where the hand is, its angle, and its offset along that edge. The middle of each edge
// comes first, as it looks best.
static constexpr Vector2 below{0, -1}, rightOf{1, 0}, leftOf{-1, 0}, above{0, 1};
static constexpr float offCenter = .3f;
static constexpr PointingDirection pointingDirections[] = {
    fromBelow,
    {rightOf, 90, 0},
    {leftOf, -90, 0},
    {above, 180, 0},
    {below, 0, offCenter},
    {below, 0, -offCenter},
    {rightOf, 90, offCenter},
    {rightOf, 90, -offCenter},
    {leftOf, -90, offCenter},
    {leftOf, -90, -offCenter},
    {above, 180, offCenter},
    {above, 180, -offCenter},
};

// ---- what the hand should not cover

static bool IsWithin(const SceneObject& outer, Ref<SceneObject> inner) {
  while (inner && inner.Get() != &outer) inner = inner->Parent();
  return bool(inner);
}
static float Area(const Box& box) {
  const Vector2 size = glm::max(box.Size(), Vector2(0));
  return size.x * size.y;
}

// Returns the bounds of the drawn glyphs, in units of the container. A text's rectangle may be far larger.
static Box InkIn(const RectTransform& container, TextLabel& label) {
  const Box labelRect = label.rect.Rect(), ink = label.Layout().ink;
  const Vector2 start(labelRect.min.x, labelRect.max.y);
  const Affine toScreen = label.rect.ToScreen();
  return {container.FromScreen(toScreen(start + ink.min)), container.FromScreen(toScreen(start + ink.max))};
}

// A text or a button that the hand should not cover.
struct Obstacle {
  Box box;
  float weight;
};

static std::vector<Obstacle> FindObstacles(const RectTransform& container, const Box& targetBox, const SceneObject& target) {
  constexpr float popupTextWeight = 4;  // the player is reading the popup's text
  constexpr float usualFontSize = 40;   // texts of this size have the weight 1
  std::vector<Obstacle> obstacles;
  for (const Ref<KovraButton>& button : SceneObject::AllInScenes<KovraButton>()) {
    const Box box = BoxIn(container, button->rect);
    // For example an invisible button that covers the whole screen
    const bool liesOverTarget = Area(box.Intersection(targetBox)) >= .5f * Area(targetBox);
    if (!IsWithin(target, button->object) && !liesOverTarget) obstacles.push_back({box, 1});
  }
  for (const Ref<TextLabel>& label : SceneObject::AllInScenes<TextLabel>()) {
    if (label->Text().empty()) continue;
    const bool isInPopup = IsWithin(*container.object, label->object);  // also texts of the target, which was lifted into the popup
    obstacles.push_back({InkIn(container, *label), (isInPopup ? popupTextWeight : 1) * label->Layout().fontSize / usualFontSize});
  }
  return obstacles;
}

// ---- the choice

PointingDirection FindBestDirection(
    const RectTransform& container, const Box& targetBox, const SceneObject& target, const PointingDirection& current) {
  // Costs. Covering a whole button costs 1, a text more or less, depending on its size.
  constexpr float offScreenPenalty = 10, offCenterPenalty = .1f;
  constexpr float changePenalty = .2f;  // hysteresis, so that the hand doesn't jump back and forth
  const std::vector<Obstacle> obstacles = FindObstacles(container, targetBox, target);
  const auto cost = [&](const PointingDirection& direction) {
    const Box hand = direction.HandBounds(targetBox);
    float sum = offScreenPenalty * (1 - Area(hand.Intersection(container.Rect())) / Area(hand));
    if (direction.edgeOffset != 0) sum += offCenterPenalty;
    if (direction != current) sum += changePenalty;
    for (const Obstacle& obstacle : obstacles)
      if (const float area = Area(obstacle.box); area > 0) sum += obstacle.weight * Area(hand.Intersection(obstacle.box)) / area;
    return sum;
  };
  return std::ranges::min(pointingDirections, {}, cost);
}

}  // namespace UI::Popups
