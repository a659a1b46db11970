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

constexpr const char* firstOffer = "promoOffer1";

// Returns none if there is no such offer.
const Value& FindOffer(const std::string& name) {
  static const Value none;
  for (auto& offer : AllOffers().AsList())
    if (offer["offerName"].AsText() == name) return offer;
  return none;
}

bool RunsAtCertainDates(const Value& offer) { return offer.Has("first"); }  // "first": start of its first period

// Returns when the offer runs for the player. An offer with certain dates: none unless it is running now. Any other: none until the
// player has started it; its window stays after the end.
std::optional<Window> OfferWindow(const Call& call, const Value& offer) {
  if (RunsAtCertainDates(offer)) return RunningWindow(offer, call.now);
  const Value& window = call.account["offers"][offer["offerName"].AsText()];
  if (!window.Has("start")) return {};
  return Window{window["start"].AsLong(), window["end"].AsLong()};
}

bool CanBeBoughtAgain(const std::string& name) {  // in the offer's next period
  const auto pack = Table::Of("common/OfferPacks").Find(name);
  return Table::Of("common/IAP").Find(pack["iap"])["isConsumable"] == "true";
}

int64_t PurchaseTime(const Call& call, const Value& offer) {  // 0: never
  return call.account["offers"][offer["offerName"].AsText()]["bought"].AsLong();
}

bool IsDatedOfferOpen(const Call& call, const Value& offer) {
  const auto window = OfferWindow(call, offer);
  if (!window) return false;
  const int64_t purchaseTime = PurchaseTime(call, offer);
  const bool wasBoughtInEarlierPeriod = purchaseTime && purchaseTime < window->start;
  return !purchaseTime || (wasBoughtInEarlierPeriod && CanBeBoughtAgain(offer["offerName"].AsText()));
}

// An offer without certain dates starts for each player at another time. Offers that haven't started are open, too, since the game
// decides when the player sees them.
bool IsPersonalOfferOpen(const Call& call, const Value& offer) {
  const auto window = OfferWindow(call, offer);
  const bool hasEnded = window && call.now >= window->end;
  return !PurchaseTime(call, offer) && !hasEnded;
}

bool IsOffered(const Call& call, const Value& offer) {
  if (HasCar(call, offer["rewards"]["car"].AsText())) return false;  // won meanwhile; a player can't have the same car twice
  return RunsAtCertainDates(offer) ? IsDatedOfferOpen(call, offer) : IsPersonalOfferOpen(call, offer);
}

// Starts an offer for the player. Does nothing if it has run already.
void StartIfNew(Call& call, const std::string& name) {
  const Value& offer = FindOffer(name);
  if (offer.IsNone() || call.account["offers"].Has(name)) return;
  call.Section("offers").Set(name, Value::Map{{"start", call.now}, {"end", call.now + offer["duration"].AsLong() * hour}});
}

// Starts the first offer when the player sees it. The game can't start league offers: they start when the player reaches the
// league.
void Trigger(Call& call) {
  if (call.Text("trigger") == firstOffer) StartIfNew(call, firstOffer);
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
    const Window window = OfferWindow(call, offer).value_or(Window());  // zeros if it hasn't started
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
  // There are ten leagues. The first league has no offer, so the offer of the second league has number 1.
  const auto nameOf = [](int64_t leagueNumber) { return "versusPromotion0" + std::to_string(leagueNumber - 1); };
  if (league < 2 || call.account["offers"].Has(nameOf(league))) return;
  for (int64_t lower = 2; lower < league; ++lower) {
    Value& lowerOffer = call.Section("offers").EditMap()[nameOf(lower)];
    const bool isRunning = lowerOffer["end"].AsLong() > call.now;
    const bool wasSkipped = lowerOffer.IsNone();
    if (isRunning || wasSkipped) lowerOffer = Value::Map{{"start", call.now}, {"end", call.now}};
  }
  StartIfNew(call, nameOf(league));
  RespondWithOffers(call);
}

const Value& OfferRewards(const std::string& name) { return FindOffer(name)["rewards"]; }

void MarkOfferBought(Call& call, const std::string& name) { call.Section("offers").EditMap()[name].Set("bought", call.now); }

}  // namespace server
