#pragma once
#include "game/meta/store/StoreItems.h"
#include "toolkit/widgets/KovraButton.h"

// What something costs, as a button or as a part of one: gold on yellow, cash and money on green. In a sale the old price stands
// over the new one.
class BuyButton : public engine::RectPart {
 public:
  void SetPrice(const std::string& cost, eCurrencyType currencyType);  // ends the look of a sale
  void SetPrice(const StoreCostData& cost);
  void SetSale(const std::optional<StoreSaleData>& sale);
  void ShowSaleBanner(const std::optional<StoreSaleData>& sale);  // "20% OFF"
  void SetPressedCallback(const engine::Callback<>& callback);    // each is called
  void SetInteractable(bool to) {
    if (button) button->SetInteractable(to);
  }
  static std::string PercentOff(const StoreSaleData& sale);

  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<KovraButton> button;  // none: whatever it lies on is pressed
  engine::Ref<engine::TextLabel> labelCost, saleOriginalCost, saleBannerLabel;
  engine::Ref<engine::SceneObject> goldCurrencyBackground, cashCurrencyBackground, goldCurrencyIcon, cashCurrencyIcon,
      saleContainer, saleBanner;
  std::vector<engine::Subscription> pressed;
};

// Where the price of a store entry hangs: on its card, and below it in a popup on a wide screen.
class LandscapePurchaseButton : public engine::Component {
 public:
  void InitPos();  // the entry is shown in a popup
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  void TriggerResponse(bool isPortrait);
  engine::Ref<engine::RectTransform> purchaseButton, basePos, landPos;
  bool inPopup = false;
};
