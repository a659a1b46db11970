#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "game/data/DData.h"

// A product that the platform's store sells for money.
class DIAP : public DData {
 public:
  // Only the sheet refers to these values, by their names.
  ENUM_IN_CLASS(ePriceTier, Tier1 = 0, NULL_ = -1, Tier5, Tier10, Tier20, Tier50, Tier60, Tier6, Tier8, Tier13, Tier15, Tier30,
      Tier40, Tier2, Tier7, Tier9, Tier11)

  std::string sku;               // product code, as written in the sheet; use SKU()
  float referencePrice = 0;      // in dollars
  bool isConsumable = true;      // can be bought again
  float discountMultiplier = 0;  // price before a discount, as a multiple of the price
  bool isEnabled = false;

  std::string SKU() const;          // product code in the platform's store, which has them in lower case
  bool productInfoLoaded() const;   // the store has reported its price; until then, the product isn't offered
  std::string PriceString() const;  // last known price, such as "$4.99"; "": none yet
  std::string GetPrice() const;     // the current price, which it remembers; the last known one if the store can't be reached
  // The price before the discount.
  std::string GetOriginalPriceString() const { return CalcOriginalPriceString(PriceString(), discountMultiplier); }
  // For example, "$4.99" and 2 give "$9.98".
  static std::string CalcOriginalPriceString(const std::string& priceString, float discountMultiplier);
  bool IsPurchased() const;
  void SetIsPurchased(bool to) const;
  void TrackPurchase(const std::string& transaction);  // reports the purchase to the analytics service
};
