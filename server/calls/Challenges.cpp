#include "server/CallGroup.h"
#include "server/calls/ChallengeOffers.h"
#include "server/calls/ChallengeRounds.h"
#include "server/calls/Wallet.h"

// Describes the daily challenges to the game, and lists the players' results on their leaderboards.
namespace server {
namespace {

// The server numbers rounds by days since 1970. Players see smaller numbers: round 1 was on 1 January 2026.
constexpr int64_t dayBeforeFirstRound = 20453;  // days since 1970
int64_t ShownNumber(int64_t round) { return round - dayBeforeFirstRound; }
int64_t RoundOf(int64_t shownNumber) { return shownNumber + dayBeforeFirstRound; }

// ---- types of cars that a challenge requires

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
  for (int64_t weekday = round % sponsorDays; weekday < sponsorDays; ++weekday) {
    const std::string carType = carTypes[weekday];
    Value::Map restriction;
    if (!carType.empty() && CanOwnCarType(call, carType)) restriction["carTypes"] = Value::List{carType};
    restrictions.push_back(std::move(restriction));
  }
  return restrictions;
}

// ---- descriptions for the game

Value DescribeRound(const Call& call, const Table::Row& challenge, int64_t round) {
  const Leaderboard ranking = ChallengeRanking(call, challenge, round);
  const int64_t end = ChallengeRoundEnd(round);
  Value description = Value::Map{{"eventRoundID", ShownNumber(round)}, {"eventStart", round * day}, {"eventEnd", end},
      {"nextRound", end}, {"seed", ChallengeRoundSeed(challenge, round)}, {"tierID", ChallengeTierOf(challenge)},
      {"cashCap", ChallengeCashCap(call, challenge, round)}, {"leaders", ranking.Top(challengeLeaders)},
      {"restrictions", Restrictions(call, challenge, round)}};
  call.AddPicture(description, challenge["id"]);
  if (!ranking.OwnRow().IsNone()) description.Set("myBest", ranking.OwnRow());
  const Value& offer = ChallengeResult(call, challenge["id"], round)["offer"];
  if (IsChallengeOfferAvailable(offer, round, call.now)) description.Set("offer", DescribeChallengeOffer(challenge, round, offer));
  return description;
}

// Returns the player's row on the leaderboard of a past round, with the position for which there is a prize.
//   ownRow   the row as it is stored; none if the round was deleted, after a week. The row is then made from the prize's data.
Value RowWithPosition(const Call& call, const Value& ownRow, const Value& prize) {
  Value row = ownRow;
  if (row.IsNone())
    row = Leaderboard::RowOf(call.account, prize["points"].AsLong(), Value::Map{{"display", ""}, {"pi", prize["pi"]}});
  row.Set("position", prize["position"]);
  return row;
}

// Describes a past round whose prize hasn't been claimed. prize: from the section "prizes"
Value DescribePastRound(const Call& call, const Table::Row& challenge, const Value& prize) {
  const Value& details = prize["details"];
  Value description = DescribeRound(call, challenge, details["day"].AsLong());
  description.Set("prizeID", prize["id"]);
  description.Set("myBest", RowWithPosition(call, description["myBest"], details));
  return description;
}

void RespondWithChallenges(Call& call) {
  Value::Map challenges;
  const int64_t round = ChallengeRoundAt(call.now);
  for (auto challenge : ChallengesInRound(round))
    challenges[challenge["id"]] = Value::Map{{"currentRound", DescribeRound(call, challenge, round)}};
  // The game shows past rounds before today's round, even if the sponsor's week is over.
  for (auto& prize : call.account["prizes"].AsList()) {
    const auto challenge = ChallengeSheet().Find(prize["details"]["type"].AsText());
    if (challenge) challenges[challenge["id"]].Set("pastRoundWithPrize", DescribePastRound(call, challenge, prize));
  }
  call.response.Set("challenges", std::move(challenges));
}

// ---- leaderboards

void ShowLeaderboard(Call& call) {
  const auto challenge = ChallengeSheet().Find(call.Text("challengeID"));
  if (!challenge) throw Refusal(ErrorCode::DAILY_NO_DAILY_CHALLENGE, "unknown challenge: " + call.Text("challengeID"));
  ChallengeRanking(call, challenge, RoundOf(call.Number("challengeRoundID"))).Respond(call);
}

void AddToListing(const Value& account, Listing& listing) {
  for (auto& [id, rounds] : account["challenges"].AsMap()) {
    for (auto& [round, result] : rounds.AsMap()) {
      const int64_t score = result["score"].AsLong();
      if (!score) continue;
      listing.standings[ChallengeRoundName(id, std::stoll(round))] =
          Leaderboard::StandingWith(account, score, result["car"], result["meta"]);
    }
  }
}

const CallGroup challenges(
    {.calls = {{"challengeGetAllData", RespondWithChallenges}, {"statsChallengeLeaderboard", ShowLeaderboard}},
        .addToProfile = RespondWithChallenges,
        .addToEvents = RespondWithChallenges,
        .addToListing = AddToListing});

}  // namespace
}  // namespace server
