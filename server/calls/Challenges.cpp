#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/Text.h"
#include "server/Transaction.h"
#include "server/calls/ChallengeOffers.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/Leaderboard.h"
#include "server/calls/RaceDuration.h"
#include "server/calls/Recordings.h"
#include "server/calls/Wallet.h"

// Daily challenges: a leaderboard from midnight to midnight (UTC), and a case for the best players of the previous day.
namespace server {
namespace {

constexpr int64_t gracePeriod = 600;  // time in s from the end of a round until the game ends races that are still running
constexpr int64_t lateStart = 300;    // time in s after the end of a round in which its races may still start
constexpr int64_t uploadTime = 60;    // time in s that the results of these races may take to arrive
// beginning of 2026, in days since 1970; the round numbers that players see are counted from this day
constexpr int64_t firstDay = 20453;
constexpr int64_t sponsorDays = 7;       // days that each sponsor's challenge runs
constexpr int challengePrizeSource = 2;  // tells the game that a prize is from a challenge
constexpr int64_t leaderCount = 4;       // best players, whose recordings drive along

// Results of the game's own drivers, in metres or points.
struct Scores {
  int64_t best;     // result of the best driver
  int64_t perItem;  // metres between checkpoints, or points for a takedown
};
// A good player usually drives 13,000 m, and 19,000 m in the best runs.
constexpr Scores distances{.best = 20'000, .perItem = 2000};
// In Siberia, a good player usually drives 11,000 m, and 16,000 m in the best runs.
constexpr Scores distancesInSiberia{.best = 17'000, .perItem = 2000};
// In a strong car, a good player scores 7,500 points with 16 takedowns, and 14,000 in the best runs. In the first car, the same
// player scores 3,300 points with 9 takedowns.
constexpr Scores takedowns{.best = 14'000, .perItem = 500};
constexpr std::string_view inSiberia[] = {"Daily_Distance_Siberia", "Daily_Distance_morvenaRidgeRunner"};
constexpr int64_t maxPointsPerSecond = 500;  // the best players reach 125

// ---- challenges and their rounds; a round is a day, counted since 1970

const Table& ChallengeSheet() { return Table::Of("gameplay/Challenges"); }
int64_t RoundAt(int64_t time) { return time / day; }
bool IsClosed(int64_t round, int64_t now) { return now >= ChallengeRoundEnd(round) + gracePeriod + uploadTime; }

std::string TierOf(const Table::Row& challenge) { return challenge.List("tiers").at(0); }

// Returns the challenges of a day: the game's own ones run every day, those of sponsors for a week each.
std::vector<Table::Row> ChallengesOf(int64_t round) {
  std::vector<Table::Row> challenges, sponsored;
  for (auto row : ChallengeSheet().Rows()) {
    auto& list = row["hasSponsor"] == "true" ? sponsored : challenges;
    list.push_back(row);
  }
  if (!sponsored.empty()) challenges.push_back(sponsored[size_t(round / sponsorDays) % sponsored.size()]);
  return challenges;
}

int32_t SeedOf(const Table::Row& challenge, int64_t round) {
  return int32_t(HashOf(challenge["id"], /*seed=*/uint32_t(round)) % 1'000'000'000);
}

// Returns the name of a round's leaderboard and of its recorded runs.
std::string RoundName(const std::string& challenge, int64_t round) { return challenge + " " + std::to_string(round); }

const Value& ResultOf(const Value& account, const std::string& challenge, int64_t round) {
  return account["challenges"][challenge][std::to_string(round)];
}

Scores ScoresOf(const Table::Row& challenge) {
  if (std::ranges::count(inSiberia, challenge["id"])) return distancesInSiberia;
  return challenge["challengeType"] == "Distance" ? distances : takedowns;
}

Leaderboard Ranking(const Call& call, const Table::Row& challenge, int64_t round) {
  const Scores scores = ScoresOf(challenge);
  // The PI of the drivers' cars rises with the score, from 540 to 1,140.
  const auto performanceIndex = [scores](int64_t score) { return 540 + 600 * score / scores.best; };
  return {call, RoundName(challenge["id"], round), {.seed = SeedOf(challenge, round), .lowest = 50, .highest = scores.best},
      {performanceIndex, challenge["metaDataKey"], scores.perItem}};
}

// ---- descriptions for the game

Value CashCap(const Call& call, const Table::Row& challenge, int64_t round) {
  return Value::Map{
      {"max", int64_t(challenge.Number("cashCap"))}, {"earned", ResultOf(call.account, challenge["id"], round)["earned"].AsLong()}};
}

// Returns true if the player's garage level allows cars of this type.
bool CanOwnCarType(const Call& call, const std::string& carType) {
  return std::ranges::any_of(Table::Of("cars/car").Rows(),
      [&](auto car) { return car["carType"] == carType && int64_t(car.Number("userUnlockLevel")) <= ItemCount(call, "c_Level"); });
}

// Returns which type of car a sponsor's challenge requires on each of its remaining days: another type each day, on some days none.
// The game's own challenges are open to all cars.
Value Restrictions(const Call& call, const Table::Row& challenge, int64_t round) {
  constexpr const char* carTypes[] = {"", "Muscle", "Street", "Sport", "", "Classic", "Super"};
  Value::List restrictions;  // one entry for this round, and one for each of the sponsor's remaining rounds
  if (challenge["hasSponsor"] != "true") return restrictions;
  const int64_t nextSponsorsRound = (round / sponsorDays + 1) * sponsorDays;
  for (int64_t restrictedRound = round; restrictedRound < nextSponsorsRound; ++restrictedRound) {
    const std::string carType = carTypes[size_t(restrictedRound) % std::size(carTypes)];
    Value::Map restriction;
    if (!carType.empty() && CanOwnCarType(call, carType)) restriction["carTypes"] = Value::List{carType};
    restrictions.push_back(std::move(restriction));
  }
  return restrictions;
}

Value DescribeRound(const Call& call, const Table::Row& challenge, int64_t round) {
  const Leaderboard ranking = Ranking(call, challenge, round);
  Value description = Value::Map{{"eventRoundID", round - firstDay}, {"eventStart", round * day},
      {"eventEnd", ChallengeRoundEnd(round)}, {"nextRound", ChallengeRoundEnd(round)}, {"seed", SeedOf(challenge, round)},
      {"tierID", TierOf(challenge)}, {"cashCap", CashCap(call, challenge, round)}, {"leaders", ranking.Top(leaderCount)},
      {"restrictions", Restrictions(call, challenge, round)}};
  call.AddPicture(description, challenge["id"]);
  if (!ranking.OwnRow().IsNone()) description.Set("myBest", ranking.OwnRow());
  const Value& offer = ResultOf(call.account, challenge["id"], round)["offer"];
  if (IsChallengeOfferAvailable(offer, round, call.now)) description.Set("offer", DescribeChallengeOffer(challenge, round, offer));
  return description;
}

// Returns the player's row on a closed leaderboard, with the position that won the prize. The prize is kept longer than the result:
// ownRow is none after a week, and the row is then made from the prize.
Value RowWithPosition(const Call& call, const Value& ownRow, const Value& prize) {
  Value row = ownRow;
  if (row.IsNone())
    row = Leaderboard::RowOf(call.account, prize["points"].AsLong(), Value::Map{{"display", ""}, {"pi", prize["pi"]}});
  row.Set("position", prize["position"]);
  return row;
}

void RespondWithChallenges(Call& call) {
  Value::Map challenges;
  const int64_t round = RoundAt(call.now);
  for (auto challenge : ChallengesOf(round))
    challenges[challenge["id"]] = Value::Map{{"currentRound", DescribeRound(call, challenge, round)}};
  // Adds past rounds whose prize hasn't been claimed, which the game shows before today's round.
  for (auto& prize : call.account["prizes"].AsList()) {
    const auto challenge = ChallengeSheet().Find(prize["details"]["type"].AsText());
    if (!challenge) continue;
    Value pastRound = DescribeRound(call, challenge, prize["details"]["day"].AsLong());
    pastRound.Set("prizeID", prize["id"]);
    pastRound.Set("myBest", RowWithPosition(call, pastRound["myBest"], prize["details"]));
    challenges[challenge["id"]].Set("pastRoundWithPrize", std::move(pastRound));  // even if its sponsor's week is over
  }
  call.response.Set("challenges", std::move(challenges));
}

// ---- prizes

// Returns the id of the case that a player with this rank wins; "" if there is none.
std::string PrizeCase(const Table::Row& challenge, int64_t rank) {
  const auto tier = Table::Of("gameplay/ChallengeTiers").Find(TierOf(challenge));
  for (auto& id : tier.List("rewardLevels")) {
    const auto reward = Table::Of("gameplay/ChallengeRewards").Find(id);
    if (rank >= int64_t(reward.Number("firstRank")) && rank <= int64_t(reward.Number("lastRank"))) return reward["caseID"];
  }
  return "";
}

void GivePrize(Call& call, const Table::Row& challenge, int64_t round) {
  const Value ownRow = Ranking(call, challenge, round).OwnRow();
  const std::string prizeCase = ownRow.IsNone() ? "" : PrizeCase(challenge, ownRow["position"].AsLong());
  if (prizeCase.empty()) return;
  const int64_t id = call.Section("lastPrize").AsLong() + 1;
  call.Section("lastPrize") = id;
  call.Section("prizes").Add(Value::Map{{"id", id}, {"source", challengePrizeSource}, {"caseID", prizeCase},
      {"details",
          Value::Map{{"tierName", TierOf(challenge)}, {"endTime", ChallengeRoundEnd(round)}, {"position", ownRow["position"]},
              {"points", ownRow["scoreDetails"]["score"]}, {"pi", ownRow["carDetails"]["pi"].AsLong()}, {"type", challenge["id"]},
              {"day", round}}}});
  // The game fetches prizes if both times have changed.
  for (auto key : {"notifications", "prizes"}) call.Section("changed").Set(key, call.now);
}

// Gives the prizes of rounds that have ended. Results are kept for a week.
void CloseRounds(Call& call) {
  for (auto& [id, rounds] : call.Section("challenges").EditMap()) {
    for (auto result = rounds.EditMap().begin(); result != rounds.EditMap().end();) {
      const int64_t round = std::stoll(result->first);
      if (IsClosed(round, call.now) && !result->second["closed"].AsBool()) {
        result->second.Set("closed", true);
        GivePrize(call, ChallengeSheet().Find(id), round);
        DeleteRecordings(call, RoundName(id, round));  // they would take space from other races' recordings
      }
      if (call.now >= ChallengeRoundEnd(round) + 7 * day) result = rounds.EditMap().erase(result);
      else ++result;
    }
  }
}

// ---- races

// A sponsor's last day may end while the player chooses a car: a race that starts a little late still counts for that day. So this
// looks for the race among today's challenges first, then among those of a few minutes ago.
void StartRace(Call& call) {
  Value& race = call.Section("race");
  const auto hasRace = [&](const Table::Row& challenge) {
    return std::ranges::count(challenge.List("races"), race["type"].AsText()) > 0;
  };
  for (const int64_t round : {RoundAt(call.now), RoundAt(call.now - lateStart)}) {
    for (auto challenge : ChallengesOf(round)) {
      if (!hasRace(challenge)) continue;
      race.Set("challenge", challenge["id"]);
      race.Set("round", round);
      race.Set("seed", SeedOf(challenge, round));  // the same road for all players
      call.response.Set("raceEnds", ChallengeRoundEnd(round) + gracePeriod);
      return;
    }
  }
  if (std::ranges::any_of(ChallengeSheet().Rows(), hasRace))
    throw Refusal(ErrorCode::DAILY_NO_DAILY_CHALLENGE, "the challenge is over");
}

// Pays the cash of a run. The daily cap only applies from the next run on: the run that exceeds it is paid in full.
void PayCash(Call& call, const Table::Row& challenge, Value& result) {
  const int64_t cashCap = int64_t(challenge.Number("cashCap")), earned = result["earned"].AsLong();
  const int64_t cash = EndlessRaceCash(call);
  if (earned < cashCap) ChangeItem(call, "c_Cash", cash);
  result.Set("earned", std::min(cashCap, earned + cash));
}

void StoreBest(const Call& call, const Table::Row& challenge, int64_t score, Value& result) {
  const std::string& metaDataKey = challenge["metaDataKey"];  // "checkpointCount", for instance
  result.Set("score", score);
  result.Set("meta", Value::Map{{metaDataKey, std::max<int64_t>(0, call.parameters["raceMeta"][metaDataKey].AsLong())}});
  result.Set("car", PublicCarData(call, call.account["race"]["car"].AsText()));
}

// Returns true if the server doesn't ask for the recording of this run. If the run is the player's best, its recording stays on the
// device, as the player's own ghost. The first run is always requested, for the leaders' ghosts, since the road would be empty
// without it.
bool StaysOnDevice(const Call& call, const std::string& roundName, int64_t position) {
  return position > leaderCount && !RecordingsOf(call, call.PlayerId(), roundName).empty();
}

void StoreResult(Call& call, const Table::Row& challenge, int64_t score, Value& result) {
  PayCash(call, challenge, result);
  if (score > result["score"].AsLong()) StoreBest(call, challenge, score, result);
}

void OfferCards(const Call& call, const Table::Row& challenge, int64_t round, int64_t rank, Value& result) {
  const Value& car = call.account["cars"][call.account["race"]["car"].AsText()];
  const bool needsCards = UpgradeLevelOf(car) < HighestUpgradeLevel();
  if (needsCards) StartChallengeOffer(challenge, round, rank, car["name"].AsText(), call.now, result);
}

void EndRace(Call& call) {
  const Value race = call.account["race"];
  const auto challenge = ChallengeSheet().Find(race["challenge"].AsText());
  if (!challenge) return;
  const int64_t round = race["round"].AsLong(), score = call.Amount("score");
  const bool isDistance = challenge["challengeType"] == "Distance";
  if (IsClosed(round, call.now)) throw Refusal(ErrorCode::RACE_PAST_GRACE_PERIOD, "the round is over");
  CheckDuration(call, score / (isDistance ? maxMetresPerSecond : maxPointsPerSecond));

  Value& result = call.Section("challenges").EditMap()[challenge["id"]].EditMap()[std::to_string(round)];
  const bool isBest = score > result["score"].AsLong();
  StoreResult(call, challenge, score, result);

  const Leaderboard ranking = Ranking(call, challenge, round);
  const int64_t position = ranking.OwnRow()["position"].AsLong();
  OfferCards(call, challenge, round, position, result);

  const std::string roundName = RoundName(challenge["id"], round);
  const bool isKeptByGame = isDistance && isBest && StaysOnDevice(call, roundName, position);
  if (score > 0 && !isKeptByGame) RequestRecording(call, {roundName, score, isDistance ? score : call.Amount("distance")});

  call.response.Set("gracePeriodSubmission", RoundAt(call.now) == round ? 0 : 1);
  call.response.Set("challenge", Value::Map{{"myBest", ranking.OwnRow()}, {"cashCap", CashCap(call, challenge, round)}});
  call.response.Set("leaderboard", ranking.Top(leaderCount));
}

// ---- calls

void ShowLeaderboard(Call& call) {
  const auto challenge = ChallengeSheet().Find(call.Text("challengeID"));
  if (!challenge) throw Refusal(ErrorCode::DAILY_NO_DAILY_CHALLENGE, "unknown challenge: " + call.Text("challengeID"));
  Ranking(call, challenge, call.Number("challengeRoundID") + firstDay).Respond(call);
}

void GetPrizes(Call& call) { call.response.Set("prizes", call.account["prizes"]); }

// Returns the recordings of the day's best players, which drive along. The game's own drivers have none, so they use the player's.
Value::List LeaderGhosts(const Call& call, const Table::Row& challenge) {
  const int64_t round = RoundAt(call.now);
  const auto recordingsOf = [&](const Value& player) {
    return RecordingsOf(call, player.AsLong(), RoundName(challenge["id"], round));
  };
  const std::vector<Recording> substitutes = recordingsOf(call.account["userID"]);
  size_t usedSubstitutes = 0;
  Value::List ghosts;
  for (const Value& driver : Ranking(call, challenge, round).Top(leaderCount)) {
    if (driver["userID"] == call.account["userID"]) continue;
    std::vector<Recording> runs = recordingsOf(driver["userID"]);
    if (runs.empty() && usedSubstitutes < substitutes.size()) runs.push_back(substitutes[usedSubstitutes++]);
    if (runs.empty()) continue;
    const Recording& run = runs.front();
    ghosts.push_back(Value::Map{{"userID", driver["userID"]}, {"ghostID", run.id}, {"ghostURL", run.address},
        {"levelID", run.level}, {"distance", run.score}, {"carDetails", run.look}, {"userDisplayName", driver["name"]},
        {"avatar", driver["avatarID"]}, {"avatarUrl", ""}});
  }
  return ghosts;
}

void GetGhosts(Call& call) {
  const auto challenge = ChallengeSheet().Find(call.Text("challengeID"));
  call.response.Set("ghostData", challenge ? LeaderGhosts(call, challenge) : Value::List());
}

void InitAccount(Call& call) {
  call.Section("challenges") = Value::Map{};
  call.Section("prizes") = Value::List{};
  call.Section("lastPrize") = 0;
}

void AddToProfile(Call& call) {
  RespondWithChallenges(call);
  GetPrizes(call);
}

void AddToListing(const Value& account, Listing& listing) {
  for (auto& [id, rounds] : account["challenges"].AsMap())
    for (auto& [round, result] : rounds.AsMap())
      if (const int64_t score = result["score"].AsLong())
        listing.standings[RoundName(id, std::stoll(round))] =
            Leaderboard::StandingWith(account, score, result["car"], result["meta"]);
}

const CallGroup challenges(
    {.calls = {{"challengeGetAllData", RespondWithChallenges}, {"statsChallengeLeaderboard", ShowLeaderboard},
         {"profileGetPrizes", GetPrizes}, {"raceGetChallengeGhosts", GetGhosts}},
        .initAccount = InitAccount,
        .addToProfile = AddToProfile,
        .addToEvents = RespondWithChallenges,
        .beforeCall = CloseRounds,
        .onRaceStart = StartRace,
        .onRaceEnd = EndRace,
        .addToListing = AddToListing});

}  // namespace
}  // namespace server
