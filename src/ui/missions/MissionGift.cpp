/*
 * Shows one slot of the daily gifts, in a state that follows from comparing its slot with the next
 * one to claim. Init stores the gifts, the slot and the callback, then calls Refresh, which sets
 * each state-dependent object anew and leaves the gift itself to ShowPicture. The countdown calls
 * Refresh again when it expires, so the slot is judged anew at that moment.
 */
#include "ui/missions/MissionGift.h"
#include "engine/core/Register.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGiftsData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/AnimationHelper.h"

using namespace engine;

namespace UI {

REGISTER(MissionGift);

void MissionGift::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(goldBg);
  FIELD(picture);
  FIELD(giftCaseTexture);
  FIELD(amountText);
  FIELD(claimLabel);
  FIELD(timerText);
  FIELD(claimedContainer);
  FIELD(questionMark);
  FIELD(marchingAnts);
  CALL(OnClaimPressed);
}
void MissionGift::AtDestruction() {
  CountdownTimersManager::RemoveTimer(nextGiftTimer);
  Assets::UnloadResourcesTexture(giftCaseTexture);
}

void MissionGift::Init(Row<DFreeGift> dailyGifts, int slot, Callback<int> onClaim) {
  giftData = dailyGifts;
  currentSlot = slot;
  onClaimCallback = std::move(onClaim);
  Refresh();
}

void MissionGift::Refresh() {
  const UserGiftsData& gifts = Storage::User().GiftsData();
  // Without gift data no slot is next, which also switches off the claim label, the countdown and
  // the pulse; only the question mark remains.
  const bool isNext = giftData && gifts.NextGiftSlot() == currentSlot;
  const bool isClaimable = isNext && gifts.IsNextGiftClaimable();
  questionMark->SetActive(!giftData);
  object->Get<KovraButton>()->SetInteractable(isClaimable);
  goldBg->object->SetActive(isClaimable);
  claimLabel->object->SetActive(isClaimable);
  // If slot 1 is next, slot 0 is marked as claimed, slot 1 is ready or counts down, and slot 2
  // shows just its contents.
  claimedContainer->SetActive(giftData && currentSlot < gifts.NextGiftSlot());
  timerText->object->SetActive(isNext && !isClaimable);
  marchingAnts->SetActive(isNext && !isClaimable);
  // A pulse from an earlier refresh may have stopped between two sizes, so the scale is reset too.
  Tween::KillAll(&rect);
  rect.SetLocalScale(1);
  if (isClaimable) AnimationHelper::AnimateScale(&rect, 1.05f);
  ShowPicture();
  CountdownTimersManager::RemoveTimer(nextGiftTimer);
  if (isNext && !isClaimable)
    CountdownTimersManager::SetTimer(
        nextGiftTimer, gifts.TimeNextGiftClaimable(), {.label = timerText, .onTimerExpired = To<&MissionGift::Refresh>(this)});
}

static const char* IconOf(eCurrencyType currency) {
  switch (currency) {
    case eCurrencyType::Gold: return "icon/gold";
    case eCurrencyType::Cash: return "icon/cash";
    case eCurrencyType::Star: return "icon/star";
    default: return "icon/card";
  }
}

void MissionGift::ShowPicture() {
  const Row<DCase> dCase = giftData ? giftData->GetCaseGift(currentSlot) : nullptr;
  giftCaseTexture->object->SetActive(bool(dCase));
  picture->object->SetActive(giftData && !dCase);
  amountText->object->SetActive(giftData && !dCase);
  // Done for currency gifts as well, so that no case texture from an earlier refresh stays loaded.
  Assets::UnloadResourcesTexture(giftCaseTexture);
  if (dCase) giftCaseTexture->SetTexture(dCase->GetTexture());
  if (!giftData || dCase) return;
  picture->SetSprite(IconOf(giftData->GetCurrencyType(currentSlot)));
  amountText->SetText(std::to_string(giftData->GetGiftAmount(currentSlot)));
}

}  // namespace UI
