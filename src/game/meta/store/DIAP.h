#pragma once
#include "engine/core/EnumNames.h"
#include "game/data/DData.h"

// A product that the platform's store sells for money.
class DIAP : public DData {
 public:
  ENUM_IN_CLASS(ePriceTier, Tier1 = 0, NULL_ = -1, Tier5, Tier10, Tier20, Tier50, Tier60, Tier6, Tier8, Tier13, Tier15, Tier30,
      Tier40, Tier2, Tier7, Tier9, Tier11)

  std::string sku;               // its code in that store
  float referencePrice = 0;      // dollars
  bool isConsumable = true;      // can be bought again
  float discountMultiplier = 0;  // price before a discount, as a multiple of the price
  bool isEnabled = false;

  std::string SKU() const;          // as that store spells it
  bool productInfoLoaded() const;   // that store has told its price; before, nothing is offered for it
  std::string GetPrice() const;     // "$4.99"; while that store is out of reach, what it said last
  std::string PriceString() const;  // what it said last; ""
  void SetPriceString(const std::string& to) const;
  // before the discount
  std::string GetOriginalPriceString() const { return CalcOriginalPriceString(PriceString(), discountMultiplier); }
  static std::string CalcOriginalPriceString(const std::string& priceString, float discountMultiplier);  // "$4.99" twice: "$9.98"
  bool IsPurchased() const;
  void SetIsPurchased(bool to) const;
  void TrackPurchase(const std::string& transaction);  // for the analytics
};
