#pragma once
#include "engine/core/NotBuilt.h"

// Asks the player to rate the game.
class RateApp {
 public:
  static void ShowRateUsPopup() { engine::NotBuilt("RateApp::ShowRateUsPopup"); }      // not again once they have
};
