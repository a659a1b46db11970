#include "game/meta/store/DIAP.h"
#include "engine/core/Text.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/Storage.h"
#include "game/services/ProductCatalogue.h"

std::string DIAP::SKU() const { return engine::ToLower(sku); }
bool DIAP::productInfoLoaded() const { return ProductCatalogue::IsReady() && !ProductCatalogue::GetPrice(SKU()).empty(); }

// The last known price stays available while the store can't be reached.
std::string DIAP::PriceString() const { return Storage::Get("price_" + id, ""); }
std::string DIAP::GetPrice() const {
  if (!ProductCatalogue::IsReady()) return PriceString();
  const std::string price = ProductCatalogue::GetPrice(SKU());
  if (price.empty()) return PriceString();
  if (price != PriceString()) Storage::Set("price_" + id, price);
  return price;
}

bool DIAP::IsPurchased() const { return Storage::Get("purchased_" + id, false); }
void DIAP::SetIsPurchased(bool to) const { Storage::Set("purchased_" + id, to); }

// ---- the price before a discount

namespace {
constexpr char digits[] = "0123456789";

// The parts of a price such as "1.299,00 €".
struct PriceFormat {
  std::string prefix;              // ""
  std::string number;              // "1.299,00"
  std::string suffix;              // " €"
  std::string decimalPoint;        // ","; "" without decimals
  size_t decimals = 0;             // 2
  std::string thousandsSeparator;  // "."; "": none
};

PriceFormat ParseFormat(const std::string& price) {
  const size_t start = price.find_first_of(digits), end = price.find_last_of(digits) + 1;
  PriceFormat format{.prefix = price.substr(0, start), .number = price.substr(start, end - start), .suffix = price.substr(end)};
  const std::string& number = format.number;
  const size_t point = number.find_last_of(".,");
  // "1.99" has decimals. With more than two digits after it, the separator is one of thousands, as in "¥1,299".
  const bool hasDecimals = point != number.npos && number.size() - point <= 3;
  if (hasDecimals) {
    format.decimals = number.size() - point - 1;
    format.decimalPoint = number[point];
  }
  const std::string integerPart = number.substr(0, hasDecimals ? point : number.npos);
  const size_t separator = integerPart.find_first_not_of(digits);
  if (separator != integerPart.npos) {
    const size_t separatorEnd = integerPart.find_first_of(digits, separator);
    format.thousandsSeparator = integerPart.substr(separator, separatorEnd - separator);
  }
  return format;
}
}  // namespace

// Multiplies the price in the currency's smallest unit, such as cents, and writes the result in the same format.
std::string DIAP::CalcOriginalPriceString(const std::string& price, float discountMultiplier) {
  if (price.find_first_of(digits) == price.npos) return "0";  // not known yet
  const PriceFormat format = ParseFormat(price);
  int64_t smallestUnits = 0;
  for (char c : format.number)
    if (c >= '0' && c <= '9') smallestUnits = smallestUnits * 10 + (c - '0');

  // A multiplier of 0 stands for no discount.
  std::string text = std::to_string(std::llround(double(smallestUnits) * std::max(double(discountMultiplier), 1.)));
  if (text.size() <= format.decimals) text.insert(0, format.decimals + 1 - text.size(), '0');  // "5" cents become "005"
  std::string integerPart = text.substr(0, text.size() - format.decimals);
  for (size_t position = integerPart.size(); position > 3; position -= 3)
    integerPart.insert(position - 3, format.thousandsSeparator);
  return format.prefix + integerPart + format.decimalPoint + text.substr(text.size() - format.decimals) + format.suffix;
}

void DIAP::TrackPurchase(const std::string& transaction) {
  const Row<DGoldPack> pack = DGoldPack::GetGoldPackByIAPID(this);
  if (pack)
    Data_Common::Tracking().Purchase_Store()->LogPurchase(pack->id, SKU(), transaction, "Google Play",
        std::nearbyint(referencePrice * 100) / 100, ProductCatalogue::GetCurrencyCode(), pack);
}
