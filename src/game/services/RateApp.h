#pragma once
#include "engine/core/Static.h"

// Asks the player to rate the game.
struct RateApp {
  // Set after a race that qualifies for the request. The home screen shows the popup after its hints and league prizes.
  static engine::Static<bool> IsDue;
  static void ShowRateUsPopup();  // no-op once the player has answered yes or no
};
