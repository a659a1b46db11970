#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "game/data/DData.h"

// A product that the platform's store sells for money.
class DIAP : public DData {
 public:
  // Only the sheet refers to these values, by their names.
  ENUM_IN_CLASS(ePriceTier, NULL_ = -1, Tier1, Tier2, Tier5, Tier6, Tier7, Tier8, Tier9, Tier10, Tier11, Tier13, Tier15, Tier20,
      Tier30, Tier40, Tier50, Tier60)

  std::string sku;               // product code, as written in the sheet; use SKU()
  float referencePrice = 0;      // in dollars
  bool isConsumable = true;      // can be bought again
  float discountMultiplier = 0;  // price before a discount, as a multiple of the price; 0: no discount
  bool isEnabled = false;        // sold at the moment

  std::string SKU() const;          // product code in the platform's store, which has them in lower case
  bool productInfoLoaded() const;   // true once the store has reported the price; until then, the product isn't offered
  std::string GetPrice() const;     // from the store, such as "$4.99"; if the store doesn't know it now, PriceString()
  std::string PriceString() const;  // the last known price; "": none yet
  void TrackPurchase(const std::string& transaction);  // reports the purchase of a gold pack to the analytics service

  // ---- not called by the game yet
  // The price before the discount; "0" if no price is known yet.
  std::string GetOriginalPriceString() const { return CalcOriginalPriceString(PriceString(), discountMultiplier); }
  // For example, "$4.99" and 2 give "$9.98". Multipliers below 1 count as 1.
  static std::string CalcOriginalPriceString(const std::string& priceString, float discountMultiplier);
  bool IsPurchased() const;
  void SetIsPurchased(bool to) const;
};
