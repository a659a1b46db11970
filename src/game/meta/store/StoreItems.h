#pragma once
#include <cmath>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"
#include "game/data/store/DCashPack.h"
#include "game/data/store/DGoldPack.h"
#include "game/data/store/DOfferPack.h"
#include "game/data/store/DStoreCase.h"
#include "game/data/store/DStoreGeneric.h"

// Items that the server sells, parsed from its data. Missing fields and fields of the wrong type keep their default. IsKnown
// returns false for items that this version of the game doesn't have, which the store omits.

struct StoreCostData {
  eCurrencyType Type = eCurrencyType::Cash;  // IAP: real money
  int Value = 0;
};

struct StoreSaleData {
  float Percentage = 0;   // discount
  int OriginalCost = 0;   // before the discount
  int64_t StartTime = 0;  // ticks
  int64_t EndTime = 0;    // ticks

  // ---- not called by the game yet
  int Discount() const { return int(std::ceil(Percentage / 100 * float(OriginalCost))); }
};

// ---- items that the store always sells

class StoreItemData {
 public:
  ENUM_IN_CLASS(ItemType, Case, Cash, Gold, Card, RemoveAds)

  explicit StoreItemData(const engine::Value& data);
  virtual ~StoreItemData() = default;
  int ID = 0;  // the server's id of the item; for cards, their index in the offer
  ItemType Type = ItemType::Case;
  int Value = 0;  // number of cards, or amount of cash or gold; for the price, see Cost
  StoreCostData Cost;
  std::optional<StoreSaleData> Sale;  // nullopt: normal price
  bool HasSale() const { return Sale.has_value(); }
  // Ends the sale if its time is over. Returns true if the normal price applies now, and false if the sale continues, as it always
  // does for cards.
  bool EndSale();

 protected:
  StoreItemData() = default;
  static std::string RowIdOf(const engine::Value& data) { return data["legacySheetReference"].AsText(); }
};

// In the classes derived from StoreItemData, Data is the item's row in its sheet.

class StoreCaseItemData : public StoreItemData {
 public:
  explicit StoreCaseItemData(const engine::Value& data);
  bool IsKnown() const { return Data && Case; }
  Row<DStoreCase> Data;
  Row<DCase> Case;
};

class StoreCashItemData : public StoreItemData {
 public:
  explicit StoreCashItemData(const engine::Value& data);
  bool IsKnown() const { return bool(Data); }
  Row<DCashPack> Data;
};

class StoreGoldItemData : public StoreItemData {
 public:
  explicit StoreGoldItemData(const engine::Value& data);
  bool IsKnown() const { return Data && Data->iap; }
  Row<DGoldPack> Data;
  int ImageIndex = 0;  // set by the store's screen
};

class StoreCardItemData : public StoreItemData {
 public:
  explicit StoreCardItemData(const engine::Value& data);
  StoreCardItemData(int id, Row<DCar> car, int amount, eCurrencyType currency, int price);  // an offer made by the game itself
  bool IsKnown() const { return bool(Car); }
  Row<DCar> Car;  // the car whose upgrade cards are sold
  bool IsPurchased = false;
};

// Any other item, such as the removal of adverts.
class StoreGenericItemData : public StoreItemData {
 public:
  explicit StoreGenericItemData(const engine::Value& data);
  bool IsKnown() const { return bool(Data); }
  Row<DStoreGeneric> Data;
  bool IsPurchased = false;
};

// ---- offers

// The contents of an offer. Once they are paid for, the server adds them to the profile.
struct RewardsData {
  float Cash = 0;
  float Gold = 0;
  engine::OrderedMap<Row<DCar>, int> UpgradeCards;
  std::vector<Row<DCase>> Cases;  // a case can occur several times
  RewardsData() = default;
  explicit RewardsData(const engine::Value& data);
  int GetUpgradeCardsAmount(Row<DCar> car) const;
};

// A special offer. It is available for a limited time after it has been triggered, by the server or by the game.
class StoreOfferData {
 public:
  ENUM_IN_CLASS(OfferType, Common, Versus, Hero, Chain, Bundle)

  explicit StoreOfferData(const engine::Value& data);
  std::string Name;  // the server's id of the offer
  std::string SKU;   // product code in the platform's store
  std::string IAP;   // id of the product's row in IAP.tsv
  OfferType Type = OfferType::Common;
  int Duration = 0;                           // h
  static constexpr int64_t notTriggered = 0;  // the start time of an offer that hasn't begun
  int64_t StartTime = notTriggered;           // ticks
  int64_t EndTime = 0;                        // ticks
  RewardsData Rewards;
  Row<DOfferPack> OfferPack;

  bool IsKnown() const { return bool(OfferPack); }
  bool IsTriggable() const { return StartTime == notTriggered; }  // true if its time only starts with SetTriggerTimes
  bool IsTimeAvailable() const;
  bool IsAvailable() const { return !isPurchased && IsTimeAvailable(); }
  bool IsPurchased() const { return isPurchased; }
  bool HasSeen() const { return hasSeen; }  // true if the player has seen the offer on this device
  void SetTriggerTimes();                   // starts its time now
  void SetPurchased() { isPurchased = true; }
  void SetSeen();

 private:
  // Returns the key under which the device stores that the player has seen the offer.
  std::string GetSeenID(int64_t startTime) const { return "offer_" + Name + "_" + std::to_string(startTime); }
  bool isPurchased = false;
  bool hasSeen = false;
};
