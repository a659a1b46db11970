#include "game/services/AdvertisingHelpers.h"
#include <utility>
#include "core/QuonLog.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserSettingsData.h"
#include "game/services/AdsManager.h"
#include "game/services/ServerAds.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

// The advert that is playing.
struct AdState {
  Callback<> onComplete, onNoReward;
  bool hasReward = false;
  double lastAdTime = 0;  // real time in s; 0: no advert in this run
};
Static<AdState> adState;

void SilenceMusic() { KovraAudio::AudioManager::MusicVolume(0); }
void RestoreMusic() { KovraAudio::AudioManager::MusicVolume(UserSettingsData::MusicVolume(), {.forcePlay = true}); }

// Clears both callbacks before it calls one, which may start the next advert.
void FinishAd(bool hasReward) {
  RestoreMusic();
  const Callback<> onComplete = std::exchange(adState.onComplete, nullptr);
  const Callback<> onNoReward = std::exchange(adState.onNoReward, nullptr);
  if (hasReward) onComplete();
  else onNoReward();
}

void StartAd(Callback<> onComplete, Callback<> onNoReward) {
  if (adState.onNoReward) FinishAd(/*hasReward=*/false);  // otherwise the previous request would never be answered
  SilenceMusic();
  adState.onComplete = std::move(onComplete);
  adState.onNoReward = std::move(onNoReward);
  adState.hasReward = false;
}

// ---- rewarded videos

void OnRewardVideoOpen(bool isOpen) {
  UIScreenManager::LockUIInput(isOpen);
  QuonLog::Log(std::string("Reward video open? ") + (isOpen ? "True" : "False") + ". Did return successfully? " +
          (adState.hasReward ? "True" : "False"),
      QuonLog::Importance::Development);
  if (!isOpen) FinishAd(adState.hasReward);
}
void OnRewarded(int) {
  adState.hasReward = true;
  adState.lastAdTime = Clock::realTime;
}

void OnRewardVideoError(int error) {
  UIScreenManager::LockUIInput(false);  // the video may fail after it has opened
  if (error == AdNetwork::NoConnection) {
    LogError("Reward videos need an internet connection");
    UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Ads_NoInternet(), nullptr);
  }
  FinishAd(/*hasReward=*/false);
}

// ---- interstitials, between races

void OnInterstitialOpen(bool isOpen) {
  UIScreenManager::LockUIInput(isOpen);
  if (isOpen) adState.lastAdTime = Clock::realTime;
  else FinishAd(/*hasReward=*/true);  // calls onComplete, since there is no reward to lose
}
void OnInterstitialEnd(int) {
  adState.lastAdTime = Clock::realTime;
  OnInterstitialOpen(/*isOpen=*/false);
}
void OnInterstitialError(int) { OnInterstitialOpen(/*isOpen=*/false); }

}  // namespace

void AdvertisingHelpers::WatchAd(Callback<> onRewardGiven, const std::string& placement, Callback<> onNoReward) {
  StartAd(std::move(onRewardGiven), std::move(onNoReward));
  if (AdsManager::IsSupersonicRewardReady())
    return AdsManager::ShowSupersonicReward({Then(OnRewardVideoOpen), Then(OnRewarded), Then(OnRewardVideoError)}, placement);
  LogError("Reward videos are not ready!");
  UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Ads_NoFill(), nullptr);
  FinishAd(/*hasReward=*/false);
}

bool AdvertisingHelpers::IsPlaying() { return bool(adState.onComplete); }

void AdvertisingHelpers::LoadInterstitialAd() { AdsManager::LoadInterstitial(); }

bool AdvertisingHelpers::CanShowInterstitialAd(eGameMode mode) {
  return ServerAds::CanShowAd(mode, adState.lastAdTime > 0 ? float(Clock::realTime - adState.lastAdTime) : 0);
}

void AdvertisingHelpers::WatchInterstitialAd(Callback<> onComplete, const std::string& placement) {
  StartAd(std::move(onComplete), nullptr);
  AdsManager::ShowInterstitial({Then(OnInterstitialOpen), Then(OnInterstitialEnd), Then(OnInterstitialError)}, placement);
}
