#pragma once
#include "engine/core/NotBuilt.h"

enum class SocialNetworkID : int;

// Signs the player in to a social network's own service on the device.
struct SocialLogin {
  static void Resume(SocialNetworkID) { engine::NotBuilt("SocialLogin::Resume"); }     // silently; the account is linked to it
  static void Logout(SocialNetworkID) { engine::NotBuilt("SocialLogin::Logout"); }
};
