#pragma once
#include "engine/core/NotBuilt.h"

// What the services around the game keep of a player.
struct PrivacyServices {
  static void ForgetMe() { engine::NotBuilt("PrivacyServices::ForgetMe"); }            // attribution, adverts, back end, analytics
};
