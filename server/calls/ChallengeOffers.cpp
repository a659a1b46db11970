/*
 * Sells upgrade cards to players who reach a good rank in a challenge. StartChallengeOffer writes
 * the offer into the result of a round, and DescribeChallengeOffer turns it into the form for the
 * game. Buy finds the offer again by its name in the account's challenges, takes the gold, gives
 * the cards in a case and marks the offer as bought.
 */
#include "server/calls/ChallengeOffers.h"
#include "server/CallGroup.h"
#include "server/calls/Cases.h"
#include "server/calls/ChallengeRounds.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

struct OfferStep {
  int64_t lowestRank;  // the offer is for players up to this rank
  int64_t cards;
  int64_t gold;  // price of all cards
};
// Ordered from the best rank down, since the search takes the first step that fits: rank 12 misses
// 10 and gets the step for 25, with 30 cards for 80 gold. Ranks beyond 100 get no offer.
constexpr OfferStep offerSteps[] = {
    {.lowestRank = 10, .cards = 40, .gold = 100},
    {.lowestRank = 25, .cards = 30, .gold = 80},
    {.lowestRank = 50, .cards = 20, .gold = 60},
    {.lowestRank = 100, .cards = 10, .gold = 35},
};

// The game only has texts for the offers of these challenges.
bool HasOffers(const Table::Row& challenge) {
  constexpr std::string_view ids[] = {"Daily_Distance", "Daily_Takedown", "Daily_Distance_Siberia", "Daily_Takedown_Siberia"};
  return std::ranges::count(ids, challenge["id"]);
}

// Returns the offer with this name if the player can still buy it; null if not.
Value* FindAvailableOffer(Call& call, const std::string& name) {
  for (auto& [challenge, rounds] : call.Section("challenges").EditMap()) {
    for (auto& [round, result] : rounds.EditMap()) {
      const Value& offer = result["offer"];
      // The key of the map is the round's number as text. It has to be passed on because the offer
      // doesn't store its end.
      if (offer["name"].AsText() == name && IsChallengeOfferAvailable(offer, std::stoll(round), call.now))
        return &result.EditMap()["offer"];
    }
  }
  return nullptr;
}

void Buy(Call& call) {
  constexpr const char* offerCase = "SpecialOffer_0001";  // shows the bought cards
  const std::string& name = call.Text("offerName");
  Value* const offer = FindAvailableOffer(call, name);
  if (!offer) throw Refusal(ErrorCode::UNKNOWN_ERROR, "unavailable offer: " + name);
  const std::string item = "u_" + (*offer)["car"].AsText();
  // Comes before the case, so that nothing is given and the offer stays open if this throws.
  ChangeItem(call, "c_Gold", -(*offer)["gold"].AsLong());
  GiveCaseWith(call, offerCase, Value::Map{{item, (*offer)["cards"]}});
  offer->Set("bought", call.now);
}

const CallGroup challengeOffers({.calls = {{"profileClaimSpecialOffer", Buy}}});

}  // namespace

void StartChallengeOffer(const ChallengeRank& achieved, int64_t now, Value& result) {
  // A rank below 1 has to be excluded here, or it would match the first step.
  if (achieved.rank < 1 || achieved.car.empty() || !HasOffers(achieved.challenge)) return;
  const auto step = std::ranges::find_if(offerSteps, [&](const OfferStep& other) { return achieved.rank <= other.lowestRank; });
  if (step == std::end(offerSteps)) return;
  const Value& previousOffer = result["offer"];
  // Only a better step replaces an offer. After the step for 50, rank 30 changes nothing, but rank
  // 20 brings the step for 25, which can be bought even if the earlier one was.
  const bool isBetter = previousOffer.IsNone() || step->lowestRank < previousOffer["position"].AsLong();
  if (!isBetter) return;

  // Contains the step, so that a call with the name of a replaced offer finds nothing instead of
  // buying the new one at another price.
  const std::string uniqueName =
      achieved.challenge["id"] + "_" + std::to_string(achieved.round) + "_" + std::to_string(step->lowestRank);
  result.Set("offer",
      Value::Map{{"name", uniqueName}, {"position", step->lowestRank}, {"cards", step->cards}, {"gold", step->gold},
          {"car", achieved.car}, {"start", now}, {"bought", 0}});
}

bool IsChallengeOfferAvailable(const Value& offer, int64_t round, int64_t now) {
  // An offer ends with its round, however late it started.
  return offer.IsMap() && !offer["bought"].AsLong() && now < ChallengeRoundEnd(round);
}

Value DescribeChallengeOffer(const Table::Row& challenge, int64_t round, const Value& offer) {
  constexpr const char* usualHost = "Char_Wrenna";  // presents the offers of challenges without a host
  const std::string& host = challenge["characterId"];
  const std::string item = "u_" + offer["car"].AsText();
  return Value::Map{{"offerName", offer["name"]}, {"gold", offer["gold"]}, {"offerStart", offer["start"]},
      {"offerEnd", ChallengeRoundEnd(round)}, {"offerCharacter", host.empty() ? usualHost : host},
      {"carDetails", Value::Map{{"carType", offer["car"]}}},
      {"details",
          // "copy", "description" and "additional" are ids of texts in ui/Copy.tsv.
          Value::Map{{"positionRequired", offer["position"]}, {"copy", "LeaderboardOffer_" + challenge["id"]},
              {"description", "LeaderboardOffer_description"}, {"additional", "LeaderboardOffer_cards"}}},
      {"rewards", Value::Map{{"items", Value::Map{{item, offer["cards"]}}}}}};
}

}  // namespace server
