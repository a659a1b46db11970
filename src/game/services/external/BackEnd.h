#pragma once
#include <memory>
#include <string>
#include "engine/core/Callback.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Value.h"

// A hosted player database ("PlayFab" in names), used beside the game's own server. It identifies a player by several accounts, and
// records events. This platform doesn't reach it: the stand-in signs in every player, and forgets everything after the run.
// Callbacks come in a later frame.
class BackEnd {
 public:
  ENUM_IN_CLASS(Account, Facebook, Google, GameCenter, Device)
  struct Error {
    int status = 0;  // HTTP status code
    int code = 0;    // the service's own error code
    std::string message;
    engine::Value details;
  };
  struct SignIn {
    std::string player;
    bool isNew = false;
  };
  using SignInCallback = engine::Callback<const SignIn*, const Error*>;  // one of the arguments is null
  using DoneCallback = engine::Callback<const Error*>;                   // null on success

  virtual ~BackEnd() = default;
  virtual bool IsSignedIn() const = 0;
  virtual void SignInWithID(const std::string& customID, SignInCallback callback) = 0;  // creates the player if unknown
  virtual void SignInWithFacebook(const std::string& accessToken, SignInCallback callback) = 0;
  virtual void SignInWithEmail(const std::string& email, const std::string& password, SignInCallback callback) = 0;
  virtual void AddPassword(
      const std::string& username, const std::string& email, const std::string& password, DoneCallback callback) = 0;
  virtual void SetDisplayName(const std::string& name) = 0;  // no-op if unchanged
  // Adds an account by which the player can be identified. Removes it from the player who had it before.
  virtual void Link(Account account, const std::string& proof, DoneCallback callback) = 0;
  virtual void Unlink(Account account, const std::string& proof, DoneCallback callback) = 0;
  // Stores the player's id at another service, such as the game's own server.
  virtual void AddServiceID(const std::string& service, const std::string& userID) = 0;
  virtual void RegisterPush(const std::string& token, DoneCallback callback) = 0;  // "": no more messages
  virtual void WriteEvent(const std::string& name, const engine::Value& body, DoneCallback callback) = 0;
  virtual void Forget() = 0;  // signs out the player

  static BackEnd& Instance();
  static void SetInstance(std::shared_ptr<BackEnd> instance);
};
