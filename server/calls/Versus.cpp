#include "server/calls/Versus.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "server/State.h"
#include "server/Tables.h"
#include "server/calls/Garage.h"
#include "server/calls/Leaderboard.h"
#include "server/calls/Store.h"

namespace server {
namespace {

Table::Row League(const std::string& id) { return Table::Of("gameplay/VersusLeagues").Find(id); }

// The player's standing in one of the versus modes; who never raced there stands in its first league.
Value& Standing(Call& call, const std::string& versus) {
  const auto leagues = Table::Of("gameplay/Versus").Find(versus).List("leagues");
  if (leagues.empty()) throw Refusal(ErrorCode::VERSUS_NOT_IN_LEAGUE, "there is no versus mode " + versus);
  Value& standing = call.Of("versus").EditMap()[versus];
  if (standing.IsNone()) standing = Value::Map{{"league", leagues[0]}, {"bestLeague", leagues[0]}, {"pendingPrizeLeague", ""},
                                               {"highestFlag", leagues[0]}, {"score", 0}, {"rank", -1}};
  return standing;
}

// There is nobody else on this server: the game drives against its own drivers.
void FindOpponents(Call& call) {
  const std::string& versus = call.Text("versusID");
  Standing(call, versus);
  const std::string id = engine::ToHex(engine::SecureRandom(8));
  call.Of("race") = Value::Map{{"id", id}, {"type", call.Text("raceType")}, {"versus", versus}};
  call.answer.Set("raceID", id);
  call.answer.Set("airace", 1);
}

// Each league gives its prize once. The game is told of one; those that were reached meanwhile wait behind it.
void RiseTo(Value& standing, const std::string& league) {
  standing.Set("league", league);
  if (League(league).Number("order") <= League(standing["bestLeague"].AsText()).Number("order")) return;
  standing.Set("bestLeague", league);
  if (standing["pendingPrizeLeague"].AsText().empty()) standing.Set("pendingPrizeLeague", league);
  else standing.EditMap()["laterPrizes"].Add(league);
}

Leaderboard Ranking(const Call& call, const std::string& versus, const std::string& league) {
  const auto leagues = Table::Of("gameplay/Versus").Find(versus).List("leagues");
  const auto at = std::ranges::find(leagues, league);  // "": all leagues
  const auto above = at == leagues.end() ? at : at + 1;
  uint32_t seed = 7;
  for (char c : versus + league) seed = seed * 31 + uint8_t(c);
  Leaderboard ranking(int32_t(seed), int64_t(League(league).Number("pointsToReach")),
                      int64_t(above == leagues.end() ? 2 * League(leagues.back()).Number("pointsToReach") : League(*above).Number("pointsToReach")));
  const auto add = [&](const Value& account) {
    const Value& standing = account["versus"][versus];
    if (standing.IsMap() && (league.empty() || standing["league"].AsText() == league)) ranking.Add(account, standing["score"].AsLong(), standing["car"]);
  };
  for (auto& [id, account] : call.state.Accounts()) if (id != call.account["userID"].AsLong()) add(account);
  add(call.account);                                   // as it is by this call
  ranking.Rank();
  return ranking;
}

void EndRace(Call& call) {
  const std::string versus = call.account["race"]["versus"].AsText();
  if (versus.empty()) return;
  Value& standing = Standing(call, versus);
  const auto points = League(standing["league"].AsText()).List("pointsPerPosition");
  const int64_t place = call.sent["finishPosn"].AsLong();              // below 1: didn't finish
  const size_t index = place < 1 ? points.size() - 1 : std::min(size_t(place), points.size()) - 1;
  const int64_t before = standing["score"].AsLong();
  const int64_t score = standing.Set("score", std::max<int64_t>(0, before + std::stoll(points.at(index)))).AsLong();
  for (auto& league : Table::Of("gameplay/Versus").Find(versus).List("leagues")) {
    if (score >= int64_t(League(league).Number("pointsToReach"))) RiseTo(standing, league);
  }
  const std::string best = standing["bestLeague"].AsText();
  standing.Set("car", CarForOthers(call, call.account["race"]["car"].AsText()));
  standing.Set("rank", Ranking(call, versus, standing["league"].AsText()).RowOf(call.account)["position"]);
  Value result = standing;
  result.Set("change", score - before);
  call.answer.Set("versus", result);
  StartLeagueOffer(call, int64_t(League(best).Number("order")));
}

void ShowLeaderboard(Call& call) {
  const std::string& versus = call.Text("versusID");
  Standing(call, versus);                              // refuses an unknown one
  Ranking(call, versus, call.Text("leagueID")).Answer(call);
}

void SetFlag(Call& call) {                             // the bonus of a league is claimed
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

const Family versus({.calls = {{"raceGetOpponents", FindOpponents}, {"profileVersusFlag", SetFlag}, {"statsVersusLeaderboard", ShowLeaderboard}},
                     .begin = Begin, .profile = Profile, .raceEnds = EndRace});

}  // namespace

bool IsVersusMode(const std::string& id) { return bool(Table::Of("gameplay/Versus").Find(id)); }

void TakeLeaguePrize(Call& call, const std::string& versus, const std::string& prizeCase) {
  Value& standing = Standing(call, versus);
  const std::string league = standing["pendingPrizeLeague"].AsText();
  if (league.empty() || League(league)["prizeCaseType"] != prizeCase) throw Refusal(ErrorCode::UNKNOWN_ERROR, "no prize " + prizeCase + " of " + versus + " waits");
  Value::List& later = standing.EditMap()["laterPrizes"].EditList();
  standing.Set("pendingPrizeLeague", later.empty() ? Value("") : later.front());
  if (!later.empty()) later.erase(later.begin());
}

}  // namespace server
