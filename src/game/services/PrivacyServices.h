#pragma once

// The data about a player that external services keep.
struct PrivacyServices {
  static void ForgetMe();  // tells every service to forget the player, even if another one fails
};
