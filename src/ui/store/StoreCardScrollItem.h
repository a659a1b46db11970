#pragma once
#include <cstdint>
#include <utility>
#include <vector>
#include "ui/results/CarCard.h"
#include "ui/store/StoreScrollItem.h"

class ProgressBar;
class UserCarData;

namespace UI::Store {

// Upgrade cards for one car. After the purchase they stay, marked as purchased. The data is a Shared<StoreCardItemData>. An empty
// text stands for a place without an offer, since null would hide the place.
class StoreCardScrollItem : public StoreScrollItem {
 public:
  using Item = engine::Shared<StoreCardItemData>;
  Item ItemData() const { return Data<Item>(); }
  // newData: null for a place without an offer. justPurchased: celebrates the purchase.
  void Refresh(const Item& newData, bool justPurchased = false);
  void AtEnable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override;

 private:
  void ShowPurchaseState();
  void ShowSale();
  void PlayUnlockAnimation();

  std::vector<engine::Ref<engine::RawImage>> cards;  // pictures of the same card
  engine::Ref<engine::SceneObject> amountContainer;
  engine::Ref<engine::SceneObject> purchasedTick;
  engine::Ref<engine::SceneObject> purchasedLabel;
  engine::Ref<engine::SceneObject> contentContainer;
  engine::Ref<engine::SceneObject> emptyContainer;
  engine::Ref<engine::SceneObject> particles;
  engine::Ref<engine::TextLabel> amountLabel;
  engine::Ref<ProgressBar> progress;
  engine::Ref<engine::Image> highlight;
  engine::Ref<engine::Image> highlightOver;
  engine::Ref<engine::Image> glow;
  engine::Ref<engine::Image> outerGlow;
  engine::Shared<UserCarData> userCar;  // null if the player doesn't have the car
  CarCard carCard;                      // renders the car's card into `cards`
  bool celebratesPurchase = false;      // celebrates the purchase at the next update
};

// The countdown to the next change of the cards. Its data is the time of the change in ticks, a Shared<int64_t>.
class StoreCardTimerScrollItem : public BaseScrollerItem {
 public:
  engine::Callback<> OnTimerExpired;
  void Refresh(int64_t newTime) { SetData(engine::MakeShared<int64_t>(newTime)); }
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override { CountdownTimersManager::RemoveTimer(std::exchange(timer, nullptr)); }

 private:
  void OnCountdownTimerExpired() { OnTimerExpired(); }
  engine::Ref<engine::TextLabel> timerLabel;
  CountdownTimersManager::Timer timer;
};

}  // namespace UI::Store
