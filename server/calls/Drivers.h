#pragma once
#include <cstdint>

// The game's own drivers, who take part in leaderboards and recorded races. Their ids are above those of all players.
namespace server {

constexpr int64_t firstRankedDriver = 1'000'000'000;    // lowest id of drivers on leaderboards
constexpr int64_t firstRecordedDriver = 2'000'000'000;  // lowest id of drivers in recordings
constexpr int avatarCount = 11;                         // number of the game's pictures of drivers, which are numbered from 1

}  // namespace server
