#pragma once
#include "toolkit/lists/BaseScrollerItem.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "ui/store/BuyButton.h"

// One thing that the store sells: its name, picture, amount and price, and how long it is cheaper. The store's tab and the sale
// popup copy it from templates, which may leave out any of its parts.
class StoreScrollItem : public BaseScrollerItem {
 public:
  virtual void OnSaleTimerExpired() {}            // shows the normal price again, where that is what it costs now
  engine::Ref<engine::Transform> Source() const;  // from where coins fly: its price
  void Declare(engine::Declaration& d) override;

 protected:
  using Label = engine::Ref<engine::TextLabel>;
  void UnloadData() override;  // the picture, the countdown
  void SetBaseInfo(const DCopy& name, engine::Ref<engine::Texture> texture, const std::string& price, eCurrencyType currency);
  void SetReward(int amount);
  void SetSale(const std::optional<StoreSaleData>& sale);
  static void SetText(Label label, const std::string& text) {
    if (label) label->SetText(text);
  }
  static void CountDown(CountdownTimersManager::Timer& timer, int64_t end, Label label, const engine::Callback<>& expired);

  Label nameLabel, priceLabel, rewardAmountLabel;
  engine::Ref<engine::RawImage> image;
  engine::Ref<BuyButton> purchaseButton;
  engine::Ref<engine::SceneObject> saleContainer, saleTimerContainer;

 private:
  Label salePercentageLabel, saleTimerLabel;
  CountdownTimersManager::Timer saleTimer;
};
