/*
 * Looks up prices in the IAP table row by row: the first row with the sku counts, and a price of 0
 * gives an empty text.
 */
#include "game/services/ProductCatalogue.h"
#include "game/data/sheets/common/IAP.h"
#include "toolkit/widgets/StringHelpers.h"

double ProductCatalogue::GetPriceDouble(const std::string& sku) {
  for (Row<DIAP> product : Data_Common::IAP())
    if (product->SKU() == sku) return product->referencePrice;
  return 0;
}
std::string ProductCatalogue::GetPrice(const std::string& sku) {
  const double price = GetPriceDouble(sku);
  return price > 0 ? "$" + StringHelpers::FormatValueCommas(price, 2) : "";
}
