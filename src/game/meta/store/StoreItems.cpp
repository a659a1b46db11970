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

static int64_t TicksOf(const engine::Value& date) {  // 0: no date
  return date.AsLong() ? DateTimeHelpers::UnixTimeToTicks(date.AsLong()) : 0;
}
static Row<DCar> CarOf(const std::string& itemID) { return dynamic_cast<DCar*>(RewardData::ParseServerItemID(itemID).Get()); }

// Unknown items count as cases. The store omits them, since no case has their name: see IsKnown.
static StoreItemData::ItemType TypeOf(const std::string& category, const std::string& type) {
  using enum StoreItemData::ItemType;
  if (category == "currency" && type == "c_Cash") return Cash;
  if (category == "currency" && type == "c_Gold") return Gold;
  if (category == "cards") return Card;
  return category == "special" && type == "NoAds" ? RemoveAds : Case;
}

static eCurrencyType CurrencyOf(const std::string& name) {
  if (name == "gold") return eCurrencyType::Gold;
  return name == "iap" ? eCurrencyType::IAP : eCurrencyType::Cash;
}

// ---- items

StoreItemData::StoreItemData(const engine::Value& data) {
  const engine::Value &item = data["item"], &cost = data["cost"], &sale = data["sale"];
  ID = data["itemID"].AsInt();
  Type = TypeOf(item["category"].AsText(), item["type"].AsText());
  Value = item["qty"].AsInt();
  Cost = {CurrencyOf(cost["type"].AsText()), cost["qty"].AsInt()};
  if (sale.IsMap())
    Sale = {
        .Percentage = sale["discount"].AsFloat(),
        .OriginalCost = sale["originalCost"]["qty"].AsInt(),
        .StartTime = TicksOf(sale["dateStart"]),
        .EndTime = TicksOf(sale["dateEnd"]),
    };
}

bool StoreItemData::EndSale() {
  if (!Sale) return true;  // the sale has ended already, for example because a popup shows the same item
  if (Type == ItemType::Card || UnbiasedTime::Now() < Sale->EndTime) return false;
  Cost.Value = Sale->OriginalCost;
  Sale.reset();
  return true;
}

StoreCaseItemData::StoreCaseItemData(const engine::Value& data)
    : StoreItemData(data), Data(Data_Common::StoreCases().Item(RowIdOf(data))) {
  if (const std::string& id = data["item"]["type"].AsText(); !id.empty()) Case = DCase::GetCase(id);
}
StoreCashItemData::StoreCashItemData(const engine::Value& data)
    : StoreItemData(data), Data(Data_Common::CashPacks().Item(RowIdOf(data))) {}
StoreGoldItemData::StoreGoldItemData(const engine::Value& data)
    : StoreItemData(data), Data(Data_Common::GoldPacks().Item(RowIdOf(data))) {}
StoreCardItemData::StoreCardItemData(const engine::Value& data)
    : StoreItemData(data), Car(CarOf(data["item"]["type"].AsText())), IsPurchased(data["purchased"].AsLong() == 1) {}
StoreCardItemData::StoreCardItemData(int id, Row<DCar> car, int amount, eCurrencyType currency, int price) : Car(car) {
  ID = id;
  Type = ItemType::Card;
  Value = amount;
  Cost = {currency, price};
}
StoreGenericItemData::StoreGenericItemData(const engine::Value& data)
    : StoreItemData(data), Data(Data_Common::Generic().Item(RowIdOf(data))) {}

// ---- offers

RewardsData::RewardsData(const engine::Value& data) {
  Cash = data["items"]["c_Cash"].AsFloat();
  Gold = data["items"]["c_Gold"].AsFloat();
  for (auto& [id, amount] : data["items"].AsMap())
    if (const Row<DCar> car = CarOf(id)) UpgradeCards[car] = amount.AsInt();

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
  const int64_t start = TicksOf(data["offerStart"]), end = TicksOf(data["offerEnd"]);
  if (start && end) {
    StartTime = start;
    EndTime = end;
  }
  const bool wasSeenBeforeStart = Storage::Get(GetSeenID(/*startTime=*/0), false);
  hasSeen = Storage::Get(GetSeenID(StartTime), false);
  if (StartTime && !hasSeen && wasSeenBeforeStart) SetSeen();
}
bool StoreOfferData::IsTimeAvailable() const {
  const int64_t now = UnbiasedTime::Now();
  return StartTime <= now && now < EndTime;
}
// The offer begins when the game shows it, so the device remembers that the player has seen it. The server's next response replaces
// this object by one with a slightly different start time. So the offer is also stored with the time 0, which counts for any time.
void StoreOfferData::SetTriggerTimes() {
  Storage::Set(GetSeenID(/*startTime=*/0), true);
  StartTime = UnbiasedTime::Now();
  EndTime = StartTime + Duration * 3600 * engine::Clock::TicksPerSecond;
  Storage::Set(GetSeenID(StartTime), true);
}
void StoreOfferData::SetSeen() {
  hasSeen = true;
  Storage::Set(GetSeenID(StartTime), true);
}
