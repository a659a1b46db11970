#include "server/calls/Versus.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "game/data/versus/RespectPoints.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/Text.h"
#include "server/Transaction.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/Leaderboard.h"
#include "server/calls/RaceDuration.h"
#include "server/calls/Recordings.h"
#include "server/calls/Store.h"

namespace server {
namespace {

Table::Row LeagueRow(const std::string& id) { return Table::Of("gameplay/VersusLeagues").Find(id); }

// Returns the player's standing in a versus mode, which begins in its first league.
//   highestFlag          league whose bonus the player has seen last
//   pendingPrizeLeague   league whose prize the player can claim; "" if there is none
//   laterPrizes          leagues whose prizes the player can claim afterwards
//   rank                 place on the league's leaderboard; -1 before the first race
Value& FindOrAddStanding(Call& call, const std::string& versus) {
  const auto leagues = Table::Of("gameplay/Versus").Find(versus).List("leagues");
  if (leagues.empty()) throw Refusal(ErrorCode::VERSUS_NOT_IN_LEAGUE, "unknown versus mode: " + versus);
  Value& standing = call.Section("versus").EditMap()[versus];
  if (standing.IsNone()) {
    standing = Value::Map{{"league", leagues[0]}, {"bestLeague", leagues[0]}, {"pendingPrizeLeague", ""},
        {"highestFlag", leagues[0]}, {"score", 0}, {"rank", -1}};
  }
  return standing;
}

// Returns the name of a leaderboard. league: "" for the leaderboard of all leagues
std::string LeaderboardName(const std::string& versus, const std::string& league) { return versus + " " + league; }

// ---- opponents

constexpr const char* recordedSeed = "road";  // key in account["race"]: seed of the road on which the opponents' runs were recorded

// Returns the player's own runs, and those of the next players above and below on the leaderboard.
std::vector<Recording> SimilarRuns(const Call& call, const std::string& versus, int64_t score) {
  constexpr int64_t range = 5;  // players above, and as many below
  const int64_t player = call.PlayerId();
  const std::string board = LeaderboardName(versus, ""), race = call.Text("raceType");
  std::vector<Recording> runs = RecordingsOf(call, player, race);
  const int64_t first = std::max<int64_t>(0, call.transaction.CountAbove(board, score, player) - range);
  for (auto& other : call.transaction.Standings(board, player, first, 2 * range))
    std::ranges::copy(RecordingsOf(call, other.account, race), std::back_inserter(runs));
  return runs;
}

// Chooses runs on the same road, with cars about as strong as the player's.
std::vector<Recording> ChooseRivals(const Call& call, const std::string& versus, int64_t score) {
  constexpr int64_t maxDifference = 100;  // PI; makes a difference of about a second
  const int64_t performanceIndex = call.account["cars"][call.Text("carID")]["pi"].AsLong();
  std::vector<Recording> runs = SimilarRuns(call, versus, score), rivals;
  std::erase_if(runs, [&](const Recording& run) { return std::abs(run.performanceIndex - performanceIndex) > maxDifference; });
  if (runs.empty()) return runs;

  // A random run comes first: it is the only opponent in a duel, and determines the road. If it were always the best one, players
  // would soon only race against their own record.
  std::ranges::rotate(runs, runs.begin() + engine::SecureRandom(1)[0] % int(runs.size()));
  for (auto& run : runs) {
    const bool hasSameRoad = run.seed == runs[0].seed;
    // Each of the player's own cars appears once, otherwise a player who never changes cars would soon meet no others.
    const bool isDuplicate = std::ranges::any_of(rivals, [&](const Recording& other) {
      return other.driverID == run.driverID || (other.isOwn && run.isOwn && other.look == run.look);
    });
    if (hasSameRoad && !isDuplicate) rivals.push_back(run);
  }
  return rivals;
}

// Answers with recorded runs as opponents. If there are none, the game uses its own drivers.
void FindOpponents(Call& call) {
  constexpr int64_t minPointsForRecordings = 300;  // below that, the game's own drivers are strong enough
  const std::string& versus = call.Text("versusID");
  const int64_t score = FindOrAddStanding(call, versus)["score"].AsLong();
  const std::string id = engine::ToHex(engine::SecureRandom(8));
  call.Section("race") = Value::Map{{"id", id}, {"type", call.Text("raceType")}, {"versus", versus}};
  call.response.Set("raceID", id);
  const auto rivals = score >= minPointsForRecordings ? ChooseRivals(call, versus, score) : std::vector<Recording>();
  if (rivals.empty()) {
    call.response.Set("airace", 1);
    return;
  }
  Value::List options;
  for (auto& run : rivals)
    options.push_back(Value::Map{{"userID", run.driverID}, {"id", run.id}, {"url", run.address}, {"country", run.country},
        {"posn", int64_t(options.size() + 1)}});
  call.response.Set("opponentOptions", std::move(options));
  call.Section("race").Set(recordedSeed, rivals[0].seed);
}

// Gives the race the road of the opponents' recordings, which can only be replayed on the road where they were driven.
void StartRace(Call& call) {
  if (call.account["race"].Has(recordedSeed)) call.Section("race").Set("seed", call.account["race"][recordedSeed]);
}

// ---- points and leagues

// Moves the player to a league. Each league's prize is granted only once. The game handles one prize at a time, so further prizes
// are queued.
void EnterLeague(Value& standing, const std::string& league) {
  standing.Set("league", league);
  if (LeagueRow(league).Number("order") <= LeagueRow(standing["bestLeague"].AsText()).Number("order")) return;
  standing.Set("bestLeague", league);
  if (standing["pendingPrizeLeague"].AsText().empty()) standing.Set("pendingPrizeLeague", league);
  else standing.EditMap()["laterPrizes"].Add(league);
}

// Returns the PI of the weakest cars that players with these points still use: 569 at 600 points, 819 at 6,000, and 1,125 at
// 100,000. Leaderboard adds up to 99 for each of the game's drivers.
int64_t MinPerformanceIndex(int64_t points) { return std::max<int64_t>(540, int64_t(250 * std::log10(points + 1.)) - 125); }

int64_t PointsToReach(const std::string& league) { return int64_t(LeagueRow(league).Number("pointsToReach")); }

// Returns the highest score of the game's own drivers on a leaderboard: the points that lead to the next league. In the last
// league, it is twice the points that lead to this league. The same drivers also lead the leaderboard of all leagues.
int64_t HighestPoints(const std::string& versus, const std::string& league) {
  const auto leagues = Table::Of("gameplay/Versus").Find(versus).List("leagues");
  const auto current = std::ranges::find(leagues, league);
  const bool hasNextLeague = current != leagues.end() && current + 1 != leagues.end();
  return hasNextLeague ? PointsToReach(*(current + 1)) : 2 * PointsToReach(leagues.back());
}

// league: "" for the leaderboard of all leagues
Leaderboard Ranking(const Call& call, const std::string& versus, const std::string& league) {
  const Leaderboard::DriverScores scores{.seed = int32_t(HashOf(versus + league, /*seed=*/7)),
      .lowest = PointsToReach(league),
      .highest = HighestPoints(versus, league)};
  return {call, LeaderboardName(versus, league), scores, {MinPerformanceIndex}};
}

// Adds the points of a race to the standing, and returns how many there were. position: below 1 if the player didn't finish
int64_t AddPoints(Value& standing, const std::string& versus, int64_t position) {
  std::vector<int> pointsPerPosition;
  for (auto& points : LeagueRow(standing["league"].AsText()).List("pointsPerPosition"))
    pointsPerPosition.push_back(std::stoi(points));
  const int64_t previousScore = standing["score"].AsLong();
  const int64_t gained = RespectPoints::Gained(pointsPerPosition, position, previousScore);
  const int64_t score = standing.Set("score", previousScore + gained).AsLong();
  // Enters the leagues in ascending order, so that the player gets the prize of each league.
  for (auto& league : Table::Of("gameplay/Versus").Find(versus).List("leagues"))
    if (score >= PointsToReach(league)) EnterLeague(standing, league);
  return gained;
}

// Answers with the new standing, and how many points it has gained.
void RespondWithStanding(Call& call, const Value& standing, int64_t gainedPoints) {
  Value description = standing;
  description.Set("change", gainedPoints);
  call.response.Set("versus", std::move(description));
}

// Asks for the recording of the race that has just ended. It can become an opponent.
void RequestRecordingOfRace(Call& call) {
  const int64_t finishTime = call.Amount("finishTime");
  if (finishTime <= 0) return;
  const std::string raceName = call.account["race"]["type"].AsText();
  RequestRecording(call, {raceName, /*score=*/-finishTime, call.Amount("distance")});
}

void EndRace(Call& call) {
  constexpr int64_t minDuration = 20;  // s; the best cars need 28
  const std::string versus = call.account["race"]["versus"].AsText();
  if (versus.empty()) return;
  Value& standing = FindOrAddStanding(call, versus);
  const int64_t position = call.parameters["finishPosn"].AsLong();
  const bool hasFinished = position >= 1;
  if (hasFinished) CheckDuration(call, minDuration);
  if (SecondsDriven(call) >= minDuration) AllowSlotCase(call);  // the game decides by the position whether there is a case

  const int64_t gainedPoints = AddPoints(standing, versus, position);
  const std::string bestLeague = standing["bestLeague"].AsText();
  standing.Set("car", PublicCarData(call, call.account["race"]["car"].AsText()));
  standing.Set("rank", Ranking(call, versus, standing["league"].AsText()).OwnRow()["position"]);
  RespondWithStanding(call, standing, gainedPoints);

  if (hasFinished) RequestRecordingOfRace(call);
  StartLeagueOffer(call, int64_t(LeagueRow(bestLeague).Number("order")));
}

void ShowLeaderboard(Call& call) {
  const std::string& versus = call.Text("versusID");
  FindOrAddStanding(call, versus);  // refuses unknown modes
  Ranking(call, versus, call.Text("leagueID")).Respond(call);
}

// Stores that the player has seen the bonus of a league.
void SetFlag(Call& call) {
  Value& standing = FindOrAddStanding(call, call.Text("versusID"));
  const std::string& league = call.Text("league");
  if (!LeagueRow(league) || LeagueRow(league).Number("order") > LeagueRow(standing["bestLeague"].AsText()).Number("order")) {
    throw Refusal(ErrorCode::VERSUS_NOT_IN_LEAGUE, "the player hasn't reached the league " + league);
  }
  standing.Set("highestFlag", league);
  call.response.Set("highestFlag", league);
}

void InitAccount(Call& call) { FindOrAddStanding(call, "Versus_4p"); }

void AddToProfile(Call& call) { call.response.Set("versus", call.account["versus"]); }

void AddToListing(const Value& account, Listing& listing) {
  for (auto& [versus, standing] : account["versus"].AsMap())
    for (const std::string& league : {std::string(), standing["league"].AsText()})
      listing.standings[LeaderboardName(versus, league)] =
          Leaderboard::StandingWith(account, standing["score"].AsLong(), standing["car"]);
}

const CallGroup versus(
    {.calls = {{"raceGetOpponents", FindOpponents}, {"profileVersusFlag", SetFlag}, {"statsVersusLeaderboard", ShowLeaderboard}},
        .initAccount = InitAccount,
        .addToProfile = AddToProfile,
        .onRaceStart = StartRace,
        .onRaceEnd = EndRace,
        .addToListing = AddToListing});

}  // namespace

bool IsVersusMode(const std::string& id) { return bool(Table::Of("gameplay/Versus").Find(id)); }

void ClaimLeaguePrize(Call& call, const std::string& versus, const std::string& prizeCase) {
  Value& standing = FindOrAddStanding(call, versus);
  const std::string league = standing["pendingPrizeLeague"].AsText();
  if (league.empty() || LeagueRow(league)["prizeCaseType"] != prizeCase)
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "the prize " + prizeCase + " of " + versus + " can't be claimed");
  Value::List& laterPrizes = standing.EditMap()["laterPrizes"].EditList();
  standing.Set("pendingPrizeLeague", laterPrizes.empty() ? Value("") : laterPrizes.front());
  if (!laterPrizes.empty()) laterPrizes.erase(laterPrizes.begin());
}

}  // namespace server
