#pragma once
#include <algorithm>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include "engine/core/Value.h"
#include "game/profile/server/ErrorCode.h"

namespace server {

using engine::Value;
class Transaction;
constexpr int64_t hour = 3600, day = 24 * hour;  // seconds

// Thrown to refuse a call, with an error code that the game knows and a reason for the log. All changes of the call are discarded.
struct Refusal : std::runtime_error {
  int code;     // a value of ErrorCode
  Value extra;  // details for the game
  Refusal(int code, const std::string& message, Value extra = {})
      : std::runtime_error(message), code(code), extra(std::move(extra)) {}
};

// A call from the game while it is processed. It changes a copy of the player's account, which is stored if the call succeeds.
struct Call {
  std::string name;  // "carAdd"
  Value parameters;
  Value account;                  // the player's document, see docs/server.md; none before the player has an account
  Value response = Value::Map{};  // answer that is sent to the game
  int64_t now = 0;                // Unix seconds
  Transaction& transaction;       // gives access to sessions, devices and other players
  std::string session;            // "" before the game has one
  std::string device;             // "" before the game has a session
  std::string address;            // address of this server, "http://127.0.0.1:8080/"
  std::string caller;             // address of the calling machine; "" for this machine
  bool isTrusted = false;         // books gains that the player can't have earned, see GameServer::TrustPlayers
  bool isNewPlayer = false;       // set by the call that creates the account

  // Required parameters: throws a Refusal if one is missing or has another type.
  const std::string& Text(std::string_view key) const;
  int64_t Number(std::string_view key) const;
  const Value& Map(std::string_view key) const;
  // Returns a count that the game reports, of a race for instance, clamped to 0 to a billion.
  int64_t Amount(std::string_view key) const { return std::clamp<int64_t>(parameters[key].AsLong(), 0, 1'000'000'000); }
  // Returns whether the call has an optional flag, which the game sends as 1 or true. Flags such as "hideCases" name sections of
  // the profile that the game already has.
  bool IsSet(std::string_view key) const { return parameters[key].AsLong() == 1 || parameters[key].AsBool(); }

  // ---- the player's document
  int64_t PlayerId() const { return account["userID"].AsLong(); }  // 0 if the caller has no account yet
  void RequirePlayer() const;                                      // refuses callers without an account
  // Returns a section of the document for changes. Adds it if it is missing.
  Value& Section(std::string_view section) { return account.EditMap()[section]; }
  // Limits a timer's remaining time to its full duration. It would be longer if the computer's clock was ahead and has been
  // corrected. key: member of `timers` with the time at which the timer ends, in Unix seconds
  void LimitTimer(Value& timers, const char* key, int64_t duration) const;

  // ---- pictures for the game
  static std::string PictureFile(const std::string& name);     // path of the picture among the assets
  std::string Picture(const std::string& name) const;          // URL of the picture for the game; "" if there is no such file
  void AddPicture(Value& event, const std::string& id) const;  // adds the event's banner, if there is one
};

}  // namespace server
