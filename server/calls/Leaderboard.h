#pragma once
#include "server/Call.h"

namespace server {

// Racers by their score. Few play on one server, so the drivers that the game has of its own race along, with results that
// are the same at every look.
class Leaderboard {
 public:
  // What goes with a driver's score: the performance index of a car that reaches it; and what was counted on the way, takedowns or
  // checkpoints, its name and how much of the score goes with each.
  struct Reached {
    std::function<int64_t(int64_t score)> strength;
    std::string counted = "";
    int64_t scoreForEach = 1;
  };
  // id: under which players list their standings on it
  Leaderboard(const Call& call, const std::string& id, int32_t seed, int64_t lowest, int64_t highest, const Reached& reached);
  // A player's row. details: whatever "scoreDetails" holds beside the score.
  static Value RowOf(const Value& account, int64_t score, const Value& car, const Value& details = {});
  static Listing::Standing Listed(const Value& account, int64_t score, const Value& car, const Value& details = {}) {
    return {score, engine::WriteJson(RowOf(account, score, car, details))};
  }

  const Value& Own() const { return own; }               // the caller's row, as it is by this call; none: not on it
  Value::List Rows(int64_t first, int64_t count) const;  // from 0
  Value::List Best(int64_t count) const { return Rows(0, count); }

  void Answer(Call& call) const;  // the page that the call asks for, and the player's own row

 private:
  struct Driver {
    int64_t score, number;
    int avatar;
  };
  Value RowOf(const Driver& driver) const;

  Transaction& state;
  const std::string id;
  const Reached reached;
  const int64_t player;
  std::vector<Driver> drivers;  // the best first
  Value own;
};

// The race that ends must have lasted so many seconds at least. What the game says of it on another machine, somebody may have
// written by hand, and would stand above all who drive.
void CheckLasted(const Call& call, int64_t least);

}  // namespace server
