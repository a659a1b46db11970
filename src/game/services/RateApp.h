#pragma once
#include "engine/core/Static.h"

// Asks the player to rate the game.
struct RateApp {
  static engine::Static<bool> IsDue;  // the player will be asked on the home screen, after the news there
  static void ShowRateUsPopup();      // no-op once the player has answered yes or no
};
