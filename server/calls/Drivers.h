#pragma once
#include <cstdint>

// The game's own drivers, who take part in leaderboards and recorded races.
namespace server {

// Lowest ids of drivers on leaderboards and in recordings. All ids of players are below.
constexpr int64_t firstRankedDriver = 1'000'000'000;
constexpr int64_t firstRecordedDriver = 2'000'000'000;

constexpr int avatarCount = 11;  // number of the game's pictures of drivers, which are numbered from 1

}  // namespace server
