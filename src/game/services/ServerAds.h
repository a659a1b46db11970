#pragma once
#include "engine/core/Value.h"
#include "game/data/Enums.h"

// Whether an advert may come between two races: rules that the server sends along with its answers. Until it does, none may.
class ServerAds {
 public:
  static void Initialize(const engine::Value& adServe);
  static bool CanShowAd(eGameMode mode, float elapsedTime);  // s since the last one; 0: there was none
};
