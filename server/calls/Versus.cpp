#include "server/calls/Versus.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "server/Tables.h"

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

const Family versus({.calls = {{"raceGetOpponents", FindOpponents}, {"profileVersusFlag", SetFlag}}, .begin = Begin, .profile = Profile});

}  // namespace

bool IsVersusRace(const Value& race) { return race.Has("versus"); }
bool IsVersusMode(const std::string& id) { return bool(Table::Of("gameplay/Versus").Find(id)); }

void TakeLeaguePrize(Call& call, const std::string& versus) {
  Value& standing = Standing(call, versus);
  if (standing["pendingPrizeLeague"].AsText().empty()) throw Refusal(ErrorCode::UNKNOWN_ERROR, "no prize of " + versus + " waits");
  standing.Set("pendingPrizeLeague", "");
}

void EndVersusRace(Call& call, const Value& race, int64_t place) {
  const std::string& versus = race["versus"].AsText();
  Value& standing = Standing(call, versus);
  const auto points = League(standing["league"].AsText()).List("pointsPerPosition");
  if (points.empty()) return;
  const size_t index = place < 1 ? points.size() - 1 : std::min(size_t(place), points.size()) - 1;
  const int64_t before = standing["score"].AsLong();
  const int64_t score = standing.Set("score", std::max<int64_t>(0, before + std::stoll(points[index]))).AsLong();
  for (auto& id : Table::Of("gameplay/Versus").Find(versus).List("leagues")) {
    if (score < int64_t(League(id).Number("pointsToReach"))) break;
    standing.Set("league", id);
  }
  if (League(standing["league"].AsText()).Number("order") > League(standing["bestLeague"].AsText()).Number("order")) {
    standing.Set("bestLeague", standing["league"]);
    standing.Set("pendingPrizeLeague", standing["league"]);
  }
  Value result = standing;
  result.Set("change", score - before);
  call.answer.Set("versus", result);
}

}  // namespace server
