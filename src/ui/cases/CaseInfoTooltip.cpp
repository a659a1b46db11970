#include "ui/cases/CaseInfoTooltip.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/input/Input.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "game/meta/cases/CaseRewardGenerator.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/cases/CardRarityUI.h"

using namespace engine;

namespace UI {

REGISTER(CaseInfoTooltip);

void CaseInfoTooltip::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(cashContainer);
  FIELD(cashLabel);
  FIELD(cardsContainer);
  FIELD(cardsLabel);
  FIELD(cardItem);
  FIELD(cardsGuaranteedContainer);
  FIELD(pointerContainer);
}

void CaseInfoTooltip::Initialize(const DCase& shown, Vector3 place, Direction direction, Row<DVersusBonus> bonus) {
  const bool isAbove = direction == Direction::Up;
  object->SetActive(true);
  rect.SetPivot({.5f, isAbove ? 0 : 1});
  pointerContainer->SetAnchorMin({.5f, isAbove ? 0 : 1});
  pointerContainer->SetAnchorMax({.5f, isAbove ? 0 : 1});
  // Keeps the tooltip on the screen, and its pointer at the position.
  const float unit = CanvasOf(*object)->Root()->ScaleFactor(), reach = (rect.Width() / 2 + 16) * unit;  // pixels
  const float x = std::clamp(place.x, reach, std::max(reach, float(Screen::Width()) - reach));
  rect.SetPosition({x, place.y, place.z});
  pointerContainer->SetAnchoredPosition({(place.x - x) / unit, isAbove ? -10.5f : 10.5f});
  pointerContainer->SetAngle(isAbove ? 0 : 180);
  SetInfo(shown, bonus);
  CreateCards(shown);

  isHiding = false;
  shownIn = Clock::frame;
  Tween::KillAll(&rect);
  rect.SetLocalScale(Vector3(0));
  Tween::Scale(&rect, 1, .35f)->SetEase(Ease::OutBack)->SetUnscaled();
}

void CaseInfoTooltip::SetInfo(const DCase& shown, Row<DVersusBonus> bonus) {
  const auto certain = CaseRewardGenerator::GetGuaranteedContents(shown, bonus);
  cashContainer->SetActive(certain.cash > 0);
  cashLabel->SetText(StringHelpers::FormatValueCommas(certain.cash) + "+");
  cardsContainer->SetActive(certain.cards > 0);
  cardsLabel->SetText("x" + std::to_string(certain.cards));
}

void CaseInfoTooltip::CreateCards(const DCase& shown) {
  for (auto& item : cardItems) item->object->Destroy();
  cardItems.clear();
  for (int rarity = int(eRarity::Common); rarity <= int(eRarity::Legendary); ++rarity) {
    const int count = shown.GetCardsAmountOfRarity(eRarity(rarity));
    if (count <= 0) continue;
    cardItems.push_back(cardItem->object->Copy(cardItem->object->Parent())->Get<CardRarityUI>());
    cardItems.back()->Init(count, eRarity(rarity));
  }
  cardItem->object->SetActive(false);
  cardsGuaranteedContainer->SetActive(!cardItems.empty());
}

void CaseInfoTooltip::Hide() {
  if (isHiding) return;
  Tween::KillAll(&rect);
  if (!object->IsActive()) return object->SetActive(false);
  isHiding = true;
  Tween::Scale(&rect, 0, rect.LocalScale().x * .15f)->SetEase(Ease::InBack)->SetUnscaled()->OnComplete(To(this, [this] {
    object->SetActive(false);
  }));
}

// Ignores the touch that opened it, which ended in the same frame.
void CaseInfoTooltip::EachFrame() {
  const bool isTouched = std::ranges::any_of(Input::Touches(), [](const Touch& touch) { return touch.phase == TouchPhase::Ended; });
  if (isTouched && Clock::frame > shownIn) Hide();
}

void CaseInfoTooltip::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&CaseInfoTooltip::OnTurned>(this); }
void CaseInfoTooltip::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&CaseInfoTooltip::OnTurned>(this); }

// ---- the shared tooltip

static Static<Ref<CaseInfoTooltip>> shared;

Ref<CaseInfoTooltip> CaseInfoTooltipManager::Show(
    const DCase& shown, Vector3 place, Ref<SceneObject> parent, CaseInfoTooltip::Direction direction, Row<DVersusBonus> bonus) {
  if (shared && shared->object->IsActive()) {
    shared->Hide();
    return shared;
  }
  if (!shared) shared = Templates::Make("widgets/CaseInfoTooltip", parent)->Get<CaseInfoTooltip>();
  shared->object->SetParent(parent, false);
  shared->object->SetAsLastSibling();
  shared->Initialize(shown, place, direction, bonus);
  return shared;
}
void CaseInfoTooltipManager::Hide() {
  if (shared) shared->Hide();
}
void CaseInfoTooltipManager::HideForNextTap() {
  if (shared) shared->object->SetActive(false);
}

}  // namespace UI
