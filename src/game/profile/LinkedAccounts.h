#pragma once
#include <map>
#include <string>
#include "engine/core/Event.h"
#include "engine/core/Value.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"

namespace engine {
class Texture;
}

// The source of a player's name or picture. Sources before Facebook have no picture of their own.
ENUM(SocialNetworkID, None, Guest, UserOnly, UserPassword, Facebook, GooglePlay, Twitter, GameCenter);

// The player's accounts at social networks, as the server knows them. SocialLogin links accounts to the player. Part of UserData.
class LinkedAccounts {
 public:
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error
  using Texture = engine::Ref<engine::Texture>;

  bool HasFacebook() const { return IsLinked(SocialNetworkID::Facebook); }
  bool HasGooglePlay() const { return IsLinked(SocialNetworkID::GooglePlay); }
  bool HasGameCenter() const { return IsLinked(SocialNetworkID::GameCenter); }
  bool IsGuest() const { return !HasFacebook() && !HasGooglePlay() && !HasGameCenter(); }
  bool WillDisconnectRevertToGuest(SocialNetworkID network) const;  // true if no other account is linked

  engine::Event<> OnUserInfoChanged;  // the player's name, picture or linked accounts may have changed

  // ---- not called by the game yet, which doesn't show the names and pictures of these accounts
  std::string FacebookID() const { return IDOf(SocialNetworkID::Facebook); }  // "": not linked
  std::string GooglePlayID() const { return IDOf(SocialNetworkID::GooglePlay); }
  std::string GameCenterID() const { return IDOf(SocialNetworkID::GameCenter); }
  std::string FacebookUserName() const { return UserNameOf(SocialNetworkID::Facebook); }
  std::string GooglePlayUserName() const { return UserNameOf(SocialNetworkID::GooglePlay); }
  std::string GameCenterUserName() const { return UserNameOf(SocialNetworkID::GameCenter); }
  void GetUserNames(const Callback& callback);  // asks the server, unless all names are known
  void LoadAllSocialAvatars(const Callback& callback);

 protected:
  static bool IsLinked(SocialNetworkID network) { return !IDOf(network).empty(); }
  std::string PictureUrlOf(SocialNetworkID network) { return pictures[network].url; }  // "": no picture, or unknown address
  static void ParseLinkedAccounts(const engine::Value& profile);
  void DeleteLinkedAccounts();  // deletes them on this device only

 private:
  struct Picture {
    std::string url;
    Texture texture;  // null: not loaded
  };
  enum class LoadPictures { No, Yes };

  static std::string IDOf(SocialNetworkID network);  // "": not linked
  static std::string UserNameOf(SocialNetworkID network);
  void GetConnections(const Callback& callback, LoadPictures loadPictures);
  void ParseConnection(const engine::Value& entry, LoadPictures loadPictures);
  void FinishWithoutCall(const Callback& callback);

  std::map<SocialNetworkID, Picture> pictures;
  bool gotUsernames = false;
};
