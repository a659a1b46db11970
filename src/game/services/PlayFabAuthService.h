#pragma once
#include <string>
#include "engine/core/EnumNames.h"

// Signs the player in to the hosted back end ("PlayFab" in names), under the id that the game's own server gave them. The back end
// knows that server as "Norv".
struct PlayFabAuthService {
  static constexpr const char* ServiceName = "Norv";  // name under which the back end stores the id from the game's server
  // Key of a stored setting. If it is false, the player isn't signed in.
  static constexpr const char* IsSignInAllowedKey = "PlayFabTrack";

  static void SilentlyAuthenticate();  // no-op if already signed in, or without consent
  static void AuthenticateFacebook();  // call it after the game's server has linked the account
  // Reports which advert brought the player, as the attribution service ("Adjust") has found out.
  static void TrackAdjust();

  // ---- not called by the game yet: sign-in by name and password
  // Only Silent, EmailAndPassword, RegisterPlayFabAccount and Facebook are supported.
  ENUM_IN_CLASS(
      Authtypes, None, Silent, UsernameAndPassword, EmailAndPassword, RegisterPlayFabAccount, Facebook, Google, GameCenter)
  struct Credentials {
    std::string Email;
    std::string Username;
    std::string Password;
  };
  static void Authenticate(Authtypes authType, const Credentials& credentials = {});
  static void UnlinkSilentAuth();  // stops this device from signing the player in automatically
};
