#pragma once
#include <cstdint>
#include <string>
#include "server/Call.h"
#include "server/Tables.h"
#include "server/calls/Leaderboard.h"

// The rounds of daily challenges. A round is one day's leaderboard, from midnight to midnight (UTC). Rounds are numbered in days
// since 1970. The game gets smaller numbers, see firstDay in Challenges.cpp.
//   Challenges.cpp         descriptions for the game, races and their results
//   ChallengePrizes.cpp    cases for the best players of the previous day
//   ChallengeGhosts.cpp    recordings of the day's best players
//   ChallengeOffers.cpp    upgrade cards for players with a good rank
namespace server {

constexpr int64_t challengeGracePeriod = 600;  // time in s from the end of a round until the game ends races that are still running
constexpr int64_t challengeLeaders = 4;        // number of best players, whose recordings drive along

constexpr int64_t ChallengeRoundAt(int64_t time) { return time / day; }           // time: in Unix seconds
constexpr int64_t ChallengeRoundEnd(int64_t round) { return (round + 1) * day; }  // in Unix seconds
// Returns true if no more results can arrive: the grace period is over, and the time for the last uploads as well.
bool IsChallengeRoundClosed(int64_t round, int64_t now);
// Returns the name under which the round's leaderboard and its recordings are stored.
std::string ChallengeRoundName(const std::string& challenge, int64_t round);
int32_t ChallengeRoundSeed(const Table::Row& challenge, int64_t round);  // seed of the round's road, the same for all players
Leaderboard ChallengeRanking(const Call& call, const Table::Row& challenge, int64_t round);  // the round's leaderboard

const Table& ChallengeSheet();                             // the data sheet of all challenges
std::string ChallengeTierOf(const Table::Row& challenge);  // id of the first tier of its prizes

}  // namespace server
