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
// Each element is attached to the one before: its pivot lies at the anchor, a point of its parent. Both count from the lower left
// corner (0, 0) to the upper right one (1, 1).
void CarPartNode::PointDownwards() {
  auto setPlacement = [](RectTransform& rect, Vector2 anchor, Vector2 pivot, Vector2 position) {
    Placement placement = rect.Place();
    placement.anchorMin = anchor;
    placement.anchorMax = anchor;
    placement.pivot = pivot;
    placement.position = position;
    rect.SetPlace(placement);
  };
  setPlacement(*lineVert1, {.5f, .5f}, {.5f, 1}, {0, 0});
  setPlacement(*lineHor, {.5f, 0}, {0, .5f}, {0, lineWidth / 2});
  setPlacement(*lineVert2, {1, .5f}, {.5f, 1}, {0, lineWidth / 2});
  setPlacement(content->rect, {.5f, 0}, {0, 1}, {-content->rect.Width() / 2, 0});
}

void CarPartNode::SetAlpha(float to) {
  object->SetActive(IsActivated() && to > 0);
  object->Get<CanvasGroup>()->SetAlpha(Evaluate(Ease::OutCubic, to));  // legible early in the fade
}

Vector2 CarPartNode::SignSize() const { return content->rect.Size(); }

// Places the sign, and draws the handle that connects it to the part. If the sign is to the left or right of the part, the handle
// has a bend. The further the sign is to the side, the closer the bend is to the part, so that handles don't cross.
void CarPartNode::SetPosition(Vector2 partPosition, Vector2 signPosition) {
  const float direction = hangsDown ? -1 : 1;  // of y, from the part to the sign
  const float lateralDistance = signPosition.x - partPosition.x;
  const float handleLength = direction * (signPosition.y - partPosition.y) - SignSize().y / 2;
  constexpr float minBendDistance = 20;        // units from the sign to the bend
  constexpr float bendDistancePerUnit = .12f;  // added for each unit that the sign is to the left or right of the part
  const float maxLengthAfterBend = minBendDistance + std::abs(lateralDistance) * bendDistancePerUnit;
  const float lengthAfterBend = Clamp(handleLength, 0, maxLengthAfterBend);
  RectOf(*object).SetAnchoredPosition(partPosition);
  lineVert1->SetHeight(std::max(handleLength, 0.f) - lengthAfterBend + lineWidth);
  lineHor->SetWidth(std::abs(lateralDistance));
  lineVert2->SetHeight(lengthAfterBend);

  // The horizontal line begins at the part, and the second vertical line is at its other end. 0: the left end, 1: the right end
  const float start = lateralDistance >= 0 ? 0 : 1, end = 1 - start;
  lineHor->SetPivot({start, lineHor->Pivot().y});
  lineVert2->SetAnchorMin({end, lineVert2->AnchorMin().y});
  lineVert2->SetAnchorMax({end, lineVert2->AnchorMax().y});

  // A sign without space for a handle covers the edge of the part.
  const float overlap = std::min(handleLength, 0.f);
  content->rect.SetAnchoredPosition({-SignSize().x / 2, direction * overlap});
}
