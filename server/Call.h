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

// Refuses a call, with an error code that the game knows and a reason for the log. All changes of the call are discarded.
struct Refusal : std::runtime_error {
  int code;     // of ErrorCode
  Value extra;  // details for the game
  Refusal(int code, const std::string& why, Value extra = {}) : std::runtime_error(why), code(code), extra(std::move(extra)) {}
};

// A call from the game while it is processed. It changes a copy of the player's account, which is stored if the call succeeds.
struct Call {
  std::string name;             // "carAdd"
  Value sent;                   // its parameters
  Value account;                // the player's document; none before the player has an account
  Value answer = Value::Map{};  // the payload
  int64_t now = 0;              // Unix seconds
  Transaction& state;           // sessions, devices and other players
  std::string session, device;  // "" before the game has them
  std::string address;          // address of this server, "http://127.0.0.1:8080/"
  std::string caller;           // address of the calling machine; "" for this one

  // Required parameters: throws a Refusal if one is missing or has another type.
  const std::string& Text(std::string_view key) const;
  int64_t Number(std::string_view key) const;
  const Value& Map(std::string_view key) const;
  // A count that the game reports, of a race for instance, clamped to 0 to a billion.
  int64_t Amount(std::string_view key) const { return std::clamp<int64_t>(sent[key].AsLong(), 0, 1'000'000'000); }
  // Optional flags. The game sets "hideCases" and the like for sections of the profile that it has already.
  bool Is(std::string_view key) const { return sent[key].AsLong() == 1 || sent[key].AsBool(); }

  // Limits a timer's remaining time to its full duration. It is longer if the computer's clock was ahead and has been corrected.
  void LimitTimer(Value& timers, const char* which, int64_t seconds) const {
    if (timers[which].AsLong() > now + seconds) timers.Set(which, now + seconds);
  }

  std::string Picture(const std::string& name) const;  // address of a picture in assets/server/pictures/; "" if there is none
  void AddPicture(Value& event, const std::string& id) const {  // adds the event's banner, if there is one
    if (const std::string picture = Picture(id); !picture.empty()) event.Set("eventImage", picture);
  }
  Value& Of(std::string_view section) { return account.EditMap()[section]; }  // a section of the account's document
};

std::string PictureFile(const std::string& name);  // its path among the assets

// The data by which players find each other. It is stored beside the account's document, so that a search needn't read all
// documents.
struct Listing {
  struct Standing {
    int64_t score;
    std::string row;  // JSON, as other players see it
    bool operator==(const Standing&) const = default;
  };
  std::set<std::string> marks;                // unique marks, each of which only one player can have: "payment 1234"
  std::map<std::string, Standing> standings;  // by leaderboard

  static Listing Of(const Value& account);
};

// A group of related calls, one in each file of server/calls, and what it adds to accounts. Families register themselves: a new
// file needs no other change.
struct Family {
  using Handler = void (*)(Call&);
  struct Parts {
    std::vector<std::pair<std::string, Handler>> calls;
    Handler begin = nullptr;    // adds the family's data to a new account
    Handler profile = nullptr;  // adds it to the answer with the whole profile
    Handler events = nullptr;   // adds it to the answer about all events
    Handler before = nullptr;   // runs before any call, to apply what a call may carry along, and the time that has passed
    // when a race starts or ends; its data is in the account, and "won" in the answer
    Handler raceStarts = nullptr, raceEnds = nullptr;
    void (*lists)(const Value& account, Listing& listing) = nullptr;
  };
  explicit Family(const Parts& parts);

  static Handler Find(const std::string& call);  // null if the call is unknown
  static void BeginAccount(Call& call);
  static void AnswerProfile(Call& call);
  static void AnswerEvents(Call& call);
  static void Before(Call& call);
  static void RaceStarts(Call& call);
  static void RaceEnds(Call& call);
  static void List(const Value& account, Listing& listing);
};

}  // namespace server
