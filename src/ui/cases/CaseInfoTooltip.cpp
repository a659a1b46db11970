/*
 * Fills, places and animates a tooltip that lists what a case holds at least, and keeps a single
 * instance of it for all callers. CaseInfoTooltipManager::Show makes that instance or moves it to
 * the new parent, then Initialize places it, fills it and lets it grow. It closes through Hide,
 * which shrinks it before the object is switched off, so the object still counts as active for a
 * moment after closing has begun. Show relies on this to tell a second tap from a first one.
 */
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

void CaseInfoTooltip::Initialize(const DCase& dCase, Vector3 position, Direction direction, Row<DVersusBonus> bonus) {
  object->SetActive(true);
  PlaceAt(position, direction);
  SetInfo(dCase, bonus);
  CreateCards(dCase);

  // HideForNextTap can switch the object off in the middle of Hide's animation. Hide would then
  // return at once if this flag stayed set, and the old tween, if not killed below, would switch
  // the reopened tooltip off.
  isHiding = false;
  openedFrame = Clock::frame;
  Tween::KillAll(&rect);
  rect.SetLocalScale(Vector3(0));
  Tween::Scale(&rect, 1, .35f)->SetEase(Ease::OutBack)->SetUnscaled();
}

// Keeps the tooltip on the screen, and its pointer at the position.
void CaseInfoTooltip::PlaceAt(Vector3 position, Direction direction) {
  const bool isAbove = direction == Direction::Up;
  const Vector2 edgeAtPosition(.5f, isAbove ? 0 : 1);  // the middle of the tooltip's lower or upper edge
  rect.SetPivot(edgeAtPosition);

  constexpr float screenMargin = 16;  // units
  const float pixelsPerUnit = CanvasOf(*object)->ScaleFactor();
  const float minX = (rect.Width() / 2 + screenMargin) * pixelsPerUnit;
  // On a screen too narrow for the tooltip and both margins, the upper limit would fall below the
  // lower one, which std::clamp doesn't allow. The tooltip then keeps its left margin.
  const float maxX = std::max(minX, float(Screen::Width()) - minX);
  const float x = std::clamp(position.x, minX, maxX);
  rect.SetPosition({x, position.y, position.z});

  constexpr float pointerDistance = 10.5f;  // units by which the pointer's middle lies outside of the edge
  pointerContainer->SetAnchorMin(edgeAtPosition);
  pointerContainer->SetAnchorMax(edgeAtPosition);
  pointerContainer->SetAnchoredPosition({(position.x - x) / pixelsPerUnit, isAbove ? -pointerDistance : pointerDistance});
  pointerContainer->SetAngle(isAbove ? 0 : 180);  // the template's pointer points down
}

void CaseInfoTooltip::SetInfo(const DCase& dCase, Row<DVersusBonus> bonus) {
  const auto guaranteed = CaseRewardGenerator::GetGuaranteedContents(dCase, bonus);
  cashContainer->SetActive(guaranteed.cash > 0);
  cashLabel->SetText(StringHelpers::FormatValueCommas(guaranteed.cash) + "+");
  cardsContainer->SetActive(guaranteed.cards > 0);
  cardsLabel->SetText("x" + std::to_string(guaranteed.cards));
}

void CaseInfoTooltip::CreateCards(const DCase& dCase) {
  // The copies belong to the case shown before. The template item itself is never in this list, so
  // it survives for the next call.
  for (auto& item : cardItems) item->object->Destroy();
  cardItems.clear();
  for (const eRarity rarity : {eRarity::Common, eRarity::Uncommon, eRarity::Rare, eRarity::Epic, eRarity::Legendary}) {
    const int count = dCase.GetCardsAmountOfRarity(rarity);
    if (count <= 0) continue;
    cardItems.push_back(cardItem->object->Copy(cardItem->object->Parent())->Get<CardRarityUI>());
    cardItems.back()->Init(count, rarity);
  }
  cardItem->object->SetActive(false);
  // A case without a guaranteed card of some rarity shows no empty section.
  cardsGuaranteedContainer->SetActive(!cardItems.empty());
}

void CaseInfoTooltip::Hide() {
  if (isHiding) return;
  Tween::KillAll(&rect);
  // Switching it off here also keeps it from reappearing when a hidden screen is shown again.
  if (!object->IsActive()) return object->SetActive(false);  // invisible already: switched off, or on a hidden screen
  isHiding = true;
  // At a scale of .4, for example, it takes .06 s instead of .15 s.
  const float duration = rect.LocalScale().x * .15f;  // s; shorter if the tooltip is still growing
  Tween::Scale(&rect, 0, duration)->SetEase(Ease::InBack)->SetUnscaled()->OnComplete(To(this, [this] {
    object->SetActive(false);
  }));
}

// Closes the tooltip when a touch ends. The touch that has opened it ended in the same frame, and doesn't count.
void CaseInfoTooltip::EachFrame() {
  const auto hasEnded = [](const Touch& touch) { return touch.phase == TouchPhase::Ended; };
  // Further touches during the closing animation do no harm, since Hide ignores repeated calls.
  if (Clock::frame > openedFrame && std::ranges::any_of(Input::Touches(), hasEnded)) Hide();
}

// Listens only while the tooltip is enabled; AtDisable must remove the same handler.
void CaseInfoTooltip::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&CaseInfoTooltip::OnOrientationChanged>(this); }
void CaseInfoTooltip::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&CaseInfoTooltip::OnOrientationChanged>(this); }

// ---- the shared tooltip

static Static<Ref<CaseInfoTooltip>> sharedTooltip;

Ref<CaseInfoTooltip> CaseInfoTooltipManager::Show(
    const DCase& dCase, Vector3 position, Ref<SceneObject> parent, CaseInfoTooltip::Direction direction, Row<DVersusBonus> bonus) {
  // The touch that taps the case again may already have started the closing in EachFrame. The
  // tooltip is still active while it shrinks, so such a tap ends up here too and doesn't reopen
  // it.
  if (sharedTooltip && sharedTooltip->object->IsActive()) {
    sharedTooltip->Hide();
    return sharedTooltip;
  }
  if (sharedTooltip) sharedTooltip->object->SetParent(parent, KeptPose::Local);
  else sharedTooltip = Templates::Make("widgets/CaseInfoTooltip", parent)->Get<CaseInfoTooltip>();
  // Puts it in front of its siblings under the new parent. Initialize follows the change of parent
  // because PlaceAt uses the scale of the canvas that the tooltip is in.
  sharedTooltip->object->SetAsLastSibling();
  sharedTooltip->Initialize(dCase, position, direction, bonus);
  return sharedTooltip;
}
void CaseInfoTooltipManager::Hide() {
  if (sharedTooltip) sharedTooltip->Hide();
}
void CaseInfoTooltipManager::HideForNextTap() {
  // Hide wouldn't do here: the object would stay active while shrinking, and Show would take the
  // tap for a second one.
  if (sharedTooltip) sharedTooltip->object->SetActive(false);
}

}  // namespace UI
