#include "server/CallGroup.h"
#include "server/LiveFile.h"
#include "server/Tables.h"
#include "server/calls/Garage.h"
#include "server/calls/Store.h"

// Special offers (assets/server/offers.json). Each can be bought once while it runs. There are two kinds:
//   dated      run at fixed dates, for all players
//   personal   start when the player reaches a versus league or, for the first offer, visits the store
namespace server {
namespace {

const Value& AllOffers() {
  static LiveFile file("server/offers.json");
  return file.Read();
}

constexpr const char* firstOfferName = "promoOffer1";

// Returns none if there is no such offer.
const Value& FindOffer(const std::string& name) {
  static const Value none;
  for (auto& offer : AllOffers().AsList())
    if (offer["offerName"].AsText() == name) return offer;
  return none;
}

bool IsDated(const Value& offer) { return offer.Has("first"); }  // "first": start of its first period

// Returns when the offer runs for the player. Empty if a dated offer isn't running now, or if a personal one hasn't started yet.
std::optional<Window> OfferWindow(const Call& call, const Value& offer) {
  if (IsDated(offer)) return RunningWindow(offer, call.now);
  const Value& window = call.account["offers"][offer["offerName"].AsText()];
  if (!window.Has("start")) return {};
  return Window{window["start"].AsLong(), window["end"].AsLong()};
}

Table::Row ProductOf(const Value& offer) {  // row of the sheet common/IAP
  const auto pack = Table::Of("common/OfferPacks").Find(offer["offerName"].AsText());
  return Table::Of("common/IAP").Find(pack["iap"]);
}

std::optional<int64_t> PurchaseTime(const Call& call, const Value& offer) {  // empty: not bought yet
  const Value& time = call.account["offers"][offer["offerName"].AsText()]["bought"];
  if (time.IsNone()) return {};
  return time.AsLong();
}

bool IsDatedOfferOpen(const Call& call, const Value& offer) {
  const auto window = OfferWindow(call, offer);
  if (!window) return false;
  const auto purchaseTime = PurchaseTime(call, offer);
  if (!purchaseTime) return true;
  const bool wasBoughtInEarlierPeriod = *purchaseTime < window->start;
  return wasBoughtInEarlierPeriod && ProductOf(offer)["isConsumable"] == "true";
}

// Offers that haven't started are open, too, since the game decides when the player sees them.
bool IsPersonalOfferOpen(const Call& call, const Value& offer) {
  const auto window = OfferWindow(call, offer);
  const bool hasEnded = window && call.now >= window->end;
  return !PurchaseTime(call, offer) && !hasEnded;
}

bool IsOffered(const Call& call, const Value& offer) {
  if (HasCar(call, offer["rewards"]["car"].AsText())) return false;  // won meanwhile; a player can't have the same car twice
  return IsDated(offer) ? IsDatedOfferOpen(call, offer) : IsPersonalOfferOpen(call, offer);
}

// Starts an offer for the player. Does nothing if it has run already.
void StartIfNew(Call& call, const std::string& name) {
  const Value& offer = FindOffer(name);
  if (offer.IsNone() || call.account["offers"].Has(name)) return;
  call.Section("offers").Set(name, Value::Map{{"start", call.now}, {"end", call.now + offer["duration"].AsLong() * hour}});
}

// Starts the first offer when the player sees it. The game can't start league offers: they start when the player reaches the
// league.
void ShowOffers(Call& call) {
  if (call.Text("trigger") == firstOfferName) StartIfNew(call, firstOfferName);
  RespondWithOffers(call);
}

void InitAccount(Call& call) { call.Section("offers") = Value::Map{}; }

const CallGroup offers(
    {.calls = {{"profileSpecialOffers", ShowOffers}}, .initAccount = InitAccount, .addToProfile = RespondWithOffers});

}  // namespace

void RespondWithOffers(Call& call) {
  Value::List available;
  for (const Value& offer : AllOffers().AsList()) {
    if (!IsOffered(call, offer)) continue;
    const Table::Row product = ProductOf(offer);
    const Window window = OfferWindow(call, offer).value_or(Window());  // zeros if it hasn't started
    Value description = offer;
    description.Set("iap", product["id"]);
    description.Set("sku", product["sku"]);
    description.Set("offerStart", window.start);
    description.Set("offerEnd", window.end);
    available.push_back(std::move(description));
  }
  call.response.Set("offersAvailable", std::move(available));
}

// Starts the offer of a league, and ends the previous one, since only one league offer runs at a time. The offers of leagues that
// the player has skipped never run.
void StartLeagueOffer(Call& call, int64_t league) {
  // The first league has no offer, so the offers of the second to tenth league have the numbers 1 to 9.
  const auto nameOf = [](int64_t leagueNumber) { return "versusPromotion0" + std::to_string(leagueNumber - 1); };
  if (league < 2 || call.account["offers"].Has(nameOf(league))) return;
  for (int64_t lower = 2; lower < league; ++lower) {
    Value& lowerOffer = call.Section("offers").EditMap()[nameOf(lower)];
    const bool wasSkipped = lowerOffer.IsNone(), isRunning = lowerOffer["end"].AsLong() > call.now;
    if (wasSkipped) lowerOffer = Value::Map{{"start", call.now}, {"end", call.now}};
    if (isRunning) lowerOffer.Set("end", call.now);
  }
  StartIfNew(call, nameOf(league));
  RespondWithOffers(call);
}

const Value& OfferRewards(const std::string& name) { return FindOffer(name)["rewards"]; }

void MarkOfferBought(Call& call, const std::string& name) { call.Section("offers").EditMap()[name].Set("bought", call.now); }

}  // namespace server
