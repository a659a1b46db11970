#pragma once
#include "engine/core/Value.h"
#include "game/data/Enums.h"

// Decides whether an advert may be shown between two races, by rules that the server sends with its responses. Without rules, no
// adverts are shown.
class ServerAds {
 public:
  // rules: the part "adServe" of a response, such as {"enabled": 1, "set": {"minSecondsBetweenAds": 90, "showAdsVersus": 1}}
  static void Initialize(const engine::Value& rules);
  static bool CanShowAd(eGameMode mode, float elapsedTime);  // elapsedTime: s since the last advert; 0: none yet
};
