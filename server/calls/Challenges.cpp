#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/Cases.h"
#include "server/calls/Garage.h"
#include "server/calls/Leaderboard.h"
#include "server/calls/Recordings.h"
#include "server/calls/Wallet.h"

// Daily challenges: a leaderboard from midnight to midnight (UTC), and a case for the best players of the previous day.
namespace server {
namespace {

constexpr int64_t grace = 600;       // s after the end of a round at which the game ends races that are still running
constexpr int64_t uploadTime = 60;   // s that their results may take to arrive
constexpr int64_t firstDay = 20453;  // in days since 1970; players see rounds counted from there, the beginning of 2026
constexpr int64_t sponsorDays = 7;   // days that each sponsor's challenge runs
constexpr int fromChallenge = 2;     // source of a prize, for the game
constexpr int64_t leaders = 4;       // best players, whose recordings drive along
// The result of the best of the game's own drivers, in metres or points, and how much of it belongs to each checkpoint or takedown.
// A good player reaches 13,000 m, and 19,000 m in a good run; in Siberia, 11,000 m and 16,000 m. In a strong car, the same player
// scores 7,500 points with 16 takedowns, and 14,000 in a good run; in the first car, 3,300 points with 9.
struct Scores {
  int64_t best, perItem;
};
constexpr Scores distances{20'000, 2000}, distancesInSiberia{17'000, 2000}, takedowns{14'000, 500};
constexpr std::string_view inSiberia[] = {"Daily_Distance_Siberia", "Daily_Distance_morvenaRidgeRunner"};
constexpr int64_t maxMetres = 160, maxPoints = 500;  // per second; the best players reach 125 of each

const Table& Sheet() { return Table::Of("gameplay/Challenges"); }
int64_t RoundAt(int64_t time) { return time / day; }
int64_t EndOf(int64_t round) { return (round + 1) * day; }
bool IsClosed(int64_t round, int64_t now) { return now >= EndOf(round) + grace + uploadTime; }

// The game's own challenges run every day, those of sponsors for a week each.
std::vector<Table::Row> ChallengesOf(int64_t round) {
  std::vector<Table::Row> own, sponsored;
  for (auto row : Sheet().Rows()) (row["hasSponsor"] == "true" ? sponsored : own).push_back(row);
  if (!sponsored.empty()) own.push_back(sponsored[size_t(round / sponsorDays) % sponsored.size()]);
  return own;
}

int32_t SeedOf(const Table::Row& challenge, int64_t round) {
  uint32_t seed = uint32_t(round);
  for (char c : challenge["id"]) seed = seed * 31 + uint8_t(c);
  return int32_t(seed % 1'000'000'000);
}

// Name of a round's leaderboard and of its recorded runs.
std::string NameOf(const std::string& challenge, int64_t round) { return challenge + " " + std::to_string(round); }

const Value& ResultOf(const Value& account, const std::string& challenge, int64_t round) {
  return account["challenges"][challenge][std::to_string(round)];
}

Leaderboard Ranking(const Call& call, const Table::Row& challenge, int64_t round) {
  const bool isDistance = challenge["challengeType"] == "Distance", isShort = std::ranges::count(inSiberia, challenge["id"]);
  const Scores scores = isShort ? distancesInSiberia : isDistance ? distances : takedowns;
  const auto strength = [scores](int64_t score) { return 540 + 600 * score / scores.best; };  // PI
  return {call, NameOf(challenge["id"], round), SeedOf(challenge, round), 50, scores.best,
      {strength, challenge["metaDataKey"], scores.perItem}};
}

Value CashCap(const Call& call, const Table::Row& challenge, int64_t round) {
  return Value::Map{
      {"max", int64_t(challenge.Number("cashCap"))}, {"earned", ResultOf(call.account, challenge["id"], round)["earned"].AsLong()}};
}

// A player with a good rank may buy cards for the car that achieved it, unless it has all upgrades.
struct OfferStep {
  int64_t position, cards, gold;
};
// The game has texts for the offers of these challenges.
constexpr std::string_view withOffers[] = {"Daily_Distance", "Daily_Takedown", "Daily_Distance_Siberia", "Daily_Takedown_Siberia"};
constexpr OfferStep offerSteps[] = {{10, 40, 100}, {25, 30, 80}, {50, 20, 60}, {100, 10, 35}};

void StartOffer(const Table::Row& challenge, int64_t round, int64_t rank, const std::string& car, int64_t now, Value& result) {
  if (rank < 1 || !std::ranges::count(withOffers, challenge["id"]) || car.empty()) return;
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

Value OfferOf(const Table::Row& challenge, int64_t round, const Value& offer) {
  return Value::Map{{"offerName", offer["name"]}, {"gold", offer["gold"]}, {"offerStart", offer["start"]},
      {"offerEnd", EndOf(round)}, {"offerCharacter", challenge["characterId"].empty() ? "Char_Wrenna" : challenge["characterId"]},
      {"carDetails", Value::Map{{"carType", offer["car"]}}},
      {"details",
          Value::Map{{"positionRequired", offer["position"]}, {"copy", "LeaderboardOffer_" + challenge["id"]},
              {"description", "LeaderboardOffer_description"}, {"additional", "LeaderboardOffer_cards"}}},
      {"rewards", Value::Map{{"items", Value::Map{{"u_" + offer["car"].AsText(), offer["cards"]}}}}}};
}

// True if the player's garage level allows cars of this type.
bool CanHave(const Call& call, const std::string& kind) {
  return std::ranges::any_of(Table::Of("cars/car").Rows(),
      [&](auto car) { return car["carType"] == kind && int64_t(car.Number("userUnlockLevel")) <= Owned(call, "c_Level"); });
}

// On most days, sponsors' challenges require a type of car, another one each day; the game's own are open to all cars.
Value Restrictions(const Call& call, const Table::Row& challenge, int64_t round) {
  constexpr const char* kinds[] = {"", "Muscle", "Street", "Sport", "", "Classic", "Super"};
  Value::List days;
  if (challenge["hasSponsor"] != "true") return days;
  for (int64_t day = round; day < (round / sponsorDays + 1) * sponsorDays; ++day) {
    const std::string kind = kinds[size_t(day) % std::size(kinds)];
    days.push_back(kind.empty() || !CanHave(call, kind) ? Value(Value::Map{}) : Value(Value::Map{{"carTypes", Value::List{kind}}}));
  }
  return days;
}

Value Round(const Call& call, const Table::Row& challenge, int64_t round) {
  const Leaderboard ranking = Ranking(call, challenge, round);
  Value answer = Value::Map{{"eventRoundID", round - firstDay}, {"eventStart", round * day}, {"eventEnd", EndOf(round)},
      {"nextRound", EndOf(round)}, {"seed", SeedOf(challenge, round)}, {"tierID", challenge.List("tiers").at(0)},
      {"cashCap", CashCap(call, challenge, round)}, {"leaders", ranking.Best(leaders)}};
  answer.Set("restrictions", Restrictions(call, challenge, round));
  call.AddPicture(answer, challenge["id"]);
  if (!ranking.Own().IsNone()) answer.Set("myBest", ranking.Own());
  const Value& offer = ResultOf(call.account, challenge["id"], round)["offer"];
  if (offer.IsMap() && !offer["bought"].AsLong() && call.now < EndOf(round)) answer.Set("offer", OfferOf(challenge, round, offer));
  return answer;
}

// The player's row on a closed leaderboard. The prize is kept longer than the result, and holds the position that won it.
Value RowWithPosition(const Call& call, const Value& result, const Value& prize) {
  Value row = result.IsMap()
      ? result
      : Leaderboard::RowOf(call.account, prize["points"].AsLong(), Value::Map{{"display", ""}, {"pi", prize["pi"]}});
  row.Set("position", prize["position"]);
  return row;
}

void AnswerChallenges(Call& call) {
  Value::Map all;
  const int64_t round = RoundAt(call.now);
  for (auto challenge : ChallengesOf(round)) all[challenge["id"]] = Value::Map{{"currentRound", Round(call, challenge, round)}};
  for (auto& prize : call.account["prizes"].AsList()) {  // a round whose prize hasn't been claimed is shown before today's
    const auto challenge = Sheet().Find(prize["details"]["type"].AsText());
    if (!challenge) continue;
    Value past = Round(call, challenge, prize["details"]["day"].AsLong());
    past.Set("prizeID", prize["id"]);
    past.Set("myBest", RowWithPosition(call, past["myBest"], prize["details"]));
    all[challenge["id"]].Set("pastRoundWithPrize", std::move(past));  // even if its sponsor's week is over
  }
  call.answer.Set("challenges", std::move(all));
}

std::string PrizeFor(const Table::Row& challenge, int64_t rank) {  // returns the id of a case; "" if there is none
  const auto tier = Table::Of("gameplay/ChallengeTiers").Find(challenge.List("tiers").at(0));
  for (auto& id : tier.List("rewardLevels")) {
    const auto reward = Table::Of("gameplay/ChallengeRewards").Find(id);
    if (rank >= int64_t(reward.Number("firstRank")) && rank <= int64_t(reward.Number("lastRank"))) return reward["caseID"];
  }
  return "";
}

void GivePrize(Call& call, const Table::Row& challenge, int64_t round) {
  const Value own = Ranking(call, challenge, round).Own();
  const std::string wonCase = own.IsNone() ? "" : PrizeFor(challenge, own["position"].AsLong());
  if (wonCase.empty()) return;
  const int64_t id = call.Of("lastPrize").AsLong() + 1;
  call.Of("lastPrize") = id;
  call.Of("prizes").Add(Value::Map{{"id", id}, {"source", fromChallenge}, {"caseID", wonCase},
      {"details",
          Value::Map{{"tierName", challenge.List("tiers").at(0)}, {"endTime", EndOf(round)}, {"position", own["position"]},
              {"points", own["scoreDetails"]["score"]}, {"pi", own["carDetails"]["pi"].AsLong()}, {"type", challenge["id"]},
              {"day", round}}}});
  // The game fetches prizes if both times have changed.
  for (auto kind : {"notifications", "prizes"}) call.Of("changed").Set(kind, call.now);
}

void CloseRounds(Call& call) {
  for (auto& [id, rounds] : call.Of("challenges").EditMap()) {
    for (auto result = rounds.EditMap().begin(); result != rounds.EditMap().end();) {
      const int64_t round = std::stoll(result->first);
      if (IsClosed(round, call.now) && !result->second["closed"].AsBool()) {
        result->second.Set("closed", true);
        GivePrize(call, Sheet().Find(id), round);
        DropRecordings(call, NameOf(id, round));  // they would take space from other races' recordings
      }
      if (call.now >= EndOf(round) + 7 * day) result = rounds.EditMap().erase(result);
      else ++result;
    }
  }
}

// A sponsor's last day may end while the player chooses a car: a race that starts a little late still counts for that day.
void StartRace(Call& call) {
  Value& race = call.Of("race");
  const auto hasRace = [&](const Table::Row& challenge) {
    return std::ranges::count(challenge.List("races"), race["type"].AsText()) > 0;
  };
  for (const int64_t round : {RoundAt(call.now), RoundAt(call.now - grace / 2)}) {
    for (auto challenge : ChallengesOf(round)) {
      if (!hasRace(challenge)) continue;
      race.Set("challenge", challenge["id"]);
      race.Set("round", round);
      race.Set("seed", SeedOf(challenge, round));  // the same road for all players
      call.answer.Set("raceEnds", EndOf(round) + grace);
      return;
    }
  }
  if (std::ranges::any_of(Sheet().Rows(), hasRace)) throw Refusal(ErrorCode::DAILY_NO_DAILY_CHALLENGE, "that challenge is over");
}

void EndRace(Call& call) {
  const Value race = call.account["race"];
  const auto challenge = Sheet().Find(race["challenge"].AsText());
  if (!challenge) return;
  const int64_t round = race["round"].AsLong(), score = call.Amount("score");
  if (IsClosed(round, call.now)) throw Refusal(ErrorCode::RACE_PAST_GRACE_PERIOD, "the round is over");
  CheckDuration(call, score / (challenge["challengeType"] == "Distance" ? maxMetres : maxPoints));
  Value& result = call.Of("challenges").EditMap()[challenge["id"]].EditMap()[std::to_string(round)];
  const int64_t cap = int64_t(challenge.Number("cashCap")), earned = result["earned"].AsLong(), cash = call.Amount("raceCash");
  if (earned < cap) ChangeItem(call, "c_Cash", cash);  // the whole amount: the cap only applies to the next race
  result.Set("earned", std::min(cap, earned + cash));
  const bool isBest = score > result["score"].AsLong();
  if (isBest) {
    result.Set("score", score);
    const std::string& counted = challenge["metaDataKey"];
    result.Set("meta", Value::Map{{counted, std::max<int64_t>(0, call.sent["raceMeta"][counted].AsLong())}});
    result.Set("car", CarForOthers(call, race["car"].AsText()));
  }
  const Leaderboard ranking = Ranking(call, challenge, round);
  const Value& car = call.account["cars"][race["car"].AsText()];
  if (UpgradeLevelOf(car) < HighestUpgradeLevel())
    StartOffer(challenge, round, ranking.Own()["position"].AsLong(), car["name"].AsText(), call.now, result);
  const bool isDistance = challenge["challengeType"] == "Distance";
  if (isDistance) call.sent.Set("distance", score);  // for the recording's header
  // A recording that the server doesn't ask for stays on the player's device if it is the best, where it drives along as the
  // player's own ghost. The first run is still requested, for the leaders' ghosts, since the road would be empty without it.
  const std::string roundName = NameOf(challenge["id"], round);
  const bool isOwn = isDistance && isBest && ranking.Own()["position"].AsLong() > leaders &&
      !RecordingsOf(call, call.account["userID"].AsLong(), roundName).empty();
  if (score > 0 && !isOwn) AskForRecording(call, roundName, score);
  call.answer.Set("gracePeriodSubmission", RoundAt(call.now) == round ? 0 : 1);
  call.answer.Set("challenge", Value::Map{{"myBest", ranking.Own()}, {"cashCap", CashCap(call, challenge, round)}});
  call.answer.Set("leaderboard", ranking.Best(leaders));
}

void ShowLeaderboard(Call& call) {
  const auto challenge = Sheet().Find(call.Text("challengeID"));
  if (!challenge) throw Refusal(ErrorCode::DAILY_NO_DAILY_CHALLENGE, "there is no challenge " + call.Text("challengeID"));
  Ranking(call, challenge, call.Number("challengeRoundID") + firstDay).Answer(call);
}

void ClaimOffer(Call& call) {
  const std::string& name = call.Text("offerName");
  for (auto& [id, rounds] : call.Of("challenges").EditMap()) {
    for (auto& [round, result] : rounds.EditMap()) {
      if (result["offer"]["name"].AsText() != name || result["offer"]["bought"].AsLong() || call.now >= EndOf(std::stoll(round)))
        continue;
      Value& offer = result.EditMap()["offer"];
      ChangeItem(call, "c_Gold", -offer["gold"].AsLong());
      const std::string pending = AddPendingCase(call, "SpecialOffer_0001", "SpecialOffer", "instant");
      call.Of("cases").EditMap()["pending"].EditMap()[pending].Set(
          "contents", Value::Map{{"items", Value::Map{{"u_" + offer["car"].AsText(), offer["cards"]}}}});
      offer.Set("bought", call.now);
      call.answer.Set("newCase", pending);
      return AnswerCases(call);
    }
  }
  throw Refusal(ErrorCode::UNKNOWN_ERROR, "there is no offer " + name);
}

void GetPrizes(Call& call) { call.answer.Set("prizes", call.account["prizes"]); }

// The best four drive along. The game's own drivers have no recordings, so they use the player's.
void GetGhosts(Call& call) {
  const auto challenge = Sheet().Find(call.Text("challengeID"));
  Value::List ghosts;
  if (challenge) {
    const int64_t round = RoundAt(call.now);
    const auto runsOf = [&](const Value& player) { return RecordingsOf(call, player.AsLong(), NameOf(challenge["id"], round)); };
    std::vector<Recording> lent = runsOf(call.account["userID"]);
    std::ranges::reverse(lent);
    for (const Value& driver : Ranking(call, challenge, round).Best(leaders)) {
      if (driver["userID"] == call.account["userID"]) continue;
      std::vector<Recording> runs = runsOf(driver["userID"]);
      if (runs.empty() && !lent.empty()) {
        runs.push_back(lent.back());
        lent.pop_back();
      }
      if (runs.empty()) continue;
      const Recording& run = runs.front();
      ghosts.push_back(Value::Map{{"userID", driver["userID"]}, {"ghostID", run.id}, {"ghostURL", run.address},
          {"levelID", run.level}, {"distance", run.score}, {"carDetails", run.look}, {"userDisplayName", driver["name"]},
          {"avatar", driver["avatarID"]}, {"avatarUrl", ""}});
    }
  }
  call.answer.Set("ghostData", std::move(ghosts));
}

void Begin(Call& call) {
  call.Of("challenges") = Value::Map{};
  call.Of("prizes") = Value::List{};
  call.Of("lastPrize") = 0;
}
void Profile(Call& call) {
  AnswerChallenges(call);
  GetPrizes(call);
}

void List(const Value& account, Listing& listing) {
  for (auto& [id, rounds] : account["challenges"].AsMap())
    for (auto& [round, result] : rounds.AsMap())
      if (const int64_t score = result["score"].AsLong())
        listing.standings[id + " " + round] = Leaderboard::Listed(account, score, result["car"], result["meta"]);
}

const Family challenges(
    {.calls = {{"challengeGetAllData", AnswerChallenges}, {"statsChallengeLeaderboard", ShowLeaderboard},
         {"profileGetPrizes", GetPrizes}, {"raceGetChallengeGhosts", GetGhosts}, {"profileClaimSpecialOffer", ClaimOffer}},
        .begin = Begin,
        .profile = Profile,
        .events = AnswerChallenges,
        .before = CloseRounds,
        .raceStarts = StartRace,
        .raceEnds = EndRace,
        .lists = List});

}  // namespace
}  // namespace server
