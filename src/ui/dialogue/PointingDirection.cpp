#include "ui/dialogue/PointingDirection.h"
#include <ranges>
#include <vector>
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/BoxIn.h"

using namespace engine;

namespace UI::Popups {

Vector2 PointingDirection::TipPosition(const Box& box) const {
  constexpr float overlap = 20;  // units by which the fingertip overlaps the target's edge; the target's middle stays readable
  const Vector2 toEdge = side.toHand * glm::max(box.Size() / 2.f - overlap, Vector2(0));
  const Vector2 alongEdge = Right() * box.Size() * edgeOffset;
  return box.Center() + toEdge + alongEdge;
}

Box PointingDirection::HandBounds(const Box& box) const {
  // The bounds of the hand in its own coordinates: units from the fingertip. x: to its right, y: away from the target
  constexpr Box hand{.min = {-60, 0}, .max = {110, 190}};
  const Vector2 tip = TipPosition(box);
  const Vector2 corner = tip + Right() * hand.min.x + side.toHand * hand.min.y;
  const Vector2 oppositeCorner = tip + Right() * hand.max.x + side.toHand * hand.max.y;
  return {glm::min(corner, oppositeCorner), glm::max(corner, oppositeCorner)};
}

static constexpr PointingSide below{.toHand = {0, -1}, .handAngle = 0};
static constexpr PointingSide rightOf{.toHand = {1, 0}, .handAngle = 90};
static constexpr PointingSide leftOf{.toHand = {-1, 0}, .handAngle = -90};
static constexpr PointingSide above{.toHand = {0, 1}, .handAngle = 180};

static constexpr float offCenter = .3f;  // see edgeOffset

// Of equally good directions, the first one is chosen.
static constexpr PointingDirection pointingDirections[] = {
    {below, 0},
    {rightOf, 0},
    {leftOf, 0},
    {above, 0},
    {below, offCenter},
    {below, -offCenter},
    {rightOf, offCenter},
    {rightOf, -offCenter},
    {leftOf, offCenter},
    {leftOf, -offCenter},
    {above, offCenter},
    {above, -offCenter},
};

static float Area(const Box& box) {
  const Vector2 size = glm::max(box.Size(), Vector2(0));
  return size.x * size.y;
}

// ---- what the hand should not cover

// A text or a button.
struct Obstacle {
  Box box;
  float weight;  // cost if the hand covers the whole box

  float CostOfCovering(const Box& hand) const {
    const float area = Area(box);
    return area > 0 ? weight * Area(hand.Intersection(box)) / area : 0;
  }
};

static bool IsWithin(const SceneObject& outer, Ref<SceneObject> inner) {
  while (inner && inner.Get() != &outer) inner = inner->Parent();
  return bool(inner);
}

// Returns the bounds of the drawn glyphs, in units of the container. A text's rectangle may be far larger.
static Box InkIn(const RectTransform& container, TextLabel& label) {
  const Box ink = label.Layout().ink;  // relative to the upper left corner of the label
  const Box labelRect = label.rect.Rect();
  const Vector2 upperLeft(labelRect.min.x, labelRect.max.y);
  const Affine toScreen = label.rect.ToScreen();
  return {container.FromScreen(toScreen(upperLeft + ink.min)), container.FromScreen(toScreen(upperLeft + ink.max))};
}

static void AddButtons(
    std::vector<Obstacle>& obstacles, const RectTransform& container, const Box& targetBox, const SceneObject& target) {
  for (const Ref<KovraButton>& button : SceneObject::AllInScenes<KovraButton>()) {
    const Box box = BoxIn(container, button->rect);
    // Buttons over the target don't count, such as an invisible one that covers the whole screen.
    const bool liesOverTarget = Area(box.Intersection(targetBox)) >= .5f * Area(targetBox);
    if (!IsWithin(target, button->object) && !liesOverTarget) obstacles.push_back({.box = box, .weight = 1});
  }
}

static void AddTexts(std::vector<Obstacle>& obstacles, const RectTransform& container) {
  constexpr float popupTextWeight = 4;  // the player is reading the popup's text
  constexpr float usualFontSize = 40;   // texts of this size have the weight 1
  for (const Ref<TextLabel>& label : SceneObject::AllInScenes<TextLabel>()) {
    if (label->Text().empty()) continue;
    const bool isInPopup = IsWithin(*container.object, label->object);  // also texts of the target, which was lifted into the popup
    const float weight = (isInPopup ? popupTextWeight : 1) * label->Layout().fontSize / usualFontSize;
    obstacles.push_back({.box = InkIn(container, *label), .weight = weight});
  }
}

// ---- the choice

PointingDirection FindBestDirection(
    const RectTransform& container, const Box& targetBox, const SceneObject& target, const PointingDirection& current) {
  std::vector<Obstacle> obstacles;
  AddButtons(obstacles, container, targetBox, target);
  AddTexts(obstacles, container);

  // The costs are chosen by eye. Covering a whole button costs 1.
  const auto cost = [&](const PointingDirection& direction) {
    constexpr float offScreenCost = 10;  // if no part of the hand is on the screen
    constexpr float offCenterCost = .1f;
    constexpr float changeCost = .2f;  // keeps the hand from jumping back and forth
    const Box hand = direction.HandBounds(targetBox);
    float sum = offScreenCost * (1 - Area(hand.Intersection(container.Rect())) / Area(hand));
    if (direction.edgeOffset != 0) sum += offCenterCost;
    if (direction != current) sum += changeCost;
    for (const Obstacle& obstacle : obstacles) sum += obstacle.CostOfCovering(hand);
    return sum;
  };
  return std::ranges::min(pointingDirections, {}, cost);
}

}  // namespace UI::Popups
