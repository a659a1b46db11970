/*
 * Finds a product's reference price by its SKU, as a number or a dollar text. An unknown SKU gives
 * 0, and so an empty text.
 */
#include "services/ProductCatalogue.h"
#include "data/sheets/common/IAP.h"
#include "ui/widgets/StringHelpers.h"

double ProductCatalogue::GetPriceDouble(const std::string& sku) {
  for (Row<DIAP> product : Data_Common::IAP())
    if (product->SKU() == sku) return product->referencePrice;
  return 0;
}
std::string ProductCatalogue::GetPrice(const std::string& sku) {
  const double price = GetPriceDouble(sku);
  return price > 0 ? "$" + StringHelpers::FormatValueCommas(price, 2) : "";
}
