/*
 * Turns the server's store and offer responses into lists of items, and sends purchases and
 * triggered offers to the server. Refreshes and purchases both lead to ParseStore, which replaces
 * the lists that a response contains and sets the time at which new upgrade cards are due; that
 * time decides whether RefreshStoreIfRequired makes a call. Offers take a separate path through
 * ParseOffersAvailable. Failed calls leave the lists as they are.
 */
#include "game/profile/UserStoreData.h"
#include "core/QuonLog.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "engine/core/Frame.h"
#include "game/data/sheets/common/OfferPacks.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/cases/RewardData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/services/AnalyticsUtilities.h"

using engine::Value;

// ---- server responses

template <class T> static void ReadItems(const Value& list, UserStoreData::Items<T>& items) {
  // The list is rebuilt, not merged: an item that the new response lacks disappears, and an empty
  // section empties the list. Holders of a shared pointer to an old item keep that object.
  items.clear();
  for (const Value& entry : list.AsList()) {
    if (!entry.IsMap()) continue;
    if (const auto item = engine::MakeShared<T>(entry); item->IsKnown()) items.push_back(item);
    else QuonLog::LogError("Unknown store item, which isn't shown: " + engine::WriteJson(entry));
  }
}

void UserStoreData::ParseOffersAvailable(Row<DServerCall> item, int error) {
  if (item && error == ErrorCode::SUCCESS && item->ContainsKey("offersAvailable"))
    ReadItems(item->GetData()["offersAvailable"], offersAvailable);
}

// Returns the time in ticks when the server will offer other upgrade cards.
static int64_t NextCards(const Value& countdown) {
  constexpr int64_t halfADay = 12 * 3600 * engine::Clock::TicksPerSecond;
  // Despite its name, the countdown is a point in Unix time, not a duration. Without a number the
  // cards last 12 hours from now, which is 43,200 s, so that they still become due at some time.
  return countdown.IsNumber() ? DateTimeHelpers::UnixTimeToTicks(countdown.AsLong()) : UnbiasedTime::Now() + halfADay;
}

void UserStoreData::ParseStore(Row<DServerCall> item, int error) {
  if (!item || error != ErrorCode::SUCCESS) return;
  const Value& store = item->GetData()["store"];
  if (const Value& look = store["look"]; store.Has("look"))
    seasonalBundle = {.bundle = look["bundle"].AsText(), .url = look["url"].AsText(), .hash = look["hash"].AsText()};

  // Sections that the response doesn't have stay as they are.
  const Value& sections = store["sections"];
  const auto read = [&](const char* name, auto& items) {
    if (sections[name].IsMap()) ReadItems(sections[name]["items"], items);
  };
  read("cases", cases);
  read("cashPack", cash);
  read("goldPack", gold);
  read("purchaseCards", cards);
  read("misc", generic);
  // Depends on the section, as the cards do. Otherwise a response without cards would move the due
  // time by 12 hours while the old cards stay.
  if (sections["purchaseCards"].IsMap()) upgradeCardsNextRefresh = NextCards(sections["purchaseCards"]["countdown"]);
}

// Keeps the seasonal bundle, which is the same for all players.
void UserStoreData::DeleteLocalCache() {
  offersAvailable.clear();
  cases.clear();
  cash.clear();
  gold.clear();
  cards.clear();
  generic.clear();
  // With 0 new cards are due, so the next RefreshStoreIfRequired fetches the store again.
  upgradeCardsNextRefresh = 0;
  SalesDisplayedAtLaunch = false;
}

std::vector<engine::Shared<StoreItemData>> UserStoreData::GetAllStoreItemsOnSale() const {
  std::vector<engine::Shared<StoreItemData>> onSale;
  const auto add = [&](auto& items) {
    for (auto& item : items)
      if (item->HasSale()) onSale.emplace_back(item);
  };
  add(cases);
  add(cash);
  add(cards);
  return onSale;
}

// ---- upgrade cards

Row<DServerCall> UserStoreData::RefreshStoreIfRequired(const Callback& callback) {
  if (UnbiasedTime::Now() >= upgradeCardsNextRefresh) return RefreshStoreNow(callback);
  // The callback runs before this function returns, so it can't use the returned call yet. That
  // call is returned without being started.
  callback(nullptr, ErrorCode::SUCCESS);
  return Data_Common::ServerCalls().profileUpgradeCardsGet();
}

Row<DServerCall> UserStoreData::RefreshStoreNow(const Callback& callback) {
  const Row<DServerCall> call = Data_Common::ServerCalls().profileUpgradeCardsGet();
  call->Call(Value::List(), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    ParseStore(item, error);
    callback(item, error);
  }));
  return call;
}

static void TrackPurchase(const StoreCardItemData& card) {
  using Analytics::Utilities;
  Utilities::ClearTransactionCounts();
  Utilities::TRANSACTION_CASH = -card.Cost.Value;
  Utilities::COUNT = card.Value;
  if (card.Car) Utilities::SetCar(*card.Car);
  Data_Common::Tracking().Event_Store()->LogEvent(
      {.action = {"Purchase Result"}, .label = {"Upgrade Card", card.Car ? card.Car->id : ""}});
}

void UserStoreData::PurchaseUpgrade(engine::Shared<StoreCardItemData> card, const Callback& callback) {
  // The server gets the price as a change of the inventory, thus negative: a cost of 200 is sent
  // as -200 of the card's currency.
  const Value price = RewardData::CompileItemsForServer(DRewardable::GetRewardForCurrency(card->Cost.Type), -card->Cost.Value);
  Data_Common::ServerCalls().profileUpgradeCardsClaim()->Call(
      Value::List{card->ID, price}, engine::To(this, [this, card, callback](Row<DServerCall> item, int error) {
        // If this returns false, the callback isn't called either, so callers can't count on it to
        // end a wait.
        if (!Storage::User().InventoryData().ParseInventoryItemsChanged(item, error)) return;  // the missing currency is offered
        ParseStore(item, error);
        callback(item, error);
        // ParseStore may have dropped this card from the list; the captured shared pointer keeps
        // it alive until here.
        if (error == ErrorCode::SUCCESS) TrackPurchase(*card);
      }));
}

// ---- offers

UserStoreData::Offer UserStoreData::GetOfferData(const std::string& name) const {
  for (const Offer& offer : offersAvailable)
    if (offer->Name == name) return offer;
  return nullptr;
}

void UserStoreData::TriggerOffer(const Offer& offer) {
  if (!offer->IsTriggable()) return;
  // Starts the countdown without waiting for the server. A successful response then replaces the
  // offers with new objects, so an offer kept from before is no longer the one in the list.
  offer->SetTriggerTimes();
  TriggerServerOffer(offer->Name);
}
void UserStoreData::TriggerServerOffer(const std::string& idName) {
  Data_Common::ServerCalls().profileSpecialOffers()->Call(
      Value::List{idName}, engine::To<&UserStoreData::ParseOffersAvailable>(this));
}

// Offers count as new once their countdown runs. The first offer counts as new before that, since its countdown only starts when
// the player views it.
static bool IsNew(const StoreOfferData& offer) {
  if (offer.HasSeen()) return false;
  const bool isFirstOffer = offer.Name == "promoOffer1";
  return offer.IsAvailable() || (isFirstOffer && offer.IsTriggable());
}

bool UserStoreData::HasNewOffers() const { return bool(GetNewOffer()); }
UserStoreData::Offer UserStoreData::GetNewOffer() const {
  for (const Offer& offer : offersAvailable)
    if (IsNew(*offer)) return offer;
  return nullptr;
}

bool UserStoreData::CanShowNewOffers() const {
  const UserData& user = Storage::User();
  const auto versus = Data_Gameplay::Versus().Versus_4p()->GetInfo();
  // Null versus info counts as no new league, so it doesn't hold the offers back.
  const bool hasNewLeague = versus && versus->HasLeagueChanged();
  const bool isAnythingMoreImportant =
      user.TutorialData().IsInRestrictedTutorial() || user.NewsData().HasCriticalNews() || hasNewLeague;
  return HasNewOffers() && !isAnythingMoreImportant;
}

// ---- not called by the game yet

bool UserStoreData::DoesOfferIDExist(const std::string& name) {
  const Row<DOfferPack> pack = Data_Common::OfferPacks().Item(name);
  return pack && pack->GetIsIAPEnabled();
}
