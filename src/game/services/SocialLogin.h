#pragma once
#include "game/profile/server/DServerCall.h"

enum class SocialNetworkID : int;

// Ties the player to an account at a social network, so that they are found again on another device.
struct SocialLogin {
  // An account that belongs to another player already is an error (926 to 928), whose call tells who that is. With takesOver this
  // device plays that one from then on instead.
  static void LoginSocial(SocialNetworkID network, bool takesOver, const delegateLoaded& callback);
  static void DisconnectSocial(SocialNetworkID network, const delegateLoaded& callback);
  static void Resume(SocialNetworkID network);  // silently; the account is linked to it
  static void Logout(SocialNetworkID network);  // of the network; the link stays
  static std::string GetNameOfSocialNetwork(SocialNetworkID network);
  static std::string NameOfCurrentGameService();  // the first one that the player is linked to; "": none
};
