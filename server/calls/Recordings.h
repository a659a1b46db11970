#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "server/Call.h"

// Recorded races, as opponents for others. The server keeps the best few of each race, and the game downloads them by their
// address. Few people play on one server, so players also meet their own runs, under the name of one of the game's drivers.
namespace server {

struct RecordedResult {
  std::string raceName;  // name under which the recording is stored, such as "Daily_Distance 20460"
  int64_t score;         // higher is better
  int64_t distance;      // m
};
// Asks the game to send its recording of a race that has ended.
void RequestRecording(Call& call, const RecordedResult& result);
void DeleteRecordings(Call& call, const std::string& raceName);  // call it when the race is no longer held

struct Recording {
  std::string id;
  std::string address;  // URL from which the game downloads it
  std::string level;    // name of the road
  std::string look;     // appearance of the car
  std::string country;  // the driver's country
  int64_t driverID;
  int64_t seed;   // of the road
  int64_t score;  // higher is better
  int performanceIndex;
  bool isOwn;  // true if the caller drove it
};
// Returns the player's recordings of a race, the best first. player: id of an account
std::vector<Recording> RecordingsOf(const Call& call, int64_t player, const std::string& raceName);

// Who appears as the driver of a recording: the player who drove it, with the current name and picture; or one of the game's
// drivers, so that players don't meet themselves.
enum class RecordedDriver { Player, Substitute };
// Returns the recording with this id; "" if there is none.
std::string FindRecording(Transaction& transaction, const std::string& id, RecordedDriver driver);

}  // namespace server
