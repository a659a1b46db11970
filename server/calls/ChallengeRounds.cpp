#include "server/calls/ChallengeRounds.h"
#include "server/Text.h"

namespace server {
namespace {

constexpr int64_t uploadTime = 60;  // time in s that the results of a round's last races may take to arrive

// Results of the game's own drivers, in metres or points.
struct Scores {
  int64_t best;     // result of the best driver
  int64_t perItem;  // metres between checkpoints, or points for a takedown
};
// The best driver is about as good as a good player's best run.
// A good player usually drives 13,000 m, and 19,000 m in the best runs.
constexpr Scores distances{.best = 20'000, .perItem = 2000};
// In Siberia, a good player usually drives 11,000 m, and 16,000 m in the best runs.
constexpr Scores distancesInSiberia{.best = 17'000, .perItem = 2000};
// In a strong car, a good player scores 7,500 points with 16 takedowns, and 14,000 in the best runs. In the first car, the same
// player scores 3,300 points with 9 takedowns.
constexpr Scores takedowns{.best = 14'000, .perItem = 500};

constexpr std::string_view distanceChallengesInSiberia[] = {"Daily_Distance_Siberia", "Daily_Distance_morvenaRidgeRunner"};

Scores ScoresOf(const Table::Row& challenge) {
  if (std::ranges::count(distanceChallengesInSiberia, challenge["id"])) return distancesInSiberia;
  return challenge["challengeType"] == "Distance" ? distances : takedowns;
}

}  // namespace

bool IsChallengeRoundClosed(int64_t round, int64_t now) {
  return now >= ChallengeRoundEnd(round) + challengeGracePeriod + uploadTime;
}

std::string ChallengeRoundName(const std::string& challenge, int64_t round) { return challenge + " " + std::to_string(round); }

int32_t ChallengeRoundSeed(const Table::Row& challenge, int64_t round) {
  return int32_t(HashOf(challenge["id"], /*seed=*/uint32_t(round)) % 1'000'000'000);
}

Leaderboard ChallengeRanking(const Call& call, const Table::Row& challenge, int64_t round) {
  const Scores scores = ScoresOf(challenge);
  // The PI of the drivers' cars rises with the score, from 540 to 1,140.
  const auto performanceIndex = [scores](int64_t score) { return 540 + 600 * score / scores.best; };
  const Leaderboard::DriverScores driverScores{.seed = ChallengeRoundSeed(challenge, round), .lowest = 50, .highest = scores.best};
  return {
      call, ChallengeRoundName(challenge["id"], round), driverScores, {performanceIndex, challenge["metaDataKey"], scores.perItem}};
}

const Table& ChallengeSheet() { return Table::Of("gameplay/Challenges"); }
std::string ChallengeTierOf(const Table::Row& challenge) { return challenge.List("tiers").at(0); }

}  // namespace server
