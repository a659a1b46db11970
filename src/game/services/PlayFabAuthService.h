#pragma once
#include <string>
#include "engine/core/EnumNames.h"

// Signs the player in to the hosted back end, under the id that the game's own server gave them.
struct PlayFabAuthService {
  static constexpr const char* ServiceName = "Norv";  // of the game's server, as the back end knows it
  static void SilentlyAuthenticate();                 // unless they are, or haven't agreed to it
  static void AuthenticateFacebook();                 // with the account there, once the game's server knows it as the player's
  static void TrackAdjust();                          // tells it which advert brought the player

  // ---- by name and password, as the game itself never asks for them
  ENUM_IN_CLASS(
      Authtypes, None, Silent, UsernameAndPassword, EmailAndPassword, RegisterPlayFabAccount, Facebook, Google, GameCenter)
  struct Credentials {
    std::string Email, Username, Password;
  };
  static void Authenticate(Authtypes authType, const Credentials& with = {});
  static void UnlinkSilentAuth();  // this device no longer leads to the player
};
