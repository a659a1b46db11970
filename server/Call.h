#pragma once
#include <algorithm>
#include <cstdint>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/core/Value.h"
#include "game/profile/server/ErrorCode.h"

namespace server {

using engine::Value;
class Transaction;
constexpr int64_t hour = 3600, day = 24 * hour;  // seconds

// Refuses a call, with an error code that the game knows and a reason for the log. All changes of the call are discarded.
struct Refusal : std::runtime_error {
  int code;     // of ErrorCode
  Value extra;  // details for the game
  Refusal(int code, const std::string& message, Value extra = {})
      : std::runtime_error(message), code(code), extra(std::move(extra)) {}
};

// A call from the game while it is processed. It changes a copy of the player's account, which is stored if the call succeeds.
struct Call {
  std::string name;  // "carAdd"
  Value parameters;
  Value account;                  // the player's document; none before the player has an account
  Value response = Value::Map{};  // for the game
  int64_t now = 0;                // Unix seconds
  Transaction& transaction;       // for sessions, devices and other players
  std::string session;            // "" before the game has one
  std::string device;             // "" before the game has a session
  std::string address;            // address of this server, "http://127.0.0.1:8080/"
  std::string caller;             // address of the calling machine; "" for this one
  bool isTrusted = false;         // books gains that the player can't have earned, see GameServer::TrustPlayers

  // Required parameters: throws a Refusal if one is missing or has another type.
  const std::string& Text(std::string_view key) const;
  int64_t Number(std::string_view key) const;
  const Value& Map(std::string_view key) const;
  // A count that the game reports, of a race for instance, clamped to 0 to a billion.
  int64_t Amount(std::string_view key) const { return std::clamp<int64_t>(parameters[key].AsLong(), 0, 1'000'000'000); }
  // Optional flags. The game sets "hideCases" and the like for sections of the profile that it has already.
  bool IsSet(std::string_view key) const { return parameters[key].AsLong() == 1 || parameters[key].AsBool(); }

  // Limits a timer's remaining time to its full duration. It is longer if the computer's clock was ahead and has been corrected.
  void LimitTimer(Value& timers, const char* key, int64_t duration) const {
    if (timers[key].AsLong() > now + duration) timers.Set(key, now + duration);
  }

  std::string Picture(const std::string& name) const;  // address of a picture in assets/server/pictures/; "" if there is none
  void AddPicture(Value& event, const std::string& id) const;  // adds the event's banner, if there is one

  Value& Section(std::string_view section) { return account.EditMap()[section]; }  // of the account's document; added if missing
};

std::string PictureFile(const std::string& name);  // its path among the assets
// Derives a number from a text, the same on all computers: for roads and rankings that all players share. seed: any number
uint32_t HashOf(std::string_view text, uint32_t seed);
std::string Printable(std::string text);  // limits a stranger's text for the log: 200 characters, no control sequences

// The data by which players find each other. It is stored beside the account's document, so that a search needn't read all
// documents.
struct Listing {
  struct Standing {
    int64_t score;
    std::string row;  // JSON, as other players see it
    bool operator==(const Standing&) const = default;
  };
  std::set<std::string> marks;                // unique marks, each of which only one player can have: "name SwiftFox"
  std::map<std::string, Standing> standings;  // by leaderboard

  static Listing Of(const Value& account);
};

// A group of related calls, and the data that they keep in each account. The files in server/calls define them. Groups register
// themselves: a new file needs no other change.
struct CallGroup {
  using Handler = void (*)(Call&);
  struct Handlers {
    std::vector<std::pair<std::string, Handler>> calls;
    Handler initAccount = nullptr;   // adds the group's data to a new account
    Handler addToProfile = nullptr;  // adds it to the response with the whole profile
    Handler addToEvents = nullptr;   // adds it to the response about all events
    // Runs before each call: takes data that any call may carry, and applies changes that are due, such as a challenge's end.
    Handler beforeCall = nullptr;
    // The race is in account["race"], its outcome in response["won"].
    Handler onRaceStart = nullptr;
    Handler onRaceEnd = nullptr;
    // Lists the account's unique marks and its scores on leaderboards.
    void (*addToListing)(const Value& account, Listing& listing) = nullptr;
  };
  explicit CallGroup(const Handlers& handlers);

  static Handler Find(const std::string& call);  // null if the call is unknown
  static void InitAccount(Call& call);
  static void RespondWithProfile(Call& call);
  static void RespondWithEvents(Call& call);
  static void BeforeCall(Call& call);
  static void OnRaceStart(Call& call);
  static void OnRaceEnd(Call& call);
  static void AddToListing(const Value& account, Listing& listing);
};

}  // namespace server
