#include "server/CallGroup.h"
#include "server/calls/ChallengeRounds.h"
#include "server/calls/Recordings.h"

// Gives the best players of a challenge's round a prize when the round is closed. The prize stays in the account until the player
// claims its case (CaseClaims.cpp).
namespace server {
namespace {

// Returns the id of the case that a player with this rank wins; "" if there is none.
std::string PrizeCase(const Table::Row& challenge, int64_t rank) {
  const auto tier = Table::Of("gameplay/ChallengeTiers").Find(ChallengeTierOf(challenge));
  for (auto& id : tier.List("rewardLevels")) {
    const auto reward = Table::Of("gameplay/ChallengeRewards").Find(id);
    if (rank >= int64_t(reward.Number("firstRank")) && rank <= int64_t(reward.Number("lastRank"))) return reward["caseID"];
  }
  return "";
}

// Gives the player the prize for a round, if there is one.
void GivePrize(Call& call, const Table::Row& challenge, int64_t round) {
  constexpr int challengeSource = 2;  // tells the game that a prize is from a challenge
  const Value ownRow = ChallengeRanking(call, challenge, round).OwnRow();
  const int64_t rank = ownRow["position"].AsLong();  // 0 if the player has no result
  const std::string prizeCase = PrizeCase(challenge, rank);
  if (prizeCase.empty()) return;

  const int64_t id = call.Section("lastPrize").AsLong() + 1;
  call.Section("lastPrize") = id;
  const Value details = Value::Map{{"tierName", ChallengeTierOf(challenge)}, {"endTime", ChallengeRoundEnd(round)},
      {"position", rank}, {"points", ownRow["scoreDetails"]["score"]}, {"pi", ownRow["carDetails"]["pi"].AsLong()},
      {"type", challenge["id"]}, {"day", round}};
  call.Section("prizes").Add(Value::Map{{"id", id}, {"source", challengeSource}, {"caseID", prizeCase}, {"details", details}});
  // The game fetches prizes if the times of "notifications" and "prizes" have both changed.
  for (auto key : {"notifications", "prizes"}) call.Section("changed").Set(key, call.now);
}

void CloseRound(Call& call, const std::string& challenge, int64_t round, Value& result) {
  result.Set("closed", true);
  GivePrize(call, ChallengeSheet().Find(challenge), round);
  DeleteRecordings(call, ChallengeRoundName(challenge, round));  // they would take space from other races' recordings
}

// Deletes the player's results of a challenge after a week.
void DeleteOldResults(Value::Map& resultsByRound, int64_t now) {
  constexpr int64_t keepingTime = 7 * day;
  for (auto result = resultsByRound.begin(); result != resultsByRound.end();) {
    const bool isOld = now >= ChallengeRoundEnd(std::stoll(result->first)) + keepingTime;
    if (isOld) result = resultsByRound.erase(result);
    else ++result;
  }
}

// Runs before each call.
void CloseRounds(Call& call) {
  for (auto& [challenge, resultsByRound] : call.Section("challenges").EditMap()) {
    for (auto& [roundText, result] : resultsByRound.EditMap()) {
      const int64_t round = std::stoll(roundText);
      const bool isDue = !result["closed"].AsBool() && IsChallengeRoundClosed(round, call.now);
      if (isDue) CloseRound(call, challenge, round, result);
    }
    DeleteOldResults(resultsByRound.EditMap(), call.now);
  }
}

void GetPrizes(Call& call) { call.response.Set("prizes", call.account["prizes"]); }

void InitAccount(Call& call) {
  call.Section("prizes") = Value::List{};
  call.Section("lastPrize") = 0;
}

const CallGroup challengePrizes(
    {.calls = {{"profileGetPrizes", GetPrizes}}, .initAccount = InitAccount, .addToProfile = GetPrizes, .beforeCall = CloseRounds});

}  // namespace
}  // namespace server
