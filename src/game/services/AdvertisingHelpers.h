#pragma once
#include <string>
#include "engine/core/Callback.h"
#include "game/data/Enums.h"

// Plays adverts for the screens that offer them: still music, locked buttons, and one answer at the end, whatever happened.
class AdvertisingHelpers {
 public:
  // A video with a reward. It was watched to its end, or there is no reward: none could be shown, or it was left early.
  static void WatchAd(engine::Callback<> onRewardGiven, const std::string& placement, engine::Callback<> onNoReward);

  static bool IsPlaying();  // of any kind

  static void LoadInterstitialAd();                   // for the next break between races
  static bool CanShowInterstitialAd(eGameMode mode);  // as the server wants it, also that long after the last advert
  static void WatchInterstitialAd(engine::Callback<> onComplete, const std::string& placement);  // at once if there is none
};
