#pragma once
#include <string>
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "game/services/external/AdNetwork.h"

// Connects the game to the ad network, "Supersonic" in names. Keeps the callbacks of the current advert; only one plays at a time.
// Screens play adverts through AdvertisingHelpers, which also silences the music and locks the interface.
class AdsManager : public MonoSingleton<AdsManager>::Default, AdNetwork::Listener {
 public:
  // The callbacks of an advert, in the order of the calls:
  //   a rewarded video             onVisibilityChanged(true), onCompleted(reward) if watched to its end, onVisibilityChanged(false)
  //   an interstitial              onVisibilityChanged(true), onCompleted(0)
  //   an advert that fails         onError(code)
  //   if no advert is available    onVisibilityChanged(false)
  struct Request {
    engine::Callback<bool> onVisibilityChanged;
    engine::Callback<int> onCompleted;  // takes the reward: at least 1 for a video, 0 for an interstitial
    engine::Callback<int> onError;
  };

  static void Init();  // connects once per run, after the player has signed in
  static void SetUserAge(int years);
  static void PauseAdBuffering(bool isPaused);  // no adverts are preloaded during races

  // placement: the place in the game that shows the advert, for analytics
  static bool IsSupersonicRewardReady();
  static void ShowSupersonicReward(Request request, const std::string& placement);  // a rewarded video
  static void LoadInterstitial();
  static void ShowInterstitial(Request request, const std::string& placement);

  void AtFocus(bool hasFocus) override;

  // ---- not called by the game yet
  static bool IsSupersonicInterstitialReady();

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  void Show(AdNetwork::Kind kind, Request request, const std::string& placement);

  // Called by the ad network.
  void AtAdOpened(AdNetwork::Kind kind) override;
  void AtAdStarted() override;
  void AtAdRewarded(int amount) override;
  void AtAdClosed(AdNetwork::Kind kind) override;
  void AtAdFailed(AdNetwork::Kind kind, int error) override;

  // The current or last advert.
  Request current;
  AdNetwork::Kind currentKind = AdNetwork::Kind::RewardedVideo;
  std::string currentPlacement;

  bool isInitialized = false;
  bool isPausedByRace = false;
};
