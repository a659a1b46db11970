#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/ChallengeOffers.h"
#include "server/calls/ChallengeRounds.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/RaceDuration.h"
#include "server/calls/Recordings.h"
#include "server/calls/Wallet.h"

// Daily challenges: describes them to the game, and ranks the results of their races.
namespace server {
namespace {

constexpr int64_t lateStart = 300;           // time in s after the end of a round in which its races may still start
constexpr int64_t maxPointsPerSecond = 500;  // far more than any player reaches
constexpr int64_t sponsorDays = 7;           // days that each sponsor's challenge runs
// Players see numbered rounds, of which the first is on 1 January 2026. dayZero is the day before.
constexpr int64_t dayZero = 20453;  // in days since 1970

bool HasSponsor(const Table::Row& challenge) { return challenge["hasSponsor"] == "true"; }

// Returns the challenges of a day: the game's own ones run every day, those of sponsors for a week each.
std::vector<Table::Row> ChallengesOf(int64_t round) {
  std::vector<Table::Row> challenges, sponsored;
  for (auto row : ChallengeSheet().Rows()) {
    auto& list = HasSponsor(row) ? sponsored : challenges;
    list.push_back(row);
  }
  if (!sponsored.empty()) challenges.push_back(sponsored[size_t(round / sponsorDays) % sponsored.size()]);
  return challenges;
}

const Value& ResultOf(const Value& account, const std::string& challenge, int64_t round) {
  return account["challenges"][challenge][std::to_string(round)];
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

// Returns which type of car a sponsor's challenge requires on this day and on each of the sponsor's remaining days. The game's own
// challenges are open to all cars.
Value Restrictions(const Call& call, const Table::Row& challenge, int64_t round) {
  // one entry for each day of a sponsor's week; "": all cars
  constexpr const char* carTypes[sponsorDays] = {"", "Muscle", "Street", "Sport", "", "Classic", "Super"};
  Value::List restrictions;
  if (!HasSponsor(challenge)) return restrictions;
  const int64_t nextSponsorsRound = (round / sponsorDays + 1) * sponsorDays;
  for (int64_t restrictedRound = round; restrictedRound < nextSponsorsRound; ++restrictedRound) {
    const std::string carType = carTypes[restrictedRound % sponsorDays];
    Value::Map restriction;
    if (!carType.empty() && CanOwnCarType(call, carType)) restriction["carTypes"] = Value::List{carType};
    restrictions.push_back(std::move(restriction));
  }
  return restrictions;
}

Value DescribeRound(const Call& call, const Table::Row& challenge, int64_t round) {
  const Leaderboard ranking = ChallengeRanking(call, challenge, round);
  Value description =
      Value::Map{{"eventRoundID", round - dayZero}, {"eventStart", round * day}, {"eventEnd", ChallengeRoundEnd(round)},
          {"nextRound", ChallengeRoundEnd(round)}, {"seed", ChallengeRoundSeed(challenge, round)},
          {"tierID", ChallengeTierOf(challenge)}, {"cashCap", CashCap(call, challenge, round)},
          {"leaders", ranking.Top(challengeLeaders)}, {"restrictions", Restrictions(call, challenge, round)}};
  call.AddPicture(description, challenge["id"]);
  if (!ranking.OwnRow().IsNone()) description.Set("myBest", ranking.OwnRow());
  const Value& offer = ResultOf(call.account, challenge["id"], round)["offer"];
  if (IsChallengeOfferAvailable(offer, round, call.now)) description.Set("offer", DescribeChallengeOffer(challenge, round, offer));
  return description;
}

// Returns the player's row on the leaderboard of a past round, with the position for which there is a prize. ownRow: the row as it
// is stored; none if the round was deleted, after a week. The row is then made from the prize's data.
Value RowWithPosition(const Call& call, const Value& ownRow, const Value& prize) {
  Value row = ownRow;
  if (row.IsNone())
    row = Leaderboard::RowOf(call.account, prize["points"].AsLong(), Value::Map{{"display", ""}, {"pi", prize["pi"]}});
  row.Set("position", prize["position"]);
  return row;
}

void RespondWithChallenges(Call& call) {
  Value::Map challenges;
  const int64_t round = ChallengeRoundAt(call.now);
  for (auto challenge : ChallengesOf(round))
    challenges[challenge["id"]] = Value::Map{{"currentRound", DescribeRound(call, challenge, round)}};
  // Adds past rounds whose prize hasn't been claimed, which the game shows before today's round.
  for (auto& prize : call.account["prizes"].AsList()) {
    const auto challenge = ChallengeSheet().Find(prize["details"]["type"].AsText());
    if (!challenge) continue;
    Value pastRound = DescribeRound(call, challenge, prize["details"]["day"].AsLong());
    pastRound.Set("prizeID", prize["id"]);
    pastRound.Set("myBest", RowWithPosition(call, pastRound["myBest"], prize["details"]));
    challenges[challenge["id"]].Set("pastRoundWithPrize", std::move(pastRound));  // shown even if the sponsor's week is over
  }
  call.response.Set("challenges", std::move(challenges));
}

// ---- races

// Finds the challenge to which the race belongs, and gives the race that challenge's road. A sponsor's last day may end while the
// player chooses a car: a race that starts a little late still counts for that day. So this looks for the race among today's
// challenges first, then among those of a few minutes ago.
void StartRace(Call& call) {
  Value& race = call.Section("race");
  const auto hasRace = [&](const Table::Row& challenge) {
    return std::ranges::count(challenge.List("races"), race["type"].AsText()) > 0;
  };
  for (const int64_t round : {ChallengeRoundAt(call.now), ChallengeRoundAt(call.now - lateStart)}) {
    for (auto challenge : ChallengesOf(round)) {
      if (!hasRace(challenge)) continue;
      race.Set("challenge", challenge["id"]);
      race.Set("round", round);
      race.Set("seed", ChallengeRoundSeed(challenge, round));  // the same road for all players
      call.response.Set("raceEnds", ChallengeRoundEnd(round) + challengeGracePeriod);
      return;
    }
  }
  if (std::ranges::any_of(ChallengeSheet().Rows(), hasRace))
    throw Refusal(ErrorCode::DAILY_NO_DAILY_CHALLENGE, "the challenge is over");
}

// Pays the cash of a run. The daily cap only applies from the next run on: the run that exceeds it is paid in full.
void PayCash(Call& call, const Table::Row& challenge, Value& result) {
  const int64_t cashCap = int64_t(challenge.Number("cashCap"));
  const int64_t earned = result["earned"].AsLong();  // cash of the day's earlier runs, at most the cap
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

// Returns true if other players need the recording of a player's best run: if the player is among the leaders, whose ghosts drive
// along, or if the server has no recording of this player yet. Otherwise the game keeps it, as the player's own ghost.
bool IsBestRunNeeded(const Call& call, const std::string& roundName, int64_t position) {
  return position <= challengeLeaders || RecordingsOf(call, call.PlayerId(), roundName).empty();
}

void OfferCards(const Call& call, const Table::Row& challenge, int64_t round, int64_t position, Value& result) {
  const Value& car = call.account["cars"][call.account["race"]["car"].AsText()];
  const bool needsCards = UpgradeLevelOf(car) < HighestUpgradeLevel();
  if (needsCards) StartChallengeOffer(challenge, round, position, car["name"].AsText(), call.now, result);
}

void EndRace(Call& call) {
  const Value race = call.account["race"];
  const auto challenge = ChallengeSheet().Find(race["challenge"].AsText());
  if (!challenge) return;
  const int64_t round = race["round"].AsLong(), score = call.Amount("score");
  const bool isDistance = challenge["challengeType"] == "Distance";
  if (IsChallengeRoundClosed(round, call.now)) throw Refusal(ErrorCode::RACE_PAST_GRACE_PERIOD, "the round is over");
  CheckDuration(call, score / (isDistance ? maxMetersPerSecond : maxPointsPerSecond));

  Value& result = call.Section("challenges").EditMap()[challenge["id"]].EditMap()[std::to_string(round)];
  const bool isBest = score > result["score"].AsLong();
  PayCash(call, challenge, result);
  if (isBest) StoreBest(call, challenge, score, result);

  const Leaderboard ranking = ChallengeRanking(call, challenge, round);
  const int64_t position = ranking.OwnRow()["position"].AsLong();
  OfferCards(call, challenge, round, position, result);

  const std::string roundName = ChallengeRoundName(challenge["id"], round);
  const bool isKeptByGame = isDistance && isBest && !IsBestRunNeeded(call, roundName, position);
  const int64_t distance = isDistance ? score : call.Amount("distance");
  // Worse runs are requested, too: the player meets them as ghosts of the game's own drivers, see ChallengeGhosts.cpp.
  if (score > 0 && !isKeptByGame) RequestRecording(call, {roundName, score, distance});

  call.response.Set("gracePeriodSubmission", ChallengeRoundAt(call.now) == round ? 0 : 1);
  call.response.Set("challenge", Value::Map{{"myBest", ranking.OwnRow()}, {"cashCap", CashCap(call, challenge, round)}});
  call.response.Set("leaderboard", ranking.Top(challengeLeaders));
}

// ---- calls

void ShowLeaderboard(Call& call) {
  const auto challenge = ChallengeSheet().Find(call.Text("challengeID"));
  if (!challenge) throw Refusal(ErrorCode::DAILY_NO_DAILY_CHALLENGE, "unknown challenge: " + call.Text("challengeID"));
  ChallengeRanking(call, challenge, call.Number("challengeRoundID") + dayZero).Respond(call);
}

void InitAccount(Call& call) { call.Section("challenges") = Value::Map{}; }

void AddToListing(const Value& account, Listing& listing) {
  for (auto& [id, rounds] : account["challenges"].AsMap())
    for (auto& [round, result] : rounds.AsMap())
      if (const int64_t score = result["score"].AsLong())
        listing.standings[ChallengeRoundName(id, std::stoll(round))] =
            Leaderboard::StandingWith(account, score, result["car"], result["meta"]);
}

const CallGroup challenges(
    {.calls = {{"challengeGetAllData", RespondWithChallenges}, {"statsChallengeLeaderboard", ShowLeaderboard}},
        .initAccount = InitAccount,
        .addToProfile = RespondWithChallenges,
        .addToEvents = RespondWithChallenges,
        .onRaceStart = StartRace,
        .onRaceEnd = EndRace,
        .addToListing = AddToListing});

}  // namespace
}  // namespace server
