#pragma once
#include "core/MonoSingleton.h"
#include "data/Enums.h"
#include "engine/core/Callback.h"
#include "engine/core/NotBuilt.h"

// Adverts that bring rewards.
class AdsManager : public MonoSingleton<AdsManager>::Default {
 public:
  static bool IsSupersonicRewardReady() { return engine::NotBuilt("AdsManager::IsSupersonicRewardReady"); }                // a video with a reward
  static void Init() { engine::NotBuilt("AdsManager::Init"); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};

class AdvertisingHelpers {
 public:
  static void LoadInterstitialAd() { engine::NotBuilt("AdvertisingHelpers::LoadInterstitialAd"); }       // for the next break
  static bool CanShowInterstitialAd(eGameMode) { return engine::NotBuilt("AdvertisingHelpers::CanShowInterstitialAd"); }
  static void WatchInterstitialAd(engine::Callback<>, const std::string&) { engine::NotBuilt("AdvertisingHelpers::WatchInterstitialAd"); }  // calls when it is over
  static void WatchAd(engine::Callback<>, const std::string&) { engine::NotBuilt("AdvertisingHelpers::WatchAd"); }         // calls when the reward is given
};
