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
  const size_t places = point != number.npos && number.size() - point <= 3 ? number.size() - point - 1 : 0;
  const size_t group = number.substr(0, places ? point : number.size()).find_first_not_of(digits);
  const std::string thousands = group == number.npos ? "" : number.substr(group, number.find_first_of(digits, group) - group);

  int64_t coins = 0;
  for (char c : number)
    if (c >= '0' && c <= '9') coins = coins * 10 + (c - '0');
  std::string text = std::to_string(std::llround(double(coins) * std::max(double(discountMultiplier), 1.)));
  if (text.size() <= places) text.insert(0, places + 1 - text.size(), '0');
  std::string whole = text.substr(0, text.size() - places);
  if (!thousands.empty())
    for (size_t at = whole.size(); at > 3;) whole.insert(at -= 3, thousands);
  return price.substr(0, start) + whole + (places ? number[point] + text.substr(text.size() - places) : "") + price.substr(end);
}

void DIAP::TrackPurchase(const std::string& transaction) {
  const Row<DGoldPack> pack = DGoldPack::GetGoldPackByIAPID(this);
  if (pack)
    Data_Common::Tracking().Purchase_Store()->LogPurchase(pack->id, SKU(), transaction, "Google Play",
        std::nearbyint(referencePrice * 100) / 100, ProductCatalogue::GetCurrencyCode(), pack);
}
