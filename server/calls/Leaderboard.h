#pragma once
#include "server/Call.h"

namespace server {

// Racers by their score. Few play on one server, so the drivers that the game has of its own race along, with results that
// are the same at every look.
class Leaderboard {
 public:
  // What the drivers have counted on their way, takedowns or checkpoints: its name, and how much of the score goes with each.
  struct Counted {
    std::string name;
    int64_t scoreForEach;
  };
  Leaderboard(int32_t seed, int64_t lowest, int64_t highest, const Counted& counted = {});
  // details: whatever "scoreDetails" holds beside the score.
  void Add(const Value& account, int64_t score, const Value& car = {}, const Value& details = {});

  void Rank();  // once all are there
  const Value::List& Rows() const { return rows; }
  Value::List Best(size_t count) const {
    return {rows.begin(), rows.begin() + std::min<ptrdiff_t>(std::ssize(rows), ptrdiff_t(count))};
  }
  const Value& RowOf(const Value& account) const;  // none: not in it

  void Answer(Call& call) const;  // the page that the call asks for, and the player's own row

 private:
  Value::List rows;
};

}  // namespace server
