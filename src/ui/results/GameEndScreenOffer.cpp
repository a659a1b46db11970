#include "engine/core/Log.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/AdvertisingHelpers.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;

namespace UI {

constexpr int bonusMultiplier = 3;  // the advert triples the cash that the race has earned

void GameEndScreen::TryShowInterstitialAd(Callback<> onComplete) {
  if (AdvertisingHelpers::CanShowInterstitialAd(Progress().eGameMode))
    return AdvertisingHelpers::WatchInterstitialAd(onComplete, "Default");
  onComplete();
  // An earlier attempt to leave may have made the screen black. Makes it clear again, unless another screen is opening, since the
  // black then covers the transition.
  constexpr float fadeDuration = .117f;  // s
  if (Fader::IsFaderOnScreen() && !UIScreenManager::Transitioning()) Fader::FadeToClear(fadeDuration);
}

// ---- triple cash for watching an advert

void GameEndScreen::ShowTripleCash() {
  const int cash = resultsModule->EarnedCashTotal();
  tripleCashContainer->object->SetActive(true);
  tripleCashValueLabel->SetText("<sprite name=Cash>" + StringHelpers::FormatValueCommas(cash * bonusMultiplier));
  totalCashValueLabel->SetText(StringHelpers::FormatValueCommas(cash));
  buttonContinueAfterAd->object->SetActive(false);
  resultsModule->DisableRetryButton();
  resultsModule->HideBonusResults();
  resultsModule->SetDialogueVisible(false);
  for (auto& button : {buttonMissOut, buttonWatchTripleCashAds}) {
    button->object->SetActive(true);
    button->SetInteractable(true);
    button->PlayRevealAnimation();
  }
  constexpr float turnDuration = 3;  // s; marchingAnts is the ring in the offer
  Tween::KillAll(marchingAnts);
  Tween::LocalRotate(marchingAnts, {0, 0, -360}, turnDuration, RotateMode::LocalAxisAdd)
      ->SetEase(Ease::Linear)
      ->SetLoops(-1)
      ->SetUnscaled();
}

void GameEndScreen::SetOfferInteractable(bool isInteractable) {
  for (auto& button : {buttonMissOut, buttonWatchTripleCashAds}) button->SetInteractable(isInteractable);
}

void GameEndScreen::OnMissOutTripleCashAdClick() {
  SetOfferInteractable(false);
  TryShowInterstitialAd(To<&GameEndScreen::DoNextButton>(this));
}

void GameEndScreen::OnWatchTripleCashAdClick() {
  SetOfferInteractable(false);
  Track("Double Earnings");  // the name of the offer in analytics, which dates from a smaller bonus
  AdvertisingHelpers::WatchAd(
      To<&GameEndScreen::OnTripleCashAdWatched>(this), "Gameover_Multiplier", To<&GameEndScreen::OnTripleCashAdLeft>(this));
}

void GameEndScreen::OnTripleCashAdLeft() { SetOfferInteractable(true); }  // the offer stays open

// Returns the additional cash for watching an advert. The cash earned in the race isn't included, since it has been sent already.
int GameEndScreen::AdReward() const { return resultsModule->EarnedCashTotal() * (bonusMultiplier - 1); }

void GameEndScreen::OnTripleCashAdWatched() {
  for (auto& button : {buttonMissOut, buttonWatchTripleCashAds}) button->object->SetActive(false);
  buttonContinueAfterAd->object->SetActive(true);
  resultsModule->StartTripleCashShower(AdReward(), tripleCashContainer);
  RequestAdReward();
}

void GameEndScreen::RequestAdReward() {
  const delegateLoaded onComplete = To<&GameEndScreen::OnAdRewardComplete>(this);
  if (Progress().eGameMode != eGameMode::ChainEvent)
    return Storage::User().InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), AdReward(), onComplete);
  Spinner::Show();  // the server calculates the amount
  Data_Common::ServerCalls().raceReward()->Call({Progress().previousRaceServerID}, onComplete);
}

// Repeats the request once if the server has refused it. After an error of the connection, the server may have paid already.
void GameEndScreen::OnAdRewardComplete(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error == ErrorCode::SUCCESS) return;
  LogError("GameEndScreen :: TRIPLE CASH - OnAdRewardComplete Error code [" + std::to_string(error) + "]");
  const bool shouldRetry = !ErrorCode::IsClientError(error) && !hasRetriedAdReward;
  if (shouldRetry) hasRetriedAdReward = true;
  const Callback<> onMessageClosed(this, [this, shouldRetry] {
    if (shouldRetry && !IsDestroyed()) RequestAdReward();
  });
  ShowUnhandledError(item, error, {.callback = onMessageClosed});
}

}  // namespace UI
