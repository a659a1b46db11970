#pragma once
#include <string>

// What the platform's store says of the products that it sells for money, by their codes there. This platform has no such
// store: the game names its reference prices, in dollars.
class ProductCatalogue {
 public:
  static bool IsReady() { return true; }
  static std::string GetPrice(const std::string& sku);   // "$4.99"; "" for what isn't sold
  static double GetPriceDouble(const std::string& sku);  // 0
  static std::string GetCurrencyCode() { return "USD"; }
};
