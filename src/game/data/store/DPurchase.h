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
  Row<DIAP> iap;                                                  // the product that costs money; null: it costs cash or gold
  std::string PriceString() const { return iap->GetPrice(); }     // requires a product
  bool GetIsIAPEnabled() const { return iap && iap->isEnabled; }  // true if it can be bought for money at the moment
  static Row<DPurchase> FindPurchaseForIAP(Row<DIAP> iap);        // null if no entry of the store has this product

  engine::Ref<engine::Texture> GetIcon() const { return GetIcon(id); }
  static engine::Ref<engine::Texture> GetIcon(const std::string& id);

  // ---- not used by the game yet
  bool onSale = false;
  bool bestValue = false;
  static Row<DPurchase> FindPurchase(const std::string& purchaseID);
  void GetIconAsync(engine::Ref<engine::RawImage> image) const;  // shows the icon in the image once it is loaded
  // These functions require a product.
  virtual bool ShouldShowInStore() const { return !iap->IsPurchased() || iap->isConsumable; }
  std::string OriginalPriceString() const { return iap->GetOriginalPriceString(); }
  bool IsDiscounted() const { return iap->discountMultiplier > 1; }
};
