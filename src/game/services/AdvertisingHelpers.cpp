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
struct Watch {
  Callback<> onComplete, onNoReward;
  bool hasReward = false;
  double lastAdTime = 0;  // real time in s; 0: no advert in this run
};
Static<Watch> watch;

void SilenceMusic() { KovraAudio::AudioManager::MusicVolume(0, false); }
void RestoreMusic() { KovraAudio::AudioManager::MusicVolume(UserSettingsData::MusicVolume(), true); }

// Clears both callbacks before it calls one, which may start the next advert.
void End(bool hasReward) {
  RestoreMusic();
  const Callback<> onComplete = std::exchange(watch.onComplete, nullptr), onNoReward = std::exchange(watch.onNoReward, nullptr);
  if (hasReward) onComplete();
  else onNoReward();
}

void Begin(Callback<> onComplete, Callback<> onNoReward) {
  if (watch.onNoReward) End(false);  // otherwise the previous request would never be answered
  SilenceMusic();
  watch.onComplete = std::move(onComplete);
  watch.onNoReward = std::move(onNoReward);
  watch.hasReward = false;
}

// ---- rewarded videos

void OnRewardVideoOpen(bool isOpen) {
  UIScreenManager::LockUIInput(isOpen);
  QuonLog::Log(std::string("Reward video open? ") + (isOpen ? "True" : "False") + ". Did return successfully? " +
          (watch.hasReward ? "True" : "False"),
      QuonLog::Importance::Development);
  if (!isOpen) End(watch.hasReward);
}
void OnRewarded(int) {
  watch.hasReward = true;
  watch.lastAdTime = Clock::realTime;
}

void OnRewardVideoError(int error) {
  if (error == AdNetwork::NoConnection) {
    LogError("A video with a reward can't be shown without a connection");
    UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Ads_NoInternet(), nullptr);
  }
  End(false);
}

// ---- interstitials, between races

void OnInterstitialOpen(bool isOpen) {
  UIScreenManager::LockUIInput(isOpen);
  if (isOpen) watch.lastAdTime = Clock::realTime;
  else End(true);
}
void OnInterstitialEnd(int) {
  watch.lastAdTime = Clock::realTime;
  OnInterstitialOpen(false);
}
void OnInterstitialError(int) { OnInterstitialOpen(false); }

}  // namespace

void AdvertisingHelpers::WatchAd(Callback<> onRewardGiven, const std::string& placement, Callback<> onNoReward) {
  Begin(std::move(onRewardGiven), std::move(onNoReward));
  if (AdsManager::IsSupersonicRewardReady())
    return AdsManager::ShowSupersonicReward({Then(OnRewardVideoOpen), Then(OnRewarded), Then(OnRewardVideoError)}, placement);
  LogError("Reward videos are not ready!");
  UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Ads_NoFill(), nullptr);
  End(false);
}

bool AdvertisingHelpers::IsPlaying() { return bool(watch.onComplete); }

void AdvertisingHelpers::LoadInterstitialAd() { AdsManager::LoadInterstitial(); }

bool AdvertisingHelpers::CanShowInterstitialAd(eGameMode mode) {
  return ServerAds::CanShowAd(mode, watch.lastAdTime > 0 ? float(Clock::realTime - watch.lastAdTime) : 0);
}

void AdvertisingHelpers::WatchInterstitialAd(Callback<> onComplete, const std::string& placement) {
  Begin(std::move(onComplete), nullptr);
  AdsManager::ShowInterstitial({Then(OnInterstitialOpen), Then(OnInterstitialEnd), Then(OnInterstitialError)}, placement);
}
