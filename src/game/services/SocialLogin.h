#pragma once
#include <string>
#include "game/profile/server/DServerCall.h"

enum class SocialNetworkID : int;  // defined in LinkedAccounts.h

struct SocialLoginOptions {
  bool takesOver = false;  // if the account belongs to another player, the device switches to that player
};

// Links the player to an account at a social network, with which another device can restore the profile.
struct SocialLogin {
  // If the account belongs to another player and `takesOver` isn't set, the callback gets WRONG_FACEBOOK_ACCOUNT_ERROR or
  // WRONG_GOOGLEPLAY_ACCOUNT_ERROR, and the server call. The response of this call describes the other player.
  static void LoginSocial(SocialNetworkID network, const delegateLoaded& callback, SocialLoginOptions options = {});
  static void DisconnectSocial(SocialNetworkID network, const delegateLoaded& callback);
  static void Resume(SocialNetworkID network);  // signs in silently; for accounts that are linked already
  static void Logout(SocialNetworkID network);  // signs out of the network; the link remains
  static std::string GetNameOfSocialNetwork(SocialNetworkID network);
  // Returns the name of a network to which the player is linked: Facebook, else Google Play, else Game Center; "" for guests.
  static std::string NameOfCurrentGameService();
};
