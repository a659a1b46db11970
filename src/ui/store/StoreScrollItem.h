#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include "toolkit/lists/BaseScrollerItem.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "ui/store/BuyButton.h"

// An item that the store sells: its name, picture, amount and price, and how long its sale lasts. The store's tab and the sale
// popup copy it from templates, in which all of its parts are optional.
class StoreScrollItem : public BaseScrollerItem {
 public:
  engine::Ref<engine::Transform> Source() const;  // where flying coins start: the item's price
  virtual void OnSaleTimerExpired() {}            // called when the sale ends; subclasses show the regular price again
  // Shows the time until endTime (ticks) in the label. Creates the timer if it is null.
  static void CountDown(CountdownTimersManager::Timer& timer, int64_t endTime, engine::Ref<engine::TextLabel> label,
      const engine::Callback<>& onExpired);
  void Declare(engine::Declaration& d) override;

 protected:
  using Label = engine::Ref<engine::TextLabel>;
  void UnloadData() override;  // releases the picture and the countdown
  void SetBaseInfo(const DCopy& name, engine::Ref<engine::Texture> texture, const std::string& price, eCurrencyType currency);
  void SetReward(int amount);
  void SetSale(const std::optional<StoreSaleData>& sale);  // nullopt: hides everything about sales
  static void SetText(Label label, const std::string& text) {
    if (label) label->SetText(text);
  }

  Label nameLabel;
  Label priceLabel;
  Label rewardAmountLabel;
  engine::Ref<engine::RawImage> image;
  engine::Ref<BuyButton> purchaseButton;

 private:
  engine::Ref<engine::SceneObject> saleContainer;
  engine::Ref<engine::SceneObject> saleTimerContainer;
  Label salePercentageLabel;
  Label saleTimerLabel;
  CountdownTimersManager::Timer saleTimer;
};
