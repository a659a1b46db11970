#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "server/Call.h"
#include "server/Tables.h"
#include "server/calls/Leaderboard.h"

// The rounds of daily challenges. A round is one day's leaderboard, from midnight to midnight (UTC). Rounds are numbered in days
// since 1970.
//   Challenges.cpp         descriptions for the game
//   ChallengeRaces.cpp     races and their results
//   ChallengePrizes.cpp    cases for the best players of the previous day
//   ChallengeGhosts.cpp    recordings of the day's best players
//   ChallengeOffers.cpp    upgrade cards for players with a good rank
namespace server {

constexpr int64_t challengeGracePeriod = 600;  // time in s from the end of a round until the game ends races that are still running
constexpr int64_t challengeLeaders = 4;        // number of best players whose recordings race against the player
constexpr int64_t sponsorDays = 7;             // days that each sponsor's challenge runs

constexpr int64_t ChallengeRoundAt(int64_t time) { return time / day; }           // time: in Unix seconds
constexpr int64_t ChallengeRoundEnd(int64_t round) { return (round + 1) * day; }  // in Unix seconds
// Returns true if no more results can arrive: the grace period is over, and the time for the last uploads as well.
bool IsChallengeRoundClosed(int64_t round, int64_t now);

// ---- challenges, which are rows of this sheet
const Table& ChallengeSheet();
bool HasSponsor(const Table::Row& challenge);
std::string ChallengeTierOf(const Table::Row& challenge);  // the group of players who compete for the same prizes
// Returns the challenges of a day: the game's own challenges, and one sponsored challenge, which changes every week.
std::vector<Table::Row> ChallengesInRound(int64_t round);

// ---- a challenge's round
std::string ChallengeRoundName(const std::string& challenge, int64_t round);  // identifies its leaderboard and recordings
int32_t ChallengeRoundSeed(const Table::Row& challenge, int64_t round);       // seed of the road, which all players share
Leaderboard ChallengeRanking(const Call& call, const Table::Row& challenge, int64_t round);

// ---- the player's result in a round
const Value& ChallengeResult(const Call& call, const std::string& challenge, int64_t round);  // none if there is no result yet
// Returns the limit for the cash of a day, and how much of it the player has earned.
Value ChallengeCashCap(const Call& call, const Table::Row& challenge, int64_t round);

}  // namespace server
