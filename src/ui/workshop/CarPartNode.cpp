#include "ui/workshop/CarPartNode.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

REGISTER(CarPartNode);

static constexpr float margin = 25;  // units between a sign and the sides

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
  if (!node->handleIsUp && !std::exchange(hangsDown, true)) HangDown();
  partTypeText->SetText(DPart::GetNameOfPartType(node->partType));
  sign->SetSprite(DPart::GetIconOfPartType(node->partType));
}

// The template stands upwards.
void CarPartNode::HangDown() {
  auto place = [](RectTransform& part, Vector2 anchor, Vector2 pivot, Vector2 at) {
    Placement to = part.Place();
    to.anchorMin = to.anchorMax = anchor;
    to.pivot = pivot;
    to.position = at;
    part.SetPlace(to);
  };
  place(*lineVert1, {.5f, .5f}, {.5f, 1}, {0, -18});
  place(*lineHor, {.5f, 0}, {0, .5f}, {0, 2});
  place(*lineVert2, {1, .5f}, {.5f, 1}, {0, 2});
  place(content->rect, {.5f, 0}, {0, 1}, {-content->rect.Width() / 2, 0});
}

void CarPartNode::SetAlpha(float to) {
  object->SetActive(IsActivated() && to > 0);
  object->Get<CanvasGroup>()->SetAlpha(to);
}

// The sign stays within the screen; then the handle has a bend.
Box CarPartNode::SetPosition(Vector2 at, float cameraFOV, const std::vector<Box>& others) {
  RectTransform& rect = RectOf(*object);
  rect.SetAnchoredPosition(at);
  const Vector2 sign = content->rect.Size();
  const float half = sign.x / 2 + margin, x = Clamp(at.x, half, rect.Above()->Width() - half), aside = x - at.x;
  const bool isRight = aside >= 0;
  lineHor->SetPivot({isRight ? 0 : 1, lineHor->Pivot().y});
  lineVert2->SetAnchorMin({isRight ? 1 : 0, lineVert2->AnchorMin().y});
  lineVert2->SetAnchorMax({isRight ? 1 : 0, lineVert2->AnchorMax().y});
  lineHor->SetSize(0, std::abs(aside));

  const float way = hangsDown ? -1 : 1;
  const float usual = lengthWanted = std::max((60 - cameraFOV) / 60 * 150, 75.f);
  auto place = [&] {
    const Vector2 middle(x, at.y + way * (lengthWanted + 36 + sign.y / 2));
    return Box{middle - sign / 2.f, middle + sign / 2.f};
  };
  auto isTaken = [&](const Box& other) {
    const Vector2 common = place().Common(other).Size();
    return common.x > 0 && common.y > 0;
  };
  for (size_t i = 0; i <= others.size() && std::ranges::any_of(others, isTaken); ++i) lengthWanted += sign.y / 2;
  if (lengthWanted > usual) object->SetAsFirstSibling();  // its handle passes behind the signs in its way
  if (length == 0) length = lengthWanted;
  return place();
}

void CarPartNode::EachFrame() {
  length = Lerp(length, lengthWanted, Clamp01(Clock::realDelta * 10));
  if (std::abs(lineVert1->Height() - length) > .5f) lineVert1->SetSize(1, length);
}
