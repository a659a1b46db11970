#include "server/CallGroup.h"
#include "server/calls/CarUpgrades.h"
#include "server/calls/ChallengeOffers.h"
#include "server/calls/ChallengeRounds.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/RaceDuration.h"
#include "server/calls/Recordings.h"
#include "server/calls/Wallet.h"

// The races of daily challenges. The section "challenges" of the player's document has a result for each challenge and round:
//   score, meta, car   the best run, its checkpoints or takedowns, and the car as others see it
//   earned             cash of this day's runs, at most the challenge's cap
//   offer              see ChallengeOffers.h
//   closed             true once the prize has been given, see ChallengePrizes.cpp
namespace server {
namespace {

bool HasRace(const Table::Row& challenge, const std::string& race) { return std::ranges::count(challenge.List("races"), race) > 0; }

// Finds the challenge to which the race belongs, and gives the race that challenge's road. A sponsor's last day may end while the
// player chooses a car: a race that starts a little late still counts for that day. So this looks for the race among today's
// challenges first, then among those of a few minutes ago.
void StartRace(Call& call) {
  constexpr int64_t maxDelay = 300;  // s after the end of a round in which its races may still start
  Value& race = call.Section("race");
  const std::string& type = race["type"].AsText();
  for (const int64_t round : {ChallengeRoundAt(call.now), ChallengeRoundAt(call.now - maxDelay)}) {
    for (auto challenge : ChallengesInRound(round)) {
      if (!HasRace(challenge, type)) continue;
      race.Set("challenge", challenge["id"]);
      race.Set("round", round);
      race.Set("seed", ChallengeRoundSeed(challenge, round));
      call.response.Set("raceEnds", ChallengeRoundEnd(round) + challengeGracePeriod);
      return;
    }
  }
  const bool isChallenge = std::ranges::any_of(ChallengeSheet().Rows(), [&](auto& challenge) { return HasRace(challenge, type); });
  if (isChallenge) throw Refusal(ErrorCode::DAILY_NO_DAILY_CHALLENGE, "the challenge is over");
}

// ---- results

// A run that has just ended.
struct ChallengeRun {
  Table::Row challenge;
  int64_t round;
  int64_t score;  // m or points

  bool IsDistance() const { return challenge["challengeType"] == "Distance"; }
};

void CheckRun(const Call& call, const ChallengeRun& run) {
  constexpr int64_t maxPointsPerSecond = 500;  // far more than any player reaches
  if (IsChallengeRoundClosed(run.round, call.now)) throw Refusal(ErrorCode::RACE_PAST_GRACE_PERIOD, "the round is over");
  CheckDuration(call, run.score / (run.IsDistance() ? maxMetersPerSecond : maxPointsPerSecond));
}

// Pays the cash of a run. The daily cap only applies from the next run on: the run that exceeds it is paid in full.
void PayCash(Call& call, const ChallengeRun& run, Value& result) {
  const int64_t cashCap = int64_t(run.challenge.Number("cashCap"));
  const int64_t earned = result["earned"].AsLong();
  const int64_t cash = EndlessRaceCash(call);
  if (earned < cashCap) ChangeItem(call, "c_Cash", cash);
  result.Set("earned", std::min(cashCap, earned + cash));
}

void StoreBest(const Call& call, const ChallengeRun& run, Value& result) {
  const std::string& countedItem = run.challenge["metaDataKey"];  // "checkpointCount" or "takedownCount"
  const int64_t count = std::max<int64_t>(0, call.parameters["raceMeta"][countedItem].AsLong());
  result.Set("score", run.score);
  result.Set("meta", Value::Map{{countedItem, count}});
  result.Set("car", PublicCarData(call, call.account["race"]["car"].AsText()));
}

// Offers cards for the car that was driven, unless it needs no more.
void OfferCards(const Call& call, const ChallengeRun& run, int64_t rank, Value& result) {
  const Value& car = call.account["cars"][call.account["race"]["car"].AsText()];
  if (UpgradeLevelOf(car) >= HighestUpgradeLevel()) return;
  StartChallengeOffer(
      {.challenge = run.challenge, .round = run.round, .rank = rank, .car = car["name"].AsText()}, call.now, result);
}

// Requests the recording of a run if the server needs it for ghosts. The game itself keeps the player's best run as a ghost.
void RequestRecordingIfNeeded(Call& call, const ChallengeRun& run, bool isBest, int64_t rank) {
  if (run.score <= 0) return;
  const std::string roundName = ChallengeRoundName(run.challenge["id"], run.round);
  const bool isLeader = rank <= challengeLeaders;  // the leaders' ghosts drive along with other players
  const bool isFirstRecording = RecordingsOf(call, call.PlayerId(), roundName).empty();
  // Worse runs are requested, too: the player meets them as ghosts of the game's own drivers, see ChallengeGhosts.cpp.
  const bool isKeptByGame = run.IsDistance() && isBest && !isLeader && !isFirstRecording;
  if (isKeptByGame) return;
  const int64_t distance = run.IsDistance() ? run.score : call.Amount("distance");
  RequestRecording(call, {.raceName = roundName, .score = run.score, .distance = distance});
}

void EndRace(Call& call) {
  const Value race = call.account["race"];
  const auto challenge = ChallengeSheet().Find(race["challenge"].AsText());
  if (!challenge) return;
  const ChallengeRun run{.challenge = challenge, .round = race["round"].AsLong(), .score = call.Amount("score")};
  CheckRun(call, run);

  Value& result = call.Section("challenges").EditMap()[challenge["id"]].EditMap()[std::to_string(run.round)];
  const bool isBest = run.score > result["score"].AsLong();
  PayCash(call, run, result);
  if (isBest) StoreBest(call, run, result);

  const Leaderboard ranking = ChallengeRanking(call, challenge, run.round);  // includes this result
  const int64_t rank = ranking.OwnRow()["position"].AsLong();
  OfferCards(call, run, rank, result);
  RequestRecordingIfNeeded(call, run, isBest, rank);

  call.response.Set("gracePeriodSubmission", ChallengeRoundAt(call.now) == run.round ? 0 : 1);
  call.response.Set(
      "challenge", Value::Map{{"myBest", ranking.OwnRow()}, {"cashCap", ChallengeCashCap(call, challenge, run.round)}});
  call.response.Set("leaderboard", ranking.Top(challengeLeaders));
}

void InitAccount(Call& call) { call.Section("challenges") = Value::Map{}; }

const CallGroup challengeRaces({.initAccount = InitAccount, .onRaceStart = StartRace, .onRaceEnd = EndRace});

}  // namespace
}  // namespace server
