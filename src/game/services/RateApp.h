#pragma once

// Asks the player to rate the game.
struct RateApp {
  static void ShowRateUsPopup();  // not again once they have said yes or no
};
