#include "server/calls/ChallengeOffers.h"
#include "server/CallGroup.h"
#include "server/calls/Cases.h"
#include "server/calls/ChallengeRounds.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

// The offer for players up to this position, with its number of cards and its price in gold.
struct OfferStep {
  int64_t position;
  int64_t cards;
  int64_t gold;
};
constexpr OfferStep offerSteps[] = {{10, 40, 100}, {25, 30, 80}, {50, 20, 60}, {100, 10, 35}};

constexpr const char* usualHost = "Char_Wrenna";  // presents the offers of challenges without a host

// Challenges that have offers. For other challenges, the game has no texts.
constexpr std::string_view challengesWithOffers[] = {
    "Daily_Distance", "Daily_Takedown", "Daily_Distance_Siberia", "Daily_Takedown_Siberia"};

struct FoundOffer {
  Value* offer = nullptr;
  int64_t round = 0;  // round of the challenge to which the offer belongs
};
FoundOffer FindOffer(Call& call, const std::string& name) {
  for (auto& [id, rounds] : call.Section("challenges").EditMap())
    for (auto& [round, result] : rounds.EditMap())
      if (result["offer"]["name"].AsText() == name) return {&result.EditMap()["offer"], std::stoll(round)};
  return {};
}

void Claim(Call& call) {
  const std::string& name = call.Text("offerName");
  const auto [offer, round] = FindOffer(call, name);
  if (!offer || !IsChallengeOfferAvailable(*offer, round, call.now))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "unavailable offer: " + name);
  ChangeItem(call, "c_Gold", -(*offer)["gold"].AsLong());
  constexpr const char* offerCase = "SpecialOffer_0001";  // shows the bought cards
  GiveCaseWith(call, offerCase, Value::Map{{"u_" + (*offer)["car"].AsText(), (*offer)["cards"]}});
  offer->Set("bought", call.now);
}

const CallGroup challengeOffers({.calls = {{"profileClaimSpecialOffer", Claim}}});

}  // namespace

void StartChallengeOffer(
    const Table::Row& challenge, int64_t round, int64_t rank, const std::string& car, int64_t now, Value& result) {
  if (rank < 1 || car.empty() || !std::ranges::count(challengesWithOffers, challenge["id"])) return;
  const auto step = std::ranges::find_if(offerSteps, [=](const OfferStep& candidate) { return rank <= candidate.position; });
  if (step == std::end(offerSteps)) return;
  const Value& previousOffer = result["offer"];
  if (previousOffer.IsMap() && previousOffer["position"].AsLong() <= step->position) return;
  const std::string name = challenge["id"] + "_" + std::to_string(round) + "_" + std::to_string(step->position);  // unique
  result.Set("offer",
      Value::Map{{"name", name}, {"position", step->position}, {"cards", step->cards}, {"gold", step->gold}, {"car", car},
          {"start", now}, {"bought", 0}});
}

bool IsChallengeOfferAvailable(const Value& offer, int64_t round, int64_t now) {
  return offer.IsMap() && !offer["bought"].AsLong() && now < ChallengeRoundEnd(round);
}

Value DescribeChallengeOffer(const Table::Row& challenge, int64_t round, const Value& offer) {
  return Value::Map{{"offerName", offer["name"]}, {"gold", offer["gold"]}, {"offerStart", offer["start"]},
      {"offerEnd", ChallengeRoundEnd(round)},
      {"offerCharacter", challenge["characterId"].empty() ? usualHost : challenge["characterId"]},
      {"carDetails", Value::Map{{"carType", offer["car"]}}},
      {"details",
          // "copy", "description" and "additional" are ids of texts in ui/Copy.tsv.
          Value::Map{{"positionRequired", offer["position"]}, {"copy", "LeaderboardOffer_" + challenge["id"]},
              {"description", "LeaderboardOffer_description"}, {"additional", "LeaderboardOffer_cards"}}},
      {"rewards", Value::Map{{"items", Value::Map{{"u_" + offer["car"].AsText(), offer["cards"]}}}}}};
}

}  // namespace server
