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

// The advert that is playing. Its callbacks are empty while there is none.
struct CurrentAd {
  AdNetwork::Kind kind = AdNetwork::Kind::RewardedVideo;
  Callback<> onComplete;
  Callback<> onNoReward;  // only for rewarded videos
  bool hasReward = false;
};
Static<CurrentAd> currentAd;
Static<double> lastAdTime;  // real time in s; 0: no advert in this run

void SilenceMusic() { KovraAudio::AudioManager::MusicVolume(0); }
void RestoreMusic() { KovraAudio::AudioManager::MusicVolume(UserSettingsData::MusicVolume(), {.forcePlay = true}); }

// Returns 0 if there was no advert in this run.
float SecondsSinceLastAd() { return lastAdTime > 0 ? float(Clock::realTime - lastAdTime) : 0; }

// Ends the current advert, and tells its caller whether the player gets the reward. An interstitial always counts as complete,
// since it has no reward.
void FinishAd() {
  RestoreMusic();
  const CurrentAd ad = currentAd;
  currentAd = CurrentAd();  // cleared before the callback, which may start the next advert
  if (ad.hasReward || ad.kind == AdNetwork::Kind::Interstitial) ad.onComplete();
  else ad.onNoReward();
}

void StartAd(CurrentAd ad) {
  if (AdvertisingHelpers::IsPlaying()) FinishAd();  // otherwise the previous request would never be answered
  SilenceMusic();
  currentAd = std::move(ad);
}

// ---- rewarded videos

void OnRewardVideoOpen(bool isOpen) {
  UIScreenManager::LockUIInput(isOpen);
  QuonLog::Log(std::string("Reward video open? ") + (isOpen ? "True" : "False") + ". Did return successfully? " +
          (currentAd.hasReward ? "True" : "False"),
      QuonLog::Importance::Development);
  if (!isOpen) FinishAd();
}

void OnRewarded(int /*amount*/) {
  currentAd.hasReward = true;
  lastAdTime = Clock::realTime;
}

void OnRewardVideoError(int error) {
  UIScreenManager::LockUIInput(false);  // the video may fail after it has opened
  if (error == AdNetwork::NoConnection) {
    LogError("Reward videos need an internet connection");
    UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Ads_NoInternet(), nullptr);
  }
  currentAd.hasReward = false;
  FinishAd();
}

// ---- interstitials, between races

void CloseInterstitial() {
  UIScreenManager::LockUIInput(false);
  FinishAd();
}

void OnInterstitialVisibilityChanged(bool isOpen) {
  if (!isOpen) return CloseInterstitial();
  UIScreenManager::LockUIInput(true);
  lastAdTime = Clock::realTime;
}

void OnInterstitialEnd(int /*reward*/) {
  lastAdTime = Clock::realTime;  // the pause until the next advert begins now
  CloseInterstitial();
}

void OnInterstitialError(int /*error*/) { CloseInterstitial(); }

}  // namespace

bool AdvertisingHelpers::IsPlaying() { return bool(currentAd.onComplete); }

void AdvertisingHelpers::WatchAd(Callback<> onRewardGiven, const std::string& placement, Callback<> onNoReward) {
  StartAd({.kind = AdNetwork::Kind::RewardedVideo, .onComplete = std::move(onRewardGiven), .onNoReward = std::move(onNoReward)});
  if (!AdsManager::IsSupersonicRewardReady()) {
    LogError("Reward videos are not ready!");
    UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Ads_NoFill(), nullptr);
    return FinishAd();
  }
  AdsManager::ShowSupersonicReward(
      {
          .onVisibilityChanged = Then(OnRewardVideoOpen),
          .onCompleted = Then(OnRewarded),
          .onError = Then(OnRewardVideoError),
      },
      placement);
}

void AdvertisingHelpers::LoadInterstitialAd() { AdsManager::LoadInterstitial(); }

bool AdvertisingHelpers::CanShowInterstitialAd(eGameMode mode) { return ServerAds::CanShowAd(mode, SecondsSinceLastAd()); }

void AdvertisingHelpers::WatchInterstitialAd(Callback<> onComplete, const std::string& placement) {
  StartAd({.kind = AdNetwork::Kind::Interstitial, .onComplete = std::move(onComplete)});
  AdsManager::ShowInterstitial(
      {
          .onVisibilityChanged = Then(OnInterstitialVisibilityChanged),
          .onCompleted = Then(OnInterstitialEnd),
          .onError = Then(OnInterstitialError),
      },
      placement);
}
