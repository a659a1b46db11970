#pragma once
#include "engine/core/Static.h"

// Asks the player to rate the game.
struct RateApp {
  static engine::Static<bool> IsDue;  // the home screen will ask, once it has shown hints about new features and league prizes
  static void ShowRateUsPopup();      // no-op once the player has answered yes or no
};
