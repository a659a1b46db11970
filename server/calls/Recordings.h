#pragma once
#include "server/Call.h"

// Races as they were driven, for others to race against. The server keeps the best few of each race, and the game
// fetches them by their address. Few play on one server, so they drive under the names of the game's own drivers.
namespace server {

// At the end of a race: the game shall send what it has recorded. race: by what it is found again; score: more is better.
void AskForRecording(Call& call, const std::string& race, int64_t score);

struct Recording {
  std::string id, address, level, look, driver;
  int64_t driverID, seed, score;
  int avatar, strength;  // the latter of its car, as PI
};
std::vector<Recording> RecordingsOf(const Call& call, const std::string& race);  // the best one first

}  // namespace server
