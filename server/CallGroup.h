#pragma once
#include <string>
#include <utility>
#include <vector>
#include "server/Call.h"
#include "server/Listing.h"

namespace server {

// A group of related calls, and the data that they keep in each account. The files in server/calls define them. Groups register
// themselves: a new file needs no other change. Their order is undefined, so no handler may depend on another group's.
//   const CallGroup level({.calls = {{"profileLevelUp", LevelUp}}, .addToProfile = AddToProfile});
struct CallGroup {
  using Handler = void (*)(Call&);
  struct Handlers {
    std::vector<std::pair<std::string, Handler>> calls;
    Handler initAccount = nullptr;   // adds the group's data to a new account
    Handler addToProfile = nullptr;  // adds this data to the response with the whole profile
    Handler addToEvents = nullptr;   // adds this data to the response about all events
    // Runs before each call: takes data that any call may carry, and applies changes that are due, such as a challenge's end.
    Handler beforeCall = nullptr;
    Handler onRaceStart = nullptr;  // may change the race, which is in account["race"]
    Handler onRaceEnd = nullptr;    // response["won"] tells whether the player has won it
    // Lists the account's names and ids that must be unique, and its scores on leaderboards.
    void (*addToListing)(const Value& account, Listing& listing) = nullptr;
  };
  explicit CallGroup(const Handlers& handlers);

  static Handler Find(const std::string& call);  // null if the call is unknown

  // ---- these run the handlers of all groups
  static void InitAccount(Call& call);
  static void RespondWithProfile(Call& call);
  static void RespondWithEvents(Call& call);
  static void BeforeCall(Call& call);
  static void OnRaceStart(Call& call);
  static void OnRaceEnd(Call& call);
  static void AddToListing(const Value& account, Listing& listing);
};

}  // namespace server
