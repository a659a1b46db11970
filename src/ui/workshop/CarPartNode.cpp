#include "ui/workshop/CarPartNode.h"
#include "engine/animation/Ease.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

REGISTER(CarPartNode);

static constexpr float lineWidth = 4;  // units

void CarPartNode::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(partTypeText);
  FIELD(sign);
  FIELD(content);
  FIELD(lineVert1);
  FIELD(lineHor);
  FIELD(lineVert2);
}

void CarPartNode::AtCreation() { content->onClick.Add<&CarPartNode::OnClicked>(this); }

void CarPartNode::OnClicked() {
  Data_Audio::sounds().UIGarageSelectNode()->Play();
  Clicked(this);
}

void CarPartNode::OnBinding(Ref<GarageCarNode> node) {
  if (!node->handleIsUp && !hangsDown) {
    hangsDown = true;
    PointDownwards();
  }
  partTypeText->SetText(DPart::GetNameOfPartType(node->partType));
  sign->SetSprite(DPart::GetIconOfPartType(node->partType));
}

// Turns the handle downwards.
//   in the template:         afterwards:
//     [sign]                   part
//        |  lineVert2           |  lineVert1
//    +---+  lineHor             +---+  lineHor
//    |  lineVert1                   |  lineVert2
//   part                         [sign]
// Each element is the parent of the next one. SetPosition sets the lengths, and centres the sign.
void CarPartNode::PointDownwards() {
  // Points of a rectangle, as fractions of its size from the lower left corner
  constexpr Vector2 center{.5f, .5f};
  constexpr Vector2 top{.5f, 1};
  constexpr Vector2 bottom{.5f, 0};
  constexpr Vector2 left{0, .5f};
  constexpr Vector2 right{1, .5f};
  constexpr Vector2 topLeft{0, 1};
  const auto attach = [](RectTransform& element, Vector2 itsPoint, Vector2 pointOfParent, float y) {
    Placement placement = element.Place();
    placement.pivot = itsPoint;
    placement.anchorMin = pointOfParent;
    placement.anchorMax = pointOfParent;
    placement.position = {0, y};
    element.SetPlace(placement);
  };
  constexpr float overlap = lineWidth / 2;  // without it, the corners of the handle would have notches
  attach(*lineVert1, top, center, 0);
  attach(*lineHor, left, bottom, overlap);
  attach(*lineVert2, top, right, overlap);
  attach(content->rect, topLeft, bottom, 0);
}

void CarPartNode::SetAlpha(float to) {
  object->SetActive(IsActivated() && to > 0);
  object->Get<CanvasGroup>()->SetAlpha(Evaluate(Ease::OutCubic, to));  // legible early in the fade
}

Vector2 CarPartNode::SignSize() const { return content->rect.Size(); }

void CarPartNode::SetPosition(Vector2 partPosition, Vector2 signPosition) {
  const float directionY = hangsDown ? -1 : 1;  // from the part to the sign
  // From the part to the edge of the sign; negative if the sign covers the part
  const float signDistance = directionY * (signPosition.y - partPosition.y) - SignSize().y / 2;
  RectOf(*object).SetAnchoredPosition(partPosition);
  DrawHandle(signPosition.x - partPosition.x, std::max(signDistance, 0.f));

  // A sign without space for a handle covers the edge of the part.
  const float overlap = std::min(signDistance, 0.f);
  content->rect.SetAnchoredPosition({-SignSize().x / 2, directionY * overlap});
}

// Draws the lines that connect the sign to the part. If the sign is to the left or right of the part, they have a bend. The further
// the sign is to the side, the closer the bend is to the part, so that handles don't cross.
void CarPartNode::DrawHandle(float lateralDistance, float height) {
  constexpr float minBendDistance = 20;        // units from the sign to the bend
  constexpr float bendDistancePerUnit = .12f;  // added for each unit that the sign is to the left or right of the part
  const float maxHeightAfterBend = minBendDistance + std::abs(lateralDistance) * bendDistancePerUnit;
  const float heightAfterBend = std::min(height, maxHeightAfterBend);
  lineVert1->SetHeight(height - heightAfterBend + lineWidth);
  lineHor->SetWidth(std::abs(lateralDistance));
  lineVert2->SetHeight(heightAfterBend);

  // The horizontal line begins at the part and ends at the sign. 0 is its left end, 1 its right end.
  const float endAtPart = lateralDistance >= 0 ? 0 : 1;
  const float endAtSign = 1 - endAtPart;
  lineHor->SetPivot({endAtPart, lineHor->Pivot().y});
  lineVert2->SetAnchorMin({endAtSign, lineVert2->AnchorMin().y});
  lineVert2->SetAnchorMax({endAtSign, lineVert2->AnchorMax().y});
}
