#pragma once
#include <memory>
#include <string>
#include "engine/core/Callback.h"

enum class SocialNetworkID : int;

// The networks in which players have accounts, of which some can be tied to the one in the game. This platform reaches none: the
// stand-in signs in whoever plays on this machine, and only the game's own server takes its word for that.
class SocialNetwork {
 public:
  enum class Outcome { SignedIn, Cancelled, Failed };
  virtual ~SocialNetwork() = default;
  // silent: without asking the player
  virtual void SignIn(SocialNetworkID network, bool silent, engine::Callback<Outcome> answer) = 0;
  virtual bool IsSignedIn(SocialNetworkID network) const = 0;
  virtual std::string Proof(SocialNetworkID network) const = 0;  // for the game's server, of whoever was signed in; a secret
  virtual void SignOut(SocialNetworkID network) = 0;

  static SocialNetwork& Instance();
  static void Use(std::shared_ptr<SocialNetwork> other);  // until the game begins anew
};
