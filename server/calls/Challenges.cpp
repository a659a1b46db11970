#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/Cases.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/Leaderboard.h"
#include "server/calls/Recordings.h"
#include "server/calls/Wallet.h"

// Daily challenges: a leaderboard from midnight to midnight (UTC), and a case for the best players of the previous day.
namespace server {
namespace {

constexpr int64_t gracePeriod = 600;     // s after the end of a round at which the game ends races that are still running
constexpr int64_t uploadTime = 60;       // s that their results may take to arrive
constexpr int64_t firstDay = 20453;      // in days since 1970; players see rounds counted from there, the beginning of 2026
constexpr int64_t sponsorDays = 7;       // days that each sponsor's challenge runs
constexpr int challengePrizeSource = 2;  // source of a prize, for the game
constexpr int64_t leaderCount = 4;       // best players, whose recordings drive along
// The result of the best of the game's own drivers, in metres or points, and how much of it belongs to each checkpoint or takedown.
// A good player reaches 13,000 m, and 19,000 m in a good run; in Siberia, 11,000 m and 16,000 m. In a strong car, the same player
// scores 7,500 points with 16 takedowns, and 14,000 in a good run; in the first car, 3,300 points with 9.
struct Scores {
  int64_t best;
  int64_t perItem;
};
constexpr Scores distances{20'000, 2000}, distancesInSiberia{17'000, 2000}, takedowns{14'000, 500};
constexpr std::string_view inSiberia[] = {"Daily_Distance_Siberia", "Daily_Distance_morvenaRidgeRunner"};
constexpr int64_t maxPointsPerSecond = 500;  // the best players reach 125

const Table& ChallengeSheet() { return Table::Of("gameplay/Challenges"); }
int64_t RoundAt(int64_t time) { return time / day; }
int64_t RoundEnd(int64_t round) { return (round + 1) * day; }
bool IsClosed(int64_t round, int64_t now) { return now >= RoundEnd(round) + gracePeriod + uploadTime; }

// The game's own challenges run every day, those of sponsors for a week each.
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
  uint32_t seed = uint32_t(round);
  for (char c : challenge["id"]) seed = seed * 31 + uint8_t(c);
  return int32_t(seed % 1'000'000'000);
}

// Name of a round's leaderboard and of its recorded runs.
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
  // The PI rises with the score, from 540 to 1,140.
  const auto performanceIndex = [scores](int64_t score) { return 540 + 600 * score / scores.best; };
  return {call, RoundName(challenge["id"], round), SeedOf(challenge, round), /*lowest=*/50, scores.best,
      {performanceIndex, challenge["metaDataKey"], scores.perItem}};
}

Value CashCap(const Call& call, const Table::Row& challenge, int64_t round) {
  return Value::Map{
      {"max", int64_t(challenge.Number("cashCap"))}, {"earned", ResultOf(call.account, challenge["id"], round)["earned"].AsLong()}};
}

// A player with a good rank may buy cards for the car that achieved it, unless it has all upgrades.
struct OfferStep {
  int64_t position;
  int64_t cards;
  int64_t gold;
};
// The game has texts for the offers of these challenges.
constexpr std::string_view challengesWithOffers[] = {
    "Daily_Distance", "Daily_Takedown", "Daily_Distance_Siberia", "Daily_Takedown_Siberia"};
constexpr OfferStep offerSteps[] = {{10, 40, 100}, {25, 30, 80}, {50, 20, 60}, {100, 10, 35}};

void StartOffer(const Table::Row& challenge, int64_t round, int64_t rank, const std::string& car, int64_t now, Value& result) {
  if (rank < 1 || !std::ranges::count(challengesWithOffers, challenge["id"]) || car.empty()) return;
  for (const OfferStep& step : offerSteps) {
    if (rank > step.position) continue;
    const std::string name = challenge["id"] + "_" + std::to_string(round) + "_" + std::to_string(step.position);
    if (result["offer"]["name"].AsText() != name)
      result.Set("offer",
          Value::Map{{"name", name}, {"position", step.position}, {"cards", step.cards}, {"gold", step.gold}, {"car", car},
              {"start", now}, {"bought", 0}});
    return;
  }
}

Value DescribeOffer(const Table::Row& challenge, int64_t round, const Value& offer) {
  return Value::Map{{"offerName", offer["name"]}, {"gold", offer["gold"]}, {"offerStart", offer["start"]},
      {"offerEnd", RoundEnd(round)},
      {"offerCharacter", challenge["characterId"].empty() ? "Char_Wrenna" : challenge["characterId"]},
      {"carDetails", Value::Map{{"carType", offer["car"]}}},
      {"details",
          Value::Map{{"positionRequired", offer["position"]}, {"copy", "LeaderboardOffer_" + challenge["id"]},
              {"description", "LeaderboardOffer_description"}, {"additional", "LeaderboardOffer_cards"}}},
      {"rewards", Value::Map{{"items", Value::Map{{"u_" + offer["car"].AsText(), offer["cards"]}}}}}};
}

// True if the player's garage level allows cars of this type.
bool CanOwnCarType(const Call& call, const std::string& carType) {
  return std::ranges::any_of(Table::Of("cars/car").Rows(),
      [&](auto car) { return car["carType"] == carType && int64_t(car.Number("userUnlockLevel")) <= ItemCount(call, "c_Level"); });
}

// On most days, sponsors' challenges require a type of car, another one each day; the game's own are open to all cars.
Value Restrictions(const Call& call, const Table::Row& challenge, int64_t round) {
  constexpr const char* carTypes[] = {"", "Muscle", "Street", "Sport", "", "Classic", "Super"};
  Value::List days;
  if (challenge["hasSponsor"] != "true") return days;
  for (int64_t day = round; day < (round / sponsorDays + 1) * sponsorDays; ++day) {
    const std::string carType = carTypes[size_t(day) % std::size(carTypes)];
    Value::Map restriction;
    if (!carType.empty() && CanOwnCarType(call, carType)) restriction["carTypes"] = Value::List{carType};
    days.push_back(std::move(restriction));
  }
  return days;
}

Value DescribeRound(const Call& call, const Table::Row& challenge, int64_t round) {
  const Leaderboard ranking = Ranking(call, challenge, round);
  Value description = Value::Map{{"eventRoundID", round - firstDay}, {"eventStart", round * day}, {"eventEnd", RoundEnd(round)},
      {"nextRound", RoundEnd(round)}, {"seed", SeedOf(challenge, round)}, {"tierID", challenge.List("tiers").at(0)},
      {"cashCap", CashCap(call, challenge, round)}, {"leaders", ranking.Top(leaderCount)}};
  description.Set("restrictions", Restrictions(call, challenge, round));
  call.AddPicture(description, challenge["id"]);
  if (!ranking.OwnRow().IsNone()) description.Set("myBest", ranking.OwnRow());
  const Value& offer = ResultOf(call.account, challenge["id"], round)["offer"];
  if (offer.IsMap() && !offer["bought"].AsLong() && call.now < RoundEnd(round))
    description.Set("offer", DescribeOffer(challenge, round, offer));
  return description;
}

// The player's row on a closed leaderboard. The prize is kept longer than the result, and holds the position that won it.
Value RowWithPosition(const Call& call, const Value& result, const Value& prize) {
  Value row = result.IsMap()
      ? result
      : Leaderboard::RowOf(call.account, prize["points"].AsLong(), Value::Map{{"display", ""}, {"pi", prize["pi"]}});
  row.Set("position", prize["position"]);
  return row;
}

void RespondWithChallenges(Call& call) {
  Value::Map challenges;
  const int64_t round = RoundAt(call.now);
  for (auto challenge : ChallengesOf(round))
    challenges[challenge["id"]] = Value::Map{{"currentRound", DescribeRound(call, challenge, round)}};
  for (auto& prize : call.account["prizes"].AsList()) {  // a round whose prize hasn't been claimed is shown before today's
    const auto challenge = ChallengeSheet().Find(prize["details"]["type"].AsText());
    if (!challenge) continue;
    Value pastRound = DescribeRound(call, challenge, prize["details"]["day"].AsLong());
    pastRound.Set("prizeID", prize["id"]);
    pastRound.Set("myBest", RowWithPosition(call, pastRound["myBest"], prize["details"]));
    challenges[challenge["id"]].Set("pastRoundWithPrize", std::move(pastRound));  // even if its sponsor's week is over
  }
  call.response.Set("challenges", std::move(challenges));
}

std::string PrizeCase(const Table::Row& challenge, int64_t rank) {  // returns the id of a case; "" if there is none
  const auto tier = Table::Of("gameplay/ChallengeTiers").Find(challenge.List("tiers").at(0));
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
          Value::Map{{"tierName", challenge.List("tiers").at(0)}, {"endTime", RoundEnd(round)}, {"position", ownRow["position"]},
              {"points", ownRow["scoreDetails"]["score"]}, {"pi", ownRow["carDetails"]["pi"].AsLong()}, {"type", challenge["id"]},
              {"day", round}}}});
  // The game fetches prizes if both times have changed.
  for (auto key : {"notifications", "prizes"}) call.Section("changed").Set(key, call.now);
}

// Gives the prizes of rounds that have ended, and deletes results after a week.
void CloseRounds(Call& call) {
  for (auto& [id, rounds] : call.Section("challenges").EditMap()) {
    for (auto result = rounds.EditMap().begin(); result != rounds.EditMap().end();) {
      const int64_t round = std::stoll(result->first);
      if (IsClosed(round, call.now) && !result->second["closed"].AsBool()) {
        result->second.Set("closed", true);
        GivePrize(call, ChallengeSheet().Find(id), round);
        DeleteRecordings(call, RoundName(id, round));  // they would take space from other races' recordings
      }
      if (call.now >= RoundEnd(round) + 7 * day) result = rounds.EditMap().erase(result);  // results are kept for a week
      else ++result;
    }
  }
}

// A sponsor's last day may end while the player chooses a car: a race that starts a little late still counts for that day.
void StartRace(Call& call) {
  Value& race = call.Section("race");
  const auto hasRace = [&](const Table::Row& challenge) {
    return std::ranges::count(challenge.List("races"), race["type"].AsText()) > 0;
  };
  for (const int64_t round : {RoundAt(call.now), RoundAt(call.now - gracePeriod / 2)}) {
    for (auto challenge : ChallengesOf(round)) {
      if (!hasRace(challenge)) continue;
      race.Set("challenge", challenge["id"]);
      race.Set("round", round);
      race.Set("seed", SeedOf(challenge, round));  // the same road for all players
      call.response.Set("raceEnds", RoundEnd(round) + gracePeriod);
      return;
    }
  }
  if (std::ranges::any_of(ChallengeSheet().Rows(), hasRace))
    throw Refusal(ErrorCode::DAILY_NO_DAILY_CHALLENGE, "the challenge is over");
}

void EndRace(Call& call) {
  const Value race = call.account["race"];
  const auto challenge = ChallengeSheet().Find(race["challenge"].AsText());
  if (!challenge) return;
  const int64_t round = race["round"].AsLong(), score = call.Amount("score");
  if (IsClosed(round, call.now)) throw Refusal(ErrorCode::RACE_PAST_GRACE_PERIOD, "the round is over");
  CheckDuration(call, score / (challenge["challengeType"] == "Distance" ? maxMetresPerSecond : maxPointsPerSecond));
  Value& result = call.Section("challenges").EditMap()[challenge["id"]].EditMap()[std::to_string(round)];
  const int64_t cashCap = int64_t(challenge.Number("cashCap")), earned = result["earned"].AsLong(), cash = EndlessRaceCash(call);
  if (earned < cashCap) ChangeItem(call, "c_Cash", cash);  // the whole amount: the cap only applies to the next race
  result.Set("earned", std::min(cashCap, earned + cash));
  const bool isBest = score > result["score"].AsLong();
  if (isBest) {
    result.Set("score", score);
    const std::string& metaDataKey = challenge["metaDataKey"];
    result.Set("meta", Value::Map{{metaDataKey, std::max<int64_t>(0, call.parameters["raceMeta"][metaDataKey].AsLong())}});
    result.Set("car", PublicCarData(call, race["car"].AsText()));
  }
  const Leaderboard ranking = Ranking(call, challenge, round);
  const Value& car = call.account["cars"][race["car"].AsText()];
  if (UpgradeLevelOf(car) < HighestUpgradeLevel())
    StartOffer(challenge, round, ranking.OwnRow()["position"].AsLong(), car["name"].AsText(), call.now, result);
  const bool isDistance = challenge["challengeType"] == "Distance";
  if (isDistance) call.parameters.Set("distance", score);  // for the recording's header
  // A recording that the server doesn't ask for stays on the player's device if it is the best, where it drives along as the
  // player's own ghost. The first run is still requested, for the leaders' ghosts, since the road would be empty without it.
  const std::string roundName = RoundName(challenge["id"], round);
  const bool staysOnDevice = isDistance && isBest && ranking.OwnRow()["position"].AsLong() > leaderCount &&
      !RecordingsOf(call, call.account["userID"].AsLong(), roundName).empty();
  if (score > 0 && !staysOnDevice) RequestRecording(call, roundName, score);
  call.response.Set("gracePeriodSubmission", RoundAt(call.now) == round ? 0 : 1);
  call.response.Set("challenge", Value::Map{{"myBest", ranking.OwnRow()}, {"cashCap", CashCap(call, challenge, round)}});
  call.response.Set("leaderboard", ranking.Top(leaderCount));
}

void ShowLeaderboard(Call& call) {
  const auto challenge = ChallengeSheet().Find(call.Text("challengeID"));
  if (!challenge) throw Refusal(ErrorCode::DAILY_NO_DAILY_CHALLENGE, "unknown challenge: " + call.Text("challengeID"));
  Ranking(call, challenge, call.Number("challengeRoundID") + firstDay).Respond(call);
}

void ClaimOffer(Call& call) {
  const std::string& name = call.Text("offerName");
  for (auto& [id, rounds] : call.Section("challenges").EditMap()) {
    for (auto& [round, result] : rounds.EditMap()) {
      if (result["offer"]["name"].AsText() != name || result["offer"]["bought"].AsLong() || call.now >= RoundEnd(std::stoll(round)))
        continue;
      Value& offer = result.EditMap()["offer"];
      ChangeItem(call, "c_Gold", -offer["gold"].AsLong());
      const std::string pending = AddPendingCase(call, "SpecialOffer_0001", "SpecialOffer", "instant");
      call.Section("cases").EditMap()["pending"].EditMap()[pending].Set(
          "contents", Value::Map{{"items", Value::Map{{"u_" + offer["car"].AsText(), offer["cards"]}}}});
      offer.Set("bought", call.now);
      call.response.Set("newCase", pending);
      return RespondWithCases(call);
    }
  }
  throw Refusal(ErrorCode::UNKNOWN_ERROR, "unavailable offer: " + name);
}

void GetPrizes(Call& call) { call.response.Set("prizes", call.account["prizes"]); }

// The best four drive along. The game's own drivers have no recordings, so they use the player's.
void GetGhosts(Call& call) {
  const auto challenge = ChallengeSheet().Find(call.Text("challengeID"));
  Value::List ghosts;
  if (challenge) {
    const int64_t round = RoundAt(call.now);
    const auto recordingsOf = [&](const Value& player) {
      return RecordingsOf(call, player.AsLong(), RoundName(challenge["id"], round));
    };
    std::vector<Recording> substitutes = recordingsOf(call.account["userID"]);
    std::ranges::reverse(substitutes);
    for (const Value& driver : Ranking(call, challenge, round).Top(leaderCount)) {
      if (driver["userID"] == call.account["userID"]) continue;
      std::vector<Recording> runs = recordingsOf(driver["userID"]);
      if (runs.empty() && !substitutes.empty()) {
        runs.push_back(substitutes.back());
        substitutes.pop_back();
      }
      if (runs.empty()) continue;
      const Recording& run = runs.front();
      ghosts.push_back(Value::Map{{"userID", driver["userID"]}, {"ghostID", run.id}, {"ghostURL", run.address},
          {"levelID", run.level}, {"distance", run.score}, {"carDetails", run.look}, {"userDisplayName", driver["name"]},
          {"avatar", driver["avatarID"]}, {"avatarUrl", ""}});
    }
  }
  call.response.Set("ghostData", std::move(ghosts));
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
        listing.standings[id + " " + round] = Leaderboard::StandingWith(account, score, result["car"], result["meta"]);
}

const CallGroup challenges(
    {.calls = {{"challengeGetAllData", RespondWithChallenges}, {"statsChallengeLeaderboard", ShowLeaderboard},
         {"profileGetPrizes", GetPrizes}, {"raceGetChallengeGhosts", GetGhosts}, {"profileClaimSpecialOffer", ClaimOffer}},
        .initAccount = InitAccount,
        .addToProfile = AddToProfile,
        .addToEvents = RespondWithChallenges,
        .beforeCall = CloseRounds,
        .onRaceStart = StartRace,
        .onRaceEnd = EndRace,
        .addToListing = AddToListing});

}  // namespace
}  // namespace server
