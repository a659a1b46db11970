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
#include "toolkit/widgets/StringHelpers.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;

namespace UI {

constexpr int bonusMultiplier = 3;

static bool IsChainEvent() { return Progress().currentGameMode && Progress().currentGameMode->GameMode() == eGameMode::ChainEvent; }

bool GameEndScreen::TryShowInterstitialAd(Callback<> onComplete) {
  if (AdvertisingHelpers::CanShowInterstitialAd(Progress().eGameMode)) {
    AdvertisingHelpers::WatchInterstitialAd(onComplete, "Default");
    return true;
  }
  onComplete();
  if (Fader::IsFaderOnScreen()) Fader::FadeToClear(.117f);
  return false;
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
  Tween::KillAll(marchingAnts);
  Tween::LocalRotate(marchingAnts, {0, 0, -360}, 3, RotateMode::LocalAxisAdd)->SetEase(Ease::Linear)->SetLoops(-1)->SetUnscaled();
}

void GameEndScreen::OnMissOutTripleCashAdClick() {
  for (auto& button : {buttonMissOut, buttonWatchTripleCashAds}) button->SetInteractable(false);
  TryShowInterstitialAd(To<&GameEndScreen::DoNextButton>(this));
}

void GameEndScreen::OnWatchTripleCashAdClick() {
  for (auto& button : {buttonMissOut, buttonWatchTripleCashAds}) button->SetInteractable(false);
  Track("Double Earnings");
  AdvertisingHelpers::WatchAd(
      To<&GameEndScreen::OnTripleCashAdWatched>(this), "Gameover_Multiplier", To<&GameEndScreen::OnTripleCashAdLeft>(this));
}

void GameEndScreen::OnTripleCashAdLeft() {  // the offer stays open
  for (auto& button : {buttonMissOut, buttonWatchTripleCashAds}) button->SetInteractable(true);
}

// Returns the bonus without the cash itself, which has been sent already.
int GameEndScreen::AdReward() const { return resultsModule->EarnedCashTotal() * (bonusMultiplier - 1); }

void GameEndScreen::OnTripleCashAdWatched() {
  resultsModule->HideBonusResults();
  for (auto& button : {buttonMissOut, buttonWatchTripleCashAds}) button->object->SetActive(false);
  buttonContinueAfterAd->object->SetActive(true);
  resultsModule->StartTripleCashShower(AdReward(), tripleCashContainer);
  RequestAdReward();
}

void GameEndScreen::RequestAdReward() {
  const delegateLoaded onComplete = To<&GameEndScreen::OnAdRewardComplete>(this);
  if (!IsChainEvent())
    return Storage::User().InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), AdReward(), onComplete);
  Spinner::Show();  // the server calculates the amount
  Data_Common::ServerCalls().raceReward()->Call({Progress().previousRaceServerID}, onComplete);
}

// Retries once if the server reports that it has paid nothing.
void GameEndScreen::OnAdRewardComplete(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error == ErrorCode::SUCCESS) return;
  LogError("GameEndScreen :: TRIPLE CASH - OnAdRewardComplete Error code [" + std::to_string(error) + "]");
  const bool shouldRetry = !ErrorCode::IsClientError(error) && !hasRetriedAdReward;
  if (shouldRetry) hasRetriedAdReward = true;
  ShowUnhandledError(item, error, {.callback = To(this, [this, shouldRetry] {
    if (shouldRetry && !IsDestroyed()) RequestAdReward();
  })});
}

}  // namespace UI
