#pragma once

// The data about a player that external services keep.
struct PrivacyServices {
  // Asks the services to delete the player's data, and the ad network to show no more personalised adverts.
  static void ForgetMe();
};
