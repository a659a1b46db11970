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
  virtual void OnSaleTimerExpired() {}            // subclasses show the regular price again, unless the next sale has begun
  engine::Ref<engine::Transform> Source() const;  // where flying coins start: the item's price
  void Declare(engine::Declaration& d) override;

 protected:
  using Label = engine::Ref<engine::TextLabel>;
  void UnloadData() override;  // releases the picture and the countdown
  void SetBaseInfo(const DCopy& name, engine::Ref<engine::Texture> texture, const std::string& price, eCurrencyType currency);
  void SetReward(int amount);
  void SetSale(const std::optional<StoreSaleData>& sale);
  static void SetText(Label label, const std::string& text) {
    if (label) label->SetText(text);
  }
  // Shows the time until endTime (ticks) in the label.
  static void CountDown(CountdownTimersManager::Timer& timer, int64_t endTime, Label label, const engine::Callback<>& onExpired);

  Label nameLabel;
  Label priceLabel;
  Label rewardAmountLabel;
  engine::Ref<engine::RawImage> image;
  engine::Ref<BuyButton> purchaseButton;
  engine::Ref<engine::SceneObject> saleContainer;
  engine::Ref<engine::SceneObject> saleTimerContainer;

 private:
  Label salePercentageLabel;
  Label saleTimerLabel;
  CountdownTimersManager::Timer saleTimer;
};
