#include "server/calls/ChallengeRounds.h"
#include "server/Text.h"

namespace server {

bool IsChallengeRoundClosed(int64_t round, int64_t now) {
  constexpr int64_t uploadTime = 60;  // s that the results of the last races may take to arrive
  return now >= ChallengeRoundEnd(round) + challengeGracePeriod + uploadTime;
}

// ---- challenges

const Table& ChallengeSheet() { return Table::Of("gameplay/Challenges"); }
bool HasSponsor(const Table::Row& challenge) { return challenge["hasSponsor"] == "true"; }
std::string ChallengeTierOf(const Table::Row& challenge) {
  return challenge.List("tiers").at(0);
}  // all players are in the first group

std::vector<Table::Row> ChallengesInRound(int64_t round) {
  std::vector<Table::Row> challenges, sponsored;
  for (auto row : ChallengeSheet().Rows()) {
    auto& list = HasSponsor(row) ? sponsored : challenges;
    list.push_back(row);
  }
  if (!sponsored.empty()) challenges.push_back(sponsored[size_t(round / sponsorDays) % sponsored.size()]);
  return challenges;
}

// ---- a challenge's round

std::string ChallengeRoundName(const std::string& challenge, int64_t round) { return challenge + " " + std::to_string(round); }

int32_t ChallengeRoundSeed(const Table::Row& challenge, int64_t round) {
  return int32_t(HashOf(challenge["id"], /*seed=*/uint32_t(round)) % 1'000'000'000);
}

// Scores of the game's own drivers, in metres or points. The best driver is about as good as a good player's best run. Such players
// were measured:
//   challenge            usual run                         best runs
//   distance             13,000 m                          19,000 m
//   distance in Siberia  11,000 m                          16,000 m
//   takedowns            7,500 points with 16 takedowns    14,000 points
struct ChallengeScores {
  int64_t best;     // score of the best driver
  int64_t perItem;  // metres between checkpoints, or points for a takedown
};

static ChallengeScores ScoresOfDrivers(const Table::Row& challenge) {
  const std::string& id = challenge["id"];
  const bool isInSiberia = id == "Daily_Distance_Siberia" || id == "Daily_Distance_morvenaRidgeRunner";
  if (isInSiberia) return {.best = 17'000, .perItem = 2000};
  const bool isDistance = challenge["challengeType"] == "Distance";
  if (isDistance) return {.best = 20'000, .perItem = 2000};
  return {.best = 14'000, .perItem = 500};
}

Leaderboard ChallengeRanking(const Call& call, const Table::Row& challenge, int64_t round) {
  constexpr int64_t lowestScore = 50;
  constexpr int64_t lowestIndex = 540, highestIndex = 1140;  // performance indices of the drivers' cars, which rise with the score
  const ChallengeScores scores = ScoresOfDrivers(challenge);
  const auto performanceIndex = [=](int64_t score) { return lowestIndex + (highestIndex - lowestIndex) * score / scores.best; };
  return {call, ChallengeRoundName(challenge["id"], round),
      {.seed = ChallengeRoundSeed(challenge, round), .lowest = lowestScore, .highest = scores.best},
      {.performanceIndex = performanceIndex, .countedItem = challenge["metaDataKey"], .scorePerItem = scores.perItem}};
}

// ---- the player's result in a round

const Value& ChallengeResult(const Call& call, const std::string& challenge, int64_t round) {
  return call.account["challenges"][challenge][std::to_string(round)];
}

Value ChallengeCashCap(const Call& call, const Table::Row& challenge, int64_t round) {
  const int64_t earned = ChallengeResult(call, challenge["id"], round)["earned"].AsLong();
  return Value::Map{{"max", int64_t(challenge.Number("cashCap"))}, {"earned", earned}};
}

}  // namespace server
