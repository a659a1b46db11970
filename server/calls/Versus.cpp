#include "server/calls/Versus.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "game/data/versus/RespectPoints.h"
#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/Garage.h"
#include "server/calls/Leaderboard.h"
#include "server/calls/Recordings.h"
#include "server/calls/Store.h"

namespace server {
namespace {

Table::Row League(const std::string& id) { return Table::Of("gameplay/VersusLeagues").Find(id); }

// Returns the player's standing in a versus mode, which begins in its first league.
Value& Standing(Call& call, const std::string& versus) {
  const auto leagues = Table::Of("gameplay/Versus").Find(versus).List("leagues");
  if (leagues.empty()) throw Refusal(ErrorCode::VERSUS_NOT_IN_LEAGUE, "there is no versus mode " + versus);
  Value& standing = call.Of("versus").EditMap()[versus];
  if (standing.IsNone())
    standing = Value::Map{{"league", leagues[0]}, {"bestLeague", leagues[0]}, {"pendingPrizeLeague", ""},
        {"highestFlag", leagues[0]}, {"score", 0}, {"rank", -1}};
  return standing;
}

constexpr int64_t minPointsForRecordings = 300;  // points; below that, the game's own drivers are strong enough

std::string LeaderboardName(const std::string& versus, const std::string& league) { return versus + " " + league; }

// Returns the player's own runs, and those of players with similar points.
std::vector<Recording> RunsNear(const Call& call, const std::string& versus, int64_t score) {
  constexpr int64_t range = 5;  // number of players above, and below
  const int64_t player = call.account["userID"].AsLong();
  const std::string board = LeaderboardName(versus, ""), race = call.Text("raceType");
  std::vector<Recording> runs = RecordingsOf(call, player, race);
  const int64_t first = std::max<int64_t>(0, call.state.CountAbove(board, score, player) - range);
  for (auto& other : call.state.Standings(board, player, first, 2 * range))
    std::ranges::copy(RecordingsOf(call, other.account, race), std::back_inserter(runs));
  return runs;
}

// Chooses runs on the same road, since a race only has one, with cars about as strong as the player's. It begins with a random run,
// the only opponent in a duel: if that were always the best one, players would soon only race against their own record. Each of the
// player's own cars appears only once, otherwise a player who never changes cars would soon meet nothing else.
std::vector<Recording> RivalsOf(const Call& call, const std::string& versus, int64_t score) {
  constexpr int64_t maxDifference = 100;  // PI, which makes about a second
  const int64_t strength = call.account["cars"][call.Text("carID")]["pi"].AsLong();
  std::vector<Recording> runs = RunsNear(call, versus, score), rivals;
  std::erase_if(runs, [&](const Recording& run) { return std::abs(run.strength - strength) > maxDifference; });
  if (runs.empty()) return runs;
  std::ranges::rotate(runs, runs.begin() + engine::SecureRandom(1)[0] % int(runs.size()));
  for (auto& run : runs) {
    const bool isThere = std::ranges::any_of(rivals, [&](const Recording& other) {
      return other.driverID == run.driverID || (other.isOwn && run.isOwn && other.look == run.look);
    });
    if (run.seed == runs[0].seed && !isThere) rivals.push_back(run);
  }
  return rivals;
}

// Answers with recorded runs as opponents. If there are none, the game uses its own drivers.
void FindOpponents(Call& call) {
  const std::string& versus = call.Text("versusID");
  const int64_t score = Standing(call, versus)["score"].AsLong();
  const std::string id = engine::ToHex(engine::SecureRandom(8));
  call.Of("race") = Value::Map{{"id", id}, {"type", call.Text("raceType")}, {"versus", versus}};
  call.answer.Set("raceID", id);
  const auto rivals = score >= minPointsForRecordings ? RivalsOf(call, versus, score) : std::vector<Recording>();
  if (rivals.empty()) return void(call.answer.Set("airace", 1));
  Value::List options;
  for (auto& run : rivals)
    options.push_back(Value::Map{{"userID", run.driverID}, {"id", run.id}, {"url", run.address}, {"country", run.country},
        {"posn", int64_t(options.size() + 1)}});
  call.answer.Set("opponentOptions", std::move(options));
  call.Of("race").Set("road", rivals[0].seed);
}

void StartRace(Call& call) {
  if (call.account["race"].Has("road")) call.Of("race").Set("seed", call.account["race"]["road"]);
}

// Each league grants its prize once. The game handles one at a time, so further ones are queued.
void EnterLeague(Value& standing, const std::string& league) {
  standing.Set("league", league);
  if (League(league).Number("order") <= League(standing["bestLeague"].AsText()).Number("order")) return;
  standing.Set("bestLeague", league);
  if (standing["pendingPrizeLeague"].AsText().empty()) standing.Set("pendingPrizeLeague", league);
  else standing.EditMap()["laterPrizes"].Add(league);
}

// Returns the PI of the weakest cars that players with these points still use. The usual car has a PI of 620 at 600 points, 850 at
// 6,000, and 1,180 at 100,000.
int64_t StrengthWith(int64_t points) { return std::max<int64_t>(540, int64_t(250 * std::log10(points + 1.)) - 125); }

Leaderboard Ranking(const Call& call, const std::string& versus, const std::string& league) {
  const auto leagues = Table::Of("gameplay/Versus").Find(versus).List("leagues");
  const auto at = std::ranges::find(leagues, league);  // "": all leagues
  const auto above = at == leagues.end() ? at : at + 1;
  uint32_t seed = 7;
  for (char c : versus + league) seed = seed * 31 + uint8_t(c);
  const double highest =
      above == leagues.end() ? 2 * League(leagues.back()).Number("pointsToReach") : League(*above).Number("pointsToReach");
  return {call, LeaderboardName(versus, league), int32_t(seed), int64_t(League(league).Number("pointsToReach")), int64_t(highest),
      {StrengthWith}};
}

void EndRace(Call& call) {
  const std::string versus = call.account["race"]["versus"].AsText();
  if (versus.empty()) return;
  Value& standing = Standing(call, versus);
  std::vector<int> perPlace;
  for (auto& points : League(standing["league"].AsText()).List("pointsPerPosition")) perPlace.push_back(std::stoi(points));
  const int64_t place = call.sent["finishPosn"].AsLong();  // below 1: not finished
  constexpr int64_t minDuration = 20;                      // s; the best cars need 28
  if (place >= 1) CheckDuration(call, minDuration);
  const int64_t before = standing["score"].AsLong();
  const int64_t score = standing.Set("score", before + RespectPoints::Gained(perPlace, place, before)).AsLong();
  for (auto& league : Table::Of("gameplay/Versus").Find(versus).List("leagues")) {
    if (score >= int64_t(League(league).Number("pointsToReach"))) EnterLeague(standing, league);
  }
  const std::string best = standing["bestLeague"].AsText();
  standing.Set("car", CarForOthers(call, call.account["race"]["car"].AsText()));
  standing.Set("rank", Ranking(call, versus, standing["league"].AsText()).Own()["position"]);
  Value result = standing;
  result.Set("change", score - before);
  call.answer.Set("versus", result);
  if (place >= 1 && call.Amount("finishTime") > 0)
    AskForRecording(call, call.account["race"]["type"].AsText(), -call.Amount("finishTime"));
  StartLeagueOffer(call, int64_t(League(best).Number("order")));
}

void ShowLeaderboard(Call& call) {
  const std::string& versus = call.Text("versusID");
  Standing(call, versus);  // refuses unknown modes
  Ranking(call, versus, call.Text("leagueID")).Answer(call);
}

void SetFlag(Call& call) {  // claims the bonus of a league
  Value& standing = Standing(call, call.Text("versusID"));
  const std::string& league = call.Text("league");
  if (!League(league) || League(league).Number("order") > League(standing["bestLeague"].AsText()).Number("order")) {
    throw Refusal(ErrorCode::VERSUS_NOT_IN_LEAGUE, "the player never reached " + league);
  }
  standing.Set("highestFlag", league);
  call.answer.Set("highestFlag", league);
}

void Begin(Call& call) { Standing(call, "Versus_4p"); }

void Profile(Call& call) { call.answer.Set("versus", call.account["versus"]); }

void List(const Value& account, Listing& listing) {
  for (auto& [versus, standing] : account["versus"].AsMap())
    for (const std::string& league : {std::string(), standing["league"].AsText()})
      listing.standings[LeaderboardName(versus, league)] =
          Leaderboard::Listed(account, standing["score"].AsLong(), standing["car"]);
}

const Family versus(
    {.calls = {{"raceGetOpponents", FindOpponents}, {"profileVersusFlag", SetFlag}, {"statsVersusLeaderboard", ShowLeaderboard}},
        .begin = Begin,
        .profile = Profile,
        .raceStarts = StartRace,
        .raceEnds = EndRace,
        .lists = List});

}  // namespace

bool IsVersusMode(const std::string& id) { return bool(Table::Of("gameplay/Versus").Find(id)); }

void TakeLeaguePrize(Call& call, const std::string& versus, const std::string& prizeCase) {
  Value& standing = Standing(call, versus);
  const std::string league = standing["pendingPrizeLeague"].AsText();
  if (league.empty() || League(league)["prizeCaseType"] != prizeCase)
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "no prize " + prizeCase + " of " + versus + " waits");
  Value::List& later = standing.EditMap()["laterPrizes"].EditList();
  standing.Set("pendingPrizeLeague", later.empty() ? Value("") : later.front());
  if (!later.empty()) later.erase(later.begin());
}

}  // namespace server
