#pragma once
#include <string>
#include "game/data/DCopy.h"
#include "game/meta/store/DIAP.h"

namespace engine {
class RawImage;
class Texture;
}  // namespace engine

// An entry of the game's store.
class DPurchase : public DCopy {
 public:
  Row<DIAP> iap;  // price in money; null: it costs cash or gold
  bool onSale = false;
  bool bestValue = false;

  std::string PriceString() const { return iap->GetPrice(); }     // requires a price in money
  bool GetIsIAPEnabled() const { return iap && iap->isEnabled; }  // true if it can be bought for money at the moment

  engine::Ref<engine::Texture> GetIcon() const { return GetIcon(id); }
  static engine::Ref<engine::Texture> GetIcon(const std::string& id);
  void GetIconAsync(engine::Ref<engine::RawImage> image) const;

  static Row<DPurchase> FindPurchaseForIAP(Row<DIAP> iap);  // null if no entry of the store has this product

  // ---- not called by the game yet. All but the last require a price in money.
  virtual bool ShouldShowInStore() const { return !iap->IsPurchased() || iap->isConsumable; }
  std::string OriginalPriceString() const { return iap->GetOriginalPriceString(); }
  bool IsDiscounted() const { return iap->discountMultiplier > 1; }
  static Row<DPurchase> FindPurchase(const std::string& purchaseID);  // searches all sheets of the store
};
