#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>
#include "server/Call.h"
#include "server/Listing.h"
#include "server/Tables.h"

namespace server {

// Players ranked by their score. Few people play on one server, so the game's own drivers take part, with results that are derived
// from a seed and so never change.
class Leaderboard {
 public:
  static constexpr int64_t driverCount = 220;  // the game's own drivers on each leaderboard

  struct DriverScores {
    int32_t seed;     // determines the score of each of the game's drivers
    int64_t lowest;   // lower limit of the drivers' scores
    int64_t highest;  // upper limit of the drivers' scores
  };
  // Further values in a driver's row, which are derived from the score.
  struct ScoreInfo {
    std::function<int64_t(int64_t score)> performanceIndex;  // returns the performance index of a car that reaches the score
    std::string countedItem = "";                            // "checkpointCount", for instance; "": nothing is counted
    int64_t scorePerItem = 1;                                // points for each counted item
  };
  // id: name under which players list their standings
  Leaderboard(const Call& call, const std::string& id, const DriverScores& driverScores, const ScoreInfo& scoreInfo);

  // ---- a player's row. details: what "scoreDetails" contains besides the score, such as {"checkpointCount": 5}
  static Value RowOf(const Value& account, int64_t score, const Value& car, const Value& details = {});
  static Listing::Standing StandingWith(const Value& account, int64_t score, const Value& car, const Value& details = {}) {
    return {score, engine::WriteJson(RowOf(account, score, car, details))};
  }

  // ---- places

  // Returns the caller's row, including changes by this call; none if the caller isn't listed.
  const Value& OwnRow() const { return ownRow; }
  Value::List Rows(int64_t first, int64_t count) const;  // first: place of the first row, which counts from 0
  Value::List Top(int64_t count) const { return Rows(0, count); }

  // Answers with the page that the call asks for ("page" from 1 on, "perPage"), and the caller's row.
  void Respond(Call& call) const;

 private:
  struct Driver {
    int64_t score;
    int64_t index;  // identifies the driver, and never changes
    int avatar;
  };
  void AddDrivers(const DriverScores& scores);
  void FindOwnRow(const Listing& ownListing);
  Value RowOf(const Driver& driver) const;

  Transaction& transaction;
  const std::string id;
  const ScoreInfo scoreInfo;
  const int64_t player;
  const std::vector<Table::Row> characters;  // the drivers whom players know from races; others have made-up names
  std::vector<Driver> drivers;               // the best first
  Value ownRow;
};

}  // namespace server
