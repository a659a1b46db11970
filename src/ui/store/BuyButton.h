#pragma once
#include <optional>
#include <string>
#include <vector>
#include "game/meta/store/StoreItems.h"
#include "toolkit/widgets/KovraButton.h"

// The price of an item, as a button or as a part of one: gold on yellow, cash and money on green. During a sale, the old price
// stands above the new one.
class BuyButton : public engine::RectPart {
 public:
  // Also hides the parts for a sale, so call SetSale() and ShowSaleBanner() afterwards.
  void SetPrice(const std::string& cost, eCurrencyType currencyType);
  void SetPrice(const StoreCostData& cost);
  // A sale is shown by the old price and a banner. Some entries only have room for one of them.
  void SetSale(const std::optional<StoreSaleData>& sale);         // the old price
  void ShowSaleBanner(const std::optional<StoreSaleData>& sale);  // "20% OFF"
  void SetPressedCallback(const engine::Callback<>& callback);    // adds a callback, and keeps the previous callbacks
  void SetInteractable(bool to) {
    if (button) button->SetInteractable(to);
  }
  static std::string PercentOff(const StoreSaleData& sale);

  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<KovraButton> button;  // null if the item around it takes the press
  engine::Ref<engine::TextLabel> labelCost;
  engine::Ref<engine::TextLabel> saleOriginalCost;
  engine::Ref<engine::TextLabel> saleBannerLabel;
  engine::Ref<engine::SceneObject> goldCurrencyBackground;
  engine::Ref<engine::SceneObject> cashCurrencyBackground;
  engine::Ref<engine::SceneObject> goldCurrencyIcon;
  engine::Ref<engine::SceneObject> cashCurrencyIcon;
  engine::Ref<engine::SceneObject> saleContainer;
  engine::Ref<engine::SceneObject> saleBanner;
  std::vector<engine::Subscription> pressSubscriptions;
};

// Places the buy button of a store entry: below the card in a popup on a wide screen, otherwise on the card.
class LandscapePurchaseButton : public engine::Component {
 public:
  void InitPos();  // has to be called after the entry was shown in a popup; has an effect until the entry is hidden
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  void TriggerResponse(bool isPortrait);  // moves the button
  engine::Ref<engine::RectTransform> purchaseButton;
  engine::Ref<engine::RectTransform> basePos;  // on the card
  engine::Ref<engine::RectTransform> landPos;  // below the card
  bool inPopup = false;
};
