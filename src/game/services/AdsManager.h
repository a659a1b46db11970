#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "game/services/outside/AdNetwork.h"

// The game's line to the network that plays adverts: set up once a run, after the player has signed in. It keeps who asked for
// the advert that is playing; there is one at a time. Screens ask AdvertisingHelpers for adverts, not this.
class AdsManager : public MonoSingleton<AdsManager>::Default, AdNetwork::Listener {
 public:
  // Who asks for an advert: told that it opened and closed (only true of the latter for an interstitial that can't be shown),
  // that it was watched to its end, and the network's error.
  struct Request {
    engine::Callback<bool> onVisibilityChanged;
    engine::Callback<int> onCompleted;  // the amount of a rewarded video's reward, at least 1
    engine::Callback<int> onError;
  };

  static void Init();
  static bool IsSupersonicRewardReady();  // a video with a reward
  static bool IsSupersonicInterstitialReady();
  static void LoadInterstitial();
  static void ShowSupersonicReward(Request request, const std::string& placement);
  static void ShowInterstitial(Request request, const std::string& placement);
  static void PauseAdBuffering(bool isPaused);  // during races
  static void SetUserAge(int years);

  void AtFocus(bool has) override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  void Show(AdNetwork::Kind kind, Request request, const std::string& placement);
  void AtAdOpened(AdNetwork::Kind kind) override;
  void AtAdStarted() override;
  void AtAdRewarded(int amount) override;
  void AtAdClosed(AdNetwork::Kind kind) override;
  void AtAdFailed(AdNetwork::Kind kind, int error) override;

  Request current;
  AdNetwork::Kind currentKind = AdNetwork::Kind::RewardedVideo;
  std::string currentPlacement;
  bool isInitialized = false;
  bool isPausedByRace = false;
};
