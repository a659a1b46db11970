/*
 * Shows the time left on a running timer and the gold price of ending it now. SetData starts the
 * countdown, and each of its updates recalculates the price from the remaining ticks, so
 * CurrentCost matches the label. The module doesn't end the timer itself: a click on the gold
 * button, a watched video and the expiry are passed on to the owner's callbacks.
 */
#include "ui/unreleased/SpeedUpModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/dialogue/DStoryCharacter.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/store/DRewardable.h"
#include "game/services/AdvertisingHelpers.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(SpeedUpModule);

void SpeedUpModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(txtDeliveryTime);
  FIELD(txtCost);
  OPTIONAL(tooltipArrowGradient);
  FIELD(characterImage);
  CALL(OnClickSpeedupWithGold);
  CALL(OnClickWatchAd);
}

void SpeedUpModule::OnOpen() {
  // A texture that was set before opening is kept; this character is only the default.
  if (!characterImage->GetTexture()) characterImage->SetTexture(Data_UI::Character().Char_Bastro()->GetCharacterImage());
  UIModule::OnOpen();
}

void SpeedUpModule::AtDestruction() {
  // The timer calls methods of this module, so it mustn't outlive it.
  if (deliveryTimer) CountdownTimersManager::RemoveTimer(deliveryTimer);
  Assets::UnloadResourcesTexture(characterImage);
  UIModule::AtDestruction();
}

void SpeedUpModule::SetData(int64_t expiryTime, Callbacks newCallbacks, std::optional<float> arrowPosition) {
  callbacks = std::move(newCallbacks);
  // Only x moves; the arrow keeps its height.
  if (arrowPosition && tooltipArrowGradient)
    tooltipArrowGradient->rect.SetAnchoredPosition({*arrowPosition, tooltipArrowGradient->rect.AnchoredPosition().y});
  CountdownTimersManager::SetTimer(deliveryTimer, expiryTime,
      {.label = txtDeliveryTime,
          .onTimerUpdated = To<&SpeedUpModule::OnTimerUpdated>(this),
          .onTimerExpired = To<&SpeedUpModule::OnTimerExpired>(this)});
}

void SpeedUpModule::OnTimerUpdated(float, int64_t ticksRemaining) {
  currentCost = DRewardable::CalculateRushCost(ticksRemaining);
  txtCost->SetText(StringHelpers::FormatValueCommas(currentCost));
}

void SpeedUpModule::OnClickWatchAd() {
  AdvertisingHelpers::WatchAd(callbacks.OnWatchedVideo, "Repair_Speed_Up");  // analytics count all timers as repairs
}
