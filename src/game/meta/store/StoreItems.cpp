/*
 * Turns the server's description of the store into items and offers. The base constructor reads
 * what the items share, such as cost and sale; the derived ones then look up the row, case or car
 * that IsKnown depends on. Sales and offers are timed with UnbiasedTime, in ticks. An offer starts
 * either with the server's times or with SetTriggerTimes, and Storage remembers across sessions
 * that it has been seen.
 */
#include "game/meta/store/StoreItems.h"
#include "core/QuonLog.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "core/extensions/EnumHelpers.h"
#include "engine/core/Frame.h"
#include "game/data/sheets/common/CashPacks.h"
#include "game/data/sheets/common/Generic.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/OfferPacks.h"
#include "game/data/sheets/common/StoreCases.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/Storage.h"

// A missing date stays 0 instead of being converted, because the constructor of StoreOfferData
// tests for 0.
static int64_t TicksOf(const engine::Value& date) {  // 0: no date
  return date.AsLong() ? DateTimeHelpers::UnixTimeToTicks(date.AsLong()) : 0;
}
// The cast gives null if the id stands for something other than a car. Callers rely on this to
// skip such ids or to report the item as unknown.
static Row<DCar> CarOf(const std::string& itemID) { return dynamic_cast<DCar*>(RewardData::ParseServerItemID(itemID).Get()); }

static StoreItemData::ItemType TypeOf(const std::string& category, const std::string& type) {
  using enum StoreItemData::ItemType;
  if (category == "currency" && type == "c_Cash") return Cash;
  if (category == "currency" && type == "c_Gold") return Gold;
  if (category == "cards") return Card;
  if (category == "special" && type == "NoAds") return RemoveAds;
  return Case;  // also for unknown items, which the store omits: see IsKnown
}

// Unknown names count as cash, which is also the default of StoreCostData.
static eCurrencyType CurrencyOf(const std::string& name) {
  if (name == "gold") return eCurrencyType::Gold;
  if (name == "iap") return eCurrencyType::IAP;
  return eCurrencyType::Cash;
}

// ---- items

static StoreSaleData ParseSale(const engine::Value& data) {
  return {
      .Percentage = data["discount"].AsFloat(),
      .OriginalCost = data["originalCost"]["qty"].AsInt(),
      .StartTime = TicksOf(data["dateStart"]),
      .EndTime = TicksOf(data["dateEnd"]),
  };
}

StoreItemData::StoreItemData(const engine::Value& data) {
  ID = data["itemID"].AsInt();
  const engine::Value& item = data["item"];
  Type = TypeOf(item["category"].AsText(), item["type"].AsText());
  Value = item["qty"].AsInt();
  const engine::Value& cost = data["cost"];
  Cost = {.Type = CurrencyOf(cost["type"].AsText()), .Value = cost["qty"].AsInt()};
  // Without a sale in the data, Sale stays nullopt, and HasSale and EndSale treat the cost as the
  // normal price.
  if (data["sale"].IsMap()) Sale = ParseSale(data["sale"]);
}

bool StoreItemData::EndSale() {
  if (!Sale) return true;  // already ended, for example by a popup that shows the same item
  if (Type == ItemType::Card || UnbiasedTime::Now() < Sale->EndTime) return false;
  // The original cost must be copied before reset destroys the sale. An item reduced from 100 to
  // 80 costs 100 again from here on.
  Cost.Value = Sale->OriginalCost;
  Sale.reset();
  return true;
}

StoreCaseItemData::StoreCaseItemData(const engine::Value& data)
    : StoreItemData(data), Data(Data_Common::StoreCases().Item(RowIdOf(data))) {
  // Without an id, Case stays null and IsKnown returns false, even if the row was found.
  if (const std::string& id = data["item"]["type"].AsText(); !id.empty()) Case = DCase::GetCase(id);
}
StoreCashItemData::StoreCashItemData(const engine::Value& data)
    : StoreItemData(data), Data(Data_Common::CashPacks().Item(RowIdOf(data))) {}
StoreGoldItemData::StoreGoldItemData(const engine::Value& data)
    : StoreItemData(data), Data(Data_Common::GoldPacks().Item(RowIdOf(data))) {}
StoreCardItemData::StoreCardItemData(const engine::Value& data)
    : StoreItemData(data), Car(CarOf(data["item"]["type"].AsText())), IsPurchased(data["purchased"].AsLong() == 1) {}
// Uses the protected default constructor, as there is no server data to parse; the item therefore
// has no sale and isn't purchased.
StoreCardItemData::StoreCardItemData(int id, Row<DCar> car, int amount, eCurrencyType currency, int price) : Car(car) {
  ID = id;
  Type = ItemType::Card;
  Value = amount;
  Cost = {.Type = currency, .Value = price};
}
StoreGenericItemData::StoreGenericItemData(const engine::Value& data)
    : StoreItemData(data), Data(Data_Common::Generic().Item(RowIdOf(data))) {}

// ---- offers

RewardsData::RewardsData(const engine::Value& data) {
  Cash = data["items"]["c_Cash"].AsFloat();
  Gold = data["items"]["c_Gold"].AsFloat();
  // The same map also holds the cash and gold read above; entries that don't resolve to a car are
  // skipped.
  for (auto& [id, amount] : data["items"].AsMap())
    if (const Row<DCar> car = CarOf(id)) UpgradeCards[car] = amount.AsInt();

  // A count of 250 is cut to 100 and one of -1 becomes 0. Converted to size_t directly, -1 would
  // ask for an enormous number of cases.
  constexpr int64_t maxCount = 100;  // largest accepted number of cases of one kind, in case the server's data is wrong
  for (auto& [id, count] : data["cases"].AsMap())
    if (const Row<DCase> dCase = DCase::GetCase(id))
      Cases.insert(Cases.end(), size_t(std::clamp<int64_t>(count.AsLong(), 0, maxCount)), dCase);
}
int RewardsData::GetUpgradeCardsAmount(Row<DCar> car) const {
  const auto found = UpgradeCards.find(car);
  return found == UpgradeCards.end() ? 0 : found->second;
}

StoreOfferData::StoreOfferData(const engine::Value& data)
    : Name(data["offerName"].AsText()),
      SKU(data["sku"].AsText()),
      IAP(data["iap"].AsText()),
      Type(EnumHelpers::ToEnum(data["offerType"].AsText(), OfferType::Common)),
      Duration(data["duration"].AsInt()),
      Rewards(data["rewards"]),
      OfferPack(Data_Common::OfferPacks().Item(Name)) {
  // Both times are needed. With only one of them, the offer keeps notTriggered as its start and
  // waits for SetTriggerTimes.
  const int64_t start = TicksOf(data["offerStart"]);
  const int64_t end = TicksOf(data["offerEnd"]);
  if (start && end) {
    StartTime = start;
    EndTime = end;
  }
  // StartTime is part of the key, so it must be final before this lookup.
  hasSeen = Storage::Get(GetSeenID(StartTime), false);
  const bool wasSeenBeforeStart = Storage::Get(GetSeenID(notTriggered), false);
  // Carries the mark over to the server's start time. If the game triggered the offer at 1000 and
  // the server now sends 1003, only the keys for 0 and 1000 are set, and this adds the one for
  // 1003.
  if (!IsTriggable() && !hasSeen && wasSeenBeforeStart) SetSeen();
}

// The end is exclusive. An offer that hasn't been triggered has 0 for both times and so isn't
// available.
bool StoreOfferData::IsTimeAvailable() const {
  const int64_t now = UnbiasedTime::Now();
  return StartTime <= now && now < EndTime;
}

void StoreOfferData::SetTriggerTimes() {
  // The game triggers the offer when it shows it, so the player has seen it. This is also stored without the start time, since the
  // server will send a slightly different one.
  Storage::Set(GetSeenID(notTriggered), true);
  // StartTime must be set first, as EndTime and the key below are derived from it. A Duration of
  // 24 ends the offer 86400 seconds later.
  StartTime = UnbiasedTime::Now();
  EndTime = StartTime + Duration * 3600 * engine::Clock::TicksPerSecond;
  Storage::Set(GetSeenID(StartTime), true);
}

// Before the offer is triggered, this writes the key for notTriggered, which the constructor later
// carries over to the actual start.
void StoreOfferData::SetSeen() {
  hasSeen = true;
  Storage::Set(GetSeenID(StartTime), true);
}
