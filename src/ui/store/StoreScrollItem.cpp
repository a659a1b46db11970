/*
 * Fills the parts that store items have in common and runs the countdown of a sale. Subclasses
 * pass their values to the setters here, which check that the template has a part before they use
 * it. SetSale starts the countdown that ends in OnSaleTimerExpired, and UnloadData removes it and
 * releases the picture.
 */
#include "ui/store/StoreScrollItem.h"
#include "engine/core/Declaration.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

void StoreScrollItem::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  OPTIONAL(nameLabel);
  OPTIONAL(priceLabel);
  OPTIONAL(rewardAmountLabel);
  OPTIONAL(image);
  OPTIONAL(purchaseButton);
  OPTIONAL(saleContainer);
  OPTIONAL(saleTimerContainer);
  OPTIONAL(salePercentageLabel);
  OPTIONAL(saleTimerLabel);
}

void StoreScrollItem::UnloadData() {
  if (image) Assets::UnloadResourcesTexture(image);
  // Clears the member as well, so that the next sale shown by this item gets a new timer from
  // CountDown.
  CountdownTimersManager::RemoveTimer(std::exchange(saleTimer, nullptr));
}

void StoreScrollItem::SetBaseInfo(const DCopy& name, Ref<Texture> texture, const std::string& price, eCurrencyType currency) {
  SetText(nameLabel, name.copy());
  if (image) {
    Assets::UnloadResourcesTexture(image);  // a refreshed item still has its former texture
    image->SetTexture(texture);
  }
  SetText(priceLabel, price);
  if (purchaseButton) purchaseButton->SetPrice(price, currency);
}

void StoreScrollItem::SetReward(int amount) { SetText(rewardAmountLabel, StringHelpers::FormatValueCommas(amount)); }

void StoreScrollItem::SetSale(const std::optional<StoreSaleData>& sale) {
  if (saleContainer) saleContainer->SetActive(bool(sale));
  if (saleTimerContainer) saleTimerContainer->SetActive(bool(sale));
  if (purchaseButton) purchaseButton->SetSale(sale);
  if (!sale) return;
  SetText(salePercentageLabel, BuyButton::PercentOff(*sale));
  // The countdown depends on the label: in a template without one, no timer is set and
  // OnSaleTimerExpired isn't called from here.
  if (saleTimerLabel) CountDown(saleTimer, sale->EndTime, saleTimerLabel, To<&StoreScrollItem::OnSaleTimerExpired>(this));
}

void StoreScrollItem::CountDown(
    CountdownTimersManager::Timer& timer, int64_t endTime, Ref<TextLabel> label, const Callback<>& onExpired) {
  // A timer that exists is used again, so refreshing an item during a sale doesn't create a second
  // one.
  if (!timer) timer = MakeShared<CountdownTimer>();
  timer->SetUseBold(false);
  CountdownTimersManager::SetTimer(timer, endTime, {.label = label, .onTimerExpired = onExpired});
}

// Tries the button, then the price label, then the whole item, so the caller gets a place even
// from a template without a price.
Ref<Transform> StoreScrollItem::Source() const {
  if (purchaseButton) return &purchaseButton->rect;
  return priceLabel ? &priceLabel->rect : &rect;
}
