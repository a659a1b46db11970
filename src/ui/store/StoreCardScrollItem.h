#pragma once
#include <cstdint>
#include <utility>
#include <vector>
#include "ui/results/CarCard.h"
#include "ui/store/StoreScrollItem.h"

class ProgressBar;
class UserCarData;

namespace UI::Store {

// A place in the store that sells upgrade cards for one car. Purchased cards stay there with a tick. The data is a
// Shared<StoreCardItemData>, or an empty text for a place without an offer, since the list hides items without data.
class StoreCardScrollItem : public StoreScrollItem {
 public:
  using Item = engine::Shared<StoreCardItemData>;
  Item ItemData() const { return Data<Item>(); }  // null for a place without an offer
  void Refresh(const Item& newData);              // newData: null for a place without an offer
  void PlayUnlockAnimation();                     // celebrates the purchase
  void AtEnable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override;

 private:
  void ShowOffer();  // shows everything but the pictures

  std::vector<engine::Ref<engine::RawImage>> cards;  // pictures of the same card
  engine::Ref<engine::SceneObject> amountContainer;
  engine::Ref<engine::SceneObject> purchasedTick;
  engine::Ref<engine::SceneObject> purchasedLabel;
  engine::Ref<engine::SceneObject> contentContainer;  // shown with an offer
  engine::Ref<engine::SceneObject> emptyContainer;    // shown without an offer
  engine::Ref<engine::TextLabel> amountLabel;
  engine::Ref<ProgressBar> progress;  // the cards that the player has towards the car's next upgrade

  // Parts of the unlock animation, see AttentionGlow
  engine::Ref<engine::SceneObject> particles;
  engine::Ref<engine::Image> highlight;
  engine::Ref<engine::Image> highlightOver;
  engine::Ref<engine::Image> glow;
  engine::Ref<engine::Image> outerGlow;

  engine::Shared<UserCarData> userCar;  // null if the player doesn't have the car
  CarCard carCard;                      // renders the car's card into `cards`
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
