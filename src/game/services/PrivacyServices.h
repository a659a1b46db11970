#pragma once

// The data about a player that external services keep.
struct PrivacyServices {
  static void ForgetMe();  // asks every service to delete the player's data, even if another request fails
};
