#include "ui/store/BuyButton.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Store.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(BuyButton);
REGISTER(LandscapePurchaseButton);

void BuyButton::Declare(Declaration& d) {
  RectPart::Declare(d);
  OPTIONAL(button);
  FIELD(labelCost);
  FIELD(saleOriginalCost);
  FIELD(saleBannerLabel);
  FIELD(goldCurrencyBackground);
  FIELD(cashCurrencyBackground);
  FIELD(goldCurrencyIcon);
  FIELD(cashCurrencyIcon);
  FIELD(saleContainer);
  FIELD(saleBanner);
}

void BuyButton::SetPrice(const std::string& cost, eCurrencyType currencyType) {
  const bool isGold = currencyType == eCurrencyType::Gold;
  goldCurrencyBackground->SetActive(isGold);
  cashCurrencyBackground->SetActive(!isGold);  // also used for real money, which has no icon
  goldCurrencyIcon->SetActive(isGold);
  cashCurrencyIcon->SetActive(currencyType == eCurrencyType::Cash);
  saleBanner->SetActive(false);
  saleContainer->SetActive(false);
  labelCost->SetText(cost);
}
void BuyButton::SetPrice(const StoreCostData& cost) { SetPrice(StringHelpers::FormatValueCommas(cost.Value), cost.Type); }

void BuyButton::SetSale(const std::optional<StoreSaleData>& sale) {
  saleContainer->SetActive(bool(sale));
  if (sale) saleOriginalCost->SetText(StringHelpers::FormatValueCommas(sale->OriginalCost));
}

std::string BuyButton::PercentOff(const StoreSaleData& sale) {
  return UICopy::Store_Tag_PersentOff()->Vars(StringHelpers::FormatShort(sale.Percentage));
}

void BuyButton::ShowSaleBanner(const std::optional<StoreSaleData>& sale) {
  if (!sale) return;
  saleBanner->SetActive(true);
  saleBannerLabel->SetText(PercentOff(*sale));
}

void BuyButton::SetPressedCallback(const Callback<>& callback) {
  if (button) pressSubscriptions.push_back(button->onClick.Add([callback] { callback(); }));
}

// ---- position

void LandscapePurchaseButton::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(purchaseButton);
  FIELD(basePos);
  FIELD(landPos);
}

void LandscapePurchaseButton::AtEnable() {
  ResponsiveOrientationTrigger::OnChanged.Add<&LandscapePurchaseButton::TriggerResponse>(this);
  TriggerResponse(IsPortrait());
}
void LandscapePurchaseButton::AtDisable() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&LandscapePurchaseButton::TriggerResponse>(this);
  inPopup = false;
  TriggerResponse(IsPortrait());
}

void LandscapePurchaseButton::InitPos() {
  inPopup = true;
  TriggerResponse(IsPortrait());
}
void LandscapePurchaseButton::TriggerResponse(bool isPortrait) {
  const bool isBelowCard = inPopup && !isPortrait;
  purchaseButton->SetPlace((isBelowCard ? landPos : basePos)->Place());
}
