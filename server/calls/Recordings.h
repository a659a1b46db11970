#pragma once
#include "server/Call.h"

// Races as they were driven, for others to race against. The server keeps the best few of each race, and the game
// fetches them by their address. Few play on one server, so players meet their own runs, too, driven by one of the game's drivers.
namespace server {

// At the end of a race: the game shall send what it has recorded. race: by what it is found again; score: more is better.
void AskForRecording(Call& call, const std::string& race, int64_t score);

void DropRecordings(Call& call, const std::string& race);  // nobody drives there any more

struct Recording {
  std::string id, address, level, look, country;
  int64_t driverID, seed, score;
  int strength;  // of its car, as PI
  bool isOwn;    // the caller's
};
std::vector<Recording> RecordingsOf(const Call& call, int64_t player, const std::string& race);  // the best one first

// What is to be had at such an address. asPlayer: by the name that its driver has now; "": there is none.
std::string RecordingFor(Transaction& state, const std::string& id, bool asPlayer);

}  // namespace server
