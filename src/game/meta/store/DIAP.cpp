#include "game/meta/store/DIAP.h"
#include "engine/core/Text.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/Storage.h"
#include "game/services/ProductCatalogue.h"

std::string DIAP::SKU() const { return engine::ToLower(sku); }
bool DIAP::productInfoLoaded() const { return ProductCatalogue::IsReady() && !ProductCatalogue::GetPrice(SKU()).empty(); }
std::string DIAP::GetPrice() const {
  if (ProductCatalogue::IsReady()) SetPriceString(ProductCatalogue::GetPrice(SKU()));
  return PriceString();
}
std::string DIAP::PriceString() const { return Storage::Get("price_" + id, ""); }
void DIAP::SetPriceString(const std::string& to) const {
  if (to != PriceString()) Storage::Set("price_" + id, to);
}
bool DIAP::IsPurchased() const { return Storage::Get("purchased_" + id, false); }
void DIAP::SetIsPurchased(bool to) const { Storage::Set("purchased_" + id, to); }

// Calculates in the currency's smallest unit, and keeps the price's format: currency signs, decimal point or comma, and thousands
// separators.
std::string DIAP::CalcOriginalPriceString(const std::string& price, float discountMultiplier) {
  static constexpr char digits[] = "0123456789";
  const size_t start = price.find_first_of(digits), end = price.find_last_of(digits) + 1;
  if (start == price.npos) return "0";
  const std::string number = price.substr(start, end - start);
  const size_t point = number.find_last_of(".,");
  // A separator with more than two digits after it separates thousands.
  const size_t decimals = point != number.npos && number.size() - point <= 3 ? number.size() - point - 1 : 0;
  const size_t separator = number.substr(0, decimals ? point : number.size()).find_first_not_of(digits);
  const std::string thousandsSeparator =
      separator == number.npos ? "" : number.substr(separator, number.find_first_of(digits, separator) - separator);

  int64_t smallestUnits = 0;
  for (char c : number)
    if (c >= '0' && c <= '9') smallestUnits = smallestUnits * 10 + (c - '0');
  std::string text = std::to_string(std::llround(double(smallestUnits) * std::max(double(discountMultiplier), 1.)));
  if (text.size() <= decimals) text.insert(0, decimals + 1 - text.size(), '0');
  std::string integerPart = text.substr(0, text.size() - decimals);
  for (size_t position = integerPart.size(); position > 3; position -= 3) integerPart.insert(position - 3, thousandsSeparator);
  return price.substr(0, start) + integerPart + (decimals ? number[point] + text.substr(text.size() - decimals) : "") +
      price.substr(end);
}

void DIAP::TrackPurchase(const std::string& transaction) {
  const Row<DGoldPack> pack = DGoldPack::GetGoldPackByIAPID(this);
  if (pack)
    Data_Common::Tracking().Purchase_Store()->LogPurchase(pack->id, SKU(), transaction, "Google Play",
        std::nearbyint(referencePrice * 100) / 100, ProductCatalogue::GetCurrencyCode(), pack);
}
