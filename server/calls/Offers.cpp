#include "server/CallGroup.h"
#include "server/LiveFile.h"
#include "server/Tables.h"
#include "server/calls/Garage.h"
#include "server/calls/Store.h"

// Special offers (assets/server/offers.json). Some run at certain dates, for all players; some start when the player reaches a
// versus league; the first one starts when the player visits the store. Each can be bought once while it runs.
namespace server {
namespace {

const Value& AllOffers() {
  static LiveFile file("server/offers.json");
  return file.Read();
}

bool RunsAtCertainDates(const Value& offer) { return offer.Has("first"); }

// Returns when the offer runs for the player; zeros if it hasn't started.
Window OfferWindow(const Call& call, const Value& offer) {
  if (RunsAtCertainDates(offer)) return RunningWindow(offer, call.now).value_or(Window());
  const Value& window = call.account["offers"][offer["offerName"].AsText()];
  return {window["start"].AsLong(), window["end"].AsLong()};
}

bool CanBeBoughtAgain(const std::string& name) {
  const auto pack = Table::Of("common/OfferPacks").Find(name);
  return Table::Of("common/IAP").Find(pack["iap"])["isConsumable"] == "true";
}

bool IsOffered(const Call& call, const Value& offer) {
  if (HasCar(call, offer["rewards"]["car"].AsText())) return false;  // won meanwhile; a player can't have the same car twice
  const std::string& name = offer["offerName"].AsText();
  const Window window = OfferWindow(call, offer);
  const int64_t purchaseTime = call.account["offers"][name]["bought"].AsLong();  // 0: never
  if (RunsAtCertainDates(offer)) {
    const bool wasBoughtBefore = purchaseTime && purchaseTime < window.start;
    return window.start && (!purchaseTime || (wasBoughtBefore && CanBeBoughtAgain(name)));
  }
  // The game also needs offers that haven't started, since it decides when the player sees them.
  const bool hasEnded = window.end && call.now >= window.end;
  return !purchaseTime && !hasEnded;
}

// Starts an offer for the player. Does nothing if it has run already.
void StartIfNew(Call& call, const std::string& name) {
  for (auto& offer : AllOffers().AsList()) {
    if (offer["offerName"].AsText() != name || RunsAtCertainDates(offer) || call.account["offers"].Has(name)) continue;
    call.Section("offers").Set(name, Value::Map{{"start", call.now}, {"end", call.now + offer["duration"].AsLong() * hour}});
  }
}

void Trigger(Call& call) {
  StartIfNew(call, call.Text("trigger"));
  RespondWithOffers(call);
}

void InitAccount(Call& call) { call.Section("offers") = Value::Map{}; }

const CallGroup offers(
    {.calls = {{"profileSpecialOffers", Trigger}}, .initAccount = InitAccount, .addToProfile = RespondWithOffers});

}  // namespace

void RespondWithOffers(Call& call) {
  Value::List available;
  for (Value offer : AllOffers().AsList()) {
    if (!IsOffered(call, offer)) continue;
    const std::string product = Table::Of("common/OfferPacks").Find(offer["offerName"].AsText())["iap"];
    const Window window = OfferWindow(call, offer);
    offer.Set("iap", product);
    offer.Set("sku", Table::Of("common/IAP").Find(product)["sku"]);
    offer.Set("offerStart", window.start);
    offer.Set("offerEnd", window.end);
    available.push_back(std::move(offer));
  }
  call.response.Set("offersAvailable", std::move(available));
}

// Starts the offer of a league, and ends the previous one, since only one league offer runs at a time. The offers of leagues that
// the player has skipped never run.
void StartLeagueOffer(Call& call, int64_t league) {
  // The first league has no offer, so the second one has number 1.
  const auto nameOf = [](int64_t leagueNumber) { return "versusPromotion0" + std::to_string(leagueNumber - 1); };
  if (league < 2 || call.account["offers"].Has(nameOf(league))) return;
  for (int64_t lower = 2; lower < league; ++lower) {
    Value& previousOffer = call.Section("offers").EditMap()[nameOf(lower)];
    const bool isRunning = previousOffer["end"].AsLong() > call.now, wasSkipped = previousOffer.IsNone();
    if (isRunning || wasSkipped) previousOffer = Value::Map{{"start", call.now}, {"end", call.now}};
  }
  StartIfNew(call, nameOf(league));
  RespondWithOffers(call);
}

const Value& OfferRewards(const std::string& name) {
  static const Value none;
  for (auto& offer : AllOffers().AsList())
    if (offer["offerName"].AsText() == name) return offer["rewards"];
  return none;
}

void MarkOfferBought(Call& call, const std::string& name) { call.Section("offers").EditMap()[name].Set("bought", call.now); }

}  // namespace server
