#pragma once
#include "ui/results/CarCard.h"
#include "ui/store/StoreScrollItem.h"

class ProgressBar;
class UserCarData;

namespace UI::Store {

// Upgrade cards for one car. Bought, they stay and say so. Its data is a Shared<StoreCardItemData>; "" is a place without an offer.
class StoreCardScrollItem : public StoreScrollItem {
 public:
  using Item = engine::Shared<StoreCardItemData>;
  Item ItemData() const { return Data<Item>(); }
  void Refresh(const Item& newData, bool wasPurchased);  // none: an empty place. Purchased: it was, just now
  void AtEnable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override;

 private:
  void SetCard();
  void ShowSale();
  void PlayUnlockAnimation();

  std::vector<engine::Ref<engine::RawImage>> cards;
  engine::Ref<engine::SceneObject> amountContainer, purchasedTick, purchasedLabel, contentContainer, emptyContainer, particles;
  engine::Ref<engine::TextLabel> amountLabel;
  engine::Ref<ProgressBar> progress;
  engine::Ref<engine::Image> highlight, highlightOver, glow, outerGlow;
  engine::Shared<UserCarData> userCar;  // none: the player doesn't have it
  CarCard card;
  bool wasPurchased = false;
};

// When there will be other cards. Its data is a Shared<int64_t>, ticks.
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
