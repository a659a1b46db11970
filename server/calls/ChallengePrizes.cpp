#include "server/CallGroup.h"
#include "server/calls/ChallengeRounds.h"
#include "server/calls/Recordings.h"

// Gives the best players of a challenge's round a prize when the round is closed. The prize stays in the account until the player
// claims its case (Cases.cpp).
namespace server {
namespace {

constexpr int challengePrizeSource = 2;  // tells the game that a prize is from a challenge

// Returns the id of the case that a player with this rank wins; "" if there is none.
std::string PrizeCase(const Table::Row& challenge, int64_t rank) {
  const auto tier = Table::Of("gameplay/ChallengeTiers").Find(ChallengeTierOf(challenge));
  for (auto& id : tier.List("rewardLevels")) {
    const auto reward = Table::Of("gameplay/ChallengeRewards").Find(id);
    if (rank >= int64_t(reward.Number("firstRank")) && rank <= int64_t(reward.Number("lastRank"))) return reward["caseID"];
  }
  return "";
}

void GivePrize(Call& call, const Table::Row& challenge, int64_t round) {
  const Value ownRow = ChallengeRanking(call, challenge, round).OwnRow();
  const std::string prizeCase = ownRow.IsNone() ? "" : PrizeCase(challenge, ownRow["position"].AsLong());
  if (prizeCase.empty()) return;
  const int64_t id = call.Section("lastPrize").AsLong() + 1;
  call.Section("lastPrize") = id;
  Value details = Value::Map{{"tierName", ChallengeTierOf(challenge)}, {"endTime", ChallengeRoundEnd(round)},
      {"position", ownRow["position"]}, {"points", ownRow["scoreDetails"]["score"]}, {"pi", ownRow["carDetails"]["pi"].AsLong()},
      {"type", challenge["id"]}, {"day", round}};
  call.Section("prizes").Add(
      Value::Map{{"id", id}, {"source", challengePrizeSource}, {"caseID", prizeCase}, {"details", std::move(details)}});
  // The game fetches prizes if the times of "notifications" and "prizes" have both changed.
  for (auto key : {"notifications", "prizes"}) call.Section("changed").Set(key, call.now);
}

void CloseRound(Call& call, const std::string& challenge, int64_t round, Value& result) {
  result.Set("closed", true);
  GivePrize(call, ChallengeSheet().Find(challenge), round);
  DeleteRecordings(call, ChallengeRoundName(challenge, round));  // they would take space from other races' recordings
}

// Gives the prizes of rounds that have ended. Results are kept for a week.
void CloseRounds(Call& call) {
  constexpr int64_t keepingTime = 7 * day;
  for (auto& [id, rounds] : call.Section("challenges").EditMap()) {
    for (auto result = rounds.EditMap().begin(); result != rounds.EditMap().end();) {
      const int64_t round = std::stoll(result->first);
      const bool wasClosed = result->second["closed"].AsBool();
      if (!wasClosed && IsChallengeRoundClosed(round, call.now)) CloseRound(call, id, round, result->second);
      if (call.now >= ChallengeRoundEnd(round) + keepingTime) result = rounds.EditMap().erase(result);
      else ++result;
    }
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
