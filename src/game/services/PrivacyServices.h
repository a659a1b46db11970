#pragma once

// What the services around the game keep of a player.
struct PrivacyServices {
  static void ForgetMe();  // each of them is told, even if another fails
};
