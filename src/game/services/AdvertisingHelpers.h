#pragma once
#include <string>
#include "engine/core/Callback.h"
#include "game/data/Enums.h"

// Plays adverts for the screens that offer them. Meanwhile the music is silent and the interface locked.
class AdvertisingHelpers {
 public:
  // Plays a rewarded video.
  //   onRewardGiven  called after a video that was watched to its end
  //   placement      the place in the game that offers the advert, such as "Case_Extra_Card", for analytics
  //   onNoReward     called if no video was available, or if it failed or was closed early
  static void WatchAd(engine::Callback<> onRewardGiven, const std::string& placement, engine::Callback<> onNoReward = {});

  static bool IsPlaying();  // true while an advert of either kind plays

  // Interstitials are adverts in the breaks between races.
  static void LoadInterstitialAd();                   // preloads the advert for the next break
  static bool CanShowInterstitialAd(eGameMode mode);  // checks the server's rules, which also set a minimum time between adverts
  // onComplete: called after the advert, or at once if there is none
  static void WatchInterstitialAd(engine::Callback<> onComplete, const std::string& placement);
};
