#pragma once
#include <string>

// Prices of the products that the platform's store sells for money. This platform has no such store, so these are the game's
// reference prices, in dollars. sku: the store's code for a product
class ProductCatalogue {
 public:
  static bool IsReady() { return true; }                 // other platforms first have to load the prices
  static std::string GetPrice(const std::string& sku);   // "$4.99"; "" for unknown products
  static double GetPriceDouble(const std::string& sku);  // 0 for unknown products
  static std::string GetCurrencyCode() { return "USD"; }
};
