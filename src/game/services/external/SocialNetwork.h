#pragma once
#include <memory>
#include <string>
#include "engine/core/Callback.h"

enum class SocialNetworkID : int;  // defined in LinkedAccounts.h

// Social networks whose accounts can be linked to the player's profile. No network supports this platform. Instead, a stand-in
// signs in the player of this machine, and only the game's own server accepts its proof.
class SocialNetwork {
 public:
  enum class Outcome { SignedIn, Cancelled, Failed };
  enum class Prompt { Allowed, Never };  // Never: fails rather than ask the player
  virtual ~SocialNetwork() = default;
  virtual void SignIn(SocialNetworkID network, Prompt prompt, engine::Callback<Outcome> callback) = 0;
  virtual bool IsSignedIn(SocialNetworkID network) const = 0;
  virtual std::string Proof(SocialNetworkID network) const = 0;  // proves the sign-in to the game's server; a secret
  virtual void SignOut(SocialNetworkID network) = 0;

  static SocialNetwork& Instance();
  static void SetInstance(std::shared_ptr<SocialNetwork> instance);  // replaces the instance until the game restarts
};
