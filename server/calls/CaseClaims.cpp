#include "server/calls/CaseClaims.h"
#include <optional>
#include "server/calls/CaseRewards.h"
#include "server/calls/Earnings.h"
#include "server/calls/Series.h"
#include "server/calls/Store.h"
#include "server/calls/Versus.h"

namespace server {
namespace {

// Uses up a prize for a place in a daily challenge.
void ClaimChallengePrize(Call& call, const std::string& caseId) {
  Value::List& prizes = call.Section("prizes").EditList();
  const auto prize = std::ranges::find(prizes, call.Number("prizeID"), [](const Value& other) { return other["id"].AsLong(); });
  if (prize == prizes.end() || (*prize)["caseID"].AsText() != caseId)
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "this prize can't be claimed");
  prizes.erase(prize);
}

// ---- mission cases

// Returns the stars that a mission case costs; none for other cases.
std::optional<int64_t> PriceInStars(const std::string& id) {
  for (auto row : Table::Of("common/MissionCaseOrder").Rows())
    if (row["missionCase"] == id) return int64_t(row.Number("starsCost"));
  return {};
}

bool PaysStars(const Call& call, int64_t price) { return -call.parameters["items"]["c_Star"].AsLong() >= price; }

// ---- gifts

// Returns the days after which a player can get this gift again; none for cases that aren't gifts.
std::optional<int64_t> DaysBetweenGifts(const Table::Row& row) {
  if (row["caseType"] == "UpdateApp") return 1;  // rewards players for installing a new version of the game
  for (auto reward : Table::Of("common/UserReturnedRewards").Rows())
    if (reward["caseID"] == row["id"]) return int64_t(reward.Number("daysAway"));
  return {};
}

// Records that the player gets a gift. Returns false if the previous gift of this type was too recent.
bool TakeGift(Call& call, const std::string& caseType, int64_t daysBetweenGifts) {
  constexpr int64_t tolerance = hour;  // the game's clock may be ahead
  Value& gains = ReportableGains(call);
  const std::string key = "last" + caseType;  // "lastReturningUser" or "lastUpdateApp"
  const int64_t lastGift = gains[key].AsLong();
  const bool isTooEarly = call.now < lastGift + daysBetweenGifts * day - tolerance;
  const bool wasClockPutBack = call.now < lastGift;
  if (isTooEarly && !wasClockPutBack) return false;
  gains.Set(key, call.now);
  return true;
}

// ---- versus races

// Players win cases in a fixed order, which repeats. Returns true if this case has no more cards than the case that is due. The
// game may be one case behind or ahead, if a response got lost.
bool IsDue(const Call& call, const Table::Row& wonCase) {
  const auto order = Table::Of("common/SlotCaseOrder").Rows();
  if (order.empty()) return true;
  const size_t wonCases = size_t(call.account["cases"]["slotCount"].AsLong());
  const size_t due = wonCases + order.size();  // the added size keeps due - 1 from being negative; the modulo below removes it
  for (const size_t number : {due - 1, due, due + 1}) {
    const Table::Row expected = FirstCaseOfType(order[number % order.size()]["caseType"]);
    if (wonCase.Number("totalCards") <= expected.Number("totalCards")) return true;
  }
  return false;
}

// Records that the player gets the case of a versus race. Returns false if no won case is left, or if a different case is due.
bool TakeWonCase(Call& call, const Table::Row& row) {
  Value& gains = ReportableGains(call);
  const int64_t wonCases = gains["cases"].AsLong();
  const bool isSlotCase = bool(Table::Of("common/SlotCases").Find(row["id"]));
  if (!isSlotCase || !wonCases || !IsDue(call, row)) return false;
  gains.Set("cases", wonCases - 1);
  return true;
}

// Returns false if the player can't have earned the case.
bool TakeEarnedCase(Call& call, const std::string& id) {
  if (const auto price = PriceInStars(id)) return PaysStars(call, *price);
  const Table::Row row = CaseWithId(id);
  if (const auto days = DaysBetweenGifts(row)) return TakeGift(call, row["caseType"], *days);
  return TakeWonCase(call, row);
}

}  // namespace

void ClaimCase(Call& call, const std::string& id) {
  if (call.parameters.Has("prizeID")) return ClaimChallengePrize(call, id);
  // To claim a league's prize, the game sends the versus mode as "caseLeague".
  const std::string& versusMode = call.parameters["caseLeague"].AsText();
  if (IsVersusMode(versusMode)) return ClaimLeaguePrize(call, versusMode, id);
  if (IsSeriesPrize(id)) return ClaimSeriesPrize(call, id);
  if (IsSoldInStore(id)) return CheckCasePrice(call, id);
  if (!TakeEarnedCase(call, id) && !AcceptUnearned(call, "the case " + id))
    throw Refusal(ErrorCode::PENDING_CASE_INVALID, "the player hasn't won the case " + id);
}

}  // namespace server
