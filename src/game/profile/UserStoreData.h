#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "game/meta/store/StoreItems.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"

// The store's current items, and the player's special offers. All of it comes from the server and isn't stored.
class UserStoreData : public Storage {
 public:
  template <class T> using Items = std::vector<engine::Shared<T>>;
  using Offer = engine::Shared<StoreOfferData>;
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error

  const Items<StoreCaseItemData>& Cases() const { return cases; }
  const Items<StoreCashItemData>& Cash() const { return cash; }
  const Items<StoreGoldItemData>& Gold() const { return gold; }
  const Items<StoreCardItemData>& Cards() const { return cards; }         // available until UpgradeCardsNextRefresh
  const Items<StoreGenericItemData>& Generic() const { return generic; }  // such as the removal of adverts

  // ---- sales
  std::vector<engine::Shared<StoreItemData>> GetAllStoreItemsOnSale() const;  // cases, cash and cards
  bool SalesDisplayedAtLaunch = false;  // the player has seen the items on sale since the game was started
  struct BundleInfo {
    std::string bundle;
    std::string url;
    std::string hash;
  };
  // The bundle with pictures for the current sale. Its name is "" if there is none.
  const BundleInfo& SeasonalBundle() const { return seasonalBundle; }

  // ---- lookups by row; null if the store doesn't have the item
  engine::Shared<StoreCaseItemData> GetCaseData(Row<DStoreCase> row) const { return FindItem(cases, row); }
  engine::Shared<StoreCashItemData> GetCashData(Row<DCashPack> row) const { return FindItem(cash, row); }
  engine::Shared<StoreGenericItemData> GetGenericData(Row<DStoreGeneric> row) const { return FindItem(generic, row); }

  // ---- upgrade cards
  int64_t UpgradeCardsNextRefresh() const { return upgradeCardsNextRefresh; }  // when new cards come, in ticks
  // Both functions fetch the whole store from the server, RefreshStoreIfRequired only if new cards are due. They always return the
  // server call, so that the caller can wait until it isn't running any more.
  Row<DServerCall> RefreshStoreIfRequired(const Callback& callback);
  Row<DServerCall> RefreshStoreNow(const Callback& callback);
  void PurchaseUpgrade(engine::Shared<StoreCardItemData> card, const Callback& callback);  // buys cards

  // ---- offers
  const Items<StoreOfferData>& OffersAvailable() const { return offersAvailable; }
  Offer GetOfferData(const std::string& name) const;   // null if there is none
  void TriggerOffer(const Offer& offer);               // starts its countdown at once, and informs the server
  void TriggerServerOffer(const std::string& idName);  // only informs the server
  bool HasNewOffers() const;                           // offers that the player hasn't seen yet
  bool CanShowNewOffers() const;                       // false while the tutorial, critical news or a new league take precedence
  Offer GetNewOffer() const;                           // null if there is none

  void ParseOffersAvailable(Row<DServerCall> item, int error);
  void ParseStore(Row<DServerCall> item, int error);

  void LoadLocalCache() override {}
  void DeleteLocalCache() override;

  // ---- not called by the game yet
  engine::Shared<StoreGoldItemData> GetGoldData(Row<DGoldPack> row) const { return FindItem(gold, row); }
  static bool DoesOfferIDExist(const std::string& name);  // true if the offer exists and can be bought

 private:
  template <class T, class R> static engine::Shared<T> FindItem(const Items<T>& items, Row<R> row) {
    for (auto& item : items)
      if (item->Data == row) return item;
    return nullptr;
  }

  int64_t upgradeCardsNextRefresh = 0;
  Items<StoreOfferData> offersAvailable;
  Items<StoreCaseItemData> cases;
  Items<StoreCashItemData> cash;
  Items<StoreGoldItemData> gold;
  Items<StoreCardItemData> cards;
  Items<StoreGenericItemData> generic;
  BundleInfo seasonalBundle;
};
