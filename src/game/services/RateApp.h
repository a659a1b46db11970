#pragma once
#include "engine/core/Static.h"

// Asks the player to rate the game.
struct RateApp {
  static engine::Static<bool> IsDue;  // there was reason to ask: once they are home, and have seen what is new
  static void ShowRateUsPopup();      // not again once they have said yes or no
};
