#pragma once
#include <algorithm>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>
#include "engine/core/Value.h"
#include "game/profile/server/ErrorCode.h"

namespace server {

using engine::Value;
class Transaction;
constexpr int64_t hour = 3600, day = 24 * hour;  // seconds

// Why a call isn't carried out: the code that the game knows, and words for the log. Whatever the call changed is dropped.
struct Refusal : std::runtime_error {
  int code;     // of ErrorCode
  Value extra;  // more about it, for the game
  Refusal(int code, const std::string& why, Value extra = {}) : std::runtime_error(why), code(code), extra(std::move(extra)) {}
};

// A call of the game while it is answered. It works on a copy of the player's account, which is kept when the call succeeds.
struct Call {
  std::string name;             // "carAdd"
  Value sent;                   // its parameters
  Value account;                // the player's document; none before there is one
  Value answer = Value::Map{};  // becomes the payload
  int64_t now = 0;              // Unix seconds
  Transaction& state;           // who plays on which device, and other players
  std::string session, device;  // "" when the game has none yet
  std::string address;          // of this server, "http://127.0.0.1:8080/"
  std::string caller;           // the address of another machine; "": this one

  // Parameters that the call can't do without: one that lacks or is of another kind is a refusal.
  const std::string& Text(std::string_view key) const;
  int64_t Number(std::string_view key) const;
  const Value& Map(std::string_view key) const;
  // What the game counted in a race, for instance: 0 to a billion, whatever is sent.
  int64_t Amount(std::string_view key) const { return std::clamp<int64_t>(sent[key].AsLong(), 0, 1'000'000'000); }
  // Flags may be missing. The game sets "hideCases" and the like for the sections of the profile that it holds already.
  bool Is(std::string_view key) const { return sent[key].AsLong() == 1 || sent[key].AsBool(); }

  // A timer of the account can't have more to go than it began with. It has when the computer's clock was ahead and was put right.
  void EndWithin(Value& timers, const char* which, int64_t seconds) const {
    if (timers[which].AsLong() > now + seconds) timers.Set(which, now + seconds);
  }

  std::string Picture(const std::string& name) const;           // the address of one of assets/server/pictures/; "": there is none
  void AddPicture(Value& event, const std::string& id) const {  // its banner, if there is one
    if (const std::string picture = Picture(id); !picture.empty()) event.Set("eventImage", picture);
  }
  Value& Of(std::string_view section) { return account.EditMap()[section]; }  // a part of the account's document
};

std::string PictureFile(const std::string& name);  // of the assets

// How others come upon a player. It is kept beside the account's document, so that nobody has to read those of all players.
struct Listing {
  struct Standing {
    int64_t score;
    std::string row;  // JSON, as others see it
    bool operator==(const Standing&) const = default;
  };
  std::set<std::string> marks;                // each can be only one player's: "payment 1234"
  std::map<std::string, Standing> standings;  // by leaderboard

  static Listing Of(const Value& account);
};

// The calls that belong together, one such in each file of server/calls, and what they add to an account. Adding a file is
// all it takes.
struct Family {
  using Does = void (*)(Call&);
  struct Parts {
    std::vector<std::pair<std::string, Does>> calls;
    Does begin = nullptr;                           // gives a new player what belongs to these calls
    Does profile = nullptr;                         // writes it into the whole profile's answer
    Does events = nullptr;                          // writes it into the answer about all events
    Does before = nullptr;                          // runs before any call: for what it may bring along, and for what time has done
    Does raceStarts = nullptr, raceEnds = nullptr;  // the race is in the account; "won" is in the answer
    void (*lists)(const Value& account, Listing& listing) = nullptr;
  };
  explicit Family(const Parts& parts);

  static Does Find(const std::string& call);  // none: unknown
  static void BeginAccount(Call& call);
  static void AnswerProfile(Call& call);
  static void AnswerEvents(Call& call);
  static void Before(Call& call);
  static void RaceStarts(Call& call);
  static void RaceEnds(Call& call);
  static void List(const Value& account, Listing& listing);
};

}  // namespace server
