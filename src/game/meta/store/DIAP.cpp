/*
 * Supplies a product's price text, reports its purchase and works out its price before a discount.
 * GetPrice also stores the price that the catalogue reports, so that there is one to show while
 * the catalogue has no answer. The price before a discount is computed from the text: ParsePrice
 * splits it into an integer amount and its formatting, the amount is multiplied, and WritePrice
 * joins both again in the same style.
 */
#include "game/meta/store/DIAP.h"
#include "engine/core/Text.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/Storage.h"
#include "game/services/ProductCatalogue.h"

std::string DIAP::SKU() const { return engine::ToLower(sku); }
bool DIAP::productInfoLoaded() const { return ProductCatalogue::IsReady() && !ProductCatalogue::GetPrice(SKU()).empty(); }

std::string DIAP::PriceString() const { return Storage::Get("price_" + id, ""); }
std::string DIAP::GetPrice() const {
  if (!productInfoLoaded()) return PriceString();
  const std::string price = ProductCatalogue::GetPrice(SKU());
  // Writes only when the price has changed. productInfoLoaded has ruled out an empty price, so a
  // known one isn't replaced by nothing.
  if (price != PriceString()) Storage::Set("price_" + id, price);
  return price;
}

void DIAP::TrackPurchase(const std::string& transaction) {
  const Row<DGoldPack> pack = DGoldPack::GetGoldPackByIAPID(this);
  if (!pack) return;
  // The float 4.99 is about 4.98999977 as a double; rounding to 499 cents and dividing by 100
  // gives the double closest to 4.99.
  const double dollars = std::nearbyint(referencePrice * 100) / 100;
  Data_Common::Tracking().Purchase_Store()->LogPurchase(
      pack->id, SKU(), transaction, "Google Play", dollars, ProductCatalogue::GetCurrencyCode(), pack);
}

// ---- not called by the game yet

bool DIAP::IsPurchased() const { return Storage::Get("purchased_" + id, false); }
void DIAP::SetIsPurchased(bool to) const { Storage::Set("purchased_" + id, to); }

namespace {
constexpr char digits[] = "0123456789";

// The parts of a price such as "1.299,00 €".
struct PriceParts {
  std::string prefix;              // ""
  int64_t smallestUnits = 0;       // 129900 cents
  size_t decimals = 0;             // 2
  std::string decimalPoint;        // ","; "" without decimals
  std::string thousandsSeparator;  // "."; "": none
  std::string suffix;              // " €"
};

// The price must contain a digit.
PriceParts ParsePrice(const std::string& price) {
  const size_t start = price.find_first_of(digits);
  // Without a digit, start would be npos and substr would throw.
  const size_t end = price.find_last_of(digits) + 1;
  const std::string number = price.substr(start, end - start);
  PriceParts parts{.prefix = price.substr(0, start), .suffix = price.substr(end)};
  for (char c : number)
    if (c >= '0' && c <= '9') parts.smallestUnits = parts.smallestUnits * 10 + (c - '0');

  // "1.99" has decimals. With more than two digits after it, the separator is one of thousands, as in "¥1,299".
  size_t integerEnd = number.size();
  const size_t lastSeparator = number.find_last_of(".,");
  if (lastSeparator != number.npos && number.size() - lastSeparator <= 3) {
    parts.decimals = number.size() - lastSeparator - 1;
    parts.decimalPoint = number[lastSeparator];
    integerEnd = lastSeparator;
  }

  // In "4.99" the first separator is the decimal point itself, at integerEnd, so there is none for
  // thousands. Without any separator, npos fails the test too.
  const size_t separator = number.find_first_not_of(digits);
  if (separator < integerEnd) {
    const size_t separatorEnd = number.find_first_of(digits, separator);  // a separator may have several bytes
    parts.thousandsSeparator = number.substr(separator, separatorEnd - separator);
  }
  return parts;
}

std::string WritePrice(const PriceParts& parts) {
  std::string number = std::to_string(parts.smallestUnits);
  if (number.size() <= parts.decimals) number.insert(0, parts.decimals + 1 - number.size(), '0');  // "5" cents become "005"
  std::string integerPart = number.substr(0, number.size() - parts.decimals);
  const std::string decimals = number.substr(integerPart.size());
  // Works from the right, so that an insertion doesn't shift the positions still to come:
  // "1234567" becomes "1234.567", then "1.234.567".
  for (size_t position = integerPart.size(); position > 3; position -= 3)
    integerPart.insert(position - 3, parts.thousandsSeparator);
  return parts.prefix + integerPart + parts.decimalPoint + decimals + parts.suffix;
}
}  // namespace

std::string DIAP::CalcOriginalPriceString(const std::string& price, float discountMultiplier) {
  if (price.find_first_of(digits) == price.npos) return "0";  // not known yet
  PriceParts parts = ParsePrice(price);
  // A multiplier of 0, which means no discount, is raised to 1 and leaves the price unchanged.
  // 1.25 turns 129900 into 162375, written as "1.623,75 €".
  parts.smallestUnits = std::llround(double(parts.smallestUnits) * std::max(double(discountMultiplier), 1.));
  return WritePrice(parts);
}
