#pragma once
#include "engine/core/Value.h"
#include "game/data/Enums.h"

// Decides whether an advert may come between two races, by rules that the server sends with its responses. Without rules, none may.
class ServerAds {
 public:
  static void Initialize(const engine::Value& adServe);
  static bool CanShowAd(eGameMode mode, float elapsedTime);  // elapsedTime: s since the last advert; 0: none yet
};
